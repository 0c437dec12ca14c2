// The sheets of a workbook as pictures: each from its first cell to its last one, as far as a large screen shows.
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import type { Scene } from '#types/scene.ts';
import { sheetObjects } from '#xlsx/drawings/sheet-objects.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import { RowHeights } from '#xlsx/grid/geometry/row-heights.ts';
import { digitWidth, sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { screenLook } from '#xlsx/grid/sheet-look.ts';
import { movedPrimitive, scaledPrimitive, sheetScene } from '#xlsx/grid/window/sheet-scene.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

/**
 * The part of the sheet that is shown, in the units of its geometry.
 */
const [width, height] = [1600, 1000];

export function sheetScenes(bytes: Uint8Array, page: number): readonly Scene[] {
  const editor = new WorkbookEditor(parseXlsx(bytes));
  editor.calculateOpened();
  const { book } = editor;
  const measure = nodeMeasurer();
  return book.sheets.map((sheet, index) => {
    // An empty scene keeps the place of each other sheet, so that the caller can still pick by
    // index and count the sheets, without the cost of a layout.
    if (index !== page - 1) return { width: 1, height: 1, primitives: [], diagnostics: [] };
    const digit = digitWidth(book, measure);
    const geometry = sheetGeometry(sheet, digit, new RowHeights(book, sheet, measure).missing());
    const text = { date1904: book.date1904, locale: 'en-US' };
    const look = screenLook(book, sheet, 1, {
      geometry,
      measure,
      text,
      rules: new RuleKeeper().of(book, sheet),
    });
    // Frozen panes are shown from A1, so that the frozen rows and columns are in the picture;
    // other sheets start at the cell that their view is scrolled to.
    const { row, column } = sheet.view.frozen ? { row: 1, column: 1 } : sheet.view.topLeft;
    const { rows, columns } = look.geometry;
    // The last row and column are those found 1000 and 1600 units beyond the start of the first
    // ones.
    const cells = sheetScene(look, {
      top: row,
      left: column,
      bottom: rows.at(rows.start(row) + height),
      right: columns.at(columns.start(column) + width),
    });
    const objects = sheetObjects(book, sheet, { geometry: look.geometry, pointsPerUnit: 0.75, measure });
    // Objects are laid out in points, at 0.75 to a unit, and 4/3 turns them back: 150 points
    // become 200 units. Scaling comes first because the starts are in units already; with a column
    // that starts at 80, that object lands at 120.
    const over = objects.flatMap(object =>
      object.primitives.map(primitive =>
        movedPrimitive(scaledPrimitive(primitive, 4 / 3), -columns.start(column), -rows.start(row)),
      ),
    );
    // The objects follow the cells in the list, so that they are painted over them.
    return { ...cells, primitives: [...cells.primitives, ...over] };
  });
}
