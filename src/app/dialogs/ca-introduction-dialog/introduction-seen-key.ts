/** The storage key for "true" once the introduction has been read on this device. */
export const USER_HAS_SEEN_CA_INTRODUCTION = 'USER_HAS_SEEN_CA_INTRODUCTION';
