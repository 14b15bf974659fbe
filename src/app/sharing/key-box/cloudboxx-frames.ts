import { hmac } from '@noble/hashes/hmac.js';
import { sha1 } from '@noble/hashes/legacy.js';

/** One bit each. */
export const CloudboxxCommand = {
  CENTRAL_LOCK_CLOSE: 1,
  CENTRAL_LOCK_OPEN: 2,
  IMMOBILIZER_LOCK: 4,
  IMMOBILIZER_UNLOCK: 8,
} as const;
export type CloudboxxCommand = (typeof CloudboxxCommand)[keyof typeof CloudboxxCommand];

/** What a frame of the token has room for, beside the number of bytes that are still to come. */
const ROOM = 18;
const HEADER = 10;
const SIGNATURE = 10;

export const fromBase64 = (text: string): Uint8Array =>
  Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0));
export const toBase64 = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes));

/** The token that says who may open the car, in pieces that one write can carry. */
export function getCloudboxxBluetoothToken(token: string): readonly Uint8Array[] {
  const bytes = fromBase64(token);
  return Array.from({ length: Math.ceil(bytes.length / ROOM) }, (_, index) => {
    const rest = bytes.length - index * ROOM;
    return Uint8Array.of(rest & 255, rest >> 8, ...bytes.slice(index * ROOM, (index + 1) * ROOM));
  });
}

export const hmacSha1 = (message: Uint8Array, key: Uint8Array): Uint8Array =>
  hmac(sha1, key, message);

/** The box obeys only who has signed the challenge that it has just given. */
export function prepareCloudboxxCommand(
  command: CloudboxxCommand,
  challenge: Uint8Array,
  sessionKey: string,
): Uint8Array {
  const header = new Uint8Array(HEADER);
  new DataView(header.buffer).setInt32(0, command, true);
  const signature = hmacSha1(Uint8Array.of(...header, ...challenge), fromBase64(sessionKey));
  return Uint8Array.of(...header, ...signature.slice(0, SIGNATURE));
}
