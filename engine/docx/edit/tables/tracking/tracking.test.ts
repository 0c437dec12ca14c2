/*
 * Runs each table command on a small document with and without a tracking stamp, then accepts or
 * rejects the recorded changes and compares the results. The table comparisons go through one
 * string that tableOf builds from cells, widths and a few formatting tags, so two states count as
 * equal when those strings match. Other tests look at row counts, paragraph texts or the names of
 * the body's children instead. Each test opens sessions of its own, and undo is what lets one
 * tracked edit be resolved both ways from the same starting point.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { elements, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { nextChange } from '#docx/edit/review/next-change.ts';
import { resolveAll, resolveSelected } from '#docx/edit/review/resolving/accept-reject.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { alignCells, shadeCells } from '#docx/edit/tables/commands/borders.ts';
import { clearCells, deleteCells, deleteColumns, insertColumns } from '#docx/edit/tables/commands/columns.ts';
import { deleteTable } from '#docx/edit/tables/commands/delete-table.ts';
import { mergeCells, splitCells } from '#docx/edit/tables/commands/merge-and-split.ts';
import { deleteRows, insertRows } from '#docx/edit/tables/commands/rows.ts';
import { moveColumnEdge, setRowHeight } from '#docx/edit/tables/commands/sizes.ts';
import { gridWidths } from '#docx/edit/tables/grid/column-widths.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { p, shownTable, tableXml } from '#test-support/documents/word-tables.ts';
import { wordFile } from '#test-support/office-file.ts';

/**
 * A run without this stamp goes untracked. The author matters as much as its presence:
 * isOwnInsertion compares it with the one in the record to choose between taking an insertion back
 * and marking a deletion.
 */
const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
/**
 * Both ends sit at offset 0, so what counts is which paragraphs, and thus cells, the selection
 * reaches, not how much text it covers.
 */
const over = (from: number, to: number): WordSelection => ({
  anchor: { paragraph: from, offset: 0 },
  focus: { paragraph: to, offset: 0 },
});

/** As they are copied from another table. */
const twoCells = new OfficePackage(wordFile(tableXml('x y') + p('')));

const open = (table: string) => new WordEditorSession(parseDocx(wordFile(tableXml(table) + p('z'))));

/** Rows, cells, texts, widths and looks. */
function tableOf({ document }: WordEditorSession): string {
  // Only the first table directly in the body is described; one nested in a cell shows up just as
  // far as it is part of this one.
  const [table] = elements(document.body, 'tbl');
  // A deleted table gives the empty string, which lets the case that removes the whole table be
  // compared like the others.
  if (!table) return '';
  // The whole table is searched, change records included, so an old shading or height left behind
  // in a record would make the strings differ.
  const looks = serialize(table).match(/<w:(?:shd|trHeight|jc) [^>]*>/g) ?? [];
  return [shownTable(table), gridWidths(table), ...looks].join(' ');
}

test('accepted table edits are what they would have been untracked, rejected ones never were', () => {
  // Carets name a paragraph by its position in the document, counted from 0 across rows. In a b/c
  // d, paragraph 2 is c; in a2/b c the wide cell holds just one, so paragraph 1 is already b.
  const cases: [string, string, WordSelection, WordCommand][] = [
    ['row in', 'a b/c d', caretAt(0, 0), insertRows('after')],
    ['row out', 'a b/c d', caretAt(0, 0), deleteRows],
    ['upper row of a merge out', 'av b/^ c/d e', caretAt(1, 0), deleteRows],
    ['column in', 'a b/c d', caretAt(0, 0), insertColumns('after')],
    ['column in through a wide cell', 'a2/b c', caretAt(1, 0), insertColumns('after')],
    ['column out', 'a b/c d', caretAt(0, 0), deleteColumns],
    ['column out under a wide cell', 'a3/b c d', caretAt(2, 0), deleteColumns],
    ['cells out', 'a b/c d', caretAt(0, 0), deleteCells],
    ['text out', 'a b/c d', over(0, 2), clearCells],
    ['cells pasted over others', 'a b c/d e f', caretAt(0, 0), pasteDocument(twoCells)],
    ['table out', 'a b/c d', caretAt(0, 0), deleteTable],
    ['shaded', 'a b/c d', over(0, 1), shadeCells({ fill: '#ff0000' })],
    ['aligned', 'a b/c d', over(0, 1), alignCells('center', 'right')],
    ['parted above a merge', 'a2 bv/c d ^', caretAt(0, 0), splitCells(1, 2)],
    ['edge moved', 'a b/c d', caretAt(0, 0), moveColumnEdge(0, 10)],
    ['row higher', 'a b/c d', caretAt(0, 0), setRowHeight(40)],
  ];
  for (const [name, table, selection, command] of cases) {
    const session = open(table);
    const before = tableOf(session);
    session.select(selection);
    session.run('Untracked', command);
    const untracked = tableOf(session);
    // The selection isn't set again after this, so the tracked run depends on undo leaving one
    // that makes the command act on the same cells.
    session.undo();
    session.run('Tracked', command, { track });
    session.run('Reject', resolveAll('reject'));
    assert.equal(tableOf(session), before, `${name}, rejected`);
    // Takes back the rejection alone. The tracked edit is pending again and can now be accepted.
    session.undo();
    session.run('Accept', resolveAll('accept'));
    assert.equal(tableOf(session), untracked, `${name}, accepted`);
  }
});

test('a table in a cell goes with the cell’s text', () => {
  const cell = (content: string) => `<w:tc>${content}${p('')}</w:tc>`;
  const row = `<w:tr>${cell(p('ab') + tableXml('c d'))}${cell('')}</w:tr>`;
  const session = new WordEditorSession(parseDocx(wordFile(`<w:tbl>${row}${row}</w:tbl>${p('')}`)));
  // Counts rows at every depth: two outer ones and one nested in each, so 4 at the start.
  const rows = () => walk(session.document.body, 'tr').length;
  session.run('Delete', clearCells, { track });
  session.run('Reject', resolveAll('reject'));
  assert.equal(rows(), 4);
  session.undo();
  session.run('Accept', resolveAll('accept'));
  // One nested row is gone and both outer ones stay, because clearing empties cells without
  // removing them: 4 - 1 = 3.
  assert.equal(rows(), 3);
});

test('a table that takes the place of a paragraph leaves no empty line once both are accepted', () => {
  const session = new WordEditorSession(parseDocx(wordFile(p('ab') + p('cd'))));
  // Offsets 0 to 2 cover all of ab, so the pasted table replaces the entire paragraph.
  session.select({ anchor: caretAt(0, 0).anchor, focus: caretAt(0, 2).focus });
  session.run('Paste', pasteDocument(twoCells), { track });
  session.run('Accept', resolveAll('accept'));
  assert.deepEqual(
    elements(session.document.body).map(({ name }) => name),
    ['w:tbl', 'w:p', 'w:p'],
  );
});

test('text is deleted with the table in it, and comes back with it', () => {
  const session = new WordEditorSession(parseDocx(wordFile(p('ab') + tableXml('c d/e f') + p('gh'))));
  const texts = () => session.document.paragraphs.map(({ text }) => text).join('|');
  // Drawn into the first row, a selection takes all of it.
  session.select({ anchor: { paragraph: 0, offset: 1 }, focus: { paragraph: 1, offset: 0 } });
  // Paragraph 2 is d, the last cell of the first row, and offset 1 is its end.
  assert.deepEqual(session.selection.focus, { paragraph: 2, offset: 1 });
  session.select({ anchor: { paragraph: 0, offset: 1 }, focus: { paragraph: 5, offset: 1 } });
  session.run('Deleting', replaceSelection(''), { track });
  // Tracked deletion only marks the text, so all six paragraphs still report theirs.
  assert.equal(texts(), 'ab|c|d|e|f|gh');
  session.run('Reject', resolveAll('reject'));
  assert.equal(texts(), 'ab|c|d|e|f|gh');
  session.undo();
  session.run('Accept', resolveAll('accept'));
  // What is left is a from before the selection and h from after it, joined in one paragraph.
  assert.equal(texts(), 'ah');
});

test('whoever deletes rows and columns of their own takes back that they came', () => {
  for (const [add, drop] of [
    [insertRows('after'), deleteRows],
    [insertColumns('after'), deleteColumns],
  ] as const) {
    const session = open('a b/c d');
    const before = tableOf(session);
    session.run('Add', add, { track });
    // Nothing is resolved here. Ann is the author of both runs, so the deletion removes the new
    // row or column at once instead of marking it.
    session.run('Delete', drop, { track });
    assert.equal(tableOf(session), before);
  }
});

test('columns that came one after the other go together, and the others keep their widths', () => {
  const session = open('a b');
  const before = tableOf(session);
  // The second insertion meets a grid that has already changed. In remember, a grid that has a
  // record gets no second one, so the widths noted first are the ones to return to.
  for (const _ of [1, 2]) session.run('Insert', insertColumns('after'), { track });
  session.run('Reject', resolveAll('reject'));
  assert.equal(tableOf(session), before);
});

test('a caret in a new row stands for the row, and merged cells come apart again', () => {
  const session = open('a b/c d');
  const before = tableOf(session);
  session.run('Add', insertRows('after'), { track });
  // The new row stands between the two old ones: a and b are paragraphs 0 and 1, its own cells 2
  // and 3.
  assert.equal(nextChange(session.document, caretAt(0, 0), 1)?.focus.paragraph, 2);
  session.run('Reject', resolveSelected('reject'));
  assert.equal(tableOf(session), before);
  session.select(over(0, 1));
  session.run('Merge', mergeCells, { track });
  session.run('Reject', resolveAll('reject'));
  assert.equal(tableOf(session), before);
});

test('what a second reviewer does to the rows and columns of a first one is resolved for each', () => {
  const cases: [string, WordCommand, WordCommand][] = [
    ['new row deleted', insertRows('after'), deleteRows],
    ['new column deleted', insertColumns('after'), deleteColumns],
    ['row deleted twice', deleteRows, deleteRows],
  ];
  for (const [name, anns, berts] of cases) {
    // Every combination starts from a fresh table, so no order of decisions influences the next. A
    // step without an author resolves everybody's changes.
    const after = (withBert: boolean, ...steps: readonly (readonly ['accept' | 'reject', string?])[]) => {
      const session = open('a b/c d');
      session.run('Ann', anns, { track });
      // What came in is selected by then.
      if (withBert) session.run('Bert', berts, { track: { author: 'Bert' } });
      for (const [action, author] of steps)
        session.run('', resolveAll(action, author ? [author] : undefined));
      return tableOf(session);
    };
    assert.equal(after(true, ['reject']), tableOf(open('a b/c d')), `${name}, all rejected`);
    const accepted = after(true, ['accept']);
    assert.equal(after(true, ['accept', 'Ann'], ['accept', 'Bert']), accepted, `${name}, one by one`);
    assert.equal(after(true, ['accept', 'Bert'], ['accept', 'Ann']), accepted, `${name}, the other first`);
    const onlyAnns = after(false, ['accept']);
    // With the row deleted twice, setRecord keeps the first deletion and adds none for Bert, so
    // rejecting his changes must leave Ann's deletion standing.
    assert.equal(after(true, ['reject', 'Bert'], ['accept']), onlyAnns, `${name}, only Ann's`);
  }
});
