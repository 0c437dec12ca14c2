// Copy, cut and paste of the selected cells.

import {
  insertingWithObjects,
  type ObjectsOnCells,
  objectsCarried,
  objectsOnCells,
  pastingWithObjects,
} from '#pages/sheet/objects/objects-on-cells.ts';
import { fittingReport } from '#pages/sheet/pivots/pivot-actions.ts';
import { hasWholeRows, selectedRange } from '#pages/sheet/selection/selection.ts';
import { assertRowsWhole } from '#pages/sheet/worker/actions/edit.ts';
import { fillTableColumns, takeIntoTable } from '#pages/sheet/worker/actions/typing/table-growth.ts';
import { markedWhereItIs, onlyCopied } from '#pages/sheet/worker/session/copied-area.ts';
import { openedLinks, type ReadLink } from '#pages/sheet/worker/session/requests/linked-step.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import { workOnGroup } from '#pages/sheet/worker/session/requests/sheet-group.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { lookFor } from '#xlsx/display/cell-text.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { withCurrentCharts } from '#xlsx/edit/charts/current-charts.ts';
import {
  arrivedCells,
  type CarriedCells,
  carriedCells,
} from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';
import { type CopiedCells, copiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import type { MakeRoom } from '#xlsx/edit/clipboard/insert-cells.ts';
import { cellsOfText, htmlOfCells, textOfCells } from '#xlsx/edit/clipboard/other-programs/clipboard-text.ts';
import {
  type PlacedCell,
  pastingTable,
  placedTexts,
} from '#xlsx/edit/clipboard/other-programs/paste-table.ts';
import { shownStyles } from '#xlsx/edit/clipboard/other-programs/shown-styles.ts';
import {
  type PastedPart,
  type PasteSpecialOptions,
  pastingSpecial,
} from '#xlsx/edit/data/pasting/paste-special.ts';
import { enterLinked } from '#xlsx/edit/links/update-links.ts';
import { packObjects } from '#xlsx/edit/objects/copy-objects.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import { cellAddress, lastColumn, lastRow, movedTo, type Range } from '#xlsx/model/address.ts';
import { allReports } from '#xlsx/pivots/reports.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';

/**
 * `html` is left out altogether, not set to an empty string, when `htmlOfCells` yields nothing for
 * the cells; the plain text is there in either case.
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

/**
 * Takes the same areas from the sheet in front and from the other sheets of the group, and keeps
 * them in `session.copied`, replacing what was copied before. Cutting removes nothing at this
 * point: `cut` is only noted, and the cells go when they are pasted.
 */
function copied(session: SheetSession, cut: boolean): CopiedText {
  const { selection, sheet, book, options, group, editor } = session;
  const { ranges } = selection;
  const cells = copiedCells(book, sheet, ranges, cut);
  // Keyed by sheet id, so that `cellsForGroup` can later hand a sheet the cells that were taken
  // from it.
  const others = new Map(group.others.map(id => [id, copiedCells(book, editor.sheet(id), ranges, cut)]));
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
  return { text: textOfCells(source, cells.range, look), ...(html && { html }) };
}

/**
 * Which cells each sheet of the group gets: its own, where they were copied from all of them, else the same as the one in
 * front. What was cut from one sheet can't go to several.
 */
function cellsForGroup({ copied: source, group }: SheetSession, cells: CopiedCells) {
  // An example: copied with sheets 1, 2 and 3 grouped and 1 in front, a paste into the same group
  // gives sheet 2 its own cells, and sheet 1, which has no entry in `others`, falls back to
  // `cells`. Pasted into a group of 4 and 5, both get the cells of sheet 1.
  const { front, others } = group;
  // Compared by identity: cells that arrived from another workbook, or that an `again` still holds
  // after something new was copied, are not the ones in `session.copied`, so what was kept per
  // sheet must not be mixed with them.
  const isOwn = source?.cells === cells && [front, ...others].includes(source.sheet);
  const given = (id: number) => (isOwn && others.length > 0 && source.others.get(id)) || cells;
  // A cut passes only if the other sheets of the group take cells that were cut from themselves.
  // The callers ask before they begin their step, so a refusal leaves the workbook as it was.
  if (cells.cut && others.some(id => given(id).sheet !== id)) {
    throw new UserFacingError(
      tr('What was cut can’t go to several sheets at once. Ungroup the sheets, or copy the cells.'),
    );
  }
  return given;
}

/**
 * A function, so that the texts are translated when a paste begins and not when the module is
 * loaded.
 */
const pasting = () => ({ doing: tr('Pasting…'), step: tr('Paste') });

/** Pastes into each selected area; what was cut moves, once. */
export function pasteOwn(session: SheetSession): Done {
  const { copied: source } = session;
  return source && pasteThese(session, source.cells);
}

/** Enter puts the marked cells into the selected ones and ends the marking. */
export function pasteAndEnd(session: SheetSession): Done {
  const { copied: source } = session;
  // The unmarking has to come as `then`: `pasteThese` writes `session.copied` back at the end of
  // its step, which would bring the marking back if it were taken away earlier.
  return source && pasteThese(session, source.cells, () => unmarkCopied(session));
}

/** The cells are no longer marked, and can still be pasted. */
export function unmarkCopied(session: SheetSession): void {
  const { copied: source } = session;
  session.copied = source && onlyCopied(source);
}

/** `follow` goes on with each sheet within the step; `then` runs once it is done. */
export function pasteThese(
  session: SheetSession,
  cells: CopiedCells,
  then: (written: readonly Range[]) => void = () => {},
  lying?: ObjectsOnCells,
  follow?: (id: number, written: Range) => void,
): Done {
  const { editor, selection, copied: source } = session;
  const given = cellsForGroup(session, cells);
  // What is cut can lie in one place only, and `follow` is told of one area, so with three areas
  // selected just the last one is used. Copied cells without `follow` go into all three.
  const ranges = cells.cut || follow ? selection.ranges.slice(-1) : selection.ranges;
  // Noted before anything is pasted: a report whose part is not among these afterwards came with
  // the cells.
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
        // The reports are listed anew after the paste. Those of this sheet that were not known
        // before still have to be fitted; older ones are left alone.
        for (const report of allReports(editor.book))
          if (report.sheet.id === id && !known.has(report.part)) yield* fittingReport(session, report);
        return written;
      }),
    written => {
      // The order matters here. The table steps come before the offer, so that an offer already in
      // `session.afterwards` is not overwritten, and `then` comes last, so that it finds the final
      // selection and the final `session.copied`.
      selectPasted(session, written);
      if (!cells.cut) fillTableColumns(session, session.sheet.id, written[0]);
      takeIntoTable(session, session.sheet.id, written[0]);
      // What was cut is used up by one paste. What was copied is put back as it was before the
      // step, so it can be pasted again.
      session.copied = cells.cut ? undefined : source;
      if (!cells.cut && !follow && !session.afterwards) offerOtherParts(session, cells, written[0]);
      then(written);
    },
  );
}

/**
 * The top left cell of the first written area becomes the active one; several areas stay selected
 * together.
 */
function selectPasted(session: SheetSession, written: readonly Range[]): void {
  const [first] = written;
  const next = selectedRange(first, { row: first.top, column: first.left });
  session.select(written.length > 1 ? { ...next, ranges: written } : next, true);
}

function offerOtherParts(session: SheetSession, cells: CopiedCells, range: Range): void {
  session.afterwards = {
    kind: 'cells',
    sheet: session.sheet.id,
    range,
    // Holds on to `cells` itself, so another way can be chosen even when `session.copied` has
    // changed since. `doOtherwise` takes the first paste back before it calls this.
    again: ({ part, transpose = false, widths }) => {
      const options = { part, transpose, operation: 'none', skipBlanks: false } as const;
      return pastePartOf(session, cells, options, widths);
    },
  };
}

/** What was cut moves whole, so only copied cells can be pasted in parts. */
export function pastePart(session: SheetSession, options: PasteSpecialOptions): Done {
  const { copied: source } = session;
  // Having nothing copied is an error here, while `pasteOwn` quietly does nothing.
  if (!source || source.cut) throw new UserFacingError(tr('Copy cells first, then paste a part of them.'));
  return pastePartOf(session, source.cells, options);
}

/**
 * Parts that put no values or formulas into the cells, so a table next to them has no reason to
 * grow.
 */
const withoutContent: readonly PastedPart[] = ['formats', 'widths', 'validation', 'notes'];

/**
 * Like `pasteThese`, but for all selected areas and without objects. `cells` need not be those of
 * `session.copied`: they may have come from another workbook, and the session's own copy is kept
 * nonetheless.
 */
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
          // A second pass over the same area that brings only the column widths; its range is not
          // added to `written`, or the area would be selected twice.
          if (widths) yield* pastingSpecial(editor, id, range, given(id), { ...options, part: 'widths' });
        }
        return written;
      }),
    written => {
      session.copied = source;
      selectPasted(session, written);
      // The offer is made anew without looking for an earlier one, and the table is not asked to
      // take the cells in.
      if (withoutContent.includes(options.part)) return offerOtherParts(session, cells, written[0]);
      takeIntoTable(session, session.sheet.id, written[0]);
      if (!session.afterwards) offerOtherParts(session, cells, written[0]);
    },
  );
}

/**
 * Gives a new object whose workbook has its charts brought up to date; the copied cells themselves
 * stay untouched.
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
  // The first call only finds out whether objects lie on the cells, so the charts are not brought
  // up to date for nothing. The objects that are packed come from the second.
  const lying =
    objectsOnCells(session, source.cells) && objectsOnCells(session, withChartsAsNow(source.cells));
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
  // The furthest row or column that holds a carried cell, or 0 without cells, which is why
  // `range.top` and `range.left` are the least below. Whole columns A:B filled down to row 40 are
  // linked to row 40; empty ones still get row 1.
  const reach = (line: 'row' | 'column') => cells.reduce((most, cell) => Math.max(most, cell[line]), 0);
  const bottom = isWhole ? Math.max(range.top, reach('row')) : range.bottom;
  const right = isWhole ? Math.max(range.left, reach('column')) : range.right;
  const written = movedTo({ ...range, bottom, right }, { row: top, column: left });
  const typed = openedLinks(links);
  return longChange(
    session,
    { ...pasting(), step: tr('Paste Link') },
    () =>
      workOnGroup(session, function* (id) {
        enterLinked(editor, typed, () => {
          for (let row = range.top; row <= bottom; row++)
            for (let column = range.left; column <= right; column++) {
              const formula = `=${prefix}${cellAddress(row, column)}`;
              // The cell keeps its distance from the corner: with B3:C4 linked at F10, the formula
              // for C4 goes to row 10 + 4 - 3 = 11 and column 6 + 3 - 2 = 7, which is G11.
              setInput(editor, id, top + row - range.top, left + column - range.left, formula);
            }
        });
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
  // With options only the chosen part is pasted, and the objects that were carried along stay out.
  if (options) return pastePartOf(session, arrived, options);
  return pasteThese(session, arrived, undefined, objectsCarried(cells));
}

/** Text from elsewhere, as if each cell was typed. */
export function paste(session: SheetSession, text: string): Done {
  return pasteTable(session, placedTexts(cellsOfText(text)));
}

/** A table from elsewhere, or only its texts. */
export function pasteTable(session: SheetSession, cells: readonly PlacedCell[], plain = false): Done {
  const { editor, sheet, selection } = session;
  const { top: row, left: column } = selection.ranges[0];
  // Drops looks, rich letters, spans and links, but a picture remains in `cell` and is still
  // placed by `putPictures`.
  const taken = plain ? cells.map(({ look, letters, rows, columns, link, ...cell }) => cell) : cells;
  return longChange(
    session,
    pasting(),
    () =>
      workOnGroup(session, function* (id) {
        const written = yield* pastingTable(editor, id, { row, column }, taken);
        // After the cells, because the places of the pictures are measured on the sheet as it is
        // by then.
        putPictures(session, id, written, taken);
        return written;
      }),
    written => {
      selectPasted(session, [written]);
      fillTableColumns(session, sheet.id, written);
      takeIntoTable(session, sheet.id, written);
      // Asks the original `cells`, not `taken`: after a plain paste the way back to the full table
      // is offered too. Without any of these looks or spans there is nothing to choose.
      if (
        session.afterwards ||
        !cells.some(({ look, letters, rows, columns }) => look ?? letters ?? rows ?? columns)
      )
        return;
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
    // `row` and `column` count from 0 within the table: with the table at C5, a picture at row 2,
    // column 1 starts at the corner of D7.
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
  insertThese(session, arrivedCells(session.book, cells), move, undefined, objectsCarried(cells));

/**
 * Unlike `pasteThese` this uses one place, the top left cell of the first selected area, as each
 * insertion would push the others aside.
 */
export function insertThese(
  session: SheetSession,
  cells: CopiedCells,
  move: MakeRoom,
  then: (written: readonly Range[]) => void = () => {},
  lying?: ObjectsOnCells,
  follow?: (id: number, written: Range) => void,
): Done {
  const { copied: source, selection, book } = session;
  // Checked before the step begins, unless the inserted cells are whole rows themselves.
  if (move === 'down' && !hasWholeRows(cells.range)) assertRowsWhole(session);
  const given = cellsForGroup(session, cells);
  const { top: row, left: column } = selection.ranges[0];
  return longChange(
    session,
    { doing: tr('Pasting…'), step: cells.cut ? tr('Insert Cut Cells') : tr('Insert Copied Cells') },
    () =>
      workOnGroup(session, function* (id) {
        const written = yield* insertingWithObjects(session, id, { row, column }, given(id), move, lying);
        follow?.(id, written);
        return written;
      }),
    written => {
      // The insertion may have pushed the copied cells aside. `book` is the workbook from before
      // the step and `session.book` the one after it, and from both the marking is found where the
      // cells are now.
      session.copied = cells.cut || !source ? undefined : markedWhereItIs(source, book, session.book);
      selectPasted(session, [written]);
      then([written]);
    },
  );
}
