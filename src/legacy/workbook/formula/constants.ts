// Constants of old formulas as they stand in new ones.
import { f64, u8, u16 } from '#legacy/shared/bytes.ts';
import { flaggedText } from '#legacy/workbook/records/texts.ts';
import { UnsupportedFormula } from './context.ts';

/**
 * Numbers that aren't listed become #N/A in `biffError`.
 */
const errors: Readonly<Record<number, string>> = {
  0: '#NULL!',
  7: '#DIV/0!',
  15: '#VALUE!',
  23: '#REF!',
  29: '#NAME?',
  36: '#NUM!',
  42: '#N/A',
};

/** The text of an error by its number in cells and formulas. */
export const biffError = (code: number): string => errors[code] ?? '#N/A';

/**
 * JavaScript writes 1e+21 where formulas have 1E+21.
 */
export const formulaNumber = (value: number): string => String(value).replace('e', 'E');

/**
 * Quotes within the text are doubled, so a"b becomes "a""b".
 */
export const formulaString = (text: string): string => `"${text.replaceAll('"', '""')}"`;

/** A list of values in braces, and the place behind it in the formula's extra data. */
export function arrayConstant(rgcb: Uint8Array, at: number): { readonly text: string; readonly end: number } {
  if (at + 3 > rgcb.length) throw truncated();
  // Both counts are stored less one: a byte 2 and a word 1 mean three columns and two rows, such
  // as {1,2,3;4,5,6}.
  const columns = u8(rgcb, at) + 1;
  const rowCount = u16(rgcb, at + 1) + 1;
  let end = at + 3;
  const rows: string[] = [];
  for (let row = 0; row < rowCount; row++) {
    const values: string[] = [];
    for (let column = 0; column < columns; column++) {
      // The length of a text varies, so each value tells where the next one starts.
      const value = arrayValue(rgcb, end);
      values.push(value.text);
      end = value.end;
    }
    rows.push(values.join(','));
  }
  return { text: `{${rows.join(';')}}`, end };
}

function arrayValue(rgcb: Uint8Array, at: number): { readonly text: string; readonly end: number } {
  const type = rgcb[at];
  // A type byte and eight bytes of data, which holds for all values but texts.
  const end = at + 9;
  // For a text only its four leading bytes can be checked here: the type, two of length and a
  // flag. Its end is checked once it has been read.
  if (type === undefined || (type === 2 ? at + 4 : end) > rgcb.length) throw truncated();
  switch (type) {
    case 0:
      // An empty value is written as an empty text, so that the values behind it keep their
      // columns.
      return { text: '""', end };
    case 1:
      return { text: formulaNumber(f64(rgcb, at + 1)), end };
    case 2: {
      const found = flaggedText(rgcb, at + 3, u16(rgcb, at + 1));
      if (found.end > rgcb.length) throw truncated();
      return { text: formulaString(found.text), end: found.end };
    }
    case 4:
      return { text: rgcb[at + 1] ? 'TRUE' : 'FALSE', end };
    case 16:
      return { text: biffError(rgcb[at + 1]!), end };
    default:
      throw new UnsupportedFormula(`array constant type ${type}`);
  }
}

const truncated = () => new UnsupportedFormula('truncated array constant');
