import { ComponentFixture, TestBed } from '@angular/core/testing';

import { useBackend } from '../../../backend/testing';
import { TextService } from '../../../core/text/text.service';
import { PlaceBottomSheetBodyComponent } from './place-sheet-body';

let backend: ReturnType<typeof useBackend>['backend'];
let body: ComponentFixture<PlaceBottomSheetBodyComponent>;
let loaded: number;

const shown = () =>
  Array.from((body.nativeElement as HTMLElement).querySelectorAll('h3, p'), (one) =>
    one.textContent.trim(),
  );

async function show(place: object): Promise<void> {
  body = TestBed.createComponent(PlaceBottomSheetBodyComponent);
  body.componentRef.setInput('place', { id: 1, name: 'Markt', ...place });
  loaded = 0;
  body.componentInstance.dataLoaded.subscribe(() => loaded++);
  await body.whenStable();
}

beforeEach(() => ({ backend } = useBackend()));

it.each([
  ['MOBILITAETSSTATION', 1],
  ['STRASSENBAHNHALTESTELLE', 1],
  ['BIKE_BOX', 1],
  ['CAR_SHARING_STATION', 1],
  // Its sheet has a head and a body of its own.
  ['ON_DEMAND_SPOT', 0],
])('%s has loaded at once: %i', async (placeType, times) => {
  await show({ placeType });
  expect(loaded).toBe(times);
});

it('shows the bikes of a station, and hands on the chosen one', async () => {
  await show({ placeType: 'BIKE_SHARING_STATION' });
  expect(loaded).toBe(0);
  const vehicles = ['a', 'b'].map((id) => ({ id, name: id, vehicleName: id, providerName: 'X' }));
  backend
    .expectOne(({ url }) => url.includes('areainformation/1'))
    .flush({ sharingAvailability: { availableVehicles: 2, availableSpaces: 0, vehicles } });
  await body.whenStable();
  expect(loaded).toBe(1);

  const chosen = vi.fn();
  body.componentInstance.sharingVehicleCardClicked.subscribe(chosen);
  (body.nativeElement as HTMLElement).querySelectorAll('button')[1].click();
  expect(chosen).toHaveBeenCalledExactlyOnceWith({
    vehicle: vehicles[1],
    station: expect.objectContaining({ id: 1 }) as object,
  });
});

it('names the ways to pay that it knows', async () => {
  const paymentMethods = ['ELECTRONIC_CASH', 'COINS', 'CONTACTLESS_PAYMENT'];
  await show({ placeType: 'CHARGING_STATION', additionalInfo: { paymentMethods } });
  expect(shown()).toContain('EC-Karte, kontaktloses Bezahlen');
});

it.each([
  ['Haus am Weißen Wehr', ['Eintritt', 'frei']],
  ['Ein Tippfehler', []],
  ['Unbekannt', []],
])('tells what the operator has written about "%s"', async (name, texts) => {
  const table: Record<string, string> = {
    POI_HAUS_AM_WEISSEN_WEHR: '{"data": [{"title": "Eintritt", "text": "frei"}]}',
    POI_EIN_TIPPFEHLER: '{"data": [',
  };
  vi.spyOn(TestBed.inject(TextService), 'getText').mockImplementation(
    (key: string, german: string | null) => table[key] ?? german ?? '',
  );
  await show({ placeType: 'POI', name });
  expect(shown()).toEqual(texts);
});
