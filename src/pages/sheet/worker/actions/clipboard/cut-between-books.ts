// Cells that are cut in one workbook and pasted into another: formulas in both go on reading what they read.

import { linkedFilePath, readLinkedFile } from '#core/linked-files/linked-file.ts';
import { linkTo } from '#pages/sheet/formulas/links/link-to-book.ts';
import { type AnswerToReader, knownUntil, placesNow } from '#pages/sheet/formulas/links/open-books.ts';
import { objectsCarried, objectsOnCells } from '#pages/sheet/objects/objects-on-cells.ts';
import type { OuterBook } from '#pages/sheet/typing/outer-reference.ts';
import { openedLinks, type ReadLink } from '#pages/sheet/worker/session/requests/linked-step.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import {
  areRead,
  followArrived,
  followLeft,
  giveTablesUp,
} from '#xlsx/edit/clipboard/between-workbooks/between-books.ts';
import {
  arrivedCells,
  type CarriedCells,
  lostFormulas,
} from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';
import { type CopiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { clearCells } from '#xlsx/edit/clipboard/empty-cells.ts';
import type { MakeRoom } from '#xlsx/edit/clipboard/insert-cells.ts';
import { deleteControls } from '#xlsx/edit/controls/change-controls.ts';
import { followPlaces, notePlaces } from '#xlsx/edit/links/follow-places.ts';
import { enterLinked } from '#xlsx/edit/links/update-links.ts';
import { deleteObjects } from '#xlsx/edit/objects/object-commands.ts';
import { mapLinkedReferences } from '#xlsx/formula/language/linked-references.ts';
import { changesBetween, textAfter } from '#xlsx/formula/rewrite/place-changes.ts';
import { movedTo, type Position, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { insertThese, pasteThese } from './clipboard.ts';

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
  const { names, group } = session;
  if (group.others.length > 0) {
    throw new UserFacingError(
      tr('What was cut can’t go to several sheets at once. Ungroup the sheets, or copy the cells.'),
    );
  }
  const cells = comingHome(session, given);
  const [since, before] = [placesNow(session), session.book.places];
  const arrived = arrivedCells(session.book, cells);
  const follow = followingFormulas(session, cells, arrived, links);
  let home: NewHome | undefined;
  const done = ([{ top: row, left: column }]: readonly Range[]) => {
    const places = { since, changes: changesBetween(before, session.book.places), asOf: placesNow(session) };
    home = { name: names.file, filePath: names.path, sheet: session.sheet.name, row, column, places };
  };
  const lying = objectsCarried(cells);
  await (room
    ? insertThese(session, arrived, room, done, lying, follow)
    : pasteThese(session, arrived, done, lying, follow));
  if (home) session.moveBetweenBooks = session.editor.history.done.at(-1);
  return home;
}

/** To be called once the cells are in their place on a sheet: formulas there and here go on reading what they read. */
function followingFormulas(
  { editor }: SheetSession,
  { from, range, leaving }: CarriedCells,
  arrived: CopiedCells,
  links: readonly ReadLink[],
): (sheet: number, place: Range) => void {
  const { here = '' } = leaving ?? {};
  const before = editor.book.places;
  const formulas: Cell[] = [];
  sourceSheet(arrived).cells.forEachFormula(cell => formulas.push(cell));
  return (id, { top: row, left: column }) => {
    if (!from) return;
    const target = movedTo(range, { row, column });
    const move = { source: from.sheet, range, home: editor.sheet(id).name, target };
    // What they read here may have made room for them.
    const changes = changesBetween(before, editor.book.places);
    const now = formulas.map(cell => ({
      ...cell,
      formula: mapLinkedReferences(cell.formula!, here, text => changes.reduce(textAfter, text)),
    }));
    enterLinked(editor, openedLinks(links), () =>
      followArrived(editor, id, now, move, linkTo(editor, from, from.sheet), here),
    );
  };
}

/** How many formulas of another workbook become values here. */
export const countLost = (session: SheetSession, cells: CarriedCells): number =>
  lostFormulas(session.book, comingHome(session, cells)).size;

/** Cells that were cut may read the workbook to which they come. */
function comingHome({ names }: SheetSession, cells: CarriedCells): CarriedCells {
  const { leaving, from } = cells;
  if (!leaving) return cells;
  const leadsHere = (target: string | undefined) => {
    const file = readLinkedFile(target ?? '');
    if (!file) return false;
    if (names.path) return linkedFilePath(file, from?.filePath || null) === names.path;
    return file.relative === names.file;
  };
  const at = leaving.links.findIndex(leadsHere);
  return at < 0 ? cells : { ...cells, leaving: { ...leaving, here: String(at + 1) } };
}

/** Whether formulas would lose what they read if the cells that were cut left the workbook. */
export function isCutRead({ copied: source, editor }: SheetSession): boolean {
  return source?.cut === true && areRead(editor.book, editor.sheet(source.sheet), source.cells.range);
}

/** What was cut here is in another workbook now. `links` is that one, where formulas here read the cells. */
export function leaveCopied(session: SheetSession, home: NewHome, links: readonly ReadLink[]): void {
  const { copied: source, editor } = session;
  if (!source?.cut) return;
  session.copied = undefined;
  const { list = [], controls = [] } = objectsOnCells(session, source.cells)?.leaves ?? {};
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
      if (link === undefined) return;
      const { since, changes, asOf } = home.places;
      if (knownUntil(session, link) === since) followPlaces(editor, link, changes, asOf);
      followLeft(editor, move, link);
    });
    clearCells(editor, source.sheet, source.cells.range);
    notePlaces(editor, {
      kind: 'leave',
      from: { ...range, sheet: move.source },
      to: { ...move.target, sheet: home.sheet },
      book: { name: home.name, filePath: home.filePath ?? null },
    });
    deleteObjects(
      editor,
      source.sheet,
      list.map(({ id }) => id),
    );
    deleteControls(
      editor,
      source.sheet,
      controls.map(({ shapeId }) => shapeId),
    );
  });
  session.moveBetweenBooks = editor.history.done.at(-1);
}

/** Whether the step that would be taken back, or made again, moved cells between two workbooks. */
export function movesBetweenBooks({ editor, moveBetweenBooks }: SheetSession, way: 'undo' | 'redo'): boolean {
  const { done, undone } = editor.history;
  return moveBetweenBooks !== undefined && (way === 'undo' ? done : undone).at(-1) === moveBetweenBooks;
}
