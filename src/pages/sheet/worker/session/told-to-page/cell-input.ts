// What a cell holds as somebody edits it.
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Cell, TextRun } from '#xlsx/model/cell.ts';
import { isFormulaHidden } from '#xlsx/model/hidden-formula.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

export interface CellInput {
  readonly input: string;
  /** The parts of the text, where they have fonts of their own. */
  readonly richText?: readonly TextRun[];
}

/** Nothing of a cell whose content a protected sheet hides. */
export function cellInput(editor: WorkbookEditor, sheet: Sheet, cell: Cell): CellInput {
  if (isFormulaHidden(sheet, cell)) return { input: '' };
  return { input: inputText(editor, cell, sheet), ...(cell.richText && { richText: cell.richText }) };
}
