// A number that is entered right behind the numbers of a total belongs to them, as when somebody inserted a row for it.
import { isDateFormat } from '#formats/number-format/format-number.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import type { Position } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

/** So many blank cells may still lie before the total. */
const mostBlank = 100;

/**
 * Formulas below the cell, or to its right, whose range ends right before it take it in where it holds a number of that
 * kind. Call it within the step that writes into a blank cell.
 */
export function extendTotals(editor: WorkbookEditor, ref: SheetRef, written: Position): void {
  const { cells, protection } = editor.sheet(ref);
  const isDate = (cell: Cell | undefined) => cell !== undefined && isDateFormat(cell.style.numberFormat);
  const entry = cells.at(written.row, written.column);
  if (protection || typeof entry?.value !== 'number' || entry.formula !== undefined) return;
  for (const axis of ['row', 'column'] as const) {
    const at = (distance: number) => {
      const place = { ...written, [axis]: written[axis] + distance };
      return cells.at(place.row, place.column);
    };
    if (isDate(at(-1)) !== isDate(entry)) continue;
    let distance = 1;
    while (distance < mostBlank && isBlank(at(distance))) distance++;
    // A sum often has an average or a count beside it.
    for (let cell = at(distance); cell?.formula !== undefined && !cell.array; cell = at(++distance)) {
      const formula = extended(cell.formula, written, axis);
      if (formula !== cell.formula) editor.putCell(ref, { ...cell, formula, uncached: true });
    }
  }
}

function extended(formula: string, written: Position, axis: 'row' | 'column'): string {
  const beside = axis === 'row' ? 'column' : 'row';
  const takesIn = ({ sheet, start, end }: FormulaReference) =>
    sheet === undefined &&
    end?.[axis] === written[axis] - 1 &&
    (start[axis] ?? written[axis]) < written[axis] &&
    start[beside] === written[beside] &&
    end[beside] === written[beside];
  try {
    return mapReferences(formula, reference =>
      takesIn(reference) ? { ...reference, end: { ...reference.end!, [axis]: written[axis] } } : reference,
    );
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
