/*
 * Checks pasting, filling, series, text patterns and the selection of special cells on small
 * workbooks built in memory. Most tests run a table of cases: a fresh sheet is filled as if by
 * typing, one command runs on it, and the cells are compared with the expected values. The sheet
 * is made anew for each case that changes cells, so no result depends on the case before. The
 * pattern test needs no workbook and works on plain strings.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, rangeText } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { specialCells } from './find/find-cells.ts';
import { TextPattern } from './find/text-pattern.ts';
import { type PasteSpecialOptions, pasteSpecial } from './pasting/paste-special.ts';
import { fillingLine } from './series/fill-line.ts';
import { fillSeries, type SeriesOptions } from './series/series.ts';

/**
 * Makes a workbook with one empty sheet and enters the texts through setInput, so "=A1+3" becomes
 * a formula and "1/5/2024" a date. The texts are entered in the order of the keys.
 */
function filled(cells: Readonly<Record<string, string>>) {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const [{ id }] = editor.book.sheets;
  for (const [address, text] of Object.entries(cells)) {
    const { top, left } = parseRange(address);
    setInput(editor, id, top, left, text);
  }
  const shown = (...addresses: string[]) =>
    addresses.map(address => {
      const cell = editor.sheet(id).cells.get(address);
      // A formula is shown instead of its result, and an empty or absent cell as null. A case can
      // thus tell a pasted formula from a pasted value.
      return cell?.formula ? `=${cell.formula}` : (cell?.value ?? null);
    });
  return { editor, id, shown };
}

test('Paste Special turns, skips, calculates and links', () => {
  const plain: PasteSpecialOptions = { part: 'all', operation: 'none', skipBlanks: false, transpose: false };
  // The source A1:B2 holds 2 and =A1+3 above two empty cells. Turned, the formula lands in D2 and
  // its reference to the left becomes one upward, =D1+3. Multiplying gives 10 * 2 = 20, 30 times
  // an empty cell = 0, both formulas in brackets, and leaves the text x alone. With blanks
  // skipped, 30 and x survive.
  const cases: readonly [Partial<PasteSpecialOptions>, readonly unknown[]][] = [
    [{ part: 'values', transpose: true }, [2, null, 5, null]],
    [{ part: 'all', transpose: true }, [2, null, '=D1+3', null]],
    [{ part: 'formulas', operation: 'multiply' }, [20, 0, '=(D1+1)*(D1+3)', 'x']],
    [{ part: 'values', skipBlanks: true }, [2, 30, 5, 'x']],
    [{ part: 'links' }, ['=A1', '=A2', '=B1', '=B2']],
  ];
  for (const [options, expected] of cases) {
    const { editor, id, shown } = filled({ A1: '2', B1: '=A1+3', D1: '10', D2: '30', E1: '=D1+1', E2: 'x' });
    const copied = { book: editor.book, sheet: id, range: parseRange('A1:B2'), cut: false };
    // Turned, the formula's cell comes below the first.
    const order = options.transpose ? ['D1', 'E1', 'D2', 'E2'] : ['D1', 'D2', 'E1', 'E2'];
    pasteSpecial(editor, id, parseRange('D1'), copied, { ...plain, ...options });
    assert.deepEqual(shown(...order), expected, JSON.stringify(options));
    assert.equal(editor.undoLabel, 'Paste Special');
  }
});

test('copies of a formula that calculates with arrays do so too, whatever makes them', () => {
  // C1 adds up the numbers greater than the one in its row: 2 + 3 = 5, then 3, then 0. D1 doubles
  // two cells at once, so its copy in row 2 gives 2 * 2 = 4 in D2 and 0 in E2, from the empty B2.
  const cells = { A1: '1', A2: '2', A3: '3', C1: '=SUM(($A$1:$A$3>A1)*$A$1:$A$3)', D1: '=A1:B1*2' };
  const all: PasteSpecialOptions = {
    part: 'formulas',
    operation: 'none',
    skipBlanks: false,
    transpose: false,
  };
  // The same copies made in two ways, by filling down and by pasting. Both have to give the same
  // values.
  const ways: readonly ((editor: WorkbookEditor, id: number) => void)[] = [
    (editor, id) => finished(fillingLine(editor, id, parseRange('C1:E3'), 'down')),
    (editor, id) =>
      pasteSpecial(
        editor,
        id,
        parseRange('C2:E3'),
        { book: editor.book, sheet: id, range: parseRange('C1:E1'), cut: false },
        all,
      ),
  ];
  for (const way of ways) {
    const { editor, id } = filled(cells);
    editor.transact('Copy', () => way(editor, id));
    const values = ['C1', 'C2', 'C3', 'D2', 'E2'].map(at => editor.sheet(id).cells.get(at)?.value ?? null);
    assert.deepEqual(values, [5, 3, 0, 4, 0]);
  }
});

test('series go on by steps, factors and dates', () => {
  // The expected values are those of A2 to A5. Growth with a single cell runs on until the stop:
  // 3, 9, 27, as 81 would exceed 30. Months from January 31 give February 29 and then March 31, so
  // the short month doesn't pull later dates down to 29. Weekdays after the Friday go on with
  // Monday, 45,299.
  const cases: readonly [string, string, SeriesOptions, readonly unknown[]][] = [
    ['1', 'A1:A4', { kind: 'linear', down: true, step: 0.1 }, [1.1, 1.2, 1.3, null]],
    ['1', 'A1', { kind: 'growth', down: true, step: 3, stop: 30 }, [3, 9, 27, null]],
    ['1/31/2024', 'A1:A3', { kind: 'month', down: true, step: 1 }, [45_351, 45_382, null, null]],
    // A Friday.
    ['1/5/2024', 'A1:A4', { kind: 'weekday', down: true, step: 1 }, [45_299, 45_300, 45_301, null]],
  ];
  for (const [first, range, options, expected] of cases) {
    const { editor, id, shown } = filled({ A1: first });
    fillSeries(editor, id, parseRange(range), options);
    assert.deepEqual(shown('A2', 'A3', 'A4', 'A5'), expected);
  }
});

test('patterns find and replace', () => {
  const options = { matchCase: false, wholeWords: false, wholeCell: false };
  // A tilde makes the following star literal, and a tilde alone stands for itself. A star takes as
  // much as it can, line breaks included: in "abcd bd e", b*d covers "bcd bd", which leaves "ax
  // e". With wholeCell, a single ? doesn't fit the two letters of "ab".
  const cases: readonly [string, Partial<typeof options>, string, string][] = [
    ['a~*', {}, 'ab a* A*', 'ab x x'],
    ['*', {}, 'some\ntext', 'x'],
    ['b*d', {}, 'abcd bd e', 'ax e'],
    ['?', { wholeCell: true }, 'ab', 'ab'],
    ['A', { matchCase: true }, 'aAa', 'axa'],
    ['art', { wholeWords: true }, 'part art', 'part x'],
    ['~', {}, 'a~b', 'axb'],
    ['a*', { wholeCell: true }, 'abc', 'x'],
  ];
  for (const [wanted, more, text, expected] of cases) {
    const pattern = new TextPattern(wanted, { ...options, ...more });
    assert.equal(pattern.replaced(text, 'x'), expected, wanted);
    // A text counts as matching exactly when the replacement changed it. New cases therefore need
    // a text that differs from the expected one wherever the pattern matches.
    assert.equal(pattern.matches(text), expected !== text, wanted);
  }
  // Straight quotes in the pattern find curly ones, and the replacement takes on the curly form
  // found in the text.
  const typed = new TextPattern(`"don't"`, { ...options, asTyped: true });
  assert.equal(typed.replaced('“Don’t” go', `"can't"`), '“can’t” go');
  // Many stars and a final letter that never comes would make a matcher that tries every split
  // very slow. CPU time is measured, in microseconds, so waiting for other processes doesn't
  // count.
  const begun = process.cpuUsage();
  assert.equal(new TextPattern('*a*a*a*b', options).matches('a'.repeat(32_000)), false);
  assert.ok(process.cpuUsage(begun).user < 500_000, 'A hostile pattern takes half a second');
});

test('blanks, constants and formulas are selected as areas', () => {
  const { editor, id } = filled({ A1: '1', A2: '2', B1: '=A1', C3: 'x' });
  // The range asked for is far larger than the filled cells. The blanks still end at C3, the last
  // cell in use, and don't run on to Z99.
  const areas = (kind: 'blanks' | 'constants' | 'formulas') =>
    specialCells(editor.book, editor.sheet(id), [parseRange('A1:Z99')], kind).map(rangeText);
  assert.deepEqual([areas('constants'), areas('formulas')], [['A1:A2', 'C3'], ['B1']]);
  // Sorted first, so the test doesn't depend on the order in which the blank areas are found.
  assert.deepEqual(areas('blanks').toSorted(), ['A3', 'B2:B3', 'C1:C2']);
});
