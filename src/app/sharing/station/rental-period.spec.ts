import {
  shiftPeriod,
  periodError,
  withoutPast,
  suggestedDistance,
  bookablePeriod,
} from './rental-period';

const at = (time: string, day = '2026-12-22') => new Date(`${day}T${time}`);
const period = (start: string, end: string) => ({ start: at(start), end: at(end) });

it.each([
  ['nothing', '10:07:30', {}, ['10:00', '11:00']],
  ['times in the future', '10:07', period('14:00', '16:00'), ['14:00', '16:00']],
  ['a start in the past', '10:07', period('09:00', '10:30'), ['10:00', '10:30']],
  ['times in the past', '10:07', period('08:00', '09:00'), ['10:00', '11:00']],
  ['an hour earlier', '10:07', shiftPeriod(period('10:00', '11:00'), -1), ['10:00', '11:00']],
  ['two hours later', '10:07', shiftPeriod(period('10:00', '11:00'), 2), ['12:00', '13:00']],
  [
    'a start before the current quarter of an hour',
    '10:15:20',
    period('10:00', '13:00'),
    ['10:15', '13:00'],
  ],
])('suggests possible times after %s', (_, now, last, [start, end]) => {
  expect(bookablePeriod(withoutPast(last, at(now)), at(now))).toEqual(period(start, end));
});

it.each([
  ['a start before now', period('09:30', '13:00'), false, ['09:30', '13:00', 'START']],
  ['a start and an end before now', period('08:30', '08:00'), false, ['08:30', '11:00', 'START']],
  ['a start after the end', period('15:20', '11:00'), false, ['15:20', '16:20']],
  ['an end before now', period('10:00', '09:45'), true, ['10:00', '09:45', 'END']],
  ['an end before the start', period('14:00', '13:00'), true, ['12:00', '13:00']],
  ['an end in less than an hour', period('14:00', '10:30'), true, ['10:00', '10:30']],
])('keeps the time that was entered last: %s', (_, typed, keepsEnd, [start, end, wrong]) => {
  const suggested = bookablePeriod({ ...typed, keepsEnd }, at('10:07'));
  expect(suggested).toEqual(period(start, end));
  expect(periodError(suggested, at('10:07'))).toBe(
    wrong ? `BOOKING_${wrong}DATE_IN_THE_PAST` : null,
  );
});

// When the clocks change, the night has an hour less in March and one more in October.
it.each([
  ['2026-03-29T00:50:00Z', '2026-03-29T00:45:00Z', '2026-03-29T01:45:00Z'],
  ['2026-10-25T01:10:00Z', '2026-10-25T01:00:00Z', '2026-10-25T02:00:00Z'],
])(
  'starts with the current quarter of an hour, even when the clocks change: %s',
  (now, start, end) => {
    expect(bookablePeriod({}, new Date(now))).toEqual({
      start: new Date(start),
      end: new Date(end),
    });
  },
);

it.each([
  ['10:15', 15],
  ['16:00', 90],
  ['16:15', 99],
  ['23:00', 99],
])('for an electric car until %s, suggests %d kilometres', (end, distance) => {
  expect(suggestedDistance(period('10:00', end))).toBe(distance);
});
