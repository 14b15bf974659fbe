/** Numbers, blanks and strokes, but no letter. */
export const CHIP_CARD = '[^a-zA-Z]+';
