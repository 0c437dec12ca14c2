// Characters that a formatted text holds for those who paint it.

/** Stands before the character that is repeated across the free width of the cell. */
export const FILL_MARKER = '\uE000';
/** A blank as wide as a digit, where a "?" has none to show. */
export const FIGURE_SPACE = '\u2007';
/** A blank as wide as the bar of a fraction that isn't shown. */
export const SLASH_SPACE = '\u2008';

/** The text as it is copied, compared and exported: fills gone, all blanks plain. */
export function withoutMarks(text: string): string {
  return text.replace(/\uE000[\s\S]?/gu, '').replace(/[\u2007\u2008]/g, ' ');
}
