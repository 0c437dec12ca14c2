// The name box, Go To and links: an address, a name, or a new name for what is selected.
import { selectedCells } from '#pages/sheet/formulas/names/name-actions.ts';
import { changeObjects, selectedObjects } from '#pages/sheet/objects/object-actions.ts';
import { selectedRange, withMerges } from '#pages/sheet/selection/selection.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { linkAddress } from '#xlsx/calculation/cell-links.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { defineName, knownName } from '#xlsx/edit/workbook/names.ts';
import { evaluateAreas } from '#xlsx/formula/evaluate/evaluator.ts';
import { parseReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import { sheetNamed } from '#xlsx/model/workbook.ts';

/** Selects what the text names. Other texts become a name for what is selected. */
export function goTo(session: SheetSession, text: string): void {
  const wanted = text.trim().replace(/^=/, '');
  const [object] = selectedObjects(session);
  if (object && wanted === object.name) return;
  if (showPlace(session, wanted)) return;
  if (object) changeObjects(session, tr('Rename'), [object.id], { name: wanted });
  else defineName(session.editor, { name: wanted, refersTo: selectedCells(session) });
}

/** Goes where the active cell's link leads; answers an address outside the workbook, for the page to open. */
export function followLink(session: SheetSession): string | undefined {
  const { row, column } = session.selection.active;
  const address = linkAddress(session.book, session.sheet, row, column);
  if (!address?.startsWith('#')) return address;
  openPlace(session, address.slice(1));
  return undefined;
}

/** Goes where a link within the workbook leads. */
export function openPlace(session: SheetSession, place: string): void {
  if (!showPlace(session, place)) throw new UserFacingError(tr('This workbook has no {place}.', { place }));
}

/** Regions that write decimals with a comma part areas by a semicolon. Names of sheets may hold either. */
const betweenAreas = /[,;](?=(?:[^']*'[^']*')*[^']*$)/;

/** Selects the cells of an address, name or table; false when there are none. */
function showPlace(session: SheetSession, wanted: string): boolean {
  const { book, sheet } = session;
  const name = book.names.find(
    each =>
      knownName(each).toLowerCase() === wanted.toLowerCase() && [undefined, sheet.id].includes(each.sheet),
  );
  const table = book.sheets
    .flatMap(home => home.tables.map(each => ({ home, each })))
    .find(({ each }) => each.name.toLowerCase() === wanted.toLowerCase());
  if (table && !name) {
    session.showSheet(table.home.id);
    session.select(selectedRange(table.each.range), true);
    revealStart(session, table.each.range);
    return true;
  }
  const places = (name?.formula ?? wanted).split(betweenAreas).map(part => placeIn(session, part.trim()));
  if (places.every(place => place !== undefined)) {
    const [first] = places;
    session.showSheet(first!.sheet);
    const { merges } = session.look().cells;
    const ranges = places.map(place => withMerges(place!.range, merges));
    session.select({ ...selectedRange(ranges.at(-1)!), ranges }, true);
    revealStart(session, ranges[0]!);
    return true;
  }
  const columns = name ? undefined : cellsOfTable(session, wanted);
  if (columns) {
    session.showSheet(columns.sheet);
    session.select(selectedRange(columns.range), true);
    revealStart(session, columns.range);
    return true;
  }
  if (name) throw new UserFacingError(tr('The name {name} doesn’t stand for cells.', { name: name.name }));
  return false;
}

/** Such as `Data[Time]`. */
function cellsOfTable({ book, sheet }: SheetSession, wanted: string) {
  if (!/^[^[\]]+\[.*\]$/s.test(wanted)) return undefined;
  try {
    const [area] =
      evaluateAreas(wanted, new WorkbookHost(book), { sheet: sheet.id, row: 1, column: 1 }) ?? [];
    if (!area) return undefined;
    const { sheet: home, ...range } = area;
    return { sheet: home, range };
  } catch {
    return undefined;
  }
}

/**
 * Nothing moves while the range's first cell is in view; else as much of it shows as has room. Frozen lines show anyway:
 * behind them, the range begins with its first other line.
 */
function revealStart(session: SheetSession, { top, left, bottom, right }: Range): void {
  const { frozen } = session.sheet.view;
  const row = frozen ? Math.min(Math.max(top, frozen.top + frozen.rows), bottom) : top;
  const column = frozen ? Math.min(Math.max(left, frozen.left + frozen.columns), right) : left;
  const { rows, columns } = session.window();
  const shows = (axis: typeof rows, line: number) =>
    axis.spans().some(({ first, last }) => line >= first && line <= last);
  if (!shows(rows, row) || !shows(columns, column)) session.reveal({ row: bottom, column: right });
  session.reveal({ row, column });
}

function placeIn(session: SheetSession, text: string): { sheet: number; range: Range } | undefined {
  const reference = parseReference(text);
  if (!reference) return undefined;
  const { start, end = start } = reference;
  const home =
    reference.sheet === undefined
      ? session.sheet
      : sheetNamed(session.book, prefixSheets(reference.sheet)[0] ?? '');
  if (!home) return undefined;
  const rows = [start.row ?? 1, end.row ?? lastRow];
  const columns = [start.column ?? 1, end.column ?? lastColumn];
  const range = {
    top: Math.min(...rows),
    bottom: Math.max(...rows),
    left: Math.min(...columns),
    right: Math.max(...columns),
  };
  return { sheet: home.id, range };
}
