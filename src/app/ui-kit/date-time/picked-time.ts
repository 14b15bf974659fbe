import { comesAt } from '../../core/formats/local-date-time';

const MINUTE = 60_000;

/** What the two fields say. In the hour that comes twice it is the next such minute, the present one included. */
export const pickedTime = (day: string, time: string): Date =>
  new Date(comesAt(`${day}T${time}`, Date.now() - MINUTE));
