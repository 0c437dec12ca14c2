// What is selected on each sheet, and where it is scrolled to, also while another one is in front.
import { followedCorner, followedSelection, followLines } from '#pages/sheet/selection/follow-lines.ts';
import { type Ground, withOpenCell } from '#pages/sheet/selection/moves.ts';
import { type GridSelection, selectedRange, withMerges } from '#pages/sheet/selection/selection.ts';
import { withShownCell } from '#pages/sheet/selection/shown-cell.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Position } from '#xlsx/model/address.ts';
import { type Sheet, type SheetView, sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface SeenPlace {
  readonly selection: GridSelection;
  /** What stands first where the cells scroll; see `Axis.cornerAt`. */
  readonly corner: Position;
  /** The same before the bars of a split window. */
  readonly head: Position;
}

const placeInView = [
  'activeCell',
  'selection',
  'topLeft',
  'paneTopLeft',
] as const satisfies readonly (keyof SheetView)[];

export class SeenPlaces {
  readonly #ground: () => Ground;
  readonly #places = new Map<number, SeenPlace>();
  /** The views of the sheets as they were written last. */
  readonly #writtenViews = new Map<number, SheetView>();

  /** `ground` is that of the sheet in front. */
  constructor(ground: () => Ground) {
    this.#ground = ground;
  }

  /** Of the sheet in front, by its id: one that comes there for the first time shows what its view says. */
  of(sheet: number): SeenPlace {
    let place = this.#places.get(sheet);
    if (!place) this.#places.set(sheet, (place = placeOfView(this.#ground())));
    return place;
  }

  change(sheet: number, change: Partial<SeenPlace>): void {
    this.#places.set(sheet, { ...this.of(sheet), ...change });
  }

  /** Those of another window of the same workbook. */
  takeOver(others: SeenPlaces): void {
    for (const [sheet, place] of others.#places) this.#places.set(sheet, place);
  }

  /** Others wrote the workbook anew: the same cells stay selected and in sight, wherever they stand now. */
  followCells(before: Workbook, now: Workbook): void {
    for (const [id, { selection, corner, head }] of this.#places) {
      const [old, sheet] = [before, now].map(({ sheets }) => sheets.find(each => each.id === id));
      const lines = old && sheet && followLines(old, sheet);
      if (!lines) continue;
      this.#places.set(id, {
        selection: followedSelection(lines, selection),
        corner: followedCorner(lines, corner),
        head: followedCorner(lines, head),
      });
    }
  }

  /** Forgets all sheets but these: a new one may have the number of one that was deleted, and begins as any other. */
  keep(sheets: ReadonlySet<number>): void {
    for (const known of [this.#places, this.#writtenViews])
      for (const id of known.keys()) if (!sheets.has(id)) known.delete(id);
  }

  /** Writes into the sheets' views what their windows show, so that a save holds it. */
  writeInto(editor: WorkbookEditor): void {
    for (const [id, { selection, corner, head }] of this.#places) {
      const view = editor.book.sheets.find(each => each.id === id)?.view;
      if (!view) continue;
      const { top = 1, left = 1, rows = 0, columns = 0 } = view.frozen ?? {};
      const first = {
        row: Math.max(Math.floor(corner.row), top + rows),
        column: Math.max(Math.floor(corner.column), left + columns),
      };
      const shown = {
        activeCell: selection.active,
        selection: selection.ranges,
        ...((view.frozen || view.split) && { paneTopLeft: first }),
        ...(!view.frozen && {
          topLeft: {
            row: view.split?.y ? Math.floor(head.row) : first.row,
            column: view.split?.x ? Math.floor(head.column) : first.column,
          },
        }),
      };
      if (JSON.stringify({ ...view, ...shown }) !== JSON.stringify(view)) editor.changeView(id, shown);
      this.#writtenViews.set(id, editor.sheet(id).view);
    }
  }

  /** Where a change chose what is selected, as a custom view does, the window shows that. */
  followViews(sheets: readonly Sheet[]): void {
    for (const { id, view } of sheets) {
      const written = this.#writtenViews.get(id);
      if (!written || placeInView.every(name => written[name] === view[name])) continue;
      this.#places.delete(id);
      this.#writtenViews.delete(id);
    }
  }

  /** Active cells that a change hid give way to the next ones that show. */
  leaveHiddenCells(before: Workbook, now: Workbook, geometryOf: (sheet: Sheet) => SheetGeometry): void {
    for (const [id, place] of this.#places) {
      const [old, sheet] = [before, now].map(({ sheets }) => sheets.find(each => each.id === id));
      if (!old || !sheet || old === sheet) continue;
      const ground = { sheet, geometry: geometryOf(sheet), merges: mergeIndex(sheet.merges) };
      const selection = withShownCell(place.selection, old, ground);
      if (selection !== place.selection) this.#places.set(id, { ...place, selection });
    }
  }
}

/** Where a change hid all filled rows from the first one in sight on: the last that still shows before them. */
export function lastRowLeft({ sheets }: Workbook, sheet: Sheet, first: number): number | undefined {
  const before = sheets.find(({ id }) => id === sheet.id);
  if (!before || sheetRowHidden(before, first) || !sheetRowHidden(sheet, first)) return undefined;
  const { rows } = sheet.cells.usedBounds();
  let row = rows;
  while (row > 0 && sheetRowHidden(sheet, row)) row--;
  return first <= rows && row > 0 && row < first ? row : undefined;
}

function placeOfView(ground: Ground): SeenPlace {
  const { activeCell, selection, frozen, split, topLeft, paneTopLeft } = ground.sheet.view;
  const ranges = selection.map(range => withMerges(range, ground.merges));
  const chosen = withOpenCell({ ...selectedRange(ranges.at(-1)!, activeCell), ranges }, ground);
  const corner = frozen || split ? (paneTopLeft ?? { row: 1, column: 1 }) : topLeft;
  return { selection: chosen, corner, head: topLeft };
}
