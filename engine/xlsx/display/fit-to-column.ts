// Fits a cell's text into the width of its column.
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { chooseSection, unshowable } from '#formats/number-format/format-number.ts';
import { formatGeneralFit } from '#formats/number-format/general-text.ts';
import { FILL_MARKER } from '#formats/number-format/marks.ts';
import { parseFormat } from '#formats/number-format/parse.ts';
import type { Cell } from '#xlsx/model/cell.ts';

/** The width of a text in the cell's font, in the unit of the column's width. */
export type MeasureText = (text: string) => number;

export interface FilledText {
  /** Painted from the left: the text before the fill, and its character as often as there is room. */
  readonly lead: string;
  /** Painted up to the right edge. */
  readonly tail: string;
}

/** Where a text with a fill mark goes in that width; nothing for a text without one. */
export function expandFill(text: string, width: number, measure: MeasureText): FilledText | undefined {
  const mark = text.indexOf(FILL_MARKER);
  if (mark < 0 || mark + 1 >= text.length) return undefined;
  const fill = String.fromCodePoint(text.codePointAt(mark + 1)!);
  const before = text.slice(0, mark);
  const tail = text.slice(mark + 1 + fill.length).replaceAll(FILL_MARKER, '');
  const free = width - measure(before + tail);
  if (free < 0) return { lead: hashes(width, measure), tail: '' };
  const each = measure(fill);
  return { lead: before + fill.repeat(each > 0 ? Math.floor(free / each) : 0), tail };
}

/** As many "#" as fit, at least one. */
function hashes(width: number, measure: MeasureText): string {
  return '#'.repeat(Math.max(Math.floor(width / measure('#')), 1));
}

/**
 * What the grid paints of a cell's text in a column of that width. Texts stay whole, since they may run over their
 * neighbors; General numbers lose digits; everything else that doesn't fit becomes "###".
 */
export function fitCellText(
  cell: Cell,
  text: string,
  width: number,
  measure: MeasureText,
  locale = 'en-US',
): string {
  const { value, valueType, style } = cell;
  if (typeof value === 'string' && valueType !== 'e') return text;
  const fits = () => (measure(text) <= width ? text : hashes(width, measure));
  if (typeof value !== 'number') return fits();
  if (text === unshowable) return hashes(width, measure);
  const format = parseFormat(style.numberFormat);
  const general = format.general || chooseSection(format, value)?.section.kind === 'general';
  if (!general) return fits();
  const room = Math.max(Math.floor(width / measure('0')), 1);
  // Points and minus signs are narrower than digits.
  if (text.length <= room || measure(text) <= width) return text;
  const sign = value < 0 ? '-' : '';
  const shortened = (characters: number) => {
    const shown = formatGeneralFit(Math.abs(value), characters - sign.length);
    return shown === undefined ? undefined : sign + shown.replace('.', punctuationOf(locale).decimal);
  };
  const longest = shortened(room + 1);
  if (longest !== undefined && measure(longest) <= width) return longest;
  const shown = shortened(room);
  if (shown !== undefined) return shown;
  return Math.abs(value) < 0.5 && room > sign.length ? `${sign}0` : hashes(width, measure);
}
