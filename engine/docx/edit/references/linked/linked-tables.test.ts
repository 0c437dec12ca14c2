/*
 * Runs the commands for linked tables and linked values through an editor session and checks the
 * resulting paragraphs, field codes and markup. A test parses a small document, pastes or already
 * holds a LINK field, asks `linkedTables` where it stands, and hands the found link to the next
 * command. A found link describes the document that it was read from: its range counts paragraphs
 * and offsets, and its path holds nodes of that tree. That is why links are mostly read anew
 * between commands. Where a check goes through the saved bytes, it also covers writing and
 * parsing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import type { WebTable } from '#docx/model/web-content.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import {
  breakLinkedTable,
  codeWithCells,
  codeWithFile,
  insertLinkedCells,
  insertLinkedTable,
  labelsOfTable,
  leadLinkedField,
  linkCode,
  linkedTables,
  rewriteLinkedTable,
  rewriteLinkedText,
} from './linked-tables.ts';
import { keepValueLabels, labelsOfValue, unusedReference } from './value-labels.ts';

/**
 * One array per row; a cell spans one column and one row and holds a single paragraph with a
 * single run.
 */
const table = (...rows: string[][]): WebTable => ({
  kind: 'table',
  rows: rows.map(row =>
    row.map(text => ({ columns: 1, rows: 1, blocks: [{ kind: 'paragraph', runs: [{ text }] }] })),
  ),
});

test('a table with a link is found, built anew in its place, led elsewhere and set free', () => {
  // The three carets take different ways through the insertion. At 0,0 the table goes above "a",
  // which takes the field's end mark; at 0,1 it goes between the paragraphs, and "b" takes the
  // mark; at 1,1 no paragraph follows, so an empty one is made for it.
  for (const [paragraph, offset] of [
    [0, 0],
    [0, 1],
    [1, 1],
  ] as const) {
    const opened = parseDocx(
      wordFile('<w:p><w:r><w:t>a</w:t></w:r></w:p><w:p><w:r><w:t>b</w:t></w:r></w:p>'),
    );
    const session = new WordEditorSession(opened);
    const saved = () => new WordEditorSession(parseDocx(session.document.package.toBytesView())).document;
    const texts = () =>
      saved()
        .paragraphs.map(({ text }) => text)
        .join('|');
    // Kept to compare by identity at the end: undoing all steps has to bring back this very
    // object, not just an equal text.
    const untouched = session.document;
    session.select(caretAt(paragraph, offset));
    // The code holds the path with doubled backslashes and in quotes; the check below expects the
    // single ones back.
    const code = linkCode('C:\\My Files\\Sums.xlsx', "'My Sheet'!R1C1:R1C2");
    session.run('Paste', insertLinkedTable(code, table(['1', '2'])));
    const [link] = linkedTables(saved());
    assert.deepEqual([link?.file, link?.cells], ['C:\\My Files\\Sums.xlsx', "'My Sheet'!R1C1:R1C2"]);
    const before = texts();
    assert.match(before, /1\|2\|/);

    // Only the code of `link` is used, as its nodes belong to a parsed copy. The command below
    // needs a path into the session's own tree, so the link is looked up there again.
    const moved = codeWithFile(link!.code, '/home/ann/Sums.xlsx');
    session.run(
      'Update',
      rewriteLinkedTable(linkedTables(session.document)[0]!, moved, table(['1', '2'], ['3', '4'])),
    );
    assert.equal(linkedTables(saved())[0]?.file, '/home/ann/Sums.xlsx');
    assert.equal(texts(), before.replace('1|2', '1|2|3|4'));

    // Only the field goes: no link is found any more, while the four cells and the text around
    // them stay.
    session.run('Break', breakLinkedTable(linkedTables(session.document)[0]!));
    assert.deepEqual(linkedTables(saved()), []);
    assert.equal(texts(), before.replace('1|2', '1|2|3|4'));
    while (session.undo());
    assert.equal(session.document, untouched);
  }
});

test('a linked field that shows text goes by another file, and keeps its text', () => {
  const mark = (kind: string) => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
  const code = linkCode('C:\\Old.xlsx', 'Sheet1!R1C1');
  // The quotes stand as entities in the markup, so the code must be decoded before file and cells
  // can be told apart.
  const field = `${mark('begin')}<w:r><w:instrText>${code.replaceAll('"', '&quot;')}</w:instrText></w:r>${mark('separate')}<w:r><w:t>12</w:t></w:r>${mark('end')}`;
  const session = new WordEditorSession(
    parseDocx(wordFile(`<w:p><w:r><w:t>Sum: </w:t></w:r>${field}</w:p>`)),
  );
  session.run('Lead', leadLinkedField(linkedTables(session.document)[0]!, '/home/ann/New.xlsx'));
  const [link] = linkedTables(session.document);
  // The field stands within a line and not in a table, so it has no path; its link can change all
  // the same, and the result 12 isn't touched.
  assert.deepEqual([link?.file, link?.cells, link?.path], ['/home/ann/New.xlsx', 'Sheet1!R1C1', undefined]);
  assert.equal(session.document.paragraphs[0]!.text, 'Sum: 12');
});

test('an updated table keeps its look and leaves the caret in its text', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>Dear Ann</w:t></w:r></w:p>')));
  session.run('Paste', insertLinkedTable(linkCode('/a.xlsx', 'R1C1:R1C2'), table(['1', '2'])));
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 1, offset: 1 } });
  runRecord(session, { op: 'format_text', bold: true });
  runRecord(session, { op: 'shade_cells', fill: '#ff0000' });
  // The end of "Dear Ann", behind two cells. The update adds two cells above it, so the same place
  // is paragraph 4 afterwards, still at offset 8.
  session.select(caretAt(2, 8));
  const [link] = linkedTables(session.document);
  session.run('Update', rewriteLinkedTable(link!, link!.code, table(['3', '4'], ['5', '6'])));
  assert.deepEqual(session.selection, caretAt(4, 8));
  const xml = serialize(session.document.body);
  // Two cells were shaded and four are expected: the added row takes its look from the only former
  // row.
  assert.equal(xml.match(/<w:shd [^>]*FF0000/gi)?.length, 4);
  assert.match(xml, /<w:b\/>.*?<w:t>3<.*<w:b\/>.*?<w:t>6</);
});

test('a row that came between others leaves the total its look', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  session.run('Paste', insertLinkedTable(linkCode('/a.xlsx', 'R1C1:R3C1'), table(['Who'], ['Ann'], ['All'])));
  session.select({ anchor: { paragraph: 2, offset: 0 }, focus: { paragraph: 2, offset: 3 } });
  runRecord(session, { op: 'format_text', bold: true });
  const [link] = linkedTables(session.document);
  // With four rows for three, rows are known by their first cells. "Ben" is new and looks like the
  // row above it, which isn't bold; "All" finds its own bold row.
  session.run('Update', rewriteLinkedTable(link!, link!.code, table(['Who'], ['Ann'], ['Ben'], ['All'])));
  const xml = serialize(session.document.body);
  // Finds words whose own run is bold: the lookbehind may not cross the start of another run.
  assert.deepEqual(xml.match(/(?<=<w:b\/>(?:(?!<w:r>).)*<w:t>)\w+/g), ['All']);
});

test('columns keep their looks when one between them is gone', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  session.run('Paste', insertLinkedTable(linkCode('/a.xlsx', 'R1C1:R1C3'), table(['Who', 'Unit', 'Sum'])));
  session.select({ anchor: { paragraph: 2, offset: 0 }, focus: { paragraph: 2, offset: 3 } });
  runRecord(session, { op: 'format_text', bold: true });
  const [link] = linkedTables(session.document);
  // With two columns for three, the header decides: "Sum" moves from index 2 to 1 and still finds
  // its bold cell. By position it would get the plain look of "Unit".
  session.run('Update', rewriteLinkedTable(link!, link!.code, table(['Who', 'Sum'])));
  const xml = serialize(session.document.body);
  assert.deepEqual(xml.match(/(?<=<w:b\/>(?:(?!<w:r>).)*<w:t>)\w+/g), ['Sum']);
});

test('linked values in a line say what the cells hold now', () => {
  const value = (cell: string, text: string) =>
    `<w:fldSimple w:instr=" LINK Excel.Sheet.12 &quot;/a.xlsx&quot; ${cell} \\t "><w:r><w:rPr><w:b/></w:rPr><w:t>${text}</w:t></w:r></w:fldSimple>`;
  const session = new WordEditorSession(
    parseDocx(wordFile(`<w:p>${value('R1C1', '1')}<w:r><w:t> of </w:t></w:r>${value('R2C1', '2')}</w:p>`)),
  );
  const links = linkedTables(session.document);
  assert.deepEqual(
    links.map(link => [link.isText, labelsOfTable(link)]),
    [
      [true, undefined],
      [true, undefined],
    ],
  );
  // The last field goes first, since both ranges were read before any change. Writing "100" first
  // would move the second field from offset 5 to 7, where its old range no longer matches, and the
  // line would stay at "100 of 2".
  for (const [at, text] of [
    [1, '200'],
    [0, '100'],
  ] as const)
    session.run('Update', rewriteLinkedText(links[at]!, links[at]!.code, text));
  assert.equal(session.document.paragraphs[0]!.text, '100 of 200');
});

test('one cell joins the sentence or the cell at the caret, and follows its workbook there', () => {
  // The blanks around the number are trimmed before it joins the line.
  const link = insertLinkedCells('/a.xlsx', 'Sum!R9C2:R9C2', table([' 1,200 ']));
  const cell = '<w:tbl><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl><w:p/>';
  // Both places count as among text: the first paragraph has words, and the second is empty but
  // lies in a table cell. In an empty paragraph outside a table, the same command would insert a
  // table.
  for (const [body, offset, now, later] of [
    ['<w:p><w:r><w:t>now , all</w:t></w:r></w:p>', 4, 'now 1,200, all', 'now 1,300, all'],
    [cell, 0, '1,200', '1,300'],
  ] as const) {
    const session = new WordEditorSession(parseDocx(wordFile(body)));
    session.select(caretAt(0, offset));
    session.run('Paste', link);
    assert.equal(session.document.paragraphs[0]!.text, now);
    const [made] = linkedTables(session.document);
    const moved = codeWithCells(made!.code, 'Sum!R10C2');
    session.run('Update', rewriteLinkedText(made!, moved, '1,300'));
    assert.equal(session.document.paragraphs[0]!.text, later);
    assert.equal(linkedTables(session.document)[0]!.cells, 'Sum!R10C2');
  }
});

test('a saved document knows the words beside its linked values, those of each workbook', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  const inBook = (name: string, cells = 'A!R1C2') => ({ file: `/data/${name}.xlsx`, cells });
  // Quotes and an ampersand have to come through saving and parsing unchanged.
  const cell = { first: '', last: '"Ann" & Ben', end: '' };
  const unnamed = { first: cell, last: cell, rows: ['"Ann" & Ben'], columns: [''] };
  const labels = (last: string, first = '') => ({ first, last, end: 'Age', above: '2029', unnamed });
  session.run('Paste', keepValueLabels(inBook('May'), labels('Sum', 'Rome')));
  // The same file and cells as before, so these labels replace the first ones as a whole, "Rome"
  // included. June names the same cells in another file and is kept apart.
  session.run('Paste', keepValueLabels(inBook('May'), labels('All "people"')));
  session.run('Paste', keepValueLabels(inBook('June'), labels('Ann', 'Rome')));
  const { model } = new WordEditorSession(parseDocx(session.document.package.toBytesView())).document;
  assert.deepEqual(labelsOfValue(model, inBook('May')), labels('All "people"'));
  assert.deepEqual(labelsOfValue(model, inBook('June')), labels('Ann', 'Rome'));
  assert.equal(labelsOfValue(model, inBook('May', 'A!R2C2')), undefined);
  // Both candidates name the same cell. The first is already kept with the labels of "All
  // "people"", so equal labels get it again, and different ones get the second spelling.
  const reference = (last: string) =>
    unusedReference(model, '/data/May.xlsx', ['A!R1C2', 'A!R1C2:R1C2'], labels(last));
  assert.deepEqual([reference('All "people"'), reference('Ann')], ['A!R1C2', 'A!R1C2:R1C2']);
});
