// Links of the selected cells.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import {
  hyperlinkAt,
  insertHyperlink,
  type LinkTarget,
  removeHyperlinks,
} from '#xlsx/edit/cells/hyperlinks.ts';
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
  const text = cell && cell.formula === undefined ? inputText(editor, cell) : '';
  return { ...link, text, isNew: link === undefined };
}

/** An empty cell shows the text, or else the address; what a formula gives stays. */
export function putLink(session: SheetSession, target: LinkTarget, text: string): void {
  const { editor, sheet, selection } = session;
  const { row, column } = selection.active;
  const cell = { top: row, left: column, bottom: row, right: column };
  const isFormula = sheet.cells.at(row, column)?.formula !== undefined;
  const shown = text || target.address || target.location;
  insertHyperlink(editor, sheet, cell, target, isFormula && !text ? undefined : shown);
}

/** With their look, or without it. */
export function removeLinks({ editor, sheet, selection }: SheetSession, withLook: boolean): void {
  removeHyperlinks(editor, sheet, selection.ranges, withLook);
}
