// Page setup of the sheet in front.
import type { SheetSession } from '#pages/sheet/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { type PageSetupPatch, updatePageSetup } from '#xlsx/edit/page-setup/update-page-setup.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';

export function setUpPage({ editor, sheet }: SheetSession, patch: PageSetupPatch): void {
  updatePageSetup(editor, sheet, patch);
}

/** The selection, or with `add` also what was chosen before; `clear` prints the whole sheet again. */
export function choosePrintArea(
  { editor, sheet, selection }: SheetSession,
  how: 'set' | 'add' | 'clear',
): void {
  const before = how === 'add' ? readPageSetup(editor.book, sheet).printArea : [];
  const printArea = how === 'clear' ? [] : [...before, ...selection.ranges];
  const label = { set: tr('Set Print Area'), add: tr('Add to Print Area'), clear: tr('Clear Print Area') }[
    how
  ];
  updatePageSetup(editor, sheet, { printArea }, label);
}

/** Breaks stand above and before the active cell. */
export function changeBreaks(
  { editor, sheet, selection }: SheetSession,
  how: 'insert' | 'remove' | 'reset',
): void {
  const { rowBreaks, columnBreaks } = readPageSetup(editor.book, sheet);
  const { row, column } = selection.active;
  const label = {
    insert: tr('Insert Page Break'),
    remove: tr('Remove Page Break'),
    reset: tr('Reset Page Breaks'),
  }[how];
  const changed = (breaks: readonly number[], line: number) => {
    if (how === 'reset') return [];
    const others = breaks.filter(id => id !== line - 1);
    return how === 'insert' ? [...others, line - 1] : others;
  };
  updatePageSetup(
    editor,
    sheet,
    { rowBreaks: changed(rowBreaks, row), columnBreaks: changed(columnBreaks, column) },
    label,
  );
}

/** The rows and columns of the selection are printed on every page; whole rows give rows only. */
export function chooseTitles(
  { editor, sheet, selection }: SheetSession,
  axis: 'row' | 'column' | 'none',
): void {
  const [{ top, left, bottom, right }] = selection.ranges;
  const { titleRows: rows, titleColumns: columns } = readPageSetup(editor.book, sheet);
  const titleRows = rows ? ([rows.first, rows.last] as const) : null;
  const titleColumns = columns ? ([columns.first, columns.last] as const) : null;
  const chosen = {
    row: { titleRows: [top, bottom] as const, titleColumns },
    column: { titleRows, titleColumns: [left, right] as const },
    none: { titleRows: null, titleColumns: null },
  }[axis];
  updatePageSetup(editor, sheet, chosen, tr('Print Titles'));
}

/** Lines show where pages end, until they are asked for again. */
export function togglePages(session: SheetSession): void {
  session.showsPages = !session.showsPages;
  session.options.changed();
}
