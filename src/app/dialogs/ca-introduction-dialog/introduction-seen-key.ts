/** Storage key. "true" once the introduction has been closed on this device. */
export const USER_HAS_SEEN_CA_INTRODUCTION = 'USER_HAS_SEEN_CA_INTRODUCTION';
