/*
 * Presses on slicers, timelines and chart buttons as a pointer would, and checks what the sheet
 * then shows. Each test opens a fresh session with the same small sales list, runs edit records to
 * add a table, PivotTable or frame, and then reads hidden rows, cell values or the field asked
 * about. Presses are given in the frame's own points and turned into window coordinates, so they
 * rest on where the layout puts buttons. A press has to be awaited before its result is read.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { boxOfObject, objectsOf } from '#pages/sheet/objects/object-actions.ts';
import { pivotState } from '#pages/sheet/pivots/pivot-state.ts';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import { Pointer } from '#pages/sheet/worker/pointer/pointer.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';

/**
 * One sale in each of three months, with East in the first and last. A filter by place and one by
 * month therefore leave different sums: East alone gives 6, the first two months give 12.
 */
const sales = [
  ['Place', 'Day', 'Amount'],
  ['East', 46_040, 5],
  ['West', 46_071, 7],
  ['East', 46_099, 1],
];

/** The sales in A1:C4, with a PivotTable of them from E3 on where `edits` ask for it. */
function opened(edits: readonly SheetEditRecord[]) {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  session.size = { width: 1400, height: 700, scale: 1 };
  const { editor } = session;
  runRecord(editor, { op: 'set_cells', at: 'A1', values: sales });
  runRecord(editor, { op: 'format_cells', at: 'B2:B4', numberFormat: 'yyyy-mm-dd' });
  for (const each of edits) runRecord(editor, each);
  const pointer = new Pointer(session);
  /** Points of the sheet, from the corner of the only frame on. */
  const press = async (from: readonly [number, number], to = from, control = false) => {
    // The frame is looked up at each press, since an earlier press may have changed the objects.
    // The press goes to the first object, so a test with a frame should have no other object
    // before it.
    const [frame] = objectsOf(session);
    const box = boxOfObject(session.window(), frame!.box);
    const scale = box.width / frame!.box.width;
    const at = ([x, y]: readonly [number, number]) => ({
      x: box.x + x * scale,
      y: box.y + y * scale,
      shift: false,
      control,
      clicks: 1,
    });
    // A click sends the move as well, to the point where it began, because `to` falls back to
    // `from`. The release is awaited, so the caller can check the outcome right after.
    pointer.down(at(from));
    pointer.move(at(to));
    await pointer.up();
  };
  // Reads the session's sheet at the time of the call, so it sees what later edits have put there.
  const value = (row: number, column: number) => session.sheet.cells.valueAt(row, column);
  return { session, press, value };
}

const fields = { rows: ['Place'], columns: [], filters: [], values: [{ field: 'Amount' }] };
const report: SheetEditRecord = { op: 'create_pivot', at: 'E3', source: 'A1:C4', fields };

test('a click on a slicer hides rows of its table, Ctrl adds others, and the funnel shows all', async () => {
  const { session, press } = opened([
    { op: 'create_table', at: 'A1:C4', hasHeaders: true },
    { op: 'insert_slicer', at: 'A1', field: 'Place' },
  ]);
  // Rows 2 to 4 hold the data; row 1 is the header and isn't looked at.
  const hidden = () => [2, 3, 4].filter(row => session.sheet.hiddenRows.has(row));
  // The first button is East, which stands in rows 2 and 4, so only row 3 goes. With Ctrl, West at
  // 57 joins it; the plain click after that leaves West alone.
  await press([40, 36]);
  assert.deepEqual(hidden(), [3]);
  await press([40, 57], [40, 57], true);
  assert.deepEqual(hidden(), []);
  await press([40, 57]);
  assert.deepEqual(hidden(), [2, 4]);
  await press([128, 10]);
  assert.deepEqual(hidden(), []);
});

test('columns of a PivotTable become as wide as what a slicer leaves in them', async () => {
  const fields = { rows: [], columns: ['Place'], filters: [], values: [{ field: 'Amount' }] };
  const { session, press, value } = opened([
    { ...report, fields },
    { op: 'insert_slicer', at: 'E3', field: 'Place' },
  ]);
  await press([40, 57]);
  // With the report at E3, West takes column 6 once East is filtered out, and the total moves from
  // column 8 to 7. That column held the narrower West before, so its width has to follow the new
  // text.
  const widthOfTotal = () => session.geometry(session.sheet).columns.size(7);
  assert.equal(value(4, 7), 'Grand Total');
  assert.ok(widthOfTotal() > 70, String(widthOfTotal()));
});

test('a drag over a timeline filters its PivotTable as one step', async () => {
  const { session, press, value } = opened([report, { op: 'insert_timeline', at: 'E3', field: 'Day' }]);
  // Column 6 holds the amounts: East, West and the grand total below them.
  const totals = () => [4, 5, 6].map(row => value(row, 6));
  assert.deepEqual(totals(), [6, 7, 13]);
  // January and February of the months that show.
  await press([20, 74], [48, 74]);
  // East loses the 1 of its March sale, West keeps its 7. A single undo then has to bring back all
  // three sums.
  assert.deepEqual(totals(), [5, 7, 12]);
  session.undo();
  assert.deepEqual(totals(), [6, 7, 13]);
});

test('each field button of a PivotChart leads to its own field, also where fields share an arrow', async () => {
  const { session, press } = opened([{ ...report, fields: { ...fields, rows: ['Place', 'Day'] } }]);
  // The active cell must lie in the report, at its corner E3, for the chart to be made from it.
  session.selectCell(3, 5);
  actions.insertChart(session, 'column');
  const [{ box }] = objectsOf(session);
  const here: (string | undefined)[] = [];
  for (const x of [20, 65]) {
    await press([x, box.height - 16]);
    here.push(pivotState(session)?.here);
  }
  assert.deepEqual(here, ['Place', 'Day']);
});

test('in a tabular report, each field is asked about at its own arrow', () => {
  const { session } = opened([{ ...report, fields: { ...fields, rows: ['Place', 'Day'] } }]);
  runRecord(session.editor, { op: 'change_pivot', at: 'E3', form: 'tabular' });
  // The tabular form gives each row field a column of its own, so the headings of Place and Day
  // stand side by side in row 3, in columns 5 and 6.
  const here = [5, 6].map(column => {
    session.selectCell(3, column);
    return pivotState(session)?.here;
  });
  assert.deepEqual(here, ['Place', 'Day']);
});
