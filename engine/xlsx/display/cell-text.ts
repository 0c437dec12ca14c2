// The text that a cell shows.
import { type DisplayOptions, formatNumberValueWithFill } from '#formats/number-format/display-text.ts';
import { withoutMarks } from '#formats/number-format/marks.ts';
import { localValueName } from '#xlsx/formula/localized/value-names.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** How the window shows texts: the language of punctuation, and the region whose built-in dates it has. */
export interface CellLook extends Omit<DisplayOptions, 'builtinNumberFormat'> {
  /** The language of truth values and errors, and of functions where a sheet shows its formulas; English without one. */
  readonly formulaLanguage?: string;
  /** What stands in the place of every error. */
  readonly errorText?: string;
}

/** How somebody sees cells who writes by that region and types formulas in that language. */
export const lookFor = (
  { date1904 }: Pick<Workbook, 'date1904'>,
  { locale, formulaLanguage }: { readonly locale?: string; readonly formulaLanguage?: string },
): CellLook => ({
  date1904,
  ...(locale && { locale, builtinDateLocale: locale }),
  ...(formulaLanguage && { formulaLanguage }),
});

/**
 * The cell's text for its painter, with marks for a fill and for blanks as wide as digits (`marks.ts` of the number
 * formats tells them).
 */
export function formatCellText(cell: Cell, look: CellLook = {}): string {
  const { value, valueType, style } = cell;
  const { formulaLanguage } = look;
  if (valueType === 'e') return look.errorText ?? localValueName(String(value), formulaLanguage);
  if (typeof value === 'boolean') return localValueName(value ? 'TRUE' : 'FALSE', formulaLanguage);
  if (typeof value === 'string' && style.numberFormat === 'General') return value;
  return formatNumberValueWithFill(value, style.numberFormat, {
    ...look,
    builtinNumberFormat: style.builtinNumberFormat,
  });
}

/** The cell's text as it is searched, compared and exported. */
export function formatCell(cell: Cell, look: CellLook = {}): string {
  return withoutMarks(formatCellText(cell, look));
}
