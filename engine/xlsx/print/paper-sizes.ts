// The papers that files name by number, upright and in points.

const inches = (width: number, height: number) => [width * 72, height * 72] as const;
/**
 * Two sides in millimeters as points, 72 to the inch of 25.4 mm: 210 by 297 becomes about 595.28
 * by 841.89.
 */
const millimeters = (width: number, height: number) => [(width * 72) / 25.4, (height * 72) / 25.4] as const;

/**
 * Numbers without an entry here, such as 21, give undefined, and `readPageSetup` then takes the
 * sides of entry 9, so that one has to stay. Sides are stored for a page that isn't turned;
 * `readPageSetup` swaps them for landscape, so a turned paper needs no entry of its own.
 */
export const paperSizes: Readonly<Record<number, readonly [width: number, height: number]>> = {
  1: inches(8.5, 11),
  2: inches(8.5, 11),
  3: inches(11, 17),
  4: inches(17, 11),
  5: inches(8.5, 14),
  6: inches(5.5, 8.5),
  7: inches(7.25, 10.5),
  8: millimeters(297, 420),
  9: millimeters(210, 297),
  10: millimeters(210, 297),
  11: millimeters(148, 210),
  12: millimeters(250, 353),
  13: millimeters(176, 250),
  14: inches(8.5, 13),
  15: millimeters(215, 275),
  16: inches(10, 14),
  17: inches(11, 17),
  18: inches(8.5, 11),
  19: inches(3.875, 8.875),
  20: inches(4.125, 9.5),
  27: millimeters(110, 220),
  28: millimeters(162, 229),
  30: millimeters(114, 162),
  33: millimeters(250, 353),
  34: millimeters(176, 250),
  37: inches(3.875, 7.5),
  66: millimeters(420, 594),
  70: millimeters(105, 148),
};

/** What a person chooses from. */
export const usualPapers = [
  [9, 'A4'],
  [8, 'A3'],
  [11, 'A5'],
  [1, 'Letter'],
  [5, 'Legal'],
  [3, 'Tabloid'],
] as const;
