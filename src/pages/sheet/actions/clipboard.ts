// Copy, cut and paste of the selected cells.
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import type { SheetSession } from '#pages/sheet/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { cellsOfText, htmlOfCells, textOfCells } from '#xlsx/edit/clipboard/clipboard-text.ts';
import { type CopiedCells, type PasteKind, pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { copiedRows } from '#xlsx/edit/data/filters/copied-rows.ts';
import { type PasteSpecialOptions, pasteSpecial } from '#xlsx/edit/data/pasting/paste-special.ts';

/**
 * Turns the selected area into text and HTML for use elsewhere, and notes in session.copied which
 * cells they were, for pasting here. Pasting one's own cells goes through copiedCells, which
 * settles whether hidden rows come along, while plain text is entered cell by cell without that
 * note. Each paste makes its edits inside session.change and selects the filled range afterwards.
 */
export interface CopiedText {
  readonly text: string;
  readonly html?: string;
}

export function copySelection(session: SheetSession): CopiedText {
  return copied(session, false);
}

export function cutSelection(session: SheetSession): CopiedText {
  return copied(session, true);
}

function copied(session: SheetSession, cut: boolean): CopiedText {
  const { selection, sheet, book, options } = session;
  // Refused before session.copied is set, so an earlier copy stays available.
  if (selection.ranges.length > 1) {
    throw new UserFacingError(tr('Several areas can’t be copied at once. Select one area.'));
  }
  const [range] = selection.ranges;
  // The book is kept along with the range, because a later paste reads the cells from this one and
  // not from session.book.
  session.copied = { sheet: sheet.id, ranges: [range], book, cut };
  options.changed();
  const look = { date1904: book.date1904, locale: options.locale, builtinDateLocale: options.locale };
  // The same choice as in copiedCells, so that the text holds the same rows as a paste within the
  // program.
  const seen = cut ? { sheet, range } : copiedRows(sheet, range);
  const html = htmlOfCells(seen.sheet, seen.range, look);
  return { text: textOfCells(seen.sheet, seen.range, look), ...(html && { html }) };
}

/** What was cut moves with its hidden rows; of what was copied, only the rows that were seen count. */
function copiedCells({ book, sheet: id, ranges, cut }: NonNullable<SheetSession['copied']>): CopiedCells {
  const [range] = ranges;
  const source = book.sheets.find(sheet => sheet.id === id);
  if (cut || !source) return { book, sheet: id, range, cut };
  const seen = copiedRows(source, range);
  // Getting the same sheet back means that no rows were dropped, and the range holds as it is.
  if (seen.sheet === source) return { book, sheet: id, range, cut };
  const sheets = book.sheets.map(sheet => (sheet === source ? seen.sheet : sheet));
  return { book: { ...book, sheets }, sheet: id, range: seen.range, cut };
}

/** The cells that were copied here; a cut moves them, once. */
export function pasteOwn(session: SheetSession, kind: PasteKind): void {
  const { copied: source, selection, editor, sheet } = session;
  if (!source) return;
  const target = session.change(tr('Paste'), () =>
    pasteCells(editor, sheet, selection.ranges[0], copiedCells(source), kind),
  );
  // A cut is used up by one paste, while a copy can be pasted again.
  session.copied = source.cut ? undefined : source;
  session.select(selectedRange(target, { row: target.top, column: target.left }), true);
}

/** What was cut moves whole, so only copied cells can be pasted in parts. */
export function pastePart(session: SheetSession, options: PasteSpecialOptions): void {
  const { copied: source, selection, editor, sheet } = session;
  // Unlike pasteOwn, which does nothing without a copy, this tells the user why it can't go on.
  if (!source || source.cut) throw new UserFacingError(tr('Copy cells first, then paste a part of them.'));
  const copied = copiedCells(source);
  const target = session.change(tr('Paste Special'), () =>
    pasteSpecial(editor, sheet, selection.ranges[0], copied, options),
  );
  session.copied = source;
  session.select(selectedRange(target, { row: target.top, column: target.left }), true);
}

/** Text from elsewhere, as if each cell was typed. */
export function paste(session: SheetSession, text: string): void {
  const { editor, sheet, selection } = session;
  const rows = cellsOfText(text);
  const { top, left } = selection.ranges[0];
  // Rows may differ in length. Rows of two and one cells pasted at B2 fill B2, C2 and B3; the
  // selection becomes B2:C3, and C3 keeps what it held.
  const columns = Math.max(...rows.map(row => row.length));
  session.change(tr('Paste'), () => {
    for (const [down, cells] of rows.entries()) {
      for (const [across, cell] of cells.entries()) setInput(editor, sheet, top + down, left + across, cell);
    }
  });
  session.select(
    selectedRange({ top, left, bottom: top + rows.length - 1, right: left + columns - 1 }),
    true,
  );
}
