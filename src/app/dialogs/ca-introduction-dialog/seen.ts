/** Stored as "true" once somebody has seen the introduction on this device. */
export const USER_HAS_SEEN_CA_INTRODUCTION = 'USER_HAS_SEEN_CA_INTRODUCTION';
