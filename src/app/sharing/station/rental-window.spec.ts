import {
  firstWindow,
  isWindowOver,
  movedBy,
  settled,
  usualDistance,
  withEnd,
  withStart,
} from './rental-window';

const at = (time: string, day = '2026-12-22') => new Date(`${day}T${time}`);
const window = (start: string, end: string) => ({ start: at(start), end: at(end) });

it.each([
  ['nothing chosen before', '10:07:30', {}, ['10:00', '11:00']],
  ['times to come', '10:07', window('14:00', '16:00'), ['14:00', '16:00']],
  ['a begin that has passed', '10:07', window('09:00', '10:30'), ['10:00', '10:30']],
  ['times that have passed', '10:07', window('08:00', '09:00'), ['10:00', '11:00']],
])('begins with %s', (_, now, last, [start, end]) => {
  expect(firstWindow(at(now), last)).toEqual(window(start, end));
});

it.each([
  [
    'earlier, into the past',
    '10:07',
    movedBy(window('10:00', '11:00'), -1),
    ['10:00', '11:00'],
    true,
  ],
  ['later', '10:07', movedBy(window('10:00', '11:00'), 2), ['12:00', '13:00'], false],
  [
    'a start before now',
    '10:07',
    withStart(window('10:00', '13:00'), at('09:30'), at('10:07')),
    ['10:00', '13:00'],
    false,
  ],
  [
    'a start after the end',
    '10:07',
    withStart(window('10:00', '11:00'), at('15:20'), at('10:07')),
    ['15:20', '16:20'],
    false,
  ],
  [
    'an end before now',
    '10:07',
    withEnd(window('10:00', '11:00'), at('09:45')),
    ['10:00', '11:00'],
    true,
  ],
  [
    'an end before the start',
    '10:07',
    withEnd(window('14:00', '15:00'), at('13:00')),
    ['12:00', '13:00'],
    false,
  ],
  [
    'the quarter goes on, the end stays',
    '10:15:20',
    window('10:00', '13:00'),
    ['10:15', '13:00'],
    false,
  ],
])('asks for what is possible: %s', (_, now, wanted, [start, end], wasOver) => {
  expect(settled(wanted, at(now))).toEqual(window(start, end));
  expect(isWindowOver(wanted, at(now))).toBe(wasOver);
});

// The clocks of Morlen: an hour less in March, one more in October
it.each([
  ['2026-03-29T00:50:00Z', '2026-03-29T00:45:00Z', '2026-03-29T01:45:00Z'],
  ['2026-10-25T01:10:00Z', '2026-10-25T01:00:00Z', '2026-10-25T02:00:00Z'],
])('begins in the quarter that has begun, also when the clocks change: %s', (now, start, end) => {
  expect(firstWindow(new Date(now), {})).toEqual({ start: new Date(start), end: new Date(end) });
});

it.each([
  ['10:15', 15],
  ['16:00', 90],
  ['16:15', 99],
  ['23:00', 99],
])('expects an electric car until %s to go %d kilometres', (end, distance) => {
  expect(usualDistance(window('10:00', end))).toBe(distance);
});
