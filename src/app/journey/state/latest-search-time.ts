/** Nobody knows the timetable beyond: the end of the day in two months. */
export function inTwoMonths(): Date {
  const day = new Date();
  day.setMonth(day.getMonth() + 2);
  day.setHours(23, 59, 59, 999);
  return day;
}
