/*
 * Takes one session through the life of a split: toggling it, scrolling each part, dragging the
 * bar between the rows, saving and reading back, and taking the bars away. The steps build on each
 * other, since the session and later the pointer are used again, so a change early on shifts the
 * rows expected further down.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { toggleSplit } from '#pages/sheet/worker/actions/sheets.ts';
import { Pointer } from '#pages/sheet/worker/pointer/pointer.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

test('a window is split at a cell; each part scrolls, the bars snap to lines, and the file keeps them', () => {
  const opened = (file: Uint8Array) => {
    const session = openSession(file);
    session.size = { width: 700, height: 420, scale: 1 };
    return session;
  };
  const session = opened(sheetFile({ One: '<sheetData><row r="7" hidden="1"/></sheetData>' }));
  const firsts = (of = session) =>
    of
      .window()
      .rows.spans()
      .map(({ first }) => first);
  session.selectCell(5, 3);
  toggleSplit(session);
  toggleSplit(session);
  assert.deepEqual(firsts(), [1], 'nothing seems to move');
  toggleSplit(session);
  assert.deepEqual(firsts(), [1, 5]);
  const { headings, rows } = session.window();
  const press = { x: headings.width + 20, shift: false, control: false, clicks: 1 };
  // Rows 5, 6 and 8 fill these 60 pixels at 20 each, as row 7 is hidden, so row 9 comes first
  // behind the bar.
  session.scrollBy(0, 60, { x: 300, y: 300 });
  session.scrollBy(0, 20, { x: 300, y: headings.height + 10 });
  assert.deepEqual(firsts(), [2, 9]);
  assert.deepEqual(session.window().hit(press.x, headings.height + 5), { zone: 'cells', row: 2, column: 1 });

  const pointer = new Pointer(session);
  pointer.down({ ...press, y: headings.height + rows.frozenSize });
  // Row 6 now lies from 80 to 100 behind the headings; 93 is nearer to 100, so the bar snaps
  // there.
  pointer.move({ ...press, y: headings.height + 93 });
  pointer.up();
  // Rows 2 to 6; the hidden one has no edge of its own.
  assert.equal(session.window().rows.frozenSize, 100);

  session.keepViews();
  const again = opened(saveWorkbook(session.book, session.opened));
  assert.deepEqual(again.sheet.view.split, session.sheet.view.split);
  assert.deepEqual(firsts(again), [2, 9]);
  pointer.down({ ...press, y: headings.height + 100 });
  pointer.move({ ...press, y: 4 });
  pointer.up();
  // The bar between the columns still stands, so the split remains with 0 for the other.
  assert.equal(session.sheet.view.split?.y, 0);
  toggleSplit(session);
  assert.equal(session.sheet.view.split, undefined);
});
