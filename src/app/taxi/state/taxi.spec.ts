import type { Place } from '../../backend/places/place';
import type { TaxiStatus } from '../../backend/taxi/taxi';
import { useConfig } from '../../core/config/testing';
import {
  estimationRequest,
  formOf,
  isComplete,
  orderRequest,
  previewRequest,
  taxiLocation,
  TaxiOrderForm,
  toggleProperty,
} from './taxi-order';
import { arrivalOf, taxiName } from './taxi-status';

const place = (fields: Partial<Place>): Place => ({
  name: 'Mühlenstraße',
  placeType: 'ADDRESS',
  latitude: 51.6,
  longitude: 10.9,
  street: 'Mühlenstraße',
  city: 'Morlen',
  ...fields,
});

describe('the order of a taxi', () => {
  const now = new Date(2026, 11, 24, 11, 5);
  const form: TaxiOrderForm = {
    taxiTypes: [],
    orderOptions: [{ id: '11', name: 'Kindersitz', description: 'Für Kinder' }],
    startLocation: taxiLocation(place({ number: '5' })),
    endLocation: taxiLocation(place({ name: 'Klinikum', placeType: 'POI', number: '1' })),
  };

  it('names a house by its address and anything else as people call it', () => {
    expect(form.startLocation?.name).toBe('Morlen, Mühlenstraße 5');
    expect(form.endLocation?.name).toBe('Klinikum');
  });

  it('waits for the number of a house', () => {
    expect(isComplete(form)).toBe(true);
    expect(isComplete({ ...form, startLocation: taxiLocation(place({})) })).toBe(false);
    expect(isComplete({ ...form, endLocation: null })).toBe(false);
  });

  it.each([
    ['none was chosen', undefined, null, '2026-12-24T11:05:00'],
    ['it was taken back', null, null, null],
    ['it is chosen', new Date(2026, 11, 25, 8), 'ISO', '2026-12-25T08:00:00'],
  ])('tells the time when %s', (_, orderTime, time, orderLocalDateTime) => {
    const request = estimationRequest({ ...form, orderTime }, now);
    expect(request.orderTime).toBe(time && orderTime.toISOString());
    expect(request.orderLocalDateTime).toBe(orderLocalDateTime);
    expect(request.taxiProperties).toEqual({ taxitypes: [], orderOptions: form.orderOptions });
  });

  it('can be read back from what was sent, but for a time that has passed', () => {
    const wished = { ...form, orderTime: new Date(2026, 11, 25, 8) };
    const request = orderRequest(wished, null, now);
    expect(formOf(request, now)).toEqual(wished);
    expect(formOf(request, new Date(2026, 11, 25, 9))).toEqual({ ...wished, orderTime: null });
  });

  it('names the ways back from the bank only where there is one', () => {
    useConfig({ LOGPAY_3D_SECURE_ENABLED: true });
    const url = () => orderRequest(form, null, now).payment3dSecureSuccessUrl;
    expect(url()).toBe('taxi-bottom-sheet/logpay/succesful');
    useConfig({ LOGPAY_3D_SECURE_ENABLED: false });
    expect(url()).toBeNull();
  });

  it.each([
    [{ startPlace: '51.6+10.9', targetPlace: '-1+0' }, [51.6, 10.9, -1, 0]],
    [{ startPlace: '51.6+10.9' }, null],
    [{ startPlace: '51.6+', targetPlace: '51.6+10.9' }, null],
    [{ startPlace: '51.6+10.9', targetPlace: '51.6+x' }, null],
    [{ startPlace: '51.6+10.9', targetPlace: '51.6+10.9', departureTime: 'soon' }, null],
  ])('reads the link %j', (link: Record<string, string>, positions) => {
    const request = previewRequest(link, { taxiTypes: [], orderOptions: [] }, now);
    const { startLocation: from, endLocation: to } = request ?? {};
    expect(request && [from?.lat, from?.lon, to?.lat, to?.lon]).toEqual(positions);
  });
});

describe('choosing wishes', () => {
  const many = { isMultiselect: true, defaultPropertyId: '-1' };
  it.each([
    ['an option', ['-1'], '11', many, ['11']],
    ['another one', ['11'], '12', many, ['11', '12']],
    ['the last one again', ['11'], '11', many, ['-1']],
    ['none of them', ['11', '12'], '-1', many, ['-1']],
    ['none of them again', ['-1'], '-1', many, ['-1']],
    ['one of one', ['11'], '12', { isMultiselect: false }, ['12']],
    ['the same one of one', ['11'], '11', { isMultiselect: false }, ['11']],
  ])('%s', (_, chosen, id, rules, now) => {
    expect(toggleProperty(chosen, id, rules)).toEqual(now);
  });
});

describe('the taxi that comes', () => {
  const status = (fields: Partial<TaxiStatus>): TaxiStatus => ({ status: 'ACCEPTED', ...fields });

  it.each([
    [{ licencePlate: 'MOR-TX 12', taxiId: 12 }, 'MOR-TX 12'],
    [{ taxiId: 'Fritz' }, 'Taxi-ID Fritz'],
    [{ taxiId: 12 }, null],
    [{ taxiId: 0, licencePlate: '' }, null],
  ])('%j is called %s', (fields, name) => {
    expect(taxiName(status(fields))).toBe(name);
  });

  it('comes nearer while nobody answers, and is never late by itself', () => {
    const told = { status: status({ minutesToArrival: 3 }), at: 0 };
    const after = (minutes: number) => arrivalOf(told, 0, new Date(minutes * 60_000));
    expect([0, 1, 2.5, 3, 9].map(after)).toEqual([3, 2, 1, 'unknown', 'unknown']);
  });

  it.each([
    ['nobody has answered', undefined, [NaN, 0, 8, 90], ['unknown', 'unknown', 8, 'later']],
    ['no taxi is found yet', {}, [NaN, 0, 8, 90], ['unknown', 'unknown', 8, 'later']],
    ['one is on its way', { minutesToArrival: 5 }, [NaN, 0, 8, 90], [5, 5, 5, 5]],
    ['it is there too early', { status: 'ARRIVAL' as const }, [0, 8], ['past', 'past']],
  ])('while %s, tells the minutes that its booking names', (_, answer, begins, arrivals) => {
    const told = answer && { status: status(answer), at: 0 };
    const from = (begin: number) => arrivalOf(told, begin * 60_000, new Date(0));
    expect(begins.map(from)).toEqual(arrivals);
  });
});
