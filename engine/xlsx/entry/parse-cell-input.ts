// What a text means that somebody types into a cell.
import { parseNumeric } from '#formats/typed/typed-number.ts';
import { tokenize } from '#xlsx/formula/language/tokenize.ts';
import { englishValueName } from '#xlsx/formula/localized/value-names.ts';
import type { CellValue, ValueType } from '#xlsx/model/cell.ts';

export type CellInput =
  | { readonly kind: 'empty' }
  | {
      readonly kind: 'value';
      readonly value: CellValue;
      readonly valueType: ValueType;
      /** The format that the text implies, such as that of a date. */
      readonly numberFormat?: string;
      /** It was typed behind an apostrophe, so it is text whatever it looks like. */
      readonly quoted?: true;
    }
  /** As typed, without the equals sign. */
  | { readonly kind: 'formula'; readonly formula: string };

const errorText = /^#(?:NULL!|DIV\/0!|VALUE!|REF!|NAME\?|NUM!|N\/A)$/i;

/**
 * Reads a typed entry. Numbers and dates follow the region of `locale`; truth values and errors have the names of the
 * language in which formulas are typed, or English ones.
 */
export function parseCellInput(
  text: string,
  date1904 = false,
  locale?: string,
  formulaLanguage?: string,
): CellInput {
  if (text === '') return { kind: 'empty' };
  if (text.startsWith("'")) return { kind: 'value', value: text.slice(1), valueType: 's', quoted: true };
  if (text.startsWith('=') && text.length > 1) return { kind: 'formula', formula: text.slice(1) };
  const trimmed = text.trim();
  const number = parseNumeric(trimmed, date1904 ? 1904 : 1900, locale);
  if (number) return { kind: 'value', value: number.value, valueType: 'n', numberFormat: number.format };
  const named = englishValueName(trimmed, formulaLanguage);
  if (/^(?:true|false)$/i.test(named)) return { kind: 'value', value: named.length === 4, valueType: 'b' };
  if (errorText.test(named)) return { kind: 'value', value: named.toUpperCase(), valueType: 'e' };
  if (isSignedFormula(trimmed)) return { kind: 'formula', formula: trimmed };
  return { kind: 'value', value: text, valueType: 's' };
}

const sum = /^[+-]\s*\(*[\d.,]+%?(?:\s*[)]*\s*[-+*/^]\s*[+-]?\s*\(*[\d.,]+%?)+\s*\)*$/;

/**
 * An entry by hand such as "+1200+350" with its equals sign; any other text as it is. In texts from elsewhere such a thing
 * may be the number of a telephone.
 */
export function withTypedSum(text: string, date1904 = false, locale?: string): string {
  if (!sum.test(text.trim())) return text;
  const read = parseCellInput(text, date1904, locale);
  return read.kind === 'value' && read.valueType === 's' ? `=${text.trim()}` : text;
}

/** "+A1" and "-SUM(B:B)" are formulas too, but "- see below" is a text. */
function isSignedFormula(text: string): boolean {
  if (!/^[+-][^\s+-]/.test(text)) return false;
  try {
    const tokens = tokenize(text);
    const operands = tokens.filter(token => !['space', 'operator', 'paren', 'comma'].includes(token.type));
    const isReference = operands.some(token => token.type === 'ref' || token.type === 'function');
    return (
      isReference && operands.every(token => token.type !== 'name') && !tokens.some(t => t.type === 'space')
    );
  } catch {
    return false;
  }
}
