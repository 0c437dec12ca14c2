/*
 * Checks slicers from the edit records down to the cells, hidden rows, frames and package parts
 * that they change. These tests build a one-sheet workbook in memory, run records against it and
 * read the outcome back through the editor's book; the tests of clicks, layout and timeline labels
 * call their functions directly on small literals. An editor is never shared between tests, but
 * order counts within one: a PivotTable or table must exist before a slicer is inserted on it, and
 * `undo` is expected to take back just the latest record.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { copiedObjects, packObjects, pasteObjects, unpackObjects } from '#xlsx/edit/objects/copy-objects.ts';
import { deleteObjects } from '#xlsx/edit/objects/object-commands.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { copySheet } from '#xlsx/edit/sheets/copy-sheet.ts';
import { deleteSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { clickedItems } from '#xlsx/edit/slicers/choose-items.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { cacheNames, framesOn } from './frame-parts.ts';
import { periodAt, selectionLabel } from './periods.ts';
import { slicerItems, slicerNamed } from './read-slicers.ts';
import { slicerLayout } from './slicer-layout.ts';

/**
 * The months are out of order, Jan comes twice and one month is missing, so that sorting, grouping
 * and the blank item all have something to show. The data fills A1:B6.
 */
function withSales(): WorkbookEditor {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'en-US' });
  const rows = [
    ['Month', 'Amount'],
    ['Mar', 3],
    ['Jan', 1],
    ['Feb', 2],
    ['Jan', 5],
    [null, 7],
  ];
  runRecord(editor, { op: 'set_cells', at: 'A1', values: rows });
  return editor;
}

const fields = { rows: ['Month'], columns: [], filters: [], values: [{ field: 'Amount' }] };
/**
 * Reads G4:H8, the five rows below the header of a report at G3: room for four items and the
 * total. A filtered report is shorter, so cells left behind in only one of two editors would show
 * up as well.
 */
const cellsOf = (editor: WorkbookEditor) =>
  [4, 5, 6, 7, 8].map(row => [7, 8].map(column => editor.book.sheets[0]!.cells.valueAt(row, column)));

test('a slicer filters a PivotTable as its item filter does, and lists months by the calendar', () => {
  const [byFilter, bySlicer] = [withSales(), withSales()];
  for (const editor of [byFilter, bySlicer])
    runRecord(editor, { op: 'create_pivot', at: 'G3', source: 'A1:B6', fields });
  // The cell tells which report the field belongs to, so the PivotTable has to be there first.
  runRecord(bySlicer, { op: 'insert_slicer', at: 'G3', field: 'Month' });
  runRecord(byFilter, { op: 'filter_pivot', at: 'G3', field: 'Month', items: ['Jan', 'Mar'] });
  runRecord(bySlicer, { op: 'choose_slicer', slicer: 'Month', items: ['Jan', 'Mar'] });
  assert.deepEqual(cellsOf(bySlicer), cellsOf(byFilter));
  const { book } = bySlicer;
  const items = slicerItems(book, slicerNamed(book, book.sheets[0]!, 'Month')!);
  // The source has Mar, Jan, Feb, and the alphabet would give Feb, Jan, Mar, so only calendar
  // order passes. Jan is listed once despite its two rows.
  assert.deepEqual(
    items.map(({ label, isChosen }) => [label, isChosen]),
    [
      ['Jan', true],
      ['Feb', false],
      ['Mar', true],
      ['(blank)', false],
    ],
  );
  // Whoever filters the PivotTable itself sees it in the slicer.
  runRecord(bySlicer, { op: 'filter_pivot', at: 'G3', field: 'Month', items: null });
  const all = slicerItems(bySlicer.book, slicerNamed(bySlicer.book, bySlicer.book.sheets[0]!, 'Month')!);
  assert.ok(all.every(({ isChosen }) => isChosen));
});

test('a click chooses an item alone; with Ctrl it comes or goes, and the last one stays', () => {
  // Each letter of `chosen` marks one item: "ab" makes a and b chosen and c not.
  const made = (chosen: string) =>
    ['a', 'b', 'c'].map(label => ({
      label,
      isChosen: chosen.includes(label),
      isEmpty: false,
      isBlank: false,
    }));
  // Columns are the items chosen before, the index clicked, whether Ctrl is held, and the items
  // chosen after. While all are chosen, a click with Ctrl picks its item alone rather than
  // removing it: "abc" with index 1 gives "b", not "ac".
  for (const [chosen, clicked, several, expected] of [
    ['abc', 1, false, 'b'],
    ['abc', 1, true, 'b'],
    ['ab', 1, false, 'b'],
    ['ab', 1, true, 'a'],
    ['a', 2, true, 'ac'],
    ['a', 0, true, 'a'],
  ] as const) {
    const items = made(chosen);
    const next = clickedItems(items, items[clicked]!, several);
    assert.equal(next.map(({ label }) => label).join(''), expected, `${chosen} ${clicked} ${several}`);
  }
});

test('items that have no room are scrolled to, and a frame without width shows none', () => {
  const look = { columns: 2, rowHeight: 19, showsCaption: false, start: 5 };
  const { scroll, buttons } = slicerLayout({ x: 0, y: 0, width: 140, height: 70 }, 10, look);
  // The first row of buttons starts at 6 and the last usable point is 69, so floor((69 - 6 + 2) /
  // 21) = 3 rows fit. Ten items in two columns make 5 rows, hence 2 as the furthest first row;
  // start 5 lies in row 2, whose first item is 4.
  assert.deepEqual([scroll?.rows, scroll?.lastFirstRow, scroll?.firstRow], [3, 2, 2]);
  assert.equal(buttons[0]?.item, 4);
  // Six items need exactly 3 rows. At y 0.5 the edges round to 1 and 68, a frame of only 67
  // points, in which just 2 rows would fit; the layout counts with the rounded height of 68
  // instead, so no scroll bar comes and goes with the position.
  for (const y of [0, 0.4, 0.5, 0.9]) {
    const full = slicerLayout({ x: 0, y, width: 140, height: 67.6 }, 6, look);
    assert.deepEqual([full.scroll, full.buttons.length], [undefined, 6], `${y}`);
  }
  assert.deepEqual(slicerLayout({ x: 0, y: 0, width: 2, height: 70 }, 10, look).buttons, []);
});

test('a timeline names what is selected', () => {
  const day = (text: string) => Date.parse(`${text}T00:00:00Z`);
  for (const [from, to, level, label] of [
    ['2025-01-01', '2025-06-30', 'months', 'Jan-Jun 2025'],
    ['2025-01-01', '2025-06-30', 'days', '1 Jan-30 Jun 2025'],
    ['2025-01-01', '2025-03-31', 'quarters', 'Q1 2025'],
    ['2024-11-01', '2025-03-31', 'quarters', 'Q4 2024-Q1 2025'],
    ['2024-11-01', '2025-03-31', 'years', '2024-2025'],
  ] as const) {
    // Both dates widen to whole periods of the level: for quarters, 2024-11-01 starts in Q4 2024.
    // A period's end is where the next one begins, and the label must not name that next one.
    const period = { start: periodAt(day(from), level).start, end: periodAt(day(to), level).end };
    assert.equal(selectionLabel(period, level), label);
  }
});

test('slicers follow their sheet, their copies and their deletion', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale: 'en-US' });
  const run = (record: SheetEditRecord) => runRecord(editor, record);
  run({
    op: 'set_cells',
    at: 'A1',
    values: [
      ['City', 'Sum'],
      ['Rome', 3],
      ['Oslo', 4],
    ],
  });
  const fields = { rows: ['City'], columns: [], filters: [], values: [{ field: 'Sum' }] };
  run({ op: 'create_pivot', at: 'G3', source: 'A1:B3', fields });
  run({ op: 'create_table', at: 'A1:B3', name: 'Sales' });
  // A1 lies in the table and G3 in the PivotTable, so the same field gets two slicers with
  // different sources, whose caches need different names.
  run({ op: 'insert_slicer', at: 'A1', field: 'City' });
  run({ op: 'insert_slicer', at: 'G3', field: 'City' });
  const caches = () => [...cacheNames(editor.book)].sort().join();
  const names = () =>
    editor.book.names
      .map(({ name }) => name)
      .sort()
      .join();
  // Takes the index of a sheet and returns G4 and G5, the top of the report, then whether rows 2
  // and 3, Rome and Oslo in the table, are hidden.
  const shown = (sheet: number) => {
    const { cells, hiddenRows } = editor.book.sheets[sheet]!;
    return [cells.valueAt(4, 7), cells.valueAt(5, 7), hiddenRows.has(2), hiddenRows.has(3)];
  };
  assert.equal(caches(), 'Slicer_City,Slicer_City1');
  // Each cache has a defined name in the workbook, which must come and go with it.
  assert.equal(names(), caches());

  const copy = copySheet(editor, editor.book.sheets[0]!);
  // Names are read from the copied frames instead of being assumed; the table's slicer comes
  // first, as it was inserted first.
  const [forTable, forReport] = framesOn(editor.book, copy, 'slicer').map(({ name }) => name) as [
    string,
    string,
  ];
  run({ op: 'choose_slicer', sheet: copy.name, slicer: forTable, items: ['Oslo'] });
  run({ op: 'choose_slicer', sheet: copy.name, slicer: forReport, items: ['Rome'] });
  // Opposite choices on the copy tell its two slicers apart: the table hides Rome's row while the
  // report shows Rome alone. The original sheet must stay unfiltered.
  assert.deepEqual(shown(0), ['Oslo', 'Rome', false, false]);
  assert.deepEqual(shown(1), ['Rome', 'Grand Total', true, false]);

  deleteSheet(editor, copy);
  assert.equal(caches(), 'Slicer_City,Slicer_City1');
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0]!, 7));
  const box = { x: 0, y: 0, width: 100, height: 100 };
  // Packed before the deletion, so the paste below has to work after both slicers and their caches
  // are gone. Sheets count from 1 here, but from 0 in `book.sheets`.
  const copied = packObjects(copiedObjects(editor, 1, [{ id: '3', box }]));
  deleteObjects(editor, 1, ['2', '3']);
  const { part } = editor.book.sheets[0]!;
  assert.deepEqual([caches(), names(), framesOn(editor.book, { part }, 'slicer')], ['', '', []]);
  // Looks at the raw sheet part too, since a leftover reference there wouldn't appear among the
  // frames.
  assert.doesNotMatch(new TextDecoder().decode(editor.book.package.partPeek(part)), /slicer/i);
  pasteObjects(editor, 1, 'Paste', unpackObjects(copied), { x: 0, y: 0 }, geometry);
  const [pasted] = framesOn(editor.book, { part }, 'slicer');
  run({ op: 'choose_slicer', slicer: pasted!.name, items: ['Rome'] });
  // The pasted slicer filters the report again, and the table's rows stay visible, so it is tied
  // to the PivotTable.
  assert.deepEqual(shown(0), ['Rome', 'Grand Total', false, false]);
});

test('the slicers of a table go with their column, and with the table', () => {
  const editor = withSales();
  runRecord(editor, { op: 'create_table', at: 'A1:B6' });
  for (const field of ['Month', 'Amount']) runRecord(editor, { op: 'insert_slicer', at: 'A2', field });
  const shown = () => {
    const { book } = editor;
    const [home] = book.sheets as [Sheet];
    const names = framesOn(book, home, 'slicer').map(({ name }) => name);
    // The second value tells whether the sheet still has a drawing, which should go with the last
    // slicer but not before.
    return [names.join(), book.package.related(home.part, 'drawing') !== undefined];
  };
  assert.deepEqual(shown(), ['Month,Amount', true]);
  runRecord(editor, { op: 'delete_lines', at: 'B1', axis: 'column' });
  assert.deepEqual(shown(), ['Month', true]);
  runRecord(editor, { op: 'convert_table', at: 'A2' });
  assert.deepEqual(shown(), ['', false]);
  editor.undo();
  // One undo brings back the Month slicer and the drawing together; Amount stays away, as its
  // column was deleted a step earlier.
  assert.deepEqual(shown(), ['Month', true]);
});

test('the slicers of a PivotTable go when it is deleted, by its cells or its columns', () => {
  // Both ranges cover the whole report at G3. A fresh editor for each keeps the first deletion out
  // of the second.
  for (const record of [
    { op: 'clear_cells', at: 'G1:I12', what: 'contents' },
    { op: 'delete_lines', at: 'F1:I1', axis: 'column' },
  ] as const) {
    const editor = withSales();
    runRecord(editor, { op: 'create_pivot', at: 'G3', source: 'A1:B6', fields });
    runRecord(editor, { op: 'insert_slicer', at: 'G3', field: 'Month' });
    runRecord(editor, record);
    assert.deepEqual(framesOn(editor.book, editor.book.sheets[0]!, 'slicer'), []);
    editor.undo();
    assert.ok(slicerNamed(editor.book, editor.book.sheets[0]!, 'Month'));
  }
});
