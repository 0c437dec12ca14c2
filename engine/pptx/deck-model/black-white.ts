// How a shape may ask to be shown where there are no colors, as files call it.
export const blackWhiteModes = [
  'auto',
  'gray',
  'ltGray',
  'invGray',
  'grayWhite',
  'blackGray',
  'blackWhite',
  'black',
  'white',
  'hidden',
  'clr',
] as const;

export type BlackWhiteMode = (typeof blackWhiteModes)[number];
