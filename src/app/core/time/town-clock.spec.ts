import dayjs from '../formats/dayjs';
import { HOUR } from './durations';
import { travelTo } from './testing';

/** Reads, writes and changes the hours of some days, two of them with a change of clocks. */
const calculate = () =>
  ['2026-10-25', '2026-12-29', '2027-03-28', '2027-06-30'].flatMap((day) =>
    Array.from({ length: 26 }, (_, hour) => {
      const moment = new Date(Date.parse(`${day}T00:00`) + hour * HOUR);
      const [year, month, date] = [moment.getFullYear(), moment.getMonth(), moment.getDate()];
      const text = dayjs(moment).format('YYYY-MM-DDTHH:mm:ss.SSS');
      return {
        moment: moment.getTime(),
        text,
        day: `${moment.toDateString()}, ${moment.getDay()}`,
        offset: moment.getTimezoneOffset(),
        read: [text, text.replace('T', ' '), `${text}Z`, day].map((one) => +new Date(one)),
        composed: +new Date(year, month, date, hour, 30),
        changed: [
          new Date(moment).setHours(hour, 30, 0, 0),
          new Date(moment).setMonth(month + 2, 0),
          +dayjs(moment).add(1, 'day').startOf('week'),
        ],
      };
    }),
  );
const expected = calculate();

it.each(['UTC', 'America/New_York', 'Asia/Tokyo', 'Pacific/Auckland'])(
  'dates are the same in %s as in the town',
  (zone) => {
    travelTo(zone);
    expect(calculate()).toEqual(expected);
    expect(new Date(NaN).toDateString()).toBe('Invalid Date');
  },
);

it('agrees with the browser about the beginning and end of summer time', () => {
  const format = new Intl.DateTimeFormat('sv-SE', {
    timeStyle: 'short',
    timeZone: 'Europe/Berlin',
  });
  travelTo('UTC');
  const begin = Math.floor(Date.now() / HOUR) * HOUR;
  for (let moment = begin; moment < begin + 400 * 24 * HOUR; moment += HOUR) {
    expect(format.format(moment)).toBe(
      `${String(new Date(moment).getHours()).padStart(2, '0')}:00`,
    );
  }
});
