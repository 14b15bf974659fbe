import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';

import { MobilityTypeFilterService } from '../../../backend/map-filter/mobility-type-filter.service';
import { useBackend } from '../../../backend/testing';
import type { FreeFloatingVehicle } from '../../../backend/vehicles/free-floating-vehicle';
import { FreeFloatingService } from '../../../backend/vehicles/free-floating.service';
import type { Position } from '../../../core/position/map.service';
import { ZenSharingFreefloatingWrapperComponent } from './nearby-vehicles';

const metresNorth = (metres: number): Position => ({
  lat: 51.6135 + metres / 111_195,
  lng: 10.943,
});
const scooter = (name: string, metres: number): FreeFloatingVehicle => {
  const { lat: latitude, lng: longitude } = metresNorth(metres);
  return { id: name, name, type: 'SCOOTER', providerName: 'TIER', latitude, longitude };
};

describe('the list of nearby vehicles', () => {
  it('keeps its order until the passenger has really moved', () => {
    vi.useFakeTimers();
    useBackend();
    const vehicles = [scooter('A', -10), scooter('B', 12)];
    vi.spyOn(TestBed.inject(FreeFloatingService), 'findVehicleNearby').mockReturnValue(
      of(vehicles),
    );
    const fixture = TestBed.createComponent(ZenSharingFreefloatingWrapperComponent);
    fixture.componentRef.setInput('filterTypes', ['SCOOTER']);
    const namesAt = (metres: number) => {
      vi.advanceTimersByTime(15_000);
      fixture.componentRef.setInput('position', metresNorth(metres));
      fixture.detectChanges();
      const names = (fixture.nativeElement as HTMLElement).querySelectorAll('strong');
      return Array.from(names, ({ textContent }) => textContent.at(-1)).join('');
    };
    expect(namesAt(0)).toBe('AB');
    expect(namesAt(6)).toBe('AB');
    expect(namesAt(25)).toBe('BA');
  });

  it.each([
    ['mentions the map filter if it hides providers', { Tier: false }, true],
    ['is only empty if the map filter hides none', {}, false],
  ])('%s', (_, mobilityProviderFilter, mentionsFilter) => {
    const { backend } = useBackend();
    const filters = TestBed.inject(MobilityTypeFilterService);
    filters.ready$().subscribe();
    const scooters = { filterType: 'MOBILITY_TYPE', filterValue: 'Tier', type: 'SCOOTER' };
    backend
      .expectOne(({ url }) => url.endsWith('filters/maps'))
      .flush([{ mapRootFilterType: 'SCOOTER_FILTER', mapFilterDtos: [scooters] }]);
    filters.setFilter$({ mobilityProviderFilter }).subscribe();
    vi.spyOn(TestBed.inject(FreeFloatingService), 'findVehicleNearby').mockReturnValue(of([]));
    const fixture = TestBed.createComponent(ZenSharingFreefloatingWrapperComponent);
    fixture.componentRef.setInput('filterTypes', ['SCOOTER']);
    fixture.componentRef.setInput('position', metresNorth(0));
    fixture.detectChanges();
    const text = (fixture.nativeElement as HTMLElement).textContent;
    expect(text).toContain('Keine Fahrzeuge in der Nähe gefunden.');
    expect(text.includes('Dein Kartenfilter blendet Anbieter aus.')).toBe(mentionsFilter);
  });
});
