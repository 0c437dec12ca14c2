// Replaces texts in what the formula bar shows of cells.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { UnlinkedBookError } from '#xlsx/entry/typed-formula.ts';
import { type FoundCell, searchedText } from './find-cells.ts';
import type { TextPattern } from './text-pattern.ts';

/** Gives how many cells changed. */
export function* replacing(
  editor: WorkbookEditor,
  pattern: TextPattern,
  replacement: string,
  cells: readonly FoundCell[],
): Paced<number> {
  let changed = 0;
  for (const [at, { sheet: id, row, column }] of cells.entries()) {
    if (at % pauseEvery === pauseEvery - 1) yield at / cells.length;
    const sheet = editor.sheet(id);
    const cell = sheet.cells.at(row, column);
    // What a formula beside it gave isn't its own.
    const text = cell && !cell.spilled ? searchedText(editor, sheet, cell) : '';
    const next = text && pattern.replaced(text, replacement);
    if (next === text) continue;
    try {
      setInput(editor, sheet, row, column, next);
      changed++;
    } catch (error) {
      // A formula that would read an unknown workbook stays as it is, and the others change.
      if (!(error instanceof UnlinkedBookError)) throw error;
    }
  }
  return changed;
}
