import type { NextDeparture } from './next-departures';

const ON_RAILS = ['RAILWAY', 'KABINENBAHN', 'S_BAHN', 'U_BAHN'];

/** "7" is a track for trains and a stop position ("Halt") for buses and trams; names stand alone. */
export function trackText({
  track,
  mobilityType,
}: Pick<NextDeparture, 'track' | 'mobilityType'>): string {
  if (Number.isNaN(Number.parseInt(track, 10))) return track;
  return `${ON_RAILS.includes(mobilityType) ? 'Gleis' : 'H.'} ${track}`;
}
