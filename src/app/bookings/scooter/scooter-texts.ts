import type { Booking } from '../../backend/bookings/booking';

type Text = readonly [key: string, german: string];

interface ScooterTexts {
  readonly name: Text;
  readonly unlocked: Text;
  readonly reserved: Text;
  readonly usedTime: Text;
  readonly endTitle: Text;
  readonly end: Text;
  readonly endedTitle: Text;
  readonly ended: Text;
  readonly endFailedTitle: Text;
  readonly endFailed: Text;
  readonly payerFailedTitle: Text;
  readonly payerFailed: Text;
}

/** Two kinds of vehicles on one card, each in its own words. */
const SCOOTER: ScooterTexts = {
  name: ['BOOKING_CARD_BOOKING_SCOOTER', 'E-Scooter'],
  unlocked: ['BOOKING_SCOOTER_CARD_UNLOCKED', 'Freigeschaltet'],
  reserved: ['BOOKING_SCOOTER_CARD_RESERVED_UNTIL', 'Reserviert bis'],
  usedTime: ['BOOKING_SCOOTER_CARD_USED_TIME', 'Fahrzeit'],
  endTitle: ['BOOKING_SCOOTER_END_RENTAL_TITLE', 'E-Scooter abschließen'],
  end: [
    'BOOKING_SCOOTER_END_RENTAL_TEXT',
    'Möchtest Du den E-Scooter wirklich abschließen und deine Leihe beenden?',
  ],
  endedTitle: ['BOOKING_SCOOTER_END_RENTAL_SUCCESS_TITLE', 'Abschliessung'],
  ended: ['BOOKING_SCOOTER_END_RENTAL_SUCCESS', 'E-Scooter erfolgreich abgeschlossen'],
  endFailedTitle: ['BOOKING_SCOOTER_END_RENTAL_ERROR_TITLE', 'Fehler'],
  endFailed: [
    'BOOKING_SCOOTER_END_RENTAL_ERROR_TEXT',
    'E-Scooter konnte nicht abgeschlossen werden. Probiere es später erneut.',
  ],
  payerFailedTitle: [
    'BOOKING_SCOOTER_COSTASSIGNMENT_ERROR_HEADER',
    'Ändern der Kontierung fehlgeschlagen',
  ],
  payerFailed: [
    'BOOKING_SCOOTER_COSTASSIGNMENT_ERROR_MESSAGE',
    'Leider konnte die Kontierung nicht geändert werden.',
  ],
};

const ROLLER: ScooterTexts = {
  name: ['BOOKING_CARD_BOOKING_ROLLER_SHARING', 'E-Roller'],
  unlocked: ['BOOKING_ROLLER_SHARING_CARD_UNLOCKED', 'Freigeschaltet'],
  reserved: ['BOOKING_ROLLER_SHARING_CARD_RESERVED_UNTIL', 'Reserviert bis'],
  usedTime: ['BOOKING_ROLLER_SHARING_CARD_USED_TIME', 'Fahrzeit'],
  endTitle: ['BOOKING_ROLLER_SHARING_END_RENTAL_TITLE', 'E-Roller abschließen'],
  end: [
    'BOOKING_ROLLER_SHARING_END_RENTAL_TEXT',
    'Möchtest Du den E-Roller wirklich abschließen und deine Leihe beenden?',
  ],
  endedTitle: ['BOOKING_ROLLER_SHARING_END_RENTAL_SUCCESS_TITLE', 'Abschliessung'],
  ended: ['BOOKING_ROLLER_SHARING_END_RENTAL_SUCCESS', 'E-Roller erfolgreich abgeschlossen'],
  endFailedTitle: ['BOOKING_ROLLER_SHARING_END_RENTAL_ERROR_TITLE', 'Fehler'],
  endFailed: [
    'BOOKING_ROLLER_SHARING_END_RENTAL_ERROR_TEXT',
    'E-Roller konnte nicht abgeschlossen werden. Probiere es später erneut.',
  ],
  payerFailedTitle: [
    'BOOKING_ROLLER_SHARING_COST_ASSIGNMENT_ERROR_HEADER',
    'Ändern der Kontierung fehlgeschlagen',
  ],
  payerFailed: [
    'BOOKING_ROLLER_SHARING_COST_ASSIGNMENT_ERROR_MESSAGE',
    'Leider konnte die Kontierung nicht geändert werden.',
  ],
};

export const scooterTexts = ({ mobilityType }: Pick<Booking, 'mobilityType'>): ScooterTexts =>
  mobilityType === 'ROLLER_SHARING' ? ROLLER : SCOOTER;
