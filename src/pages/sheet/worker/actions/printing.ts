// Page setup of the sheet in front.
import { hasWholeColumns, hasWholeRows } from '#pages/sheet/selection/selection.ts';
import type { HeaderPlace } from '#pages/sheet/worker/pointer/tool.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { addToPrintArea, insertPageBreak } from '#xlsx/edit/page-setup/page-breaks.ts';
import { type PageSetupPatch, updatePageSetup } from '#xlsx/edit/page-setup/update-page-setup.ts';
import type { ViewMode } from '#xlsx/model/sheet.ts';
import { joinHeaderFooter, splitHeaderFooter, storedFields } from '#xlsx/print/headers/header-codes.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';

export function setUpPage({ editor, sheet }: SheetSession, patch: PageSetupPatch): void {
  updatePageSetup(editor, sheet, patch);
}

/** A part of a header or footer as a person typed it. */
export function editHeader(
  { editor, sheet }: SheetSession,
  { name, section }: Pick<HeaderPlace, 'name' | 'section'>,
  text: string,
): void {
  const { headerFooter } = readPageSetup(editor.book, sheet);
  const parts = { ...splitHeaderFooter(headerFooter[name]), [section]: storedFields(text) };
  const label = name.endsWith('Header') ? tr('Header') : tr('Footer');
  updatePageSetup(editor, sheet, { headerFooter: { [name]: joinHeaderFooter(parts) } }, label);
}

/** The selection, or with `add` also what was chosen before; `clear` prints the whole sheet again. */
export function choosePrintArea(
  { editor, sheet, selection }: SheetSession,
  how: 'set' | 'add' | 'clear',
): void {
  if (how === 'add') addToPrintArea(editor, sheet, selection.ranges);
  else if (how === 'set')
    updatePageSetup(editor, sheet, { printArea: selection.ranges }, tr('Set Print Area'));
  else updatePageSetup(editor, sheet, { printArea: [] }, tr('Clear Print Area'));
}

/** Breaks stand above and before the active cell; a selected row or column gets only its own. */
export function changeBreaks(
  { editor, sheet, selection }: SheetSession,
  how: 'insert' | 'remove' | 'reset',
): void {
  const { active, ranges } = selection;
  if (how === 'insert') {
    const [isRow, isColumn] = [ranges.every(hasWholeRows), ranges.every(hasWholeColumns)];
    const axes = isRow === isColumn ? undefined : isRow ? (['row'] as const) : (['column'] as const);
    insertPageBreak(editor, sheet, active, axes);
    return;
  }
  const { rowBreaks, columnBreaks } = readPageSetup(editor.book, sheet);
  const left = (breaks: readonly number[], line: number) =>
    how === 'reset' ? [] : breaks.filter(id => id !== line - 1);
  const label = how === 'reset' ? tr('Reset Page Breaks') : tr('Remove Page Break');
  const patch = { rowBreaks: left(rowBreaks, active.row), columnBreaks: left(columnBreaks, active.column) };
  updatePageSetup(editor, sheet, patch, label);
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

/** Each way of looking at a sheet brings its own zoom back. */
export function viewAs({ editor, sheet }: SheetSession, mode: ViewMode): void {
  const { view } = sheet;
  const zooms = { ...view.zooms, [view.mode]: view.zoom };
  editor.changeView(sheet, { mode, zooms, zoom: zooms[mode] ?? view.zoom });
}
