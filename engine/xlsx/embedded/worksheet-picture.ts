// A workbook as a document of another kind shows it: the cells of its front sheet as a drawing.

import type { RangeLabels } from '#core/linked-files/range-labels.ts';
import { intersectBox } from '#painting/scene/affine.ts';
import type { Scene } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { pixelsPerPoint, pointsPerPixel } from '#types/units.ts';
import { sheetObjects } from '#xlsx/drawings/sheet-objects.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import { RowHeights } from '#xlsx/grid/geometry/row-heights.ts';
import { digitWidth, type SheetGeometry, sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { screenLook } from '#xlsx/grid/sheet-look.ts';
import { movedPrimitive, scaledPrimitive, sheetScene } from '#xlsx/grid/window/sheet-scene.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { type FollowedArea, followedArea } from './linked-cells.ts';
import { sheetInFront, shownCells, storeShownCells, within } from './shown-cells.ts';

export interface EmbeddedWorksheet {
  /** With a note of the cells that it shows, for other programs. */
  readonly workbook: Uint8Array;
  /** In pixels. */
  readonly scene: Scene;
}

export interface PictureOptions {
  readonly measure: TextMeasurer;
  readonly locale: string;
  /** The workbook as it was before it was edited. */
  readonly before?: Uint8Array | undefined;
}

/**
 * The same cells are noted in the workbook and drawn, so another program that opens the bytes
 * finds the area of the picture. Without `before`, an area already noted in the bytes is kept as
 * it is.
 */
export function embeddedWorksheet(
  bytes: Uint8Array,
  { measure, locale, before }: PictureOptions,
): EmbeddedWorksheet {
  const editor = new WorkbookEditor(parseXlsx(bytes));
  // Takes the workbook as an argument because shownCells measures two of them, the present one and
  // the one before, each by its own front sheet.
  const geometryOf = (book: Workbook) => {
    const sheet = sheetInFront(book);
    return sheetGeometry(sheet, digitWidth(book, measure), new RowHeights(book, sheet, measure).missing());
  };
  const cells = shownCells(editor.book, geometryOf, before && parseXlsx(before));
  // Comes before saving, or the bytes would lack the note. `book` is read from the editor only
  // afterwards, so that what is saved and drawn includes this change.
  storeShownCells(editor, cells);
  const { book } = editor;
  return {
    workbook: saveWorkbook(book, editor.saved),
    scene: drawnCells(book, sheetInFront(book), cells, { geometry: geometryOf(book), measure, locale }),
  };
}

export interface LinkedPicture extends Pick<FollowedArea, 'item' | 'labels' | 'isDoubtful'> {
  /** In pixels. */
  readonly scene: Scene;
}

/** The cells of another file that a link names; nothing when they aren't there. */
export function linkedPicture(
  bytes: Uint8Array,
  link: { readonly item: string | undefined; readonly labels: RangeLabels | undefined },
  { measure, locale }: PictureOptions,
): LinkedPicture | undefined {
  const book = parseXlsx(bytes);
  const found = followedArea(book, link.item, locale, link.labels);
  if (!found) return undefined;
  const { sheet, range, item, labels, isDoubtful } = found;
  const widths = new RowHeights(book, sheet, measure).missing();
  const geometry = sheetGeometry(sheet, digitWidth(book, measure), widths);
  // Only the picture is cut to the largest size; `item` still stands for the whole range that the
  // link names.
  const scene = drawnCells(book, sheet, within(range, geometry), { geometry, measure, locale });
  return { scene, item, labels, isDoubtful };
}

/** A range with all that lies over it, on white paper; in pixels. */
export function drawnCells(
  book: Workbook,
  sheet: Sheet,
  range: Range,
  {
    geometry,
    measure,
    locale,
  }: Pick<PictureOptions, 'measure' | 'locale'> & { readonly geometry: SheetGeometry },
): Scene {
  const text = { date1904: book.date1904, locale, builtinDateLocale: locale };
  const rules = new RuleKeeper(locale, false).of(book, sheet);
  const look = screenLook(book, sheet, 1, { geometry, measure, text, rules });
  const cells = sheetScene(look, range);
  const { columns, rows } = geometry;
  // Where the range starts on the sheet, in pixels. Objects are placed from the sheet's corner, so
  // this is taken off to place them from the picture's: with x at 100, one that starts at 130 is
  // drawn at 30.
  const [x, y] = [columns.start(range.left), rows.start(range.top)];
  const clip = { x: 0, y: 0, width: cells.width, height: cells.height };
  // Objects are laid out in points here, while the cells are in pixels.
  const places = { geometry, pointsPerUnit: pointsPerPixel, measure, locale };
  // Scaling comes before moving because the offset is in pixels already. The clip is set last, in
  // the picture's own coordinates: an object with a clip keeps the part inside the picture, and
  // one without gets the picture's edges, so nothing sticks out.
  const over = sheetObjects(book, sheet, places)
    .flatMap(({ primitives }) => primitives)
    .map(each => movedPrimitive(scaledPrimitive(each, pixelsPerPoint), -x, -y))
    .map(each => ({ ...each, clip: each.clip ? intersectBox(each.clip, clip) : clip }));
  const paper = { kind: 'rect', ...clip, fill: '#FFFFFF' } as const;
  // Later primitives cover earlier ones: paper at the bottom, then the cells, then the objects.
  return { ...cells, primitives: [paper, ...cells.primitives, ...over] };
}
