/*
 * Runs the worker's chart actions on small workbooks built in memory, and checks the results
 * through the state told to the page, the sources of the charts, painted pixels or the parts of
 * the saved package. Most tests start from the sheet that months() builds, with a fresh session
 * for each, so no test depends on another. Actions work on the chart in hand, so the order of
 * selecting, copying and showing sheets matters within a test. Ranges in the expected values count
 * the header as row 1.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { objectsOf } from '#pages/sheet/objects/object-actions.ts';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import { Pointer } from '#pages/sheet/worker/pointer/pointer.ts';
import { sheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { relationships, sheetFile, sheetNamespaces, withPart } from '#test-support/office-file.ts';
import { openSession, painterOf } from '#test-support/sheet-session.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { chartInHand, placeInWindow } from './chart-in-hand.ts';
import { chartRanges } from './chart-ranges.ts';

// No cell is selected here, so the chart starts from the single active cell and has to find the
// table around it.
test('the chart of a table shows its rows without their total', () => {
  const row = (at: number, name: string, value: string) =>
    `<row r="${at}"><c r="A${at}" t="str"><v>${name}</v></c>${value}</row>`;
  const rows = [
    row(1, 'Item', '<c r="B1" t="str"><v>Amount</v></c>'),
    row(2, 'Rent', '<c r="B2"><v>800</v></c>'),
    row(3, 'Gas', '<c r="B3"><v>50</v></c>'),
    row(4, 'Total', '<c r="B4"><v>850</v></c>'),
  ];
  const table = `<table ${sheetNamespaces} id="1" name="Costs" displayName="Costs" ref="A1:B4" totalsRowCount="1"><tableColumns count="2"><tableColumn id="1" name="Item"/><tableColumn id="2" name="Amount"/></tableColumns></table>`;
  const session = openSession(
    sheetFile(
      {
        Costs: `<sheetData>${rows.join('')}</sheetData><tableParts count="1"><tablePart r:id="rId1"/></tableParts>`,
      },
      {
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['table', '../tables/table1.xml'] }),
        'xl/tables/table1.xml': table,
      },
    ),
  );
  session.size = { width: 700, height: 420, scale: 1 };
  actions.insertChart(session, 'column');
  const [amounts] = actions.sourcesOfChart(session).sources;
  assert.deepEqual([amounts?.categories, amounts?.values], ['=Costs!$A$2:$A$3', '=Costs!$B$2:$B$3']);
});

/** Names of months with two series, and a third beside them. */
function months() {
  // Gives A1:D3: the months stand in A2:A3, North in B, South in C and West in D. Tests rely on
  // these numbers, such as 5 in B2 and 7 in B3.
  const rows = [
    ['', 'North', 'South', 'West'],
    ['Jan', 5, 3, 4],
    ['Feb', 7, 6, 9],
  ].map((cells, row) => {
    // Numbers become plain values and all else becomes text, since a chart plots numbers. The
    // second value of the second row, for example, gets the address B2.
    const written = cells.map((value, column) => {
      const at = `${'ABCD'[column]}${row + 1}`;
      return typeof value === 'number'
        ? `<c r="${at}"><v>${value}</v></c>`
        : `<c r="${at}" t="str"><v>${value}</v></c>`;
    });
    return `<row r="${row + 1}">${written.join('')}</row>`;
  });
  const session = openSession(sheetFile({ Data: `<sheetData>${rows.join('')}</sheetData>` }));
  session.size = { width: 700, height: 420, scale: 1 };
  const select = (left: number, right: number) =>
    session.select(selectedRange({ top: 1, bottom: 3, left, right }, { row: 1, column: left }));
  // A1:C3 is selected at first, so a chart made at once has North and South as its series and
  // leaves West out.
  select(1, 3);
  return { session, select };
}

test('a chart on a sheet of its own is selected there, edited, and comes back among cells', () => {
  const { session } = months();
  actions.insertChartSheet(session, 'column');
  // Read anew at each call, because every action below changes what the page is told.
  const state = () => sheetState(session);
  assert.equal(state().showsChart, true);
  assert.equal(state().objects.selected.length, 1);
  actions.editChart(session, 'Change', { elements: { title: { text: 'Sales' } } });
  const title = () => state().objects.chart?.elements.find(({ name }) => name === 'title')?.now.text;
  assert.equal(title(), 'Sales');
  const [home] = session.book.sheets;
  // Copied while the chart sheet is still in front: for any other sheet this action gives nothing.
  const { bytes } = actions.copyShownChart(session)!;
  session.showSheet(home.id);
  assert.deepEqual(state().objects.selected, [], 'nothing stays behind where it was made');
  actions.pasteCopied(session, bytes);
  assert.equal(title(), 'Sales');
  // The second series is South. The pasted chart still reads its cells, since it came back to its
  // own workbook.
  assert.equal(actions.sourcesOfChart(session).sources[1]?.values, '=Data!$C$2:$C$3');
  actions.showSheetBeside(session, -1);
  // With a chart sheet in front, moving pastes the chart among the cells of the other sheet and
  // deletes the sheet it had, so the count of chart sheets falls to 0.
  actions.moveChart(session, 'Move Chart', home.id);
  assert.deepEqual([state().showsChart, session.book.chartSheets.length, title()], [false, 0, 'Sales']);
  const top = () => state().objects.selected[0]!.frame.y;
  const before = top();
  // Two rows go in above the data: C2:C3 becomes C4:C5, and the frame moves down with the cells
  // beneath it.
  runRecord(session.editor, { op: 'insert_lines', axis: 'row', at: 'A1:A2' });
  assert.ok(top() > before + 20, 'it goes with its cells');
  assert.equal(actions.sourcesOfChart(session).sources[1]?.values, '=Data!$C$4:$C$5');
});

test('the chart of a chart sheet gets the text that is given to it, and no object of another sheet', () => {
  const { session } = months();
  actions.insertChartSheet(session, 'column');
  // The chart sheet is in front right after it was made, so the active sheet is its id; the other
  // id is that of the cells.
  const [own, home] = [session.book.activeSheet, session.book.sheets[0]!.id];
  session.showSheet(home);
  actions.insertChart(session, 'column');
  const [beside] = sheetState(session).objects.selected;
  session.showSheet(own);
  const chart = () => sheetState(session).objects.selected[0]!;
  // Both sheets have an object of this id, so an id means something only together with its sheet.
  // The format given next must reach the chart in front and not its namesake.
  assert.equal(chart().id, beside!.id, 'the same number, which is usual');
  actions.changeObjects(session, 'Format', [chart().id], { altText: 'Rising sales' });
  assert.equal(chart().format.altText, 'Rising sales');
  assert.throws(() => actions.changeObjects(session, 'Format', ['77'], { altText: 'x' }), /no longer there/);
  session.showSheet(home);
  actions.selectObjects(session, [beside!.id]);
  // Back on the sheet of cells, the chart of the same id has kept its missing text.
  assert.equal(chart().format.altText, undefined);
});

test('a workbook can have chart sheets alone, until somebody adds a worksheet', () => {
  const { session: before } = months();
  actions.insertChartSheet(before, 'column');
  const both = saveWorkbook(before.book, before.opened);
  // Takes the entry of the worksheet out of the workbook part, so that the file opened next lists
  // the chart sheet alone.
  const alone = withPart(both, 'xl/workbook.xml', text => text.replace(/<sheet [^>]*name="Data"[^>]*>/, ''));
  const session = openSession(alone);
  session.size = { width: 700, height: 420, scale: 1 };
  const state = () => sheetState(session);
  assert.deepEqual([session.book.sheets.length, state().showsChart], [0, true]);
  assert.equal(state().objects.selected.length, 1);
  actions.editChart(session, 'Format', { elements: { chart: { fill: { type: 'none' } } } });
  // As large as the window at scale 1, so a place in the window is the same pixel on the canvas.
  const context = createCanvas(700, 420).getContext('2d');
  painterOf(session).paint(context as never);
  // The pixel lies 4 to the right of and 4 below the chart's corner, inside its box. There the
  // paper has to show, as the chart paints no fill.
  const { x, y } = placeInWindow(session.size, chartInHand(session)!.box);
  const [red, green, blue] = context.getImageData(x + 4, y + 4, 1, 1).data;
  assert.deepEqual([red, green, blue], [255, 255, 255], 'paper lies behind a chart without a fill');
  assert.throws(() => setInput(session.editor, session.sheet, 1, 1, '5'));
  assert.throws(
    () => runRecord(session.editor, { op: 'set_up_page', landscape: true }),
    /Insert a worksheet first/,
  );
  // Adding a worksheet is allowed even here, and afterwards the same input that was refused is
  // taken.
  runRecord(session.editor, { op: 'add_sheet' });
  session.showSheet(session.book.sheets[0]!.id);
  setInput(session.editor, session.sheet, 1, 1, '5');
  assert.deepEqual([state().showsChart, state().input], [false, '5']);
  // Undoes until no step is left, back to the workbook without worksheets, where the chart has to
  // be in front again.
  while (session.editor.undoLabel) session.undo();
  assert.equal(state().showsChart, true);
});

test('copied cells become a further series of the selected chart', () => {
  const { session, select } = months();
  actions.insertChart(session, 'column');
  const [chart] = sheetState(session).objects.selected;
  // West, in column D, which the chart doesn't show yet.
  select(4, 4);
  actions.copySelection(session);
  // Selecting cells to copy them takes the chart out of hand, and pasting into a chart needs it
  // there.
  actions.selectObjects(session, [chart!.id]);
  actions.pasteIntoChart(session);
  const { name, categories, values } = actions.sourcesOfChart(session).sources[2]!;
  // The series comes third, after North and South. Column D alone has no names of months, so it
  // takes the categories of the first series, A2:A3.
  assert.deepEqual([name, categories, values], ['=Data!$D$1', '=Data!$A$2:$A$3', '=Data!$D$2:$D$3']);
  select(9, 9);
  actions.copySelection(session);
  actions.selectObjects(session, [chart!.id]);
  assert.throws(() => actions.pasteIntoChart(session), { message: 'The copied cells have no data to plot.' });
});

test('the frame of a chart’s cells, pulled to the side, takes in no row below', async () => {
  const { session, select } = months();
  session.size = { width: 1400, height: 900, scale: 1 };
  select(1, 3);
  actions.insertChart(session, 'column');
  // C3 is the lower right corner of the charted cells, where the frame of the values can be taken
  // hold of.
  const { x, y, width, height } = session.window().boxOf({ top: 3, bottom: 3, left: 3, right: 3 });
  // Two pixels outside the corner on both axes, which is already over row 4 and column D.
  const at = { x: x + width + 2, y: y + height + 2, shift: false, control: false, clicks: 1 };
  const pointer = new Pointer(session);
  pointer.down(at);
  // One column to the left at the same height. The pointer is still over row 4, so a frame that
  // simply followed it would grow downwards; expected is B2:B3, with South gone and the rows as
  // they were.
  pointer.move({ ...at, x: at.x - width });
  await pointer.up();
  const { sources } = actions.sourcesOfChart(session);
  assert.deepEqual(
    sources.map(({ values }) => values),
    ['=Data!$B$2:$B$3'],
  );
});

test('series that changed places are framed all the same', () => {
  const { session, select } = months();
  select(1, 3);
  actions.insertChart(session, 'column');
  const valuesFramed = () => chartRanges(session).at(-1)!.range;
  const before = valuesFramed();
  const { sources } = actions.sourcesOfChart(session);
  // With a single series, turning the list around would change nothing and the test would prove
  // nothing.
  assert.ok(sources.length > 1);
  actions.editChart(session, 'Select Data', { series: sources.toReversed() });
  assert.deepEqual(valuesFramed(), before);
});

test('a new chart leaves a corner of the one before free', () => {
  const { session, select } = months();
  const places = [1, 2, 3].map(() => {
    select(1, 4);
    actions.insertChart(session, 'column');
    // The newest object is the last in the list.
    const { box } = objectsOf(session).at(-1)!;
    return Math.round(box.x);
  });
  // Each chart starts in the middle of the window and moves 18 points aside while another one lies
  // there. The second moves once, to 18; the third meets the first and then the second, and ends
  // at 36. Taking off the first place keeps the size of the window out of the numbers.
  assert.deepEqual(
    places.map(x => x - places[0]!),
    [0, 18, 36],
  );
});

test('a chart of columns that lie apart shows them together, and can be turned around', () => {
  const { session } = months();
  const column = (left: number) => ({ top: 1, bottom: 3, left, right: left });
  // Columns A and D are selected as two ranges and D1 is active; B and C between them must not
  // appear in the chart.
  session.select({ ...selectedRange(column(4), { row: 1, column: 4 }), ranges: [column(1), column(4)] });
  actions.insertChart(session, 'column');
  const sources = () =>
    actions.sourcesOfChart(session).sources.map(({ name, categories, values }) => [name, categories, values]);
  const before = [['=Data!$D$1', '=Data!$A$2:$A$3', '=Data!$D$2:$D$3']];
  assert.deepEqual(sources(), before);
  actions.editChart(session, 'Switch', { switched: true });
  // Turned around, each month is a series: its name comes from column A, its one value from column
  // D, and the header D1 becomes the category.
  assert.deepEqual(sources(), [
    ['=Data!$A$2', '=Data!$D$1', '=Data!$D$2'],
    ['=Data!$A$3', '=Data!$D$1', '=Data!$D$3'],
  ]);
  // The same edit again turns it back, so it means a turn and not a state to be in.
  actions.editChart(session, 'Switch', { switched: true });
  assert.deepEqual(sources(), before);
  // The semicolon parts two areas: A gives the categories, C and D a series each.
  actions.editChart(session, 'Select Data', { range: '=A1:A3;C1:D3' });
  assert.deepEqual(
    sources().map(([, , values]) => values),
    ['=Data!$C$2:$C$3', '=Data!$D$2:$D$3'],
  );
});

test('shapes are drawn on a chart, moved, written into and taken away again', () => {
  const { session } = months();
  actions.insertChart(session, 'column');
  const edit = (change: ChartEdit) => actions.editChart(session, 'Draw', change);
  // The upper left corner of the first shape in percent of the chart, as found by drawing it.
  // Undefined once no such shape is drawn.
  const shown = () => {
    const { places, width, height } = actions.placesOfChart(session)!;
    const found = places.find(({ element }) => element === 'drawing:0')?.box;
    return found && [found.x / width, found.y / height].map(each => Math.round(each * 100));
  };
  edit({ draw: 'ellipse' });
  edit({ draw: 'textBox' });
  assert.deepEqual(shown(), [35, 40]);
  // One edit moves the ellipse and writes into the text box. The place is given in parts of the
  // chart, so 0.1 and 0.2 are read back as 10 and 20.
  edit({ elements: { 'drawing:0': { place: { x: 0.1, y: 0.2 } }, 'drawing:1': { text: 'High' } } });
  assert.deepEqual(shown(), [10, 20]);
  const texts = () => sheetState(session).objects.chart!.elements.filter(({ kind }) => kind === 'drawing');
  assert.equal(texts()[1]?.now.text, 'High');
  edit({ elements: { 'drawing:0': null } });
  assert.deepEqual(
    texts().map(({ label }) => label),
    ['TextBox 3'],
  );
  // Saved and read again, to see that the text reaches the file. It is looked for in a drawing
  // part, apart from the chart's own.
  const again = parseXlsx(saveWorkbook(session.book, session.opened));
  assert.match(new TextDecoder().decode(again.package.bytes('xl/drawings/drawing2.xml')), />High</);
});

test('a chart comes along with the cells on which it lies, to another workbook with their numbers of now', async () => {
  const { session } = months();
  actions.insertChart(session, 'column');
  // B2 held 5 when the chart was made. A copy that took along the numbers of that time would fail
  // the last check.
  session.change('Type', () => setInput(session.editor, session.sheet.id, 2, 2, '77'));
  // A range large enough to hold the whole chart, not just its data.
  session.select(selectedRange({ top: 1, left: 1, bottom: 60, right: 20 }));
  actions.copySelection(session);
  // Taken now and pasted into another workbook at the end, after the undo and the cut below.
  const carried = actions.carryCopied(session)!;
  // C101 is 100 rows below and two columns to the right of the copied corner, so the copy must lie
  // further along both axes.
  session.selectCell(101, 3);
  await actions.pasteOwn(session);
  const [chart, copy] = objectsOf(session);
  assert.ok(copy!.box.y > chart!.box.y + 1000 && copy!.box.x > chart!.box.x);
  session.undo();
  const before = objectsOf(session)[0]!.box;
  session.select(selectedRange({ top: 1, left: 1, bottom: 60, right: 20 }));
  actions.cutSelection(session);
  session.selectCell(101, 1);
  await actions.pasteOwn(session);
  const [moved, ...rest] = objectsOf(session);
  // A cut moves the chart itself: its id stays and no second one is left. 100 rows of 15 points
  // make the 1500.
  assert.deepEqual([moved!.id, moved!.box.y, rest.length], [chart!.id, before.y + 1500, 0]);
  const other = openSession(sheetFile({ Other: '<sheetData/>' }));
  await actions.pasteCarried(other, carried, undefined);
  assert.equal(objectsOf(other).length, 1);
  const { package: pkg } = other.book;
  const part = pkg.partNames().find(name => /charts\/chart\d*\.xml$/.test(name))!;
  // The other workbook lacks the sheet Data, so the number is looked for in the chart part itself.
  assert.match(new TextDecoder().decode(pkg.bytes(part)), /<c:v>77</);
});

test('a chart in another workbook shows its own numbers, whatever the sheet of the same name holds there', async () => {
  const { session } = months();
  actions.insertChart(session, 'column');
  // The title is linked to C1, which holds South. It has to turn into plain text when the chart
  // leaves without its cells.
  actions.editChart(session, 'Change', { elements: { title: { text: '=Data!$C$1' } } });
  // Hides February, so the 7 in B3 must not travel with the chart.
  runRecord(session.editor, { op: 'hide_lines', axis: 'row', at: 'A3', hidden: true });
  const { bytes } = actions.copyObjects(session);
  session.select(selectedRange({ top: 1, left: 1, bottom: 60, right: 20 }));
  actions.copySelection(session);
  const carried = actions.carryCopied(session)!;
  // B2 of a sheet that is also called Data. Were the chart to keep its reference, it would show
  // this 99.
  const others = '<sheetData><row r="2"><c r="B2"><v>99</v></c></row></sheetData>';
  const another = () => openSession(sheetFile({ Data: others }));
  const numbers = (of: typeof session) => actions.sourcesOfChart(of).sources[0]?.values;
  const alone = another();
  actions.pasteCopied(alone, bytes);
  // The value itself stands in place of a range: North has 5 in January, and the hidden 7 is
  // missing.
  assert.equal(numbers(alone), '{5}');
  const { package: parts } = alone.book;
  const chart = parts.partNames().find(name => /charts\/chart\d*\.xml$/.test(name))!;
  assert.match(new TextDecoder().decode(parts.bytes(chart)), /<c:title><c:tx><c:rich>.*>South</);
  // With its cells, it reads these in their new place.
  const together = another();
  // Pasted at A11, everything lies ten rows lower, so B2:B3 becomes B12:B13.
  together.selectCell(11, 1);
  await actions.pasteCarried(together, carried, undefined);
  actions.selectObjects(together, [objectsOf(together)[0]!.id]);
  assert.equal(numbers(together), '=Data!$B$12:$B$13');
  actions.pasteCopied(session, bytes);
  assert.equal(numbers(session), '=Data!$B$2:$B$3', 'in its own workbook it goes on with its cells');
});

test('what was typed before a chart around the cells is known is news to it, and nothing else', () => {
  const chart = { sources: [], hidden: [], ownPoints: [], showsHidden: false, others: [] };
  // Each call types its entries into a fresh session first and frames the outer chart afterwards.
  // The order is the point: the typing has to be done before the session knows of the chart.
  const newsAfter = (...entries: readonly string[]) => {
    const { session } = months();
    for (const text of entries) actions.enter(session, text, 'down');
    actions.frameOuterChart(session, chart);
    // The generation asked for must be the session's present one, otherwise the answer is nothing
    // at all. Places are told when the last step was not yet told: without typing there is no
    // step, and after typing 6 there is one.
    return actions.takeOuterNews(session, session.generation)?.places !== undefined;
  };
  assert.deepEqual([newsAfter(), newsAfter('6')], [false, true]);
});
