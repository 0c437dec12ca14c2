// Values that a person typed instead of naming cells: {1,2,,4} or {"Q1, early",Q2}.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** Typed values that a chart can't take. */
class TypedValuesError extends UserFacingError {
  override name = 'TypedValuesError';
}

export interface TypedValue {
  /** Empty where nothing stands between two commas. */
  readonly text: string;
  readonly isNumber: boolean;
}

const number = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;
const isNumber = (text: string) => number.test(text) && Number.isFinite(Number(text));

/** Rows follow each other, and the braces may be missing. */
export function typedValues(text: string): readonly TypedValue[] {
  const body = text.trim().replace(/^\{([\s\S]*)\}$/, '$1');
  if (body.trim() === '') return [];
  const item = /\s*(?:"((?:[^"]|"")*)"\s*|((?:[^",;][^,;]*)?))(?:[,;]|($))/y;
  const values: TypedValue[] = [];
  for (;;) {
    const found = item.exec(body);
    if (!found) throw new TypedValuesError(tr('The array constant isn’t valid.'));
    const [, quoted, plain = '', end] = found;
    const value = plain.trim();
    values.push(
      quoted === undefined
        ? { text: value, isNumber: isNumber(value) }
        : { text: quoted.replaceAll('""', '"'), isNumber: false },
    );
    if (end !== undefined) return values;
  }
}

/** The same for values that are to be drawn. */
export function typedNumbers(text: string): readonly TypedValue[] {
  const values = typedValues(text);
  if (values.some(value => value.text !== '' && !value.isNumber))
    throw new TypedValuesError(tr('The values must be numbers.'));
  return values;
}

/** As a person would type them; `areNames` even where they look like numbers. */
export function typedText(values: readonly (string | undefined)[], areNames: boolean): string {
  const written = values.map((value = '') =>
    (areNames && isNumber(value)) || /[,;"{}]|^\s|\s$/.test(value)
      ? `"${value.replaceAll('"', '""')}"`
      : value,
  );
  return `{${written.join()}}`;
}
