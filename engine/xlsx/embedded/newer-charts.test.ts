/*
 * Creates charts in workbooks, on slides and on Word pages, changes them through edit commands and
 * reads them back to see what was kept. For workbooks, one helper fills a sheet with the default
 * data of a form and puts a chart on it, and another reads that chart from whichever book it is
 * given, so it has to be called again after an edit. Several tests write the file and parse it in
 * between, which checks the saved parts and not just the state in memory. Counting the parts in a
 * package shows whether a change has left an old chart behind.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { defaultData } from '#charts/create/default-data.ts';
import { checkCaches } from '#charts/data/caches.ts';
import { type ChartFormName, isNewerForm } from '#charts/design/forms.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { Chart } from '#charts/model/chart.ts';
import { newerFormNames } from '#charts/model/newer-kinds.ts';
import { first } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { editChart, insertChart } from '#docx/edit/objects/charts/chart-commands.ts';
import { copyDrawing } from '#docx/edit/objects/place/copy-drawing.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { wordChart } from '#docx/read/drawings/word-chart.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import '#test-support/documents/chart-workbooks.ts';
import { slideFile, wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { readSheetChart } from '#xlsx/drawings/sheet-charts.ts';
import { chartPartOf, chartSources, editCharts } from '#xlsx/edit/charts/chart-of-object.ts';
import { moveToOwnSheet } from '#xlsx/edit/charts/own-sheet.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { emptyWorkbook } from './empty-workbook.ts';

/** A workbook with the usual data of a kind, and a chart of them. */
function chartOf(form: ChartFormName) {
  const opened = emptyWorkbook('Data');
  const editor = new WorkbookEditor(opened);
  const table = defaultData(form).map(row => row.map(cell => cell ?? ''));
  // The range ends at the widest row and the last line: five rows of up to two cells give B5. The
  // letters end at D, so a table may have four columns at most.
  const corner = `${'ABCD'[Math.max(...table.map(row => row.length)) - 1]}${table.length}`;
  runRecord(editor, { op: 'set_cells', at: 'A1', values: table });
  runRecord(editor, { op: 'insert_chart', at: `A1:${corner}`, form });
  // Saving takes both the edited book and the one it was opened from, so both are returned.
  return { editor, opened };
}

/**
 * The inserted chart has the id 2 on its sheet, which is why the edits below name `'2'`.
 */
const shown = (book: Workbook): Chart =>
  readSheetChart(book, book.sheets[0]!, chartPartOf(book, book.sheets[0]!, '2')!).chart!;

/**
 * Only the first series of the first group; for a histogram these are the counts in its bins.
 */
const numbersOf = ({ groups }: Chart) => groups[0]!.series[0]!.values;

test('charts of the younger kinds name their cells by hidden names, and follow them', () => {
  for (const form of newerFormNames) {
    const { editor, opened } = chartOf(form);
    assert.equal(shown(editor.book).newerForm, form);
    // The length is checked as well because `every` is true for an empty list.
    assert.ok(editor.book.names.length > 0 && editor.book.names.every(({ hidden }) => hidden));
    // Two rows on top push the first value from row 2 to row 4, which the pattern at the end
    // expects together with the new sheet name.
    runRecord(editor, { op: 'insert_lines', axis: 'row', at: 'A1:A2' });
    runRecord(editor, { op: 'rename_sheet', name: 'Year 2026' });
    const file = saveWorkbook(editor.book, opened);
    const book = parseXlsx(file);
    const root = first(new StagedParts(book.package).read('xl/charts/chartEx1.xml'))!;
    // Compares the values stored in the chart part with the cells they name. A reference that
    // missed the shift or the new name would not give `equal`.
    const states = checkCaches(root, chartCells(book, { home: book.sheets[0]! }));
    assert.ok(states.length > 0 && states.every(({ state }) => state === 'equal'), form);
    assert.match(chartSources(book, book.sheets[0]!, '2')[0]!.values, /^='Year 2026'!\$[A-D]\$4:/);
  }
});

test('every kind becomes one of another form and comes back, with its numbers and its title', () => {
  for (const form of newerFormNames) {
    const { editor } = chartOf(form);
    const edit = (change: ChartEdit) => editCharts(editor, editor.book.sheets[0]!, ['2'], change);
    // The ampersand needs escaping in XML and the line break has to stay one, so the title also
    // tests how text is carried from one form to the next.
    edit({ elements: { title: { text: 'R&D\nof 2026' } } });
    const before = editor.book;
    const sources = chartSources(before, before.sheets[0]!, '2');
    // Two older forms and then a newer one, so the chart goes from one kind of part to the other
    // and back.
    for (const next of ['column', 'pie', 'funnel'] as const) {
      edit({ form: next });
      const chart = shown(editor.book);
      assert.equal(chart.newerForm !== undefined, isNewerForm(next));
      assert.equal(chart.title?.text, 'R&D\nof 2026');
      assert.equal(chartSources(editor.book, editor.book.sheets[0]!, '2')[0]!.values, sources[0]!.values);
      // The pattern fits `chart1.xml` as well as `chartEx1.xml`, so a single match means that the
      // former part went away when the other was written.
      const charts = editor.book.package.partNames().filter(name => /^xl\/charts\/chart/.test(name));
      assert.equal(charts.length, 1, charts.join());
    }
    // Hidden names must not pile up as the form changes.
    assert.equal(editor.book.names.length <= before.names.length, true);
  }
});

test('names and numbers go through all kinds and come back', () => {
  const { editor } = chartOf('pie');
  const change = (form: ChartFormName) => {
    editCharts(editor, editor.book.sheets[0]!, ['2'], { form });
    const { categories, values } = shown(editor.book).groups[0]!.series[0]!;
    return { categories, values };
  };
  const before = change('column');
  for (const form of newerFormNames) {
    const now = change(form);
    // A histogram sorts numbers into bins, so its categories aren't the names from the cells.
    if (form !== 'histogram') assert.deepEqual(now.categories, before.categories, form);
    change('histogram');
    // The row comes in while the chart is a histogram, so the link to the names has to move along
    // even in that form. The table sinks by one row in each round; what is compared is the
    // content, not the address.
    runRecord(editor, { op: 'insert_lines', axis: 'row', at: 'A1' });
    assert.deepEqual(change('column'), before, form);
  }
});

test('totals of a waterfall add up what stands before them, also after it has changed', () => {
  const { editor } = chartOf('waterfall');
  const sheet = () => editor.book.sheets[0]!;
  assert.deepEqual(numbersOf(shown(editor.book)), [100, 20, 50, -40, 130, -60, 70, 140]);
  // Points count from 0 and values start in row 2, so point 4 is B6 and point 7 is B9. The first
  // sum is 100 + 20 + 50 - 40 = 130; the second starts from that total, 130 - 60 + 70 = 140. That
  // 7 is given before 4 makes no difference.
  editCharts(editor, sheet(), ['2'], { sums: { series: 0, points: [7, 4] } });
  assert.deepEqual(
    [sheet().cells.at(6, 2)?.formula, sheet().cells.at(9, 2)?.formula],
    ['SUM(B2:B5)', 'SUM(B6:B8)'],
  );
  // Ten more in B3 runs through both sums: 130 becomes 140, and 140 becomes 150.
  runRecord(editor, { op: 'set_cells', at: 'B3', values: [[30]] });
  assert.deepEqual(numbersOf(shown(editor.book)), [100, 30, 50, -40, 140, -60, 70, 150]);
});

test('what is said of elements of the younger kinds is read back', () => {
  const red = { type: 'solid', color: '#ff0000' } as const;
  // A case holds a form, one change, what to read from the chart afterwards and the expected
  // result. Paths count series, points and axes from 0. In a pareto chart `series:1` is the line,
  // which is read back as a second group. Bins of width 10 hold 8, 4, 2 and 1 of the histogram's
  // numbers, fifteen together.
  const cases: readonly [ChartFormName, ChartEdit, (chart: Chart) => unknown, unknown][] = [
    ['waterfall', { elements: { legend: null } }, chart => chart.legend, undefined],
    [
      'waterfall',
      { elements: { 'series:0/point:7': { isTotal: true } } },
      ({ groups: [g] }) => g!.totals,
      [7],
    ],
    [
      'waterfall',
      { elements: { 'axis:1': { min: 10, max: 500 } } },
      ({ axes: [, axis] }) => [axis!.min, axis!.max],
      [10, 500],
    ],
    [
      'waterfall',
      { elements: { 'series:0/point:1': { fill: red } } },
      ({ groups: [g] }) => g!.series[0]!.points[1]!.look!.fill,
      red,
    ],
    [
      'histogram',
      { elements: { 'series:0': { bins: { width: 10 } } } },
      chart => numbersOf(chart),
      [8, 4, 2, 1],
    ],
    [
      'boxWhisker',
      { elements: { 'series:1': { quartiles: 'inclusive', meanLine: true } } },
      ({ groups: [g] }) => g!.series.length,
      3,
    ],
    [
      'treemap',
      { elements: { 'series:0': { branchNames: 'banner' } } },
      ({ groups: [g] }) => g!.branchNames,
      'banner',
    ],
    ['sunburst', { colors: ['#ff0000'] }, chart => chart.style.palette?.[0], '#ff0000'],
    [
      'funnel',
      { elements: { 'series:0/labels': null } },
      ({ groups: [g] }) => g!.series[0]!.labels,
      undefined,
    ],
    [
      'pareto',
      { elements: { 'series:1': { outline: { widthPt: 5 } } } },
      ({ groups: [, line] }) => line!.series[0]!.look.line?.widthPt,
      5,
    ],
    ['pareto', { layout: 4 }, ({ axes: [across] }) => across!.title !== undefined, true],
  ];
  for (const [form, change, told, expected] of cases) {
    const { editor } = chartOf(form);
    // Taken after the chart was inserted, so one undo has to take back the edit and nothing before
    // it.
    const before = editor.book;
    editCharts(editor, editor.book.sheets[0]!, ['2'], change);
    assert.deepEqual(told(shown(editor.book)), expected, `${form} ${JSON.stringify(change)}`);
    editor.undo();
    // Strict equality: undo must bring back the very same package object, not one with equal
    // content.
    assert.equal(editor.book.package, before.package);
  }
});

test('on a slide a chart of a younger kind brings its cells along, and changes into others', async () => {
  const stamp = { at: new Date(0), by: 'Ann' };
  const box = { left: 0, top: 0, width: 400, height: 300 };
  const edited = async (file: Uint8Array, operation: object) => {
    // An operation that was left out would otherwise show up only later, as a chart that hasn't
    // changed.
    const { bytes, leftOut } = await applyPptxEdits(file, [operation] as never, { stamp });
    assert.deepEqual(leftOut, []);
    return bytes;
  };
  const chartIn = (file: Uint8Array) =>
    parsePptx(file, {}).slides[0]!.shapes.find(({ chartData }) => chartData)!;
  let file = await edited(slideFile(['']), {
    type: 'chart.insert',
    slideIndex: 0,
    chart: { form: 'treemap', ...box },
  });
  for (const form of ['pie', 'waterfall', 'column'] as const) {
    // Read anew in each round, as `file` has been replaced by the last edit.
    const { id } = chartIn(file);
    file = await edited(file, { type: 'chart.data', slideIndex: 0, frameId: String(id), change: { form } });
    const { chart } = chartIn(file).chartData!;
    assert.equal(chart!.newerForm, isNewerForm(form) ? form : undefined);
    // The fourth number is the same in the three forms, so the data put in with the treemap
    // outlasts the changes.
    assert.equal(numbersOf(chart!)[3], 87);
    const names = new StagedParts(new OfficePackage(file)).partNames();
    // One chart part and one embedded workbook; a third name would be left over from an earlier
    // form.
    assert.equal(names.filter(name => /charts\/chart|embeddings\//.test(name)).length, 2, names.join());
  }
});

test('a Word page shows them, too', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>ab</w:t></w:r></w:p>')));
  // Between the two letters, so the chart has to appear as one object character with `a` before
  // and `b` after it.
  session.select(caretAt(0, 1));
  session.run('Insert', insertChart({ form: 'sunburst' }));
  const { node } = session.document.paragraph(0)!;
  assert.equal(paragraphText(node), `a${OBJECT_CHARACTER}b`);
  for (const form of ['line', 'funnel'] as const) {
    const image = parseDocx(session.document.package.toBytesView()).images[0]!;
    session.run('Edit', editChart({ paragraph: 0, id: image.source.objectId! }, { change: { form } }));
    const { graphic } = parseDocx(session.document.package.toBytesView()).images[0]!;
    // The part name comes from the file parsed again, but is looked up in the session's own model,
    // so both must agree on it.
    const { chart } = wordChart(session.document.model, (graphic as { part: string }).part);
    assert.deepEqual([chart!.newerForm, numbersOf(chart!)[3]], [isNewerForm(form) ? form : undefined, 87]);
  }
});

test('a copy of a chart on a Word page changes by itself', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  session.run('Insert', insertChart({ form: 'column' }));
  session.run('Copy', copyDrawing({ paragraph: 0, id: '#drawing@0' }, { dx: 0, dy: 0, x: 0, y: 0 }));
  // Drawings count from 0, so this is the copy. If it shared its chart part with the first one,
  // both would turn into lines.
  session.run('Edit', editChart({ paragraph: 0, id: '#drawing@1' }, { change: { form: 'line' } }));
  const { model } = session.document;
  const kinds = model.images.map(({ graphic }) => {
    const { chart } = wordChart(model, (graphic as { part: string }).part);
    return chart!.groups[0]!.kind;
  });
  // The model calls a column chart `bar`.
  assert.deepEqual(kinds, ['bar', 'line']);
});

test('a chart moves to a sheet of its own, with its parts', () => {
  for (const form of ['column', 'funnel'] as const) {
    const { editor, opened } = chartOf(form);
    moveToOwnSheet(editor, editor.book.sheets[0]!, '2');
    const book = parseXlsx(saveWorkbook(editor.book, opened));
    const [sheet] = book.chartSheets;
    // The new sheet is the first tab and the active one. It is listed in `chartSheets`, so
    // `book.sheets[0]` is still the sheet with the data.
    assert.deepEqual([sheet!.name, sheet!.tab, book.activeSheet], ['Chart1', 0, sheet!.id]);
    const drawing = book.package.related(sheet!.part, 'drawing')!;
    // Newer and older charts hang on the drawing by different relationship types, so the form
    // decides which one to follow.
    const part = book.package.related(drawing, isNewerForm(form) ? 'chartEx' : 'chart')!;
    assert.ok(readSheetChart(book, book.sheets[0]!, part).chart!.groups[0]!.series[0]!.values.length > 2);
    // A second part would mean that the chart was copied instead of moved.
    assert.equal(book.package.partNames().filter(name => /charts\/chart/.test(name)).length, 1);
  }
});

test('a Word page shows what is changed of the shapes on its charts', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  const edit = (change: ChartEdit) =>
    session.run('Edit', editChart({ paragraph: 0, id: '#drawing@0' }, { change }));
  session.run('Insert', insertChart({ form: 'column' }));
  edit({ draw: 'textBox' });
  // Kept through the edit, so the last check shows that `update` notices a change inside a chart,
  // which newly made pages could not prove.
  const pages = new WordPages(session.document.model, simpleMeasurer);
  const isShown = (text: string) => {
    // The current model has to be handed over before the layout, or the scene would be drawn from
    // the former one.
    pages.update(session.document.model);
    pages.layOut();
    return pages.scene(0).primitives.some(each => each.kind === 'text' && each.text.includes(text));
  };
  // Rules out that the word is there from the start, so finding it later can only come from the
  // edit.
  assert.equal(isShown('Peak'), false);
  edit({ elements: { 'drawing:0': { text: 'Peak' } } });
  assert.equal(isShown('Peak'), true);
});
