// Links of the selected cells.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { hyperlinkAt, type LinkTarget } from '#xlsx/edit/cells/hyperlinks.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';

/** What the dialog begins with. */
export interface AskedLink extends LinkTarget {
  readonly text: string;
  readonly isNew: boolean;
}

export function linkToAsk({ editor, book, sheet, selection }: SheetSession): AskedLink {
  const { row, column } = selection.active;
  const cell = sheet.cells.at(row, column);
  const link = hyperlinkAt(book, sheet, row, column);
  // A formula's result isn't offered as text to edit: a cell with a formula gives an empty text,
  // just as a missing cell does.
  const text = cell && cell.formula === undefined ? inputText(editor, cell) : '';
  // Without a link the spread adds nothing, so only the text and the flag are set.
  return { ...link, text, isNew: link === undefined };
}
