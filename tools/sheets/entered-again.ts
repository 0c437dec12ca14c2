// The plain formulas of a workbook, each entered again as the formula bar shows it.
import { numberToText } from '#formats/number-format/general-text.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { changedSheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface EnteredAgain {
  readonly sheet: string;
  readonly before: Cell;
  readonly text: string;
  /** Nothing where the text was refused, with the reason beside it. */
  readonly now?: Cell;
  readonly refusal?: string;
  readonly equal: boolean;
}

const shown = (value: Cell['value']) => (typeof value === 'number' ? numberToText(value) : (value ?? ''));

/** Formulas that are arrays or data tables, and those in cells of text, are left out. */
export function* enteredAgain(book: Workbook): Generator<EnteredAgain> {
  const calculation = { ...book.calculation, mode: 'manual' as const };
  const sheets = book.sheets.map(sheet => changedSheet(sheet, { protection: undefined }));
  const editor = new WorkbookEditor(
    { ...book, calculation, sheets },
    { now: () => new Date(2026, 0, 5), random: () => 0.25 },
  );
  for (const { id, cells } of editor.book.sheets) {
    const formulas: Cell[] = [];
    cells.forEachFormula(cell => {
      if (!cell.array && !cell.dataTable && cell.style.numberFormat !== '@') formulas.push(cell);
    });
    for (const cell of formulas) yield oneAgain(editor, id, cell);
  }
}

function oneAgain(editor: WorkbookEditor, id: number, before: Cell): EnteredAgain {
  const { row, column, formula } = before;
  const sheet = editor.sheet(id);
  const text = inputText(editor, before, sheet);
  const tried = (change: () => void): Cell => {
    const back = editor.preview('', change);
    const cell = editor.sheet(id).cells.at(row, column)!;
    back?.();
    return cell;
  };
  try {
    // What the stored text gives by itself, since the stored result may be of another day.
    const own = tried(() => editor.putCell(id, { ...before, uncached: true }));
    const now = tried(() => {
      setInput(editor, id, row, column, '');
      setInput(editor, id, row, column, text);
    });
    const equal = now.formula === formula && !now.array && shown(now.value) === shown(own.value);
    return { sheet: sheet.name, before: own, text, now, equal };
  } catch (error) {
    const refusal = error instanceof Error ? error.message : String(error);
    return { sheet: sheet.name, before, text, refusal, equal: false };
  }
}
