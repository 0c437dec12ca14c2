/*
 * Checks pictures as cell values over their whole life: placed by an editor, saved, parsed again,
 * drawn, and replaced by typing. The pictures are mere headers with a size, which is enough
 * because only the media path and the proportion of the drawn box are compared. The steps build on
 * one another, since the typing at the end goes to the same editor that placed the pictures.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { sheetObjects } from '#xlsx/drawings/sheet-objects.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { pictureIn } from '#xlsx/read/cells/cell-pictures.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { setInput } from './enter.ts';
import { inputText } from './input-text.ts';
import { placePicture } from './place-picture.ts';

/** The beginning of a PNG of that size. */
function png(width: number, height: number): Uint8Array {
  const bytes = new Uint8Array(40);
  bytes.set([137, 80, 78, 71, 13, 10, 26, 10, 0, 0, 0, 13, 73, 72, 68, 82]);
  // `setUint32` writes the high byte first by default, which is the order PNG uses.
  new DataView(bytes.buffer).setUint32(16, width);
  new DataView(bytes.buffer).setUint32(20, height);
  return bytes;
}

const drawn = (book: Workbook) => {
  const sheet = book.sheets[0]!;
  // A stub in place of real text measuring.
  const measure = { measure: () => 1, fontMetrics: () => undefined };
  return sheetObjects(book, sheet, { geometry: sheetGeometry(sheet, 7), pointsPerUnit: 0.75, measure });
};

test('pictures in cells are saved with them, keep their proportion, and go when something is typed there', () => {
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  placePicture(editor, 1, 2, 2, { bytes: png(30, 10), type: 'image/png' });
  placePicture(editor, 1, 4, 1, { bytes: png(10, 30), type: 'image/png' });
  const again = parseXlsx(saveWorkbook(editor.book, opened));
  const held = ({ sheets: [sheet] }: Workbook, at: string) => pictureIn(again, sheet!.cells.get(at)!);
  assert.deepEqual([held(again, 'B2'), held(again, 'A4')], ['xl/media/image1.png', 'xl/media/image2.png']);
  // 30 by 10 gives 3, and 10 by 30 gives 0.33, rounded to 0.3.
  assert.deepEqual(
    drawn(again).map(({ box }) => Math.round((box.width / box.height) * 10) / 10),
    [3, 0.3],
  );
  const shown = inputText(editor, editor.book.sheets[0]!.cells.get('B2'));
  assert.equal(shown, 'Picture');
  // Entering the text that the cell shows already must leave the picture there, so both are still
  // drawn.
  setInput(editor, 1, 2, 2, shown);
  assert.equal(drawn(editor.book).length, 2);
  setInput(editor, 1, 2, 2, 'text');
  assert.equal(drawn(editor.book).length, 1);
});
