// Finding and replacing texts in the cells of the sheet in front, or of all sheets.
import type { FindQuery, ListedMatch } from '#pages/shared/find/find-state.ts';
import type { FileToRead } from '#pages/sheet/formulas/links/link-actions.ts';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { type RenamedFile, renamedFile } from '#pages/sheet/typing/renamed-file.ts';
import { longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import {
  type FoundCell,
  findCells,
  type SpecialCells,
  specialCells,
} from '#xlsx/edit/data/find/find-cells.ts';
import { newlyNamedBooks, replacing } from '#xlsx/edit/data/find/replace-cells.ts';
import { TextPattern } from '#xlsx/edit/data/find/text-pattern.ts';
import { cellAddress, isSingleCell, type Range } from '#xlsx/model/address.ts';

const mostMatches = 100_000;
const mostAreas = 8192;

export interface CellQuery extends FindQuery {
  readonly wholeCell: boolean;
  readonly allSheets: boolean;
  /** What cells show, not what they are made of. */
  readonly shownOnly: boolean;
  readonly byColumns: boolean;
  /** Only in these cells of the sheet in front. */
  readonly within?: readonly Range[];
}

/** The cells that show or hold the text. */
export function find({ editor, book, sheet }: SheetSession, query: CellQuery): readonly FoundCell[] {
  if (query.text === '') return [];
  const visible = book.sheets.filter(each => each.state === 'visible');
  const sheets = query.allSheets && !query.within ? visible : [sheet];
  return findCells(editor, sheets, {
    ...query,
    pattern: new TextPattern(query.text, query),
    unfiltered: true,
    most: mostMatches,
  });
}

/** What a list of the cells tells about each: where it lies, and the text that it shows. */
export function describeFound(
  { editor, options, book }: SheetSession,
  cells: readonly FoundCell[],
): readonly ListedMatch[] {
  const look = lookFor(book, options);
  return cells.map(({ sheet: id, row, column }) => {
    const sheet = editor.sheet(id);
    const cell = sheet.cells.at(row, column);
    return { place: `${sheet.name}!${cellAddress(row, column)}`, text: cell ? formatCell(cell, look) : '' };
  });
}

/** The selected areas, where more than one cell is selected: a search then stays in them. */
export function searchedArea({ selection }: SheetSession): readonly Range[] | undefined {
  const { ranges } = selection;
  return ranges.length > 1 || !isSingleCell(ranges[0]) ? ranges : undefined;
}

/** What is searched `within` stays selected. */
export function showFound(
  session: SheetSession,
  { sheet, row, column }: FoundCell,
  within?: readonly Range[],
): void {
  session.showSheet(sheet);
  const place = { row, column };
  if (within) session.select({ ...selectedRange(within.at(-1)!, place), ranges: within, focus: place });
  else session.selectCell(row, column);
}

/** Other workbooks that the replaced formulas would name for the first time. */
export const filesToReplace = (
  { editor }: SheetSession,
  query: CellQuery,
  replacement: string,
  cells: readonly FoundCell[],
): readonly FileToRead[] =>
  [...newlyNamedBooks(editor, new TextPattern(query.text, query), replacement, cells)].map(file => ({
    file,
    isLinked: false,
  }));

/** Replaces in what the formula bar shows of each cell; answers how many cells changed, none when it was stopped. */
export function replace(
  session: SheetSession,
  query: CellQuery,
  replacement: string,
  cells: readonly FoundCell[],
  renamed: readonly RenamedFile[] = [],
): number | Promise<number> {
  let changed = 0;
  const done = longChange(
    session,
    { doing: tr('Replacing…'), step: cells.length > 1 ? tr('Replace All') : tr('Replace') },
    () =>
      replacing(session.editor, new TextPattern(query.text, query), replacement, cells, text =>
        renamed.reduce(renamedFile, text),
      ),
    count => {
      changed = count;
    },
  );
  return done ? done.then(() => changed) : changed;
}

/** In the selection, or on the whole sheet when that is a single cell. */
export function selectSpecial(session: SheetSession, kind: SpecialCells): void {
  const { book, sheet, selection } = session;
  const { rows, columns } = sheet.cells.usedBounds();
  const whole = [{ top: 1, left: 1, bottom: rows, right: columns }];
  const areas = specialCells(book, sheet, searchedArea(session) ?? whole, kind);
  if (areas.length === 0) throw new UserFacingError(tr('No cells were found.'));
  if (areas.length > mostAreas) {
    throw new UserFacingError(tr('These are too many areas. Select fewer cells, then try again.'));
  }
  const [{ top, left }] = areas;
  const active = { row: top, column: left };
  session.select({ ...selection, ranges: areas, active, anchor: active, focus: active });
}
