import elevatorIcon from '@material-symbols/svg-400/outlined/elevator.svg';
import straightIcon from '@material-symbols/svg-400/outlined/straight.svg';
import leftIcon from '@material-symbols/svg-400/outlined/turn_left.svg';
import rightIcon from '@material-symbols/svg-400/outlined/turn_right.svg';
import sharpLeftIcon from '@material-symbols/svg-400/outlined/turn_sharp_left.svg';
import sharpRightIcon from '@material-symbols/svg-400/outlined/turn_sharp_right.svg';
import slightLeftIcon from '@material-symbols/svg-400/outlined/turn_slight_left.svg';
import slightRightIcon from '@material-symbols/svg-400/outlined/turn_slight_right.svg';

import type { JourneySegment, TurnInstruction } from '../../backend/journeys/journey';
import type { TextPipe } from '../../core/text/text.pipe';

const TURN_ICONS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    STRAIGHT: straightIcon,
    LEFT: leftIcon,
    RIGHT: rightIcon,
    SHARP_LEFT: sharpLeftIcon,
    SHARP_RIGHT: sharpRightIcon,
    SLIGHT_LEFT: slightLeftIcon,
    SLIGHT_RIGHT: slightRightIcon,
    LIFT: elevatorIcon,
  } satisfies Record<TurnInstruction['direction'], string>),
);

/** Returns undefined for unknown directions. */
export const turnIcon = ({ direction }: TurnInstruction): string | undefined =>
  TURN_ICONS.get(direction);

const RAIL_TYPES = [
  'RAILWAY',
  'TRAM',
  'KABINENBAHN',
  'TRAIN',
  'HIGHSPEED_TRAIN',
  'HIGH_SPEED_TRAIN',
  'REGIONAL_TRAIN',
  'U_BAHN',
  'S_BAHN',
];

/** The word before the number of a stop, such as "Gleis". Empty if the number needs none. */
export function getStopType({ modalType }: JourneySegment, text: TextPipe): string {
  if (RAIL_TYPES.includes(modalType ?? '')) {
    return text.transform('STOP_TYPE_DESCRIPTOR_TRACK', 'Gleis');
  }
  return modalType === 'BUS' ? text.transform('STOP_TYPE_DESCRIPTOR_BUS_STOP', 'Haltestelle') : '';
}
