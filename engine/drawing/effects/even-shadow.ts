// The usual outer shadow, for whoever makes one.

/** As large as its shape, neither skewed nor turned with it; where it falls and how it looks is still to say. */
export const evenShadow = {
  kind: 'outerShadow',
  scaleX: 1,
  scaleY: 1,
  skewXDeg: 0,
  skewYDeg: 0,
  rotateWithShape: false,
} as const;
