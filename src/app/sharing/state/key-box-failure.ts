/** Failures of a car's key box that have no `CloudboxxError`, but a text of their own. */
export const KeyBoxFailure = {
  /** There is no box with this name near the phone. */
  NOT_FOUND: 'DEVICE NOT FOUND',
  /** The connection was lost while the box was opening the car, so its doors may be open. */
  OPENING_INTERRUPTED: 'OPENING INTERRUPTED',
} as const;
