/*
 * Checks what the grid draws by editing a small workbook and comparing the primitives that come
 * out with expected texts, colors and pixels. Most tests start from `opened`, which gives an
 * editor with one sheet, shortcuts for typing and formatting, and `look`, which turns the sheet's
 * present state into what the row layout reads. A look doesn't follow later edits, so it has to be
 * asked for again after each change. Many expected numbers rest on columns that are 64 pixels
 * wide, so another default width or Normal font would shift them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import type { Primitive } from '#types/scene.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { mergeCells } from '#xlsx/edit/cells/merge.ts';
import { toggleCheckboxes } from '#xlsx/edit/data/tools/checkboxes.ts';
import { setLinesHidden } from '#xlsx/edit/lines/sizes.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange } from '#xlsx/model/address.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { linesAbove } from './borders/row-borders.ts';
import { fillPrimitive } from './cells/fill-primitive.ts';
import { checkboxes } from './decorations/checkboxes.ts';
import { RowHeights } from './geometry/row-heights.ts';
import { digitWidth, type SheetGeometry, sheetGeometry } from './geometry/sheet-geometry.ts';
import { thickBorders } from './geometry/thick-borders.ts';
import { screenLook } from './sheet-look.ts';
import { tableLooks } from './tables/table-looks.ts';
import { KeptRows } from './window/kept-rows.ts';
import { layoutRow } from './window/row-layout.ts';

/**
 * One measurer serves both the layout and the expectations, so that a width worked out in a test
 * is comparable with the one the layout used.
 */
const measure = nodeMeasurer();
const text = { locale: 'en-US' };

/**
 * Types the given cells into an empty sheet in the way a user would, so that '7' or 'TRUE' get
 * their kind from the input. The `sheet` it returns is the one from before the typing and serves
 * to name the sheet; its present state comes from `editor.sheet(sheet)`.
 */
function opened(cells: Readonly<Record<string, string>> = {}) {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const [sheet] = editor.book.sheets;
  const type = (address: string, value: string) => {
    const { top, left } = parseRange(address);
    setInput(editor, sheet, top, left, value);
  };
  for (const [address, value] of Object.entries(cells)) type(address, value);
  // The geometry is kept for as long as `hiddenRows` is the same object. Other changes that move
  // lines, such as column widths or a view with formulas, don't renew it, so a test has to make
  // them before its first look or call `sheetGeometry` itself.
  let known: { hidden: unknown; geometry: SheetGeometry } | undefined;
  const look = () => {
    const now = editor.sheet(sheet);
    if (known?.hidden !== now.hiddenRows) {
      known = { hidden: now.hiddenRows, geometry: sheetGeometry(now, digitWidth(editor.book, measure)) };
    }
    return screenLook(editor.book, now, 1, { geometry: known.geometry, measure, text });
  };
  const format = (range: string, patch: StylePatch) => formatRange(editor, sheet, parseRange(range), patch);
  return { editor, sheet, type, format, look };
}

const span = { left: 1, right: 12 };
const texts = (primitives: readonly Primitive[]) =>
  primitives.flatMap(each => (each.kind === 'text' ? [each] : []));

// Each case has the cells, a range to merge, and the columns whose left edge the text of A1
// covers. Content in C1 stops the text after B, a merged range in B stops it at once, and 21
// digits cross no edge at all.
test('texts run over empty cells, and no further than to the next content or merged range', () => {
  const long = 'A text that is much wider than three columns of the usual width';
  const cases = [
    [{ A1: long }, undefined, [2, 3, 4, 5, 6, 7]],
    [{ A1: long, C1: 'x' }, undefined, [2]],
    [{ A1: long }, 'B1:B2', []],
    [{ A1: '123456789012345678901' }, undefined, []],
  ] as const;
  for (const [cells, merged, crossed] of cases) {
    const { editor, sheet, look } = opened(cells);
    if (merged) mergeCells(editor, sheet, [parseRange(merged)], 'plain');
    // Where a text runs over a grid line, the line is gone.
    const gaps = layoutRow(look(), 1, span).fills.filter(each => each.kind === 'rect' && each.width === 1);
    // A covered grid line is the last pixel of its column: at x = 63, (63 + 1) / 64 + 1 gives 2,
    // the column that begins to the right of it.
    const edges = gaps.map(each => (each.kind === 'rect' ? (each.x + 1) / 64 + 1 : 0));
    assert.deepEqual(edges, crossed, JSON.stringify(cells));
  }
});

// B1 is empty but has the same alignment, so the text of A1 gets two columns and stays on one
// line. A2 has no such neighbor and breaks into two.
test('a wrapped text that is centered over several cells has the room of all of them', () => {
  const { editor, sheet, format, look } = opened({ A1: 'Reported claims', A2: 'Reported claims' });
  format('A1:B1', { horizontal: 'centerContinuous', wrap: true });
  format('A2', { horizontal: 'centerContinuous', wrap: true });
  const lines = (row: number) => texts(layoutRow(look(), row, span).texts).map(each => each.text.trim());
  assert.deepEqual([lines(1), lines(2)], [['Reported claims'], ['Reported', 'claims']]);
  // Fitted heights are worked out apart from the row layout, so both have to break the text alike;
  // otherwise the second line of A2 would be cut off or leave a gap.
  const heights = new RowHeights(editor.book, editor.sheet(sheet), measure);
  assert.ok(heights.fitted(2) > 1.5 * heights.fitted(1));
});

test('a sheet that shows its formulas shows them as they are typed, and hidden ones to nobody', () => {
  const { editor, sheet, format, look } = opened({ A1: '50%', B1: '=SUM(1,2)', C1: '=1+1' });
  format('C1', { protection: { hidden: true } });
  editor.changeView(sheet, { showFormulas: true });
  // Hiding a formula takes effect only while the sheet is protected, so the same row is read
  // without protection and with it. The text settings of the look are replaced by German ones,
  // which turn the comma between arguments into a semicolon and translate the function's name.
  const shown = (protects: boolean) => {
    const protection = protects ? { allow: {} as never, ranges: [] } : undefined;
    editor.transact('', () => editor.changeSheet(sheet, { protection }));
    const text = { locale: 'de-DE', formulaLanguage: 'de' };
    return texts(layoutRow({ ...look(), text }, 1, span).texts).map(each => each.text);
  };
  assert.deepEqual(shown(false), ['0,5', '=SUMME(1;2)', '=1+1']);
  assert.deepEqual(shown(true), ['0,5', '=SUMME(1;2)']);
  const digit = digitWidth(editor.book, measure);
  // Goes round `look`, whose kept geometry wouldn't notice that the view has changed.
  const width = () => sheetGeometry(editor.sheet(sheet), digit).columns.size(1);
  const wide = width();
  editor.changeView(sheet, { showFormulas: false });
  assert.equal(wide, width() * 2);
});

// A text under '0.00' is still shown unchanged, so its bold part survives. '"about "@' puts words
// before it, and the result is one text in the font of the cell.
test('parts of a text keep their fonts wherever the format leaves the text as it is', () => {
  const shown = (numberFormat: string) => {
    const { editor, sheet, format, look } = opened();
    format('A1', { numberFormat });
    setInput(editor, sheet, 1, 1, 'm2', [
      { text: 'm' },
      { text: '2', font: { ...editor.book.formats.style(0).font, bold: true } },
    ]);
    return texts(layoutRow(look(), 1, span).texts).map(
      ({ text, font }) => `${text}${font.bold ? ' bold' : ''}`,
    );
  };
  const formats = ['General', '@', '0.00', '"about "@'];
  const parts = ['m', '2 bold'];
  assert.deepEqual(formats.map(shown), [parts, parts, parts, ['about m2']]);
});

// The expected places follow from columns of 64 pixels: B ends at 128, and its number 3 pixels
// before that, at 125; the middle of C is 128 + 32 = 160; G begins at 384, and its text 2 pixels
// further in.
test('values stand where their kind and alignment put them', () => {
  const { format, look } = opened({
    A1: 'left',
    B1: '7',
    C1: 'TRUE',
    D1: 'right',
    E1: '1e30',
    F1: '4',
    G1: '12',
  });
  format('D1', { horizontal: 'right' });
  // Set after 12 was typed, so it is the format, not the input, that moves the number to the left
  // like a text.
  format('G1', { numberFormat: '@' });
  format('F1', { numberFormat: '"a very wide format"0' });
  // Keyed by the text that is shown, so no two cells of this row may show the same one.
  const placed = new Map(texts(layoutRow(look(), 1, span).texts).map(each => [each.text, each]));
  const width = (word: string) => measure.measure(word, placed.get(word)!.font);
  assert.equal(placed.get('left')!.x, 2);
  assert.ok(Math.abs(placed.get('7')!.x + width('7') - 125) <= 1);
  assert.ok(Math.abs(placed.get('TRUE')!.x + width('TRUE') / 2 - 160) <= 2);
  assert.ok(Math.abs(placed.get('right')!.x + width('right') - 253) <= 1);
  assert.equal(placed.get('12')!.x, 386);
  // A number that is too wide is either shortened, as in E1, or replaced by number signs where its
  // format leaves no shorter form, as in F1.
  assert.ok(placed.has('1.00E+30') && [...placed.keys()].some(word => /^#+$/.test(word)));
});

// The painter gets the measured width along with the text. The name has to end within the 64
// pixels of A1 by that width.
test('an Arabic name is as wide as it was measured, so that all of it stands in its cell', () => {
  const { look } = opened({ A1: 'محمد علي' });
  const [name] = texts(layoutRow(look(), 1, span).texts);
  assert.equal(name?.layoutWidth, measure.measure(name!.text, name!.font));
  assert.ok(name!.x + name!.layoutWidth! <= 64);
});

// Both lines between A1 and A2 are thin, and the bottom line of the upper cell wins. With rows 2
// and 3 hidden, A1 and A4 meet at one edge, where the thick line of A4 beats the thin one of A1.
test('of two lines on an edge the stronger one is drawn, also across hidden rows', () => {
  const { editor, sheet, format, look } = opened();
  format('A1', { borders: { bottom: { line: 'thin', color: '#FF0000' } } });
  format('A2', { borders: { top: { line: 'thin', color: '#00FF00' } } });
  format('A4', { borders: { top: { line: 'thick', color: '#0000FF' } } });
  const colors = (row: number) =>
    layoutRow(look(), row, span).borders.map(each => (each.kind === 'rect' ? each.fill : ''));
  assert.deepEqual(colors(2), ['#FF0000']);
  setLinesHidden(editor, sheet, 'row', [{ from: 2, to: 3 }], true);
  assert.deepEqual(colors(4), ['#0000FF']);
});

// One `KeptRows` lives through all rounds, so a row that it fails to renew after an edit shows up
// as a difference. The seed is fixed, which makes a failing round come back on the next run.
test('a kept row is the same as a fresh one after any edits', () => {
  const random = seededRandom(5);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)];
  const { editor, sheet, type, format, look } = opened();
  const kept = new KeptRows();
  const patches: readonly StylePatch[] = [
    { fill: '#FFEE00' },
    { borders: { bottom: { line: 'medium' } } },
    { horizontal: 'center' },
    { font: { bold: true } },
  ];
  for (let round = 0; round < 150; round++) {
    const [row, column] = [1 + Math.floor(random() * 8), 1 + Math.floor(random() * 6)];
    const address = `${String.fromCharCode(64 + column)}${row}`;
    const kind = random();
    // About a fifth of the rounds undo, a tenth merge two by two cells, three tenths format and
    // the rest type. Rows up to 8 are picked and a merge reaches one further, so the ten rows
    // compared below include one that no edit touches directly.
    if (kind < 0.2) editor.undo();
    else if (kind < 0.3)
      mergeCells(editor, sheet, [{ top: row, left: column, bottom: row + 1, right: column + 1 }], 'plain');
    else if (kind < 0.6) format(address, pick(patches));
    else type(address, pick(['', '12.5', 'a text that runs over its neighbors', '=1/0']));
    const now = look();
    kept.use(now, span);
    // Windows are widened to whole groups of columns.
    for (let each = 1; each <= 10; each++) {
      assert.deepEqual(
        kept.row(each),
        layoutRow(now, each, { left: 1, right: 16 }),
        `row ${each}, edit ${round}`,
      );
    }
  }
});

// The count of primitives tells the states apart: two for a ticked box, one for a box without its
// tick. Toggling the emptied cell writes TRUE into it.
test('a cell that was emptied keeps its checkbox', () => {
  const { editor, sheet, type, format, look } = opened({ A1: 'TRUE' });
  format('A1', { checkbox: true });
  const drawn = () => checkboxes(look(), 1, 1, { x: 0, y: 0, width: 60, height: 20 }).length;
  const ticked = drawn();
  type('A1', '');
  assert.deepEqual([ticked, drawn()], [2, 1]);
  toggleCheckboxes(editor, sheet, [parseRange('A1')]);
  assert.equal(editor.sheet(sheet).cells.valueAt(1, 1), true);
});

// The table covers A2:B3, and the cells above it and C1 beside it have thick red lines at their
// bottom. Over A and B the edge of the table is drawn instead, which leaves a single red line,
// that of C1: one column of 64 pixels and a little more for its thickness.
test('the edge of a table shows beside cells with thicker lines', () => {
  const table = `<table ${sheetNamespaces} id="1" name="T" displayName="T" ref="A2:B3"><tableColumns count="2"><tableColumn id="1" name="a"/><tableColumn id="2" name="b"/></tableColumns><tableStyleInfo name="TableStyleLight15" showRowStripes="0"/></table>`;
  const editor = new WorkbookEditor(
    parseXlsx(
      sheetFile(
        { One: '<sheetData/><tableParts count="1"><tablePart r:id="rId1"/></tableParts>' },
        {
          'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['table', '../tables/table1.xml'] }),
          'xl/tables/table1.xml': table,
        },
      ),
    ),
  );
  const [{ id }] = editor.book.sheets;
  const thick = { bottom: { line: 'thick', color: '#FF0000' } } as const;
  formatRange(editor, id, parseRange('A1:C1'), { borders: thick });
  const sheet = editor.sheet(id);
  const geometry = sheetGeometry(sheet, digitWidth(editor.book, measure));
  const looks = tableLooks(editor.book, sheet)!;
  // The looks of the table are handed in as rules here, as the `look` of `opened` passes none.
  const rules = { looks: [looks], behind: [], over: [] };
  const look = screenLook(editor.book, sheet, 1, { geometry, measure, text, rules });
  const redAbove = (from: typeof look, row: number) =>
    linesAbove(from, row, span).filter(each => each.kind === 'rect' && each.fill === '#FF0000');
  const red = redAbove(look, 2);
  assert.deepEqual(
    red.map(each => each.kind === 'rect' && each.width > 64 && each.width < 70),
    [true],
    'only the cell beside the table shows its own line',
  );
  formatRange(editor, id, parseRange('A2:B2'), { borders: thick });
  // Geometry and rules may stay as they were, since only borders have changed; the sheet itself
  // has to be fetched again.
  const drawn = screenLook(editor.book, editor.sheet(id), 1, { geometry, measure, text, rules });
  assert.equal(redAbove(drawn, 3).length, 1, 'a line drawn within the table shows');
  formatRange(editor, id, parseRange('A3:B3'), { borders: thick });
  // Row 1 lies outside the table, so its thick line counts. Row 3 has such lines only in cells of
  // the styled table, which `thickBorders` skips.
  assert.deepEqual(
    [1, 3].map(row => thickBorders(editor.sheet(id), row).below),
    [true, false],
    'rows with a table grow by no line in it',
  );
});

// One row of the mask would describe these stripes, but the tile has to be as high as it is wide:
// eight equal rows of eight, with stripes at the first and fifth pixel.
test('upright stripes of a pattern stay stripes: painters take square tiles', () => {
  const box = { x: 0, y: 0, width: 9, height: 9 };
  const fill = fillPrimitive({ kind: 'pattern', pattern: 'lightVertical' }, box, 1);
  const tile = fill.kind === 'rect' && fill.pattern?.tile;
  assert.ok(tile && 'mask' in tile);
  assert.deepEqual(tile.mask, Array(8).fill('10001000'));
});
