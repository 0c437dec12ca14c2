// What one old file may ask for, so that a damaged or hostile one ends in time.

/** Shapes of one drawing; further ones are left out. */
export const MAX_SHAPES = 20_000;

/** Groups or tables in each other. */
export const MAX_DEPTH = 16;

/** Bytes that the compressed pictures of one file may come to. */
export const MAX_INFLATED = 256 * 1024 * 1024;
