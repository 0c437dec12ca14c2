// The same entry in every cell of some areas, as Ctrl+Enter gives it; formulas follow their cells.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { shownFormula, storedFormula } from '#xlsx/entry/typed-formula.ts';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { mergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import { cellCount, type Position, type Range } from '#xlsx/model/address.ts';
import { type Sheet, tableAt } from '#xlsx/model/sheet.ts';
import { setInput } from './enter.ts';
import { extendTotals } from './extend-totals.ts';
import { refuseTooManyCells } from './too-many-cells.ts';

/** The formula as it can be typed in any cell: columns of the table that it was typed in get the table's name. */
function withTable({ book, options }: WorkbookEditor, sheet: Sheet, at: Position, typed: string): string {
  const table = typed.includes('[') ? tableAt(sheet, at.row, at.column) : undefined;
  return table ? shownFormula(storedFormula(typed, book, options, table.name), book, options) : typed;
}

/** Cells behind merged ones stay blank: sums would count them. Fails for more cells than a workbook can well hold. */
export function* enteringInAll(
  editor: WorkbookEditor,
  sheet: Sheet,
  areas: readonly Range[],
  active: Position,
  text: string,
): Paced<void> {
  const count = areas.reduce((sum, area) => sum + cellCount(area), 0);
  refuseTooManyCells(count);
  const isFormula = text.startsWith('=') && text.length > 1;
  const moved = isFormula ? formulaTranslator(withTable(editor, sheet, active, text.slice(1))) : undefined;
  const merges = mergeIndex(editor.sheet(sheet).merges);
  const old = editor.sheet(sheet).cells.fork();
  let done = 0;
  for (const area of areas) {
    const { top, left, bottom, right } = area;
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) {
        if (++done % pauseEvery === 0) yield done / count;
        const merge = merges.at(row, column);
        if (merge && (merge.top !== row || merge.left !== column)) continue;
        const own = moved ? `=${moved(row - active.row, column - active.column)}` : text;
        setInput(editor, sheet, row, column, own);
      }
    }
    extendTotals(editor, sheet, old, area);
  }
}
