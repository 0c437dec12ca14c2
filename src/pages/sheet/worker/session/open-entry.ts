// A cell, shape, equation or header that somebody types into, and notes and comments that are half written, as a copy against
// a crash holds them.
import { writeEquationIn } from '#pages/sheet/equations/equation-actions.ts';
import { editHeader } from '#pages/sheet/worker/actions/printing.ts';
import type { HeaderPlace } from '#pages/sheet/worker/pointer/tool.ts';
import { UserFacingError } from '#types/errors.ts';
import type { Box } from '#types/scene.ts';
import { cellOrBlank, setInput } from '#xlsx/edit/cells/enter.ts';
import { typeIntoShape } from '#xlsx/edit/objects/text/text-commands.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { TextRun } from '#xlsx/model/cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { SheetSession } from './sheet-session.ts';
import { cellInput } from './told-to-page/cell-input.ts';

export interface OpenEntry {
  readonly text: string;
  /** Its parts, where they have fonts of their own. */
  readonly runs?: readonly TextRun[];
}

/** What somebody writes into an object of the sheet in front. */
export type OpenText =
  | { readonly id: string; readonly text: string }
  | { readonly id: string; readonly markup: string; readonly size: Pick<Box, 'width' | 'height'> };

export interface BeingTyped {
  readonly entry?: OpenEntry;
  readonly texts?: readonly OpenText[];
  readonly header?: { readonly place: Pick<HeaderPlace, 'name' | 'section'>; readonly text: string };
  /** Notes, too. */
  readonly comments: readonly SheetEditRecord[];
}

export function withTyped(
  session: SheetSession,
  { entry, texts = [], header, comments }: BeingTyped,
): Workbook {
  const book = entry ? withOpenEntry(session, entry) : session.book;
  if (comments.length + texts.length === 0 && !header) return book;
  const draft = new WorkbookEditor(book, session.editor.options);
  for (const text of texts) {
    if ('markup' in text) writeEquationIn(draft, session, text);
    else typeIntoShape(draft, session.sheet, text.id, text.text);
  }
  if (header) editHeader({ editor: draft, sheet: draft.sheet(session.sheet.id) }, header.place, header.text);
  for (const comment of comments) {
    try {
      runRecord(draft, comment);
    } catch (error) {
      // Where the sheet takes no comment, the person hears of it when it is posted.
      if (!(error instanceof UserFacingError)) throw error;
    }
  }
  return draft.book;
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
