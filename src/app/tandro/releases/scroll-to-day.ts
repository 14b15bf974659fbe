import { townTime } from '../state/town-time';

/**
 * A phone shows a part of the day: at first the one in which a car is lent. Weekdays and holidays stay
 * above it; the styles go by their heights.
 */
export function scrollToDay(days: HTMLElement): void {
  const rows = [...days.querySelectorAll<HTMLElement>('.fc-scrollgrid > * > tr')];
  const hour = days.querySelector(`[data-time="${hourToBegin()}:00:00"]`);
  const [weekdays = 0, wholeDays = 0] = rows.map((row) => row.offsetHeight);
  const head = weekdays + (hour ? wholeDays : 0);
  days.style.setProperty('--weekdays-height', `${weekdays}px`);
  days.style.setProperty('--head-height', `${head}px`);
  days.scrollTop = 0;
  const top = hour?.getBoundingClientRect().top;
  if (top) days.scrollTop = top - days.getBoundingClientRect().top - head;
}

/** So that the current time is in sight, with most of the day that is left. */
function hourToBegin(): string {
  const hour = Number(townTime(Date.now()).slice(11, 13)) - 1;
  return String(Math.min(15, Math.max(6, hour))).padStart(2, '0');
}
