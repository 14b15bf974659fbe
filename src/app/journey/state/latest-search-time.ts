/** The latest time to search for. Timetables are only published two months ahead. */
export function inTwoMonths(): Date {
  const day = new Date();
  day.setMonth(day.getMonth() + 2);
  day.setHours(23, 59, 59, 999);
  return day;
}
