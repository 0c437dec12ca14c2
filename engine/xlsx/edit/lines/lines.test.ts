/*
 * Runs edits on a small workbook that is parsed from generated xlsx content, then checks formulas,
 * values, merges, sizes and the frozen pane. Most of it is about rows and columns that come, go,
 * hide or get a size; filling, pasting and merging are checked as well. The tests get a fresh
 * editor from `opened`, so undo steps of one case can't reach another. The sheets handed out there
 * serve to name a sheet, while results are read again through `editor.sheet`, because an edit
 * shows up in the editor's present book.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { formatCell } from '#xlsx/edit/cells/looks/format.ts';
import { mergeCells, unmergeCells } from '#xlsx/edit/cells/merge.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { pasteSpecial } from '#xlsx/edit/data/pasting/paste-special.ts';
import { fillingCells } from '#xlsx/edit/data/series/fill.ts';
import { protectSheet } from '#xlsx/edit/protection/protect.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, rangeText } from '#xlsx/model/address.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { widenColumns } from './fitting/widen-columns.ts';
import { deleteLines, insertLines } from './shift-lines.ts';
import { fittingColumns, setColumnWidth, setLinesHidden, setRowHeight } from './sizes.ts';

/**
 * The content is the inner XML of sheet One, so a test can start with merges, sizes or rules that
 * the file already has. Sheet Two always starts empty.
 */
function opened(content = '<sheetData/>') {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: content, Two: '<sheetData/>' })));
  const [one, two] = editor.book.sheets;
  // Text goes in as a user's input would: '1' becomes a number and '=A3*2' a formula. Entries are
  // typed in the order of the record.
  const type = (sheet: typeof one, cells: Readonly<Record<string, string>>) => {
    for (const [address, text] of Object.entries(cells)) {
      const { top, left } = parseRange(address);
      setInput(editor, sheet, top, left, text);
    }
  };
  // A formula wins over its result and comes without the equals sign; a cell that isn't there
  // gives null. To check a calculated result, read the cell's `value` instead.
  const now = (sheet: typeof one, address: string) => {
    const cell = editor.sheet(sheet).cells.get(address);
    return cell?.formula ?? cell?.value ?? null;
  };
  return { editor, one, two, type, now };
}

// With two rows inserted at row 3, A3 becomes A5 and the formula in B6 moves to B8. SUM(A2:A3)
// grows to A2:A5, because its start stays above the new rows while its end moves.
test('inserted and deleted lines take along everything that names cells', () => {
  const rules =
    '<sheetData/><mergeCells><mergeCell ref="B4:C5"/></mergeCells><conditionalFormatting sqref="A2:A9 C1"><cfRule type="expression"><formula>$A$3&gt;1</formula></cfRule></conditionalFormatting>';
  const { editor, one, two, type, now } = opened(rules);
  type(one, { A2: '1', A3: '2', B2: '=A3*2', B6: '=SUM(A2:A3)' });
  type(two, { A1: '=One!A3' });
  insertLines(editor, one, 'row', 3, 2);
  assert.deepEqual([now(one, 'B2'), now(one, 'B8'), now(two, 'A1')], ['A5*2', 'SUM(A2:A5)', 'One!A5']);
  assert.deepEqual(editor.sheet(one).merges, [parseRange('B6:C7')]);
  // The conditional formatting is looked up in the sheet's stored XML. A2:A9 spans the new rows
  // and ends at A11, whereas C1 lies above them and stays.
  const stored = new TextDecoder().decode(editor.book.package.partPeek(one.part));
  assert.match(stored, /sqref="A2:A11 C1"/);
  assert.match(stored, /\$A\$5&gt;1/);
  // Row 5 now holds what was typed into A3. References to that cell alone have nothing left to
  // name, on the other sheet too.
  deleteLines(editor, one, 'row', [{ from: 5, to: 5 }]);
  assert.deepEqual([now(one, 'B2'), now(two, 'A1')], ['#REF!*2', 'One!#REF!']);
  // One undo for the deletion, one for the insertion.
  editor.undo();
  editor.undo();
  assert.deepEqual([now(one, 'B2'), now(two, 'A1')], ['A3*2', 'One!A3']);
});

test('merged cells keep what they show when their first rows or columns are deleted', () => {
  // Axis, deleted spans, the merge that B2:D3 turns into, and the cell that then holds its
  // content. Without columns 1 and 3, for example, B and D remain and become A and B, hence A2:B3.
  // The last case deletes both rows, so neither merge nor content is left.
  const cases = [
    ['column', [[2, 2]], 'B2:C3', 'B2'],
    [
      'column',
      [
        [1, 1],
        [3, 3],
      ],
      'A2:B3',
      'A2',
    ],
    [
      'column',
      [
        [1, 2],
        [4, 4],
      ],
      'A2:A3',
      'A2',
    ],
    ['row', [[1, 2]], 'B1:D1', 'B1'],
    ['row', [[3, 3]], 'B2:D2', 'B2'],
    ['row', [[2, 3]], undefined, undefined],
  ] as const;
  for (const [axis, spans, merge, place] of cases) {
    const { editor, one, type } = opened('<sheetData/><mergeCells><mergeCell ref="B2:D3"/></mergeCells>');
    type(one, { B2: 'Rates' });
    // The first cell is bold with a left border, and its neighbor C2 has only a bottom border.
    // When column B goes, C2's place becomes the first of the merge, and must show the value, font
    // and left border of the old first cell.
    formatCell(editor, one, 2, 2, { font: { bold: true }, borders: { left: { line: 'thin' } } });
    formatCell(editor, one, 2, 3, { borders: { bottom: { line: 'thin' } } });
    const { book } = editor;
    deleteLines(
      editor,
      one,
      axis,
      spans.map(([from, to]) => ({ from, to })),
    );
    const { cells, merges } = editor.sheet(one);
    const found = place && cells.get(place);
    const name = `${axis} ${spans.join(' ')}`;
    assert.deepEqual([merges[0] && rangeText(merges[0]), found?.value], [merge, place && 'Rates'], name);
    if (found)
      assert.deepEqual([found.style.font.bold, found.style.borders.left?.line], [true, 'thin'], name);
    // Undo brings back the very same book object, not just an equal one.
    editor.undo();
    assert.equal(editor.book, book);
  }
});

// A reference such as One:Two!B10 has a single address for both sheets. It can follow only when
// the lines change on both.
test('a sum over several sheets follows lines that come or go on all of them in one step', () => {
  const { editor, one, two, type, now } = opened();
  const sum = insertSheet(editor, 'Sum');
  type(one, { B9: '1', B10: '10', B11: '5' });
  type(two, { B9: '2', B10: '20', B11: '5' });
  type(sum, { A1: '=SUM(One:Two!B10)', A2: '=SUM(One:Two!B9:B10)' });
  // Formula and calculated result together, so that a rewritten reference with a stale value would
  // be noticed.
  const shown = () => ['A1', 'A2'].map(at => `${now(sum, at)} ${editor.sheet(sum).cells.get(at)?.value}`);
  // The transaction makes the changes to both sheets one undo step. Two comes before One here, so
  // the result can't depend on starting with the first sheet.
  const both = (change: (sheet: Sheet) => void) => editor.transact('Both', () => [two, one].forEach(change));
  const asTyped = ['SUM(One:Two!B10) 30', 'SUM(One:Two!B9:B10) 33'];
  assert.deepEqual(shown(), asTyped);
  both(sheet => insertLines(editor, sheet, 'row', 10, 2));
  assert.deepEqual(shown(), ['SUM(One:Two!B12) 30', 'SUM(One:Two!B9:B12) 33']);
  // B12 loses two rows above it and becomes B10. The range B9:B12 loses its first row and starts
  // at B8, where the old row 10 lands; the 1 and 2 of row 9 are gone, so 33 drops to 30.
  both(sheet =>
    deleteLines(editor, sheet, 'row', [
      { from: 2, to: 2 },
      { from: 9, to: 9 },
    ]),
  );
  assert.deepEqual(shown(), ['SUM(One:Two!B10) 30', 'SUM(One:Two!B8:B10) 30']);
  editor.undo();
  editor.undo();
  assert.deepEqual(shown(), asTyped);
  // With a row on One alone, the formulas stay as they are. One's 10 slips down to B11, out of
  // both references: 0 + 20 gives 20, and 1 + 2 + 20 gives 23.
  insertLines(editor, one, 'row', 10, 1);
  assert.deepEqual(shown(), ['SUM(One:Two!B10) 20', 'SUM(One:Two!B9:B10) 23']);
});

test('new lines look like the one before them, where others of the row or column look different', () => {
  const { editor, one } = opened();
  // A cell that isn't stored is asked for through `blankCell`, since a long fill need not exist as
  // cells.
  const filled = (at: string) => {
    const { top, left } = parseRange(at);
    const sheet = editor.sheet(one);
    return (sheet.cells.at(top, left) ?? blankCell(sheet, top, left)).style.fill !== undefined;
  };
  // The fill starts at F6. After two rows come in at row 3 it starts at F8, and the new F3 and F4
  // stay plain like F2, although most of the column is yellow. The same is then tried sideways on
  // row 20, where the new C20 follows B20.
  runRecord(editor, { op: 'format_cells', at: 'F6:F1048576', fill: '#FFFF00' });
  insertLines(editor, one, 'row', 3, 2);
  assert.deepEqual(['F3', 'F4', 'F7', 'F8'].map(filled), [false, false, false, true]);
  runRecord(editor, { op: 'format_cells', at: 'C20:XFD20', fill: '#FFFF00' });
  insertLines(editor, one, 'column', 3, 1);
  assert.deepEqual(['C20', 'D20', 'XFD20'].map(filled), [false, true, true]);
});

// The text format '@' must not spread sideways into the new column B, or '=1+1' would stay text.
// It does go on downwards into the new row 3, or '007' would turn into 7.
test('beside a column of texts, formulas of a new one calculate; below texts, codes stay such', () => {
  const { editor, one, type, now } = opened();
  runRecord(editor, { op: 'format_cells', at: 'A1:A3', numberFormat: '@' });
  insertLines(editor, one, 'column', 2, 1);
  insertLines(editor, one, 'row', 3, 1);
  type(one, { A3: '007', B1: '=1+1' });
  assert.deepEqual([now(one, 'A3'), now(one, 'B1')], ['007', '1+1']);
  assert.equal(editor.sheet(one).cells.get('B1')?.value, 2);
});

// Column B and row 3 have size 0 in the file. If the new lines took that over, they would be
// invisible, so the runs with a size must still end at row 3 and column 2.
test('lines inserted behind one that has no size are seen', () => {
  const { editor, one } = opened(
    '<cols><col min="2" max="2" width="0" customWidth="1"/></cols><sheetData><row r="3" ht="0" customHeight="1"/></sheetData>',
  );
  insertLines(editor, one, 'row', 4, 2);
  insertLines(editor, one, 'column', 3, 1);
  const { rowHeights, customHeights, columnWidths } = editor.sheet(one);
  assert.deepEqual(
    [rowHeights, customHeights, columnWidths].map(map => map.runs().map(({ from, to }) => [from, to])),
    [[[3, 3]], [[3, 3]], [[2, 2]]],
  );
});

test('rows that come among frozen ones are frozen, too, until that is undone', () => {
  const { editor, one } = opened();
  const frozen = () => editor.sheet(one).view.frozen?.rows;
  editor.changeView(one, { frozen: { rows: 3, columns: 0, top: 1, left: 1 } });
  // Starting with 3 frozen rows: a row at 1 makes 4, a row at 5 is just behind them and changes
  // nothing, and deleting 3 to 9 takes two of the four. Undo and redo then retrace these counts.
  const after = [
    () => insertLines(editor, one, 'row', 1, 1),
    () => insertLines(editor, one, 'row', 5, 1),
    () => deleteLines(editor, one, 'row', [{ from: 3, to: 9 }]),
    () => editor.undo(),
    () => editor.undo(),
    () => editor.undo(),
    () => editor.redo(),
  ].map(run => {
    run();
    return frozen();
  });
  assert.deepEqual(after, [4, 4, 2, 4, 4, 3, 4]);
  // Somebody chose otherwise meanwhile.
  editor.changeView(one, { frozen: undefined });
  // This takes back the inserted row, but must not bring the frozen rows back over the later
  // choice.
  editor.undo();
  assert.equal(frozen(), undefined);
});

test('numbers widen the columns that nobody sized, and only when they lose more than decimals', () => {
  // Gives the width of column A after one entry, or undefined where the column still has none of
  // its own. `before` prepares the sheet ahead of the typing.
  const widthAfter = (text: string, before?: (editor: WorkbookEditor) => void) => {
    const { editor, one } = opened();
    before?.(editor);
    editor.transact('Typing', () => {
      setInput(editor, one, 1, 1, text);
      widenColumns(editor, one, [parseRange('A1')], nodeMeasurer());
    });
    return editor.sheet(one).columnWidths.get(1);
  };
  const shown = ['3.14159265358979', '123456', 'a text that is longer than its column'];
  for (const text of shown) assert.equal(widthAfter(text), undefined, text);
  for (const text of ['123456789012345', '$123,456,789.00', '12-Nov-2024 13:45']) {
    assert.ok(widthAfter(text)! > 9, text);
  }
  // A width that was set stays, even though the number doesn't fit into it.
  const chosen = (editor: WorkbookEditor) => setColumnWidth(editor, 1, [{ from: 1, to: 1 }], 5);
  assert.equal(widthAfter('123456789012345', chosen), 5);
  const merged = (editor: WorkbookEditor) => mergeCells(editor, 1, [parseRange('A1:B1')], 'plain');
  // The cell is unlocked so that typing into it is still allowed, but the protection allows
  // nothing else, so the column keeps its width.
  const guarded = (editor: WorkbookEditor) => {
    formatCell(editor, 1, 1, 1, { protection: { locked: false } });
    void protectSheet(editor, 1, { allow: [] });
  };
  for (const before of [merged, guarded]) assert.equal(widthAfter('12-Nov-2024 13:45', before), undefined);
  const { editor, one, type } = opened();
  // The only long number stands in row 701 among short ones, so looking at the first rows alone
  // would miss it.
  type(one, { A1: '1', A700: '7', A701: '123456789012345', A702: '5' });
  editor.transact('Widen', () => widenColumns(editor, one, [parseRange('A1:B702')], nodeMeasurer()));
  assert.ok(editor.sheet(one).columnWidths.get(1)! > 9);
});

test('hidden lines come back with their sizes; sizes out of range are refused', () => {
  const { editor, one, type } = opened();
  setRowHeight(editor, one, [{ from: 2, to: 3 }], 30);
  // Rows 2 and 3 have a height of 30 and row 4 has none. Showing 1 to 9 also covers rows that were
  // never hidden.
  setLinesHidden(editor, one, 'row', [{ from: 2, to: 4 }], true);
  assert.equal(editor.sheet(one).hiddenRows.has(4), true);
  setLinesHidden(editor, one, 'row', [{ from: 1, to: 9 }], false);
  assert.deepEqual([editor.sheet(one).hiddenRows.size, editor.sheet(one).rowHeights.get(3)], [0, 30]);
  assert.throws(() => setRowHeight(editor, one, [{ from: 1, to: 1 }], 410), /between 0 and 409/);
  assert.throws(() => setColumnWidth(editor, one, [{ from: 1, to: 1 }], 300), /between 0 and 255/);
  type(one, { A1: 'a rather long text in a narrow column' });
  // Column 2 is empty, so fitting leaves it without a width.
  editor.transact('Fit', () => finished(fittingColumns(editor, one, [{ from: 1, to: 2 }], nodeMeasurer())));
  const widths = editor.sheet(one).columnWidths;
  assert.ok(widths.get(1)! > 25 && widths.get(2) === undefined);
  type(one, { A3: 'short' });
  // `top` and `bottom` limit which cells count: the long text in A1 is ignored and 'short'
  // decides.
  const below = [{ from: 1, to: 1, top: 3, bottom: 9 }];
  editor.transact('Fit', () => finished(fittingColumns(editor, one, below, nodeMeasurer())));
  assert.ok(editor.sheet(one).columnWidths.get(1)! < 10, 'a long title above the fitted cells');
});

test('cells go on as people expect when they are dragged', () => {
  // What is typed down column A, the two values expected below, and optionally the way to fill.
  // Dates are serial numbers: Jan 2026 goes on with 46054 and 46082, the first of February and of
  // March. Two month ends lead to further month ends, 22:00 reaches midnight as 1, and quarters
  // start over after the fourth. 'unlikely' turns the usual choice around: a lone 5 counts up, and
  // Week 9 repeats.
  const cases = [
    [
      ['1', '3'],
      [5, 7],
    ],
    [['4'], [4, 4]],
    [['Mon'], ['Tue', 'Wed']],
    [
      ['January', 'March'],
      ['May', 'July'],
    ],
    [['Week 9'], ['Week 10', 'Week 11']],
    [
      ['a', 'b'],
      ['a', 'b'],
    ],
    [['=B1*2'], ['B2*2', 'B3*2']],
    [['Q3'], ['Q4', 'Q1']],
    [['3. Quartal'], ['4. Quartal', '1. Quartal']],
    [['9. Tag'], ['10. Tag', '11. Tag']],
    [['Jan 2026'], [46054, 46082]],
    [['2nd day'], ['3rd day', '4th day']],
    [
      ['x', '1'],
      ['x', 2],
    ],
    [['22:00'], [23 / 24, 1]],
    [
      ['1/31/2026', '2/28/2026'],
      [46112, 46142],
    ],
    [['5'], [5, 5]],
    [['5'], [6, 7], 'unlikely'],
    [['Week 9'], ['Week 9', 'Week 9'], 'unlikely'],
  ] as const;
  for (const [typed, expected, way] of cases) {
    const { editor, one, type, now } = opened();
    type(one, Object.fromEntries(typed.map((text, index) => [`A${index + 1}`, text])));
    const source = { top: 1, left: 1, bottom: typed.length, right: 1 };
    // The target includes the source and reaches two cells further.
    const target = { ...source, bottom: typed.length + 2 };
    editor.transact('Fill', () => finished(fillingCells(editor, one, source, target, way)));
    assert.deepEqual([now(one, `A${typed.length + 1}`), now(one, `A${typed.length + 2}`)], expected);
  }
});

test('copied cells bring formulas along; moved ones keep theirs, and others follow them', () => {
  const { editor, one, two, type, now } = opened();
  type(one, { A1: '5', B1: '=A1+1', D1: '=B1*10' });
  // Holds the book as it is at the time of copying, with the range in it.
  const copied = { book: editor.book, sheet: one.id, range: parseRange('A1:B1'), cut: false };
  pasteCells(editor, one, parseRange('A3'), copied);
  assert.deepEqual([now(one, 'A3'), now(one, 'B3')], [5, 'A3+1']);
  // The one copied row fills all four rows of the target, and column D gets the result 6 instead
  // of the formula.
  pasteSpecial(editor, two, parseRange('C1:C4'), copied, {
    part: 'values',
    operation: 'none',
    skipBlanks: false,
    transpose: false,
  });
  assert.deepEqual([now(two, 'D1'), now(two, 'D4')], [6, 6]);
  // A1 moves together with B1, so the moved formula names A8, and D1, which stayed, follows B1 to
  // B8.
  pasteCells(editor, one, parseRange('A8'), { ...copied, book: editor.book, cut: true });
  assert.deepEqual([now(one, 'A1'), now(one, 'B8'), now(one, 'D1')], [null, 'A8+1', 'B8*10']);
});

test('merged cells keep their first content and can be parted', () => {
  const { editor, one, type, now } = opened();
  type(one, { A1: 'kept', B1: 'gone', A2: 'gone' });
  mergeCells(editor, one, [parseRange('A1:B2')], 'center');
  assert.deepEqual([now(one, 'A1'), now(one, 'B1')], ['kept', null]);
  assert.equal(editor.sheet(one).cells.get('A1')?.style.horizontal, 'center');
  // Merging across gives one merge per row and replaces the block A1:B2 that was there.
  mergeCells(editor, one, [parseRange('A1:B3')], 'across');
  assert.deepEqual(editor.sheet(one).merges, ['A1:B1', 'A2:B2', 'A3:B3'].map(parseRange));
  // B2 is not the first cell of A2:B2; touching a merge is enough to part it.
  unmergeCells(editor, one, [parseRange('B2')]);
  assert.equal(editor.sheet(one).merges.length, 2);
});
