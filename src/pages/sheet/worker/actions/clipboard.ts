// Copy, cut and paste of the selected cells.

import { linkedFilePath, readLinkedFile } from '#core/linked-files/linked-file.ts';
import { type AnswerToReader, knownUntil, placesNow } from '#pages/sheet/formulas/link-actions.ts';
import {
  insertingWithObjects,
  type ObjectsOnCells,
  objectsOnCells,
  pastingWithObjects,
} from '#pages/sheet/objects/objects-on-cells.ts';
import { fittingReport } from '#pages/sheet/pivots/pivot-actions.ts';
import { hasWholeRows, selectedRange } from '#pages/sheet/selection/selection.ts';
import { type OuterBook, outerPrefix } from '#pages/sheet/typing/outer-reference.ts';
import { onlyCopied } from '#pages/sheet/worker/session/copied-area.ts';
import { openedLinks, type ReadLink } from '#pages/sheet/worker/session/linked-step.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/long-work.ts';
import { workOnGroup } from '#pages/sheet/worker/session/sheet-group.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { lookFor } from '#xlsx/display/cell-text.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { withCurrentCharts } from '#xlsx/edit/charts/current-charts.ts';
import {
  areRead,
  followArrived,
  followLeft,
  giveTablesUp,
  movedTo,
} from '#xlsx/edit/clipboard/between-books.ts';
import {
  arrivedCells,
  type CarriedCells,
  carriedCells,
  lostFormulas,
} from '#xlsx/edit/clipboard/carried-cells.ts';
import { cellsOfText, htmlOfCells, textOfCells } from '#xlsx/edit/clipboard/clipboard-text.ts';
import { type CopiedCells, copiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { clearCells } from '#xlsx/edit/clipboard/empty-cells.ts';
import type { MakeRoom } from '#xlsx/edit/clipboard/insert-cells.ts';
import { type PlacedCell, pastingTable, placedTexts } from '#xlsx/edit/clipboard/paste-table.ts';
import { shownStyles } from '#xlsx/edit/clipboard/shown-styles.ts';
import {
  type PastedPart,
  type PasteSpecialOptions,
  pastingSpecial,
} from '#xlsx/edit/data/pasting/paste-special.ts';
import { followPlaces } from '#xlsx/edit/links/follow-places.ts';
import { enterLinked } from '#xlsx/edit/links/update-links.ts';
import { packObjects, unpackObjects } from '#xlsx/edit/objects/copy-objects.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import { deleteObjects } from '#xlsx/edit/objects/object-commands.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { storedFormula, unlinkedBooks } from '#xlsx/entry/typed-formula.ts';
import { linkedReferences, mapLinkedReferences } from '#xlsx/formula/language/linked-references.ts';
import { changesBetween, textAfter } from '#xlsx/formula/rewrite/place-changes.ts';
import { cellAddress, lastColumn, lastRow, type Position, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { allReports } from '#xlsx/pivots/reports.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { assertRowsWhole } from './edit.ts';
import { fillTableColumns, takeIntoTable } from './table-growth.ts';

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

/**
 * Keeps the cells in the session for pasting within this program and returns text, and HTML where
 * there is some, for the clipboard outside. A cut takes nothing out of the sheet yet; that happens
 * when the cells are pasted.
 */
function copied(session: SheetSession, cut: boolean): CopiedText {
  const { selection, sheet, book, options, group, editor } = session;
  const { ranges } = selection;
  const cells = copiedCells(book, sheet, ranges, cut);
  // The same ranges are taken from the other sheets of the group as well, by sheet id, so that a
  // later paste into the group can give each sheet its own cells.
  const others = new Map(group.others.map(id => [id, copiedCells(book, editor.sheet(id), ranges, cut)]));
  // The object in `cells` is also a mark of identity: `cellsForGroup` compares it with `===`, so a
  // spread copy of it would no longer count as copied here.
  session.copied = { sheet: sheet.id, ranges, book, cut, cells, others, isMarked: true };
  options.changed();
  const look = lookFor(book, options);
  const source = sourceSheet(cells);
  const html = htmlOfCells(
    source,
    cells.range,
    look,
    shownStyles(book, sheet, session.look().cells.rules, cells),
  );
  // Without HTML the key is missing, not empty.
  return { text: textOfCells(source, cells.range, look), ...(html && { html }) };
}

/**
 * Which cells each sheet of the group gets: its own, where they were copied from all of them, else the same as the one in
 * front. What was cut from one sheet can't go to several.
 */
function cellsForGroup({ copied: source, group }: SheetSession, cells: CopiedCells) {
  const { front, others } = group;
  // The cells count as the group's own if they are the very ones that this session copied, and the
  // sheet they came from is in the group now.
  const isOwn = source?.cells === cells && [front, ...others].includes(source.sheet);
  // The sheet that was in front when copying has no entry in `others` and falls back to `cells`.
  // Copied with sheets 1, 2 and 3 grouped and 1 in front, sheet 2 gets its own cells and sheet 1
  // gets `cells`.
  const given = (id: number) => (isOwn && others.length > 0 && source.others.get(id)) || cells;
  // A cut may go to a group only if each of the other sheets moves its own cells. The callers ask
  // before their change starts, so the error leaves the workbook as it was.
  if (cells.cut && others.some(id => given(id).sheet !== id)) {
    throw new UserFacingError(
      tr('What was cut can’t go to several sheets at once. Ungroup the sheets, or copy the cells.'),
    );
  }
  return given;
}

const pasting = () => ({ doing: tr('Pasting…'), step: tr('Paste') });

/** Pastes into each selected area; what was cut moves, once. */
export function pasteOwn(session: SheetSession): Done {
  const { copied: source } = session;
  // With nothing copied, undefined is returned and no change starts.
  return source && pasteThese(session, source.cells);
}

/** Enter puts the marked cells into the selected ones and ends the marking. */
export function pasteAndEnd(session: SheetSession): Done {
  const { copied: source } = session;
  // The marking ends in the callback that runs after the paste. Done earlier, it would be undone
  // when the paste puts the copied cells back into the session.
  return source && pasteThese(session, source.cells, () => unmarkCopied(session));
}

/** The cells are no longer marked, and can still be pasted. */
export function unmarkCopied(session: SheetSession): void {
  const { copied: source } = session;
  // Replaces the record instead of dropping it; where nothing was copied, it stays undefined.
  session.copied = source && onlyCopied(source);
}

/**
 * The common way of pasting cells with what lies on them. `then` runs once at the end, `follow`
 * for each sheet while the change is still under way, so that formulas can be adjusted within the
 * same change.
 */
function pasteThese(
  session: SheetSession,
  cells: CopiedCells,
  then: (written: readonly Range[]) => void = () => {},
  lying?: ObjectsOnCells,
  follow?: (id: number, written: Range) => void,
): Done {
  const { editor, selection, copied: source } = session;
  const given = cellsForGroup(session, cells);
  // Cells that move need one target: with A1 and C1 selected, a cut goes to C1, the last in the
  // list. Copies go to both.
  const ranges = cells.cut || follow ? selection.ranges.slice(-1) : selection.ranges;
  // Noted before the paste, so that reports which come with the cells can be told from those that
  // were there. Read later, the new ones would count as known and wouldn't be fitted.
  const known = new Set(allReports(editor.book).map(({ part }) => part));
  return longChange(
    session,
    pasting(),
    () =>
      workOnGroup(session, function* (id) {
        const written: Range[] = [];
        for (const range of ranges)
          written.push(yield* pastingWithObjects(session, id, range, given(id), lying));
        follow?.(id, written[0]);
        // Other sheets of the group have their own turn, so only new reports on the sheet at hand
        // are fitted.
        for (const report of allReports(editor.book))
          if (report.sheet.id === id && !known.has(report.part)) yield* fittingReport(session, report);
        return written;
      }),
    written => {
      selectPasted(session, written);
      // Filling up table columns is left out for a cut, while a table may grow around the pasted
      // cells in both cases.
      if (!cells.cut) fillTableColumns(session, session.sheet.id, written[0]);
      takeIntoTable(session, session.sheet.id, written[0]);
      // What was cut can't be pasted a second time; what was copied stays ready.
      session.copied = cells.cut ? undefined : source;
      // Nothing is offered after a move, nor where the session already has something else to
      // offer.
      if (!cells.cut && !follow && !session.afterwards) offerOtherParts(session, cells, written[0]);
      // Comes last, because a callback may change `session.copied`, as `pasteAndEnd` does, and
      // must find it as set above.
      then(written);
    },
  );
}

function selectPasted(session: SheetSession, written: readonly Range[]): void {
  const [first] = written;
  // The active cell is the top left one of the first area; with several areas, the others stay
  // selected too.
  const next = selectedRange(first, { row: first.top, column: first.left });
  session.select(written.length > 1 ? { ...next, ranges: written } : next, true);
}

function offerOtherParts(session: SheetSession, cells: CopiedCells, range: Range): void {
  session.afterwards = {
    kind: 'cells',
    sheet: session.sheet.id,
    range,
    // The choice of another part runs a special paste of the same cells, without arithmetic and
    // with blanks included. Transposing and column widths come from the choice.
    again: ({ part, transpose = false, widths }) => {
      const options = { part, transpose, operation: 'none', skipBlanks: false } as const;
      return pastePartOf(session, cells, options, widths);
    },
  };
}

/** What was cut moves whole, so only copied cells can be pasted in parts. */
export function pastePart(session: SheetSession, options: PasteSpecialOptions): Done {
  const { copied: source } = session;
  // The check for a cut belongs here and not in `pastePartOf`, which cells carried from another
  // workbook reach without it.
  if (!source || source.cut) throw new UserFacingError(tr('Copy cells first, then paste a part of them.'));
  return pastePartOf(session, source.cells, options);
}

/**
 * After these parts the cells hold what they held before, so there is nothing for a table to take
 * in.
 */
const withoutContent: readonly PastedPart[] = ['formats', 'widths', 'validation', 'notes'];

function pastePartOf(
  session: SheetSession,
  cells: CopiedCells,
  options: PasteSpecialOptions,
  widths = false,
): Done {
  const { selection, editor, copied: source } = session;
  const given = cellsForGroup(session, cells);
  if (options.part === 'links' && cells.carried) {
    throw new UserFacingError(tr('Cells of another workbook can’t be linked. Paste their values instead.'));
  }
  return longChange(
    session,
    { ...pasting(), step: tr('Paste Special') },
    () =>
      workOnGroup(session, function* (id) {
        const written: Range[] = [];
        for (const range of selection.ranges) {
          written.push(yield* pastingSpecial(editor, id, range, given(id), options));
          // A second pass over the same area with the part exchanged: values with `widths` set are
          // pasted as values first, then the column widths follow.
          if (widths) yield* pastingSpecial(editor, id, range, given(id), { ...options, part: 'widths' });
        }
        return written;
      }),
    written => {
      session.copied = source;
      selectPasted(session, written);
      // Formats and the like leave tables alone, and their offer replaces one that is already
      // there. Parts with content let a table grow and keep an existing offer.
      if (withoutContent.includes(options.part)) return offerOtherParts(session, cells, written[0]);
      takeIntoTable(session, session.sheet.id, written[0]);
      if (!session.afterwards) offerOtherParts(session, cells, written[0]);
    },
  );
}

/**
 * A new object around the same cells; the copied ones in the session keep their book and their
 * identity.
 */
const withChartsAsNow = (cells: CopiedCells): CopiedCells => ({
  ...cells,
  book: withCurrentCharts(cells.book, sourceSheet(cells)),
});

/** The copied cells for another workbook. */
export function carryCopied(session: SheetSession): CarriedCells | undefined {
  const { copied: source, editor, names } = session;
  if (!source) return undefined;
  const { name: sheet } = sourceSheet(source.cells);
  const from = { name: names.file, filePath: names.path, sheet };
  // The first call only finds out whether anything lies on the cells. The book with current charts
  // is made after that, and the objects are taken from it.
  const lying =
    objectsOnCells(session, source.cells) && objectsOnCells(session, withChartsAsNow(source.cells));
  // Objects travel packed as bytes with their corner; without any, the `lying` key is missing.
  return {
    ...carriedCells(source.cells, editor.options),
    from,
    ...(lying && { lying: { bytes: packObjects(lying.objects), corner: lying.corner } }),
  };
}

/** Cells of another workbook are read from there. `links` are the files that the prefix names for the first time. */
export function pasteLinked(
  session: SheetSession,
  { range, cells }: CarriedCells,
  prefix: string,
  links: readonly ReadLink[],
): Done {
  const { editor, selection } = session;
  const { top, left } = selection.ranges[0];
  // Of whole columns only the filled rows are linked.
  const isWhole = range.bottom === lastRow || range.right === lastColumn;
  // The last row or column in which a carried cell stands, 0 where there are none.
  const reach = (line: 'row' | 'column') => cells.reduce((most, cell) => Math.max(most, cell[line]), 0);
  // A whole column A filled down to row 5 is linked as A1:A5. The lower limit keeps one row even
  // where no cell is filled.
  const bottom = isWhole ? Math.max(range.top, reach('row')) : range.bottom;
  const right = isWhole ? Math.max(range.left, reach('column')) : range.right;
  // The same size at the new corner: rows 1 to 5 pasted at row 3 fill rows 3 to 7, as 3 + 5 - 1 =
  // 7.
  const written = { top, left, bottom: top + bottom - range.top, right: left + right - range.left };
  const typed = openedLinks(links);
  return longChange(
    session,
    { ...pasting(), step: tr('Paste Link') },
    () =>
      workOnGroup(session, function* (id) {
        // The formulas are entered inside the callback, together with the links that they name for
        // the first time.
        enterLinked(editor, typed, () => {
          for (let row = range.top; row <= bottom; row++)
            for (let column = range.left; column <= right; column++) {
              // The address is that of the source while the cell moves with the corner: source row
              // 2 goes to row 4 when row 1 goes to row 3.
              const formula = `=${prefix}${cellAddress(row, column)}`;
              setInput(editor, id, top + row - range.top, left + column - range.left, formula);
            }
        });
        // The whole area is one step of the work. Nothing is returned, which is why the end uses
        // the range worked out beforehand.
        yield 1;
      }),
    () => {
      selectPasted(session, [written]);
      takeIntoTable(session, session.sheet.id, written);
    },
  );
}

/** Cells that another workbook of this window carried here. */
export function pasteCarried(
  session: SheetSession,
  cells: CarriedCells,
  options: PasteSpecialOptions | undefined,
): Done {
  const arrived = arrivedCells(session.book, cells);
  // With options, only the chosen part of the cells is pasted, and objects that lie on them stay
  // behind.
  if (options) return pastePartOf(session, arrived, options);
  const { bytes, corner } = cells.lying ?? {};
  return pasteThese(
    session,
    arrived,
    undefined,
    bytes && corner && { objects: unpackObjects(bytes), corner },
  );
}

/** Where cells of another workbook are now that left it. */
export interface NewHome extends OuterBook, Position {
  readonly sheet: string;
  /** What making room for them changed there: who reads that workbook may not have heard of it yet. */
  readonly places: Pick<AnswerToReader, 'changes' | 'asOf'> & { readonly since: string };
}

/** Cells that were cut in another workbook. `links` is that one, where they read what stays there. Nothing when it was stopped. */
export async function moveCarried(
  session: SheetSession,
  given: CarriedCells,
  links: readonly ReadLink[],
  room?: MakeRoom,
): Promise<NewHome | undefined> {
  const { editor, names, group } = session;
  // Refused before anything is read or changed, since cells from another workbook have only one
  // place to go.
  if (group.others.length > 0) {
    throw new UserFacingError(
      tr('What was cut can’t go to several sheets at once. Ungroup the sheets, or copy the cells.'),
    );
  }
  const cells = comingHome(session, given);
  const { here = '' } = cells.leaving ?? {};
  // Both are taken before the paste, which may move cells here. `since` names the state from which
  // a reader can follow, `before` is what the changes are counted from.
  const [since, before] = [placesNow(session), session.book.places];
  const arrived = arrivedCells(session.book, cells);
  const formulas: Cell[] = [];
  // The formulas are collected as they arrived, so that they can be adjusted once it is known
  // where the cells stand.
  sourceSheet(arrived).cells.forEachFormula(cell => formulas.push(cell));
  // Called with the sheet and the written range, within the paste. The target is the cut range
  // moved to the corner of the written one.
  const follow = (id: number, { top: row, left: column }: Range) => {
    const { from, range } = cells;
    if (!from) return;
    const target = movedTo(range, { row, column });
    const move = { source: from.sheet, range, home: editor.sheet(id).name, target };
    // What they read here may have made room for them.
    const changes = changesBetween(before, editor.book.places);
    // References that lead to this workbook are taken through the changes one after the other,
    // each working on the text that the last one left.
    const now = formulas.map(cell => ({
      ...cell,
      formula: mapLinkedReferences(cell.formula!, here, text => changes.reduce(textAfter, text)),
    }));
    enterLinked(editor, openedLinks(links), () =>
      followArrived(editor, id, now, move, linkTo(editor, from, from.sheet), here),
    );
  };
  let home: NewHome | undefined;
  // Runs only when the work came to its end. If it was stopped, `home` stays undefined, and the
  // caller can tell that nothing has moved.
  const done = ([{ top: row, left: column }]: readonly Range[]) => {
    // Read again after the paste, so the answer has the state before, the state after and the
    // changes between them.
    const places = { since, changes: changesBetween(before, session.book.places), asOf: placesNow(session) };
    home = { name: names.file, filePath: names.path, sheet: session.sheet.name, row, column, places };
  };
  const { bytes, corner } = cells.lying ?? {};
  const lying = bytes && corner && { objects: unpackObjects(bytes), corner };
  await (room
    ? insertThese(session, arrived, room, done, follow)
    : pasteThese(session, arrived, done, lying, follow));
  return home;
}

/** The number of the link to an open workbook; nothing without one. */
function linkTo({ book }: WorkbookEditor, other: OuterBook, sheet: string): number | undefined {
  // Finds the number by entering a trial reference to A1 of the other sheet as a typed formula and
  // reading the link out of its stored form. Nothing is written to a cell.
  const typed = `${outerPrefix(other, sheet)}A1`;
  // A book that is still unlinked means that there is no number to find.
  if (unlinkedBooks(typed, book, {}).length > 0) return undefined;
  const [reference] = linkedReferences(storedFormula(typed, book, {}));
  return reference && Number(reference.book);
}

/** How many formulas of another workbook become values here. */
export const countLost = (session: SheetSession, cells: CarriedCells): number =>
  lostFormulas(session.book, comingHome(session, cells)).size;

/** Cells that were cut may read the workbook to which they come. */
function comingHome({ names }: SheetSession, cells: CarriedCells): CarriedCells {
  const { leaving, from } = cells;
  // Cells that were copied, not cut, carry no `leaving` and pass through unchanged.
  if (!leaving) return cells;
  const leadsHere = (target: string | undefined) => {
    const file = readLinkedFile(target ?? '');
    if (!file) return false;
    // With a path of its own, this workbook is recognised by the full path, worked out from where
    // the cells came from. Without one, the file name has to do.
    if (names.path) return linkedFilePath(file, from?.filePath || null) === names.path;
    return file.relative === names.file;
  };
  const at = leaving.links.findIndex(leadsHere);
  // Links are counted from 1, so the first in the list becomes '1'. Where none leads here, the
  // cells stay as they are.
  return at < 0 ? cells : { ...cells, leaving: { ...leaving, here: String(at + 1) } };
}

/** Whether formulas would lose what they read if the cells that were cut left the workbook. */
export function isCutRead({ copied: source, editor }: SheetSession): boolean {
  // The comparison with true gives false, not undefined, where nothing was copied.
  return source?.cut === true && areRead(editor.book, editor.sheet(source.sheet), source.cells.range);
}

/** What was cut here is in another workbook now. `links` is that one, where formulas here read the cells. */
export function leaveCopied(session: SheetSession, home: NewHome, links: readonly ReadLink[]): void {
  // Formulas are led to the new home first and the old cells emptied last, all within one change.
  // A copy leaves nothing behind to clear, so it ends here.
  const { copied: source, editor } = session;
  if (!source?.cut) return;
  session.copied = undefined;
  // The ids are noted before the change, since they are needed at its end, when the cells are
  // already empty.
  const lying = objectsOnCells(session, source.cells)?.leaves?.list.map(({ id }) => id) ?? [];
  const { range } = source.cells;
  const move = {
    source: editor.sheet(source.sheet).name,
    range,
    home: home.sheet,
    target: movedTo(range, home),
  };
  session.change(tr('Cut'), () => {
    giveTablesUp(editor, source.sheet, range);
    enterLinked(editor, openedLinks(links), () => {
      const link = linkTo(editor, home, home.sheet);
      // Leaves only this callback: without a link no formula is led elsewhere, but the cells and
      // objects below still go.
      if (link === undefined) return;
      const { since, changes, asOf } = home.places;
      // The changes start from `since`. If this workbook knows another state of the other one,
      // they don't fit and are left out.
      if (knownUntil(session, link) === since) followPlaces(editor, link, changes, asOf);
      // Comes after the places, because the target is counted in the workbook as it is with room
      // made for the cells.
      followLeft(editor, move, link);
    });
    clearCells(editor, source.sheet, source.cells.range);
    deleteObjects(editor, source.sheet, lying);
  });
}

/** Text from elsewhere, as if each cell was typed. */
export function paste(session: SheetSession, text: string): Done {
  return pasteTable(session, placedTexts(cellsOfText(text)));
}

/** A table from elsewhere, or only its texts. */
export function pasteTable(session: SheetSession, cells: readonly PlacedCell[], plain = false): Done {
  const { editor, sheet, selection } = session;
  const { top: row, left: column } = selection.ranges[0];
  // Plain pasting drops looks, spans and links; texts, positions and pictures stay.
  const taken = plain ? cells.map(({ look, rows, columns, link, ...cell }) => cell) : cells;
  return longChange(
    session,
    pasting(),
    () =>
      workOnGroup(session, function* (id) {
        // Each sheet of the group gets the table at the same corner, that of the first selected
        // area.
        const written = yield* pastingTable(editor, id, { row, column }, taken);
        // The pictures need the written range, so they follow the cells.
        putPictures(session, id, written, taken);
        return written;
      }),
    written => {
      selectPasted(session, [written]);
      fillTableColumns(session, sheet.id, written);
      takeIntoTable(session, sheet.id, written);
      // Looks at `cells`, not at `taken`: after a plain paste the full table can still be chosen.
      if (session.afterwards || !cells.some(({ look, rows, columns }) => look ?? rows ?? columns)) return;
      const again = (way: { readonly plain: boolean }) => pasteTable(session, cells, way.plain);
      session.afterwards = { kind: 'table', sheet: sheet.id, range: written, again };
    },
  );
}

/** Pictures that came between the lines of a text stand over the cells. */
function putPictures(session: SheetSession, id: number, at: Range, cells: readonly PlacedCell[]): void {
  const { editor } = session;
  for (const { row, column, picture } of cells) {
    if (!picture) continue;
    const { width, height, ...stored } = picture;
    const geometry = printedGeometry(session.geometry(editor.sheet(id)));
    // Rows and columns of the cells are offsets: in a table written from row 3, a picture with row
    // 2 starts at the top of row 5.
    const place = { x: geometry.columns.start(at.left + column), y: geometry.rows.start(at.top + row) };
    const object = { kind: 'picture', label: tr('Picture'), ...stored } as const;
    insertObject(editor, id, tr('Paste'), { ...object, box: { ...place, width, height } }, geometry);
  }
}

/** The copied or cut cells between those that are there, which move aside. */
export function insertCopied(session: SheetSession, move: MakeRoom): Done {
  const { copied: source } = session;
  return source && insertThese(session, source.cells, move);
}

/** The same with cells of another workbook. */
export const insertCarried = (session: SheetSession, cells: CarriedCells, move: MakeRoom): Done =>
  insertThese(session, arrivedCells(session.book, cells), move);

/**
 * Like `pasteThese`, but for one corner, with cells moved aside. `follow` again runs within the
 * change and `then` after it.
 */
function insertThese(
  session: SheetSession,
  cells: CopiedCells,
  move: MakeRoom,
  then: (written: readonly Range[]) => void = () => {},
  follow?: (id: number, written: Range) => void,
): Done {
  const { copied: source, selection } = session;
  // Whole rows can move everything below them; a narrower block that pushes cells down has to pass
  // this check before the change starts.
  if (move === 'down' && !hasWholeRows(cells.range)) assertRowsWhole(session);
  const given = cellsForGroup(session, cells);
  const { top: row, left: column } = selection.ranges[0];
  return longChange(
    session,
    { doing: tr('Pasting…'), step: cells.cut ? tr('Insert Cut Cells') : tr('Insert Copied Cells') },
    () =>
      workOnGroup(session, function* (id) {
        const written = yield* insertingWithObjects(session, id, { row, column }, given(id), move);
        follow?.(id, written);
        return written;
      }),
    written => {
      // As after pasting, cut cells are used up and copied ones stay ready; set before `then`,
      // which may rely on it.
      session.copied = cells.cut ? undefined : source;
      selectPasted(session, [written]);
      then([written]);
    },
  );
}
