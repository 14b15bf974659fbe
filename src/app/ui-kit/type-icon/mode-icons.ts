import homeFilled from '@material-symbols/svg-400/outlined/home-fill.svg';
import home from '@material-symbols/svg-400/outlined/home.svg';
import van from '@material-symbols/svg-400/outlined/airport_shuttle.svg';
import vanFilled from '@material-symbols/svg-400/outlined/airport_shuttle-fill.svg';
import bus from '@material-symbols/svg-400/outlined/directions_bus.svg';
import busFilled from '@material-symbols/svg-400/outlined/directions_bus-fill.svg';
import car from '@material-symbols/svg-400/outlined/directions_car.svg';
import carFilled from '@material-symbols/svg-400/outlined/directions_car-fill.svg';
import scooter from '@material-symbols/svg-400/outlined/electric_scooter.svg';
import taxi from '@material-symbols/svg-400/outlined/local_taxi.svg';
import taxiFilled from '@material-symbols/svg-400/outlined/local_taxi-fill.svg';
import moped from '@material-symbols/svg-400/outlined/moped.svg';
import mopedFilled from '@material-symbols/svg-400/outlined/moped-fill.svg';
import bike from '@material-symbols/svg-400/outlined/pedal_bike.svg';

import type { ZenMode } from '../../core/home-mode/zen-mode';

const createSvg = (shapes: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48" viewBox="0 0 24 24">${shapes}</svg>`;

const LETTER_P = 'M9 17V7h4a3.2 3.2 0 0 1 0 6.4h-2V17zm2-5.5h2a1.3 1.3 0 0 0 0-2.6h-2z';
const parking = createSvg(
  `<path fill="none" stroke="currentColor" stroke-width="1.6" d="M5 3.8h14A1.2 1.2 0 0 1 20.2 5v14a1.2 1.2 0 0 1-1.2 1.2H5A1.2 1.2 0 0 1 3.8 19V5A1.2 1.2 0 0 1 5 3.8z"/><path fill-rule="evenodd" d="${LETTER_P}"/>`,
);
const parkingFilled = createSvg(
  `<path fill-rule="evenodd" d="M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z${LETTER_P}"/>`,
);
const bikeBox = createSvg(
  '<path fill="none" stroke="currentColor" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round" d="M2.5 9.5v-3l9.5-4 9.5 4v3"/>' +
    bike.replace('width="48" height="48"', 'x="2" y="6" width="20" height="20"'),
);

/** The icon of each mode, and its selected version: filled, if it stays recognisable. */
const ICONS: Readonly<Record<ZenMode, readonly [normal: string, selected: string]>> = {
  HOME: [home, homeFilled],
  PUBLIC_TRANSPORT: [bus, busFilled],
  CAR: [car, carFilled],
  BIKE: [bike, bike],
  SCOOTER: [scooter, scooter],
  ROLLER: [moped, mopedFilled],
  TAXI: [taxi, taxiFilled],
  ON_DEMAND: [van, vanFilled],
  PARKING: [parking, parkingFilled],
  BIKE_BOX: [bikeBox, bikeBox],
};

const NAMES: Partial<Record<ZenMode, string>> = {
  PUBLIC_TRANSPORT: 'bus',
  BIKE_BOX: 'bike_and_ride',
};

/** Returns the `imageAlt` of a mode's button. */
export const modeIconName = (mode: ZenMode): string => NAMES[mode] ?? mode.toLowerCase();

/** Returns the `imageSource` of a mode's button. */
export const modeIcon = (mode: ZenMode, isSelected: boolean): string => ICONS[mode][+isSelected];
