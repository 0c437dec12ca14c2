/*
 * Checks conditional formats from the commands down to the saved file. The first test builds a
 * small workbook for each kind of rule, saves it, reads it back and asks which rows turn red, so a
 * rule has to survive writing as well as work. The other two look at the list of rules in the
 * editor, where order, ranges and shifted formulas can be read directly. Their steps build on each
 * other: each expected list depends on the commands before it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createBlankWorkbook } from '#main/documents/blanks/workbook-blank.ts';
import { ConditionalLooks } from '#xlsx/conditional/conditional-looks.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { listedRules } from './listed-rules.ts';
import type { NewRule, RuleTest } from './new-rule.ts';
import { addRule, clearRules, deleteRules, editRule, setRuleOrder, setRuleStops } from './rule-commands.ts';

const red = '#FF0000';

/**
 * Column A gets 5, 12, 5, pear, nothing and an error in rows 1 to 6; the expected rows below rest
 * on these values.
 */
function filled() {
  const opened = parseXlsx(createBlankWorkbook({ sheetName: 'One' }));
  const editor = new WorkbookEditor(opened);
  const [{ id }] = opened.sheets;
  for (const [at, text] of ['5', '12', '5', 'pear', '', '=1/0'].entries())
    setInput(editor, id, at + 1, 1, text);
  return { opened, editor, id };
}

/** The rows of column A that the rules fill, after a save. */
function redRows({ opened, editor }: Pick<ReturnType<typeof filled>, 'opened' | 'editor'>): string {
  // The book is read anew from the saved bytes, so the looks come from what was written and not
  // from the editor's state.
  const book = parseXlsx(saveWorkbook(editor.book, opened));
  const looks = new ConditionalLooks(book, book.sheets[0]);
  const isRed = (row: number) => {
    const { fill } = looks.look(row, 1, book.formats.style(0));
    return fill?.kind === 'solid' && fill.color === red;
  };
  // The row numbers are joined, so "13" means rows 1 and 3.
  return [1, 2, 3, 4, 5, 6].filter(isRed).join('');
}

test('each new rule marks its cells, also in the saved file', () => {
  // The relative formulas move with the cell. In row 1 the upper bound A2-3 is 9, and 5 lies
  // between 4 and 9; in row 3 it would be pear minus 3, an error. The average of 5, 12 and 5 is
  // about 7.3, so rows 1 and 3 are below it. A1>A2 holds in row 2 as 12>5, and in row 4 as a text
  // is greater than an empty cell.
  const cases: readonly [RuleTest, string][] = [
    [{ kind: 'cell', operator: 'between', values: ['4', '=A2-3'] }, '1'],
    [{ kind: 'text', test: 'beginsWith', text: 'PE' }, '4'],
    [{ kind: 'content', test: 'duplicateValues' }, '13'],
    [{ kind: 'content', test: 'containsErrors' }, '6'],
    [{ kind: 'content', test: 'containsBlanks' }, '5'],
    [{ kind: 'top', rank: 1, percent: false, bottom: false }, '2'],
    [{ kind: 'average', above: false }, '13'],
    [{ kind: 'formula', formula: '=A1>A2' }, '24'],
  ];
  for (const [rule, rows] of cases) {
    // A fresh workbook for each case, or the red of earlier rules would count too.
    const made = filled();
    addRule(made.editor, made.id, [parseRange('A1:A6')], { test: rule, format: { fill: red, bold: true } });
    assert.equal(redRows(made), rows, JSON.stringify(rule));
  }
});

test('rules change their order, lose cells and go', () => {
  const { editor, id } = filled();
  const rule = (formula: string): NewRule => ({ test: { kind: 'formula', formula }, format: { fill: red } });
  for (const formula of ['B2>0', 'B2>1', 'B2>2']) addRule(editor, id, [parseRange('B2:D4')], rule(formula));
  const list = () =>
    listedRules(editor.book, editor.sheet(id)).map(({ index, formulas }) => `${index} ${formulas}`);
  // A new rule comes first in the list, while its index follows the stored order.
  assert.deepEqual(list(), ['2 B2>2', '1 B2>1', '0 B2>0']);
  // Naming rule 0 alone brings it to the front; the others keep their order behind it.
  setRuleOrder(editor, id, [0]);
  assert.deepEqual(list(), ['0 B2>0', '2 B2>2', '1 B2>1']);
  setRuleStops(editor, id, 0, true);
  editRule(editor, id, 2, [parseRange('B2:D4')], rule('B2>9'));
  assert.deepEqual(list(), ['0 B2>0', '2 B2>9', '1 B2>1']);
  deleteRules(editor, id, [2]);
  // Without row 2 the first cell is B3 instead of B2, so the formula has to become B3>0.
  clearRules(editor, id, [parseRange('A1:D2')]);
  const [first] = listedRules(editor.book, editor.sheet(id));
  assert.deepEqual([first.ranges, first.formulas, first.stops], ['B3:D4', ['B3>0'], true]);
  // A hole in the first row leaves the row below whole and one cell on either side. B3 is still
  // the first cell, so the formula needs no change.
  clearRules(editor, id, [parseRange('C3')]);
  assert.equal(listedRules(editor.book, editor.sheet(id))[0].ranges, 'B4:D4 B3 D3');
  clearRules(editor, id);
  assert.deepEqual(list(), []);
  assert.equal(editor.undoLabel, 'Clear Rules');
});

test('rules go along with copied cells', () => {
  const { editor, id } = filled();
  addRule(editor, id, [parseRange('A1:A3')], {
    test: { kind: 'formula', formula: 'A1>$A$2' },
    format: { fill: red },
  });
  const list = (sheet: number) =>
    listedRules(editor.book, editor.sheet(sheet)).map(({ ranges, formulas }) => `${ranges} ${formulas}`);
  const paste = (sheet: number, to: string, cut = false, range = parseRange('A1:A2')) =>
    pasteCells(editor, sheet, parseRange(to), { book: editor.book, sheet: id, range, cut });
  // The target is twice as high as the copied A1:A2, so the cells land twice. On the same sheet
  // the block grows and no second rule appears.
  paste(id, 'C5:C8');
  assert.deepEqual(list(id), ['A1:A3 C5:C6 C7:C8 A1>$A$2']);
  const other = insertSheet(editor).id;
  // Only the relative reference moves, by one row and one column.
  paste(other, 'B2');
  assert.deepEqual(list(other), ['B2:B3 B2>$A$2']);
  // The cut takes A1:A3 out of the old block, whose first cell is then C5, and the moved cells get
  // a block of their own. The lists are sorted, as their order isn't tested here.
  paste(id, 'E9', true, parseRange('A1:A3'));
  assert.deepEqual(list(id).toSorted(), ['C5:C6 C7:C8 C5>$A$2', 'E9:E11 E9>$A$2']);
});
