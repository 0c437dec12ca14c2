// A cell that somebody types into, as a copy against a crash holds it.
import { UserFacingError } from '#types/errors.ts';
import { cellOrBlank, setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { TextRun } from '#xlsx/model/cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { cellInput } from './cell-input.ts';
import type { SheetSession } from './sheet-session.ts';

export interface OpenEntry {
  readonly text: string;
  /** Its parts, where they have fonts of their own. */
  readonly runs?: readonly TextRun[];
}

/**
 * The workbook with the entry in its cell; a formula that isn't finished is a text there. Nothing is calculated now:
 * whoever opens the copy does that.
 */
export function withOpenEntry({ book, editor, typing }: SheetSession, { text, runs }: OpenEntry): Workbook {
  if (!typing) return book;
  const { sheet, row, column } = typing;
  if (cellInput(editor, editor.sheet(sheet), cellOrBlank(editor, sheet, row, column)).input === text)
    return book;
  const { calculation } = book;
  const draft = new WorkbookEditor(
    { ...book, calculation: { ...calculation, mode: 'manual' } },
    editor.options,
  );
  const isEntered = [text, `'${text}`].some(input => {
    try {
      setInput(draft, sheet, row, column, input, runs);
      return true;
    } catch (error) {
      if (error instanceof UserFacingError) return false;
      throw error;
    }
  });
  return isEntered ? { ...draft.book, calculation: { ...calculation, calculateOnOpen: true } } : book;
}
