// How wide columns are for the texts of a file, counted in characters: measuring them all would take longer than to read
// the file.

/** Only so many rows are looked at. */
export const measuredRows = 1000;
/** Texts of fewer characters fit a column that nobody sized, also on paper, where it is narrower. */
export const usualWidth = 8;
const widest = 60;
const besideText = 1.7;

/** The width of a column whose longest text has so many characters. */
export const widthForText = (length: number): number => Math.min(length + besideText, widest);
