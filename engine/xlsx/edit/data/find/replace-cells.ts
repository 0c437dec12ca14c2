// Replaces texts in what the formula bar shows of cells.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { UnlinkedBookError, unlinkedBooks } from '#xlsx/entry/typed-formula.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import { reportsArea } from '#xlsx/pivots/reports.ts';
import { type FoundCell, searchedText } from './find-cells.ts';
import type { TextPattern } from './text-pattern.ts';

/** Nothing for a cell that stays as it is. */
function replacedText(
  editor: WorkbookEditor,
  { sheet: id, row, column }: FoundCell,
  pattern: TextPattern,
  replacement: string,
): string | undefined {
  const sheet = editor.sheet(id);
  const cell = sheet.cells.at(row, column);
  // What a formula beside it gave isn't its own.
  const text = cell && !cell.spilled ? searchedText(editor, sheet, cell) : '';
  const next = text && pattern.replaced(text, replacement);
  return next === text ? undefined : next;
}

/** Other workbooks that formulas would name then, and that this one isn't linked to yet. */
export function newlyNamedBooks(
  editor: WorkbookEditor,
  pattern: TextPattern,
  replacement: string,
  cells: readonly FoundCell[],
): ReadonlySet<string> {
  const files = new Set<string>();
  for (const each of cells) {
    const { formula } = editor.sheet(each.sheet).cells.at(each.row, each.column) ?? {};
    if (!formula?.includes('[') && !replacement.includes('[')) continue;
    const next = replacedText(editor, each, pattern, replacement);
    if (!next?.startsWith('=')) continue;
    for (const file of unlinkedBooks(next.slice(1), editor.book, editor.options)) files.add(file);
  }
  return files;
}

/**
 * Gives how many cells changed. `written` has the last word on what comes into a cell. Of several, those of PivotTables stay:
 * they show what their source holds once it is read again.
 */
export function* replacing(
  editor: WorkbookEditor,
  pattern: TextPattern,
  replacement: string,
  cells: readonly FoundCell[],
  written = (text: string) => text,
): Paced<number> {
  let changed = 0;
  const reports = new Map<number, readonly Range[]>();
  const areReported = ({ sheet, row, column }: FoundCell) => {
    const known = reports.get(sheet) ?? reportsArea(editor.book, editor.sheet(sheet));
    reports.set(sheet, known);
    return known.some(area => rangeHolds(area, row, column));
  };
  for (const [at, found] of cells.entries()) {
    if (at % pauseEvery === pauseEvery - 1) yield at / cells.length;
    if (cells.length > 1 && areReported(found)) continue;
    const next = replacedText(editor, found, pattern, replacement);
    if (next === undefined) continue;
    try {
      setInput(editor, editor.sheet(found.sheet), found.row, found.column, written(next));
      changed++;
    } catch (error) {
      // A formula that would read an unknown workbook stays as it is, and the others change.
      if (!(error instanceof UnlinkedBookError)) throw error;
    }
  }
  return changed;
}
