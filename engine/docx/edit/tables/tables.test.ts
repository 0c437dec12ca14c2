/*
 * Runs the table commands on small documents built in memory and compares the outcome in a
 * shorthand: cells are divided by spaces and rows by slashes, a digit is the number of columns a
 * cell covers, v begins a merge downwards and ^ goes on with it. Cases mostly go through `edited`,
 * which also checks that the result can be read again and that undoing leads back. Tests that need
 * several selections or clipboard contents drive a session themselves. Positions count paragraphs
 * from 0 through the whole document, cells included.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, textContent, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteText } from '#docx/edit/clipboard/fill-cells.ts';
import { pasteMerged } from '#docx/edit/clipboard/looks/merge-formatting.ts';
import {
  documentBlocks,
  isTableAlone,
  pasteDocument,
  pasteTable,
} from '#docx/edit/clipboard/paste-document.ts';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { formatText } from '#docx/edit/format/format-text.ts';
import { bold } from '#docx/edit/format/run-changes.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import type { WordTable } from '#docx/model/table.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { p, shownTable as shown, tableXml } from '#test-support/documents/word-tables.ts';
import { wordFile } from '#test-support/office-file.ts';
import { borderCells, shadeCells } from './commands/borders.ts';
import { clearCells, deleteCells, deleteColumns, insertCells, insertColumns } from './commands/columns.ts';
import { cellPastes } from './commands/copied-cells.ts';
import { createTable, insertTable } from './commands/create-table.ts';
import { deleteTable, tableToText } from './commands/delete-table.ts';
import { beginsWithTable, lineAboveTable } from './commands/line-above.ts';
import { mergeCells, splitCells } from './commands/merge-and-split.ts';
import { deleteRows, insertRows, moveRows, nextCell } from './commands/rows.ts';
import { distributeColumns, fitTable, moveColumnEdge, repeatHeaderRows } from './commands/sizes.ts';
import { sortRows } from './commands/sort-rows.ts';
import { splitTable } from './commands/split-table.ts';
import { textToTable } from './commands/text-to-table.ts';
import { gridWidths, sum } from './grid/column-widths.ts';
import { proposedSum } from './grid/proposed-sum.ts';
import { expandTableRange, tableGrid } from './grid/table-grid.ts';
import { applyTableStyle } from './styles/apply-table-style.ts';

/** Runs commands on a document, and has it read again and taken back. */
function edited(body: string, selection: WordSelection, ...commands: readonly WordCommand[]) {
  // The document goes through a real file first, so the commands meet what the reader yields and
  // not a tree made by hand.
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  session.select(selection);
  const before = session.document;
  // Each command is a step of its own and works on the selection that the one before it left.
  for (const command of commands) session.run('Step', command);
  // Both are taken before the loop below undoes everything; read later, they would show the
  // beginning again.
  const { document, selection: left } = session;
  // What was written must be readable and give the same kinds of blocks as the model in memory.
  const again = parseDocx(document.package.toBytesView());
  assert.deepEqual(
    again.blocks.map(({ kind }) => kind),
    document.model.blocks.map(({ kind }) => kind),
  );
  // `undo` returns false once nothing is left, which ends the loop.
  while (session.undo());
  // This compares identity: undoing has to bring back the very document object, not an equal one.
  assert.equal(session.document, before);
  // The properties of the section stand last in the body, but are no content.
  const blocks = elements(document.body).filter(block => !block.name.endsWith('sectPr'));
  const tables = blocks.filter(block => block.name.endsWith('tbl'));
  // Tables go in brackets and blocks are joined by bars, so a table before an empty paragraph
  // reads [a b/c d]| with nothing behind the bar.
  const texts = blocks.map(block => (block.name.endsWith('tbl') ? `[${shown(block)}]` : textContent(block)));
  return { text: texts.join('|'), tables, left, document };
}

/**
 * Both ends are at offset 0, which is enough to select whole cells: in a table of two by two, 0 to
 * 2 is the first column and 0 to 3 the whole table.
 */
const over = (from: number, to: number): WordSelection => ({
  anchor: { paragraph: from, offset: 0 },
  focus: { paragraph: to, offset: 0 },
});

// The first paragraph is 0, so the table from the markdown has Item and Cost at 1 and 2, Lamp and
// 5 at 3 and 4.
test('the heading of a new column is bold as the one beside it, and rows below a heading aren’t', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  runRecord(session, {
    op: 'insert_markdown',
    after: 0,
    markdown: '| Item | Cost |\n|---|---|\n| Lamp | 5 |',
  });
  // Afterwards the heading is 1 to 3 and the row of Lamp 4 to 6, so the new cells are 3 and 6.
  runRecord(session, { op: 'insert_columns', paragraph: 2, side: 'after' });
  runRecord(session, { op: 'set_text', paragraph: 3, text: 'Share' });
  runRecord(session, { op: 'set_text', paragraph: 6, text: 'all' });
  // The new row takes 4 to 6 and pushes the row of Lamp to 7 to 9.
  runRecord(session, { op: 'insert_rows', paragraph: 1, side: 'after' });
  runRecord(session, { op: 'set_text', paragraph: 4, text: 'Bell' });
  // So 3 is Share in the heading, 4 is Bell in the row added right below it, and 9 is “all”, which
  // was 6 before that row came.
  const bold = [3, 4, 9].map(at => /<w:b\/>/.test(serialize(session.document.paragraphs[at]!.node)));
  assert.deepEqual(bold, [true, false, false]);
});

// One table of cases covers the commands, since each comes down to a text before and a text after.
test('commands change rows, columns and cells', () => {
  const square = 'a b/c d';
  // Continued cells hold a paragraph too: a is 0, b is 1, ^ is 2, c is 3, d is 4 and e is 5.
  const merged = 'av b/^ c/d e';
  // Each case is a name, the table, the selection, the command and the table wanted. Where a cell
  // changes its width, the others must keep the grid whole: splitting a across gives two cells,
  // and c below it then covers two columns (c2). A row put into the middle of a merge goes on with
  // it (^), and when the upper row of a merge is deleted, the cell left below is an ordinary empty
  // one.
  const cases: [string, string, WordSelection, WordCommand, string][] = [
    ['row above', square, caretAt(2, 0), insertRows('before'), 'a b/ /c d'],
    ['two rows below', square, over(0, 3), insertRows('after'), 'a b/c d/ / '],
    ['a row within a merge', merged, caretAt(1, 0), insertRows('after'), 'av b/^ /^ c/d e'],
    ['column to the left', square, caretAt(1, 0), insertColumns('before'), 'a  b/c  d'],
    ['column through a wide cell', 'a2/b c', caretAt(1, 0), insertColumns('after'), 'a3/b  c'],
    ['cells', square, caretAt(0, 0), insertCells, ' a b/c d'],
    ['row gone', square, caretAt(0, 0), deleteRows, 'c d'],
    ['the upper row of a merge gone', merged, caretAt(1, 0), deleteRows, ' c/d e'],
    ['column gone', 'a2/b c', caretAt(1, 0), deleteColumns, 'a/c'],
    ['cell gone', square, caretAt(0, 0), deleteCells, 'b/c d'],
    ['text gone', square, over(0, 2), clearCells, ' b/ d'],
    ['typed over a column', square, over(0, 2), replaceSelection('x'), 'x b/ d'],
    ['merged across', 'a b c/d e f', over(0, 1), mergeCells, 'a+b2 c/d e f'],
    ['merged all', square, over(0, 3), mergeCells, 'a+b+c+d2v/2^'],
    ['split across', square, caretAt(0, 0), splitCells(1, 2), 'a  b/c2 d'],
    ['split down', square, caretAt(0, 0), splitCells(2, 1), 'a bv/ ^/c d'],
    ['a merge split', merged, caretAt(0, 0), splitCells(2, 1), 'a b/ c/d e'],
    ['row moved', square, caretAt(0, 0), moveRows('down'), 'c d/a b'],
    ['a merged row stays', merged, caretAt(0, 0), moveRows('down'), merged],
  ];
  // The z behind the table has to come back unchanged, which shows that a command didn't reach
  // beyond it.
  for (const [name, table, selection, command, wanted] of cases) {
    assert.equal(edited(tableXml(table) + p('z'), selection, command).text, `[${wanted}]|z`, name);
  }
});

// hMerge is another way to join cells across: restart begins, and a cell with a bare hMerge
// belongs to the one before it, though it remains in the row as an element.
test('cells that joined the one before them and still stand there change with it', () => {
  const joined = (kind: string) => `<w:tcPr><w:hMerge${kind}/>`;
  // Each replacement hits the first match only, so a begins the merge, b goes on with it, and b
  // loses its text. It still counts as paragraph 1, which makes d paragraph 3.
  const table = tableXml('a b c/d e f')
    .replace('<w:tcPr>', joined(' w:val="restart"'))
    .replace(/(<\/w:tc><w:tc>)<w:tcPr>/, `$1${joined('')}`)
    .replace(p('b'), p(''));
  // The pair has to act as one cell of two columns: deleting at a takes both columns and leaves
  // c/f, and a column added behind d runs through the pair and makes it a3.
  const cases: [string, number, WordCommand, string][] = [
    ['their columns go together', 0, deleteColumns, 'c/f'],
    ['a column between them', 3, insertColumns('after'), 'a3 c/d  e f'],
    ['a row', 0, insertRows('after'), 'a2 c/2 /d e f'],
    ['split', 0, splitCells(1, 2), 'a  c/d e f'],
  ];
  for (const [name, paragraph, command, wanted] of cases)
    assert.equal(edited(table + p('z'), caretAt(paragraph, 0), command).text, `[${wanted}]|z`, name);
});

// The second command works on the selection that the insertion left. Had that grown over the
// merged cell beside it, deleting would take old rows or columns along, and the table would not be
// the same again.
test('a new row or column beside merged cells is selected without them, and can be taken out again', () => {
  const cases: [string, number, WordCommand, WordCommand][] = [
    ['a bv/c ^/d e', 0, insertRows('after'), deleteRows],
    ['av b/^ c/d e', 1, insertRows('after'), deleteRows],
    ['a b/c2/d e', 0, insertColumns('after'), deleteColumns],
  ];
  for (const [table, paragraph, insert, remove] of cases)
    assert.equal(edited(tableXml(table), caretAt(paragraph, 0), insert, remove).text, `[${table}]`, table);
});

// In the wanted texts [ ] is a row of two empty cells, [/] two rows of one, and || an empty
// paragraph between two blocks.
test('tables come, become text and go', () => {
  const body = tableXml('a b/c d');
  // At offset 1 the paragraph xy is cut in two around the new table, at offset 0 it stays whole
  // behind it. The range of “from text” ends behind c, so z stays out, and the shorter line c is
  // filled up with an empty cell. In “sorted below words” the second column has a word above
  // numbers, so x y stays on top although x comes after b and c.
  const cases: [string, string, WordSelection, WordCommand, string][] = [
    ['in a text', p('xy'), caretAt(0, 1), insertTable(1, 2), 'x|[ ]|y'],
    ['at a text’s beginning', p('xy'), caretAt(0, 0), insertTable(2, 1), '[/]|xy'],
    ['all rows gone', body + p('z'), over(0, 2), deleteRows, 'z'],
    ['all columns gone', body + p(''), over(0, 1), deleteColumns, ''],
    ['gone from a cell', tableXml('a').replace(p('a'), body + p('')), caretAt(0, 0), deleteTable, '[]'],
    ['to text', body + p(''), caretAt(0, 0), tableToText('comma'), 'a,b|c,d|'],
    ['to paragraphs', body + p(''), caretAt(0, 0), tableToText('paragraph'), 'a|b|c|d|'],
    [
      'from text',
      p('a,b') + p('c') + p('z'),
      { ...over(0, 1), focus: { paragraph: 1, offset: 1 } },
      textToTable(),
      '[a b/c ]|z',
    ],
    ['sorted', tableXml('b x/a y/c z') + p(''), caretAt(0, 0), sortRows('down', 'en'), '[c z/b x/a y]|'],
    [
      'sorted below words',
      tableXml('x y/c m/b n').replace('>m<', '>1<').replace('>n<', '>2<') + p(''),
      caretAt(0, 0),
      sortRows('up', 'en'),
      '[x y/b 2/c 1]|',
    ],
    ['split', body + p(''), caretAt(2, 0), splitTable(), '[a b]||[c d]|'],
  ];
  for (const [name, from, selection, command, wanted] of cases)
    assert.equal(edited(from, selection, command).text, wanted, name);
});

// Three photos in two columns make a row of two and a row of one.
test('photos as wide as the page stand side by side in a new table', () => {
  // The extent is in EMUs, 914,400 to the inch, so each photo is 6.5 inches wide and its sides are
  // as 3 to 2.
  const photo = `<w:p><w:r><w:drawing><wp:inline xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing"><wp:extent cx="5943600" cy="3962400"/></wp:inline></w:drawing></w:r></w:p>`;
  const { tables } = edited(photo.repeat(3) + p(''), over(0, 3), textToTable(2));
  const [first, second] = walk(tables[0]!, 'tr').map(row => walk(row, 'extent'));
  assert.deepEqual([first!.length, second!.length], [2, 1]);
  // The grid is in twentieths of a point, and one of them is 635 EMUs.
  const width = sum(gridWidths(tables[0]!).slice(0, 1)) * 635;
  for (const extent of [...first!, ...second!]) {
    const [cx, cy] = ['cx', 'cy'].map(name => Number(attribute(extent, name)));
    // A photo must be narrower than its column, but still fill more than nine tenths of it.
    assert.ok(cx! < width && cx! > width * 0.9);
    // The height has to shrink along with the width.
    assert.ok(Math.abs(cx! / cy! - 1.5) < 0.01);
  }
});

// The second sort relies on the selection that the first one leaves: a, b, c after the first step
// and c, b, a after the second.
test('selected rows can be sorted again, the other way', () => {
  const both = [sortRows('up', 'en'), sortRows('down', 'en')] as const;
  assert.equal(edited(tableXml('b x/c y/a z') + p(''), over(0, 5), ...both).text, '[c y/b x/a z]|');
});

// The look comes either from the run in front of the caret or, in an empty paragraph, from the
// properties of the paragraph mark.
test('the text of a new table is set as that at the caret', () => {
  const look = '<w:rPr><w:rFonts w:ascii="Arial"/><w:lang w:val="de-DE"/></w:rPr>';
  // Offset 5 in the first case below is the end of Küche, behind the run that has the look.
  const german = p('Küche').replace('<w:r>', `<w:r>${look}`);
  for (const [text, offset] of [
    [german, 5],
    [`<w:p><w:pPr>${look}</w:pPr></w:p>`, 0],
  ] as const) {
    // Inserting leaves the caret in the new cell, so the second command types there.
    const { tables } = edited(text, caretAt(0, offset), insertTable(1, 1), replaceSelection('Bad'));
    assert.match(serialize(tables[0]!), new RegExp(`<w:r>${look}<w:t>Bad`));
  }
});

// gridAfter says how many columns a row leaves free at its end. It has to change with the columns,
// or the row would no longer fit the grid.
test('rows that end early, and merges, stay sound when cells come and go', () => {
  const early = '<w:tr><w:trPr><w:gridAfter w:val="2"/></w:trPr>';
  // Just the first row gets it: d covers one column and leaves two free beside a, b and c. The
  // caret at 2 stands in b.
  const body = tableXml('d/a b c').replace('<w:tr>', early) + p('');
  const free = (command: WordCommand) =>
    walk(edited(body, caretAt(2, 0), command).document.body, 'gridAfter').map(each => attribute(each, 'val'));
  // A column less leaves one free, a column more leaves three.
  assert.deepEqual([free(deleteColumns), free(insertColumns('after'))], [['1'], ['3']]);
  // c moves to where the merge of b went on, and that continuation ends up as an ordinary empty
  // cell.
  assert.equal(edited(tableXml('a bv/c ^') + p(''), caretAt(2, 0), insertCells).text, '[a bv/ c ]|');
});

// A bookmark needs a start and an end with the same id, so losing or doubling either would break
// it.
test('bookmarks keep both ends when their text becomes a table, or their table text', () => {
  const [start, end] = ['<w:bookmarkStart w:id="7" w:name="a"/>', '<w:bookmarkEnd w:id="7"/>'];
  // Both ends stand inside the paragraph that is divided into two cells.
  const marked = p('a,b').replace('<w:r>', `${start}<w:r>`).replace('</w:p>', `${end}</w:p>`);
  // The start is in the first cell, while the end stands between the two rows, outside any cell,
  // where it is easily lost with the table.
  const table = tableXml('a b/c d').replace('<w:r>', `${start}<w:r>`).replace('</w:tr>', `</w:tr>${end}`);
  for (const [from, command] of [
    [marked, textToTable()],
    [table, tableToText('comma')],
    [tableXml('a b').replace(p('b'), start + p('b') + end), tableToText('tab')],
  ] as const) {
    const session = new WordEditorSession(parseDocx(wordFile(from + p(''))));
    session.select(caretAt(0, 0));
    session.run('', command);
    const { body } = session.document;
    // Exactly one of each has to be left.
    assert.deepEqual([walk(body, 'bookmarkStart').length, walk(body, 'bookmarkEnd').length], [1, 1]);
  }
});

// A paragraph id may occur just once in a document, so the cells made from one paragraph can't
// share it.
test('paragraphs that become several cells have an id each', () => {
  const named = p('a,b,c').replace('<w:p>', '<w:p xmlns:w14="w14" w14:paraId="0000000A">');
  const { document } = edited(named + p(''), caretAt(0, 0), textToTable());
  // The empty paragraph at the end has no id and drops out here. The first cell keeps the old id,
  // the other two get new ones.
  const ids = walk(document.body, 'p').flatMap(each => attribute(each, 'paraId') ?? []);
  assert.deepEqual([ids.length, new Set(ids).size, ids[0]], [3, 3, '0000000A']);
});

// 1 to 5 is the rectangle from b to f, thus b c/e f, not the run of paragraphs between them, which
// would include d.
test('copied cells are pasted over others, and rows that are missing are added', () => {
  const session = new WordEditorSession(parseDocx(wordFile(tableXml('a b c/d e f') + p(''))));
  const copied = copiedDocument(session.document, over(1, 5));
  // At d there is room for one row only: b and c replace d and e, f stays, and a new row takes e f
  // and an empty cell.
  session.select(caretAt(3, 0));
  session.run('Paste', pasteDocument(new OfficePackage(copied)));
  assert.equal(shown(elements(session.document.body, 'tbl')[0]!), 'a b c/b c f/e f ');
  // The last paragraph is outside the table, so the same cells become a table of their own there.
  session.select(caretAt(session.document.paragraphs.length - 1, 0));
  session.run('Paste', pasteDocument(new OfficePackage(copied)));
  assert.equal(shown(elements(session.document.body, 'tbl')[1]!), 'b c/e f');
});

// Four cells are selected, c to f. One text or one cell is repeated in each of them, while a row
// of two cells is put in once and leaves e f alone.
test('text or a cell that is pasted over several cells comes into each, with its numbers', () => {
  // The outline level marks this paragraph, so counting the levels shows whether its setting came
  // along.
  const entry = p('y').replace('<w:p>', '<w:p><w:pPr><w:outlineLvl w:val="3"/></w:pPr>');
  const body = tableXml('a b/c d/e f') + p('x') + entry;
  const { document } = new WordEditorSession(parseDocx(wordFile(body)));
  // Texts here are one letter long, so offset 1 is the end of the last one.
  const copied = (from: number, to: number) =>
    copiedDocument(document, {
      anchor: { paragraph: from, offset: 0 },
      focus: { paragraph: to, offset: 1 },
    });
  // `entries` is the number of outline levels wanted in the table: x and y as whole paragraphs
  // bring one into each of four cells.
  const cases: [copied: Uint8Array, wanted: string, entries: number][] = [
    [copied(6, 7), 'a b/x+y x+y/x+y x+y', 4],
    // A word takes on the setting of the cell.
    [copied(7, 7), 'a b/y y/y y', 0],
    [wordFile(tableXml('z') + p('')), 'a b/z z/z z', 0],
    [copied(0, 1), 'a b/a b/e f', 0],
  ];
  for (const [file, wanted, entries] of cases) {
    const { text, tables } = edited(body, over(2, 5), pasteDocument(new OfficePackage(file)));
    assert.equal(text, `[${wanted}]|x|y`);
    assert.equal(walk(tables[0]!, 'outlineLvl').length, entries, wanted);
  }
  const words = documentBlocks(new OfficePackage(copied(6, 7)));
  // Merged with the formatting at the target, or as plain text, the same two paragraphs arrive
  // without their outline level.
  for (const paste of [pasteMerged(words), pasteText('x\ny')]) {
    const { text, tables } = edited(body, over(2, 5), paste);
    assert.equal(text, '[a b/x+y x+y/x+y x+y]|x|y');
    assert.equal(walk(tables[0]!, 'outlineLvl').length, 0);
  }
});

// The copied table is x y/z w, and the way of pasting is chosen by the caller.
test('copied cells can be pasted as new rows, new columns, a table in the cell or the end of the table above', () => {
  const from = new WordEditorSession(parseDocx(wordFile(tableXml('x y/z w') + p(''))));
  const copied = new OfficePackage(copiedDocument(from.document, over(0, 3)));
  // The empty paragraph behind the table wasn't copied, so the table stands alone in the package.
  assert.equal(isTableAlone(copied), true);
  const body = tableXml('a b/c d') + p('behind');
  // The number is the paragraph of the caret: at 3, in d, rows come above c d; at 1, in b, columns
  // come to the left of b; 4 is the paragraph behind the table, from which the rows join the table
  // above.
  const cases: [Parameters<typeof pasteTable>[1], number, string][] = [
    ['rows', 3, '[a b/x y/z w/c d]|behind'],
    ['columns', 1, '[a x y b/c z w d]|behind'],
    ['overwrite', 0, '[x y/z w]|behind'],
    ['join', 4, '[a b/c d/x y/z w]|behind'],
    // What finds no column gets one.
    ['overwrite', 1, '[a x y/c z w]|behind'],
  ];
  for (const [way, at, wanted] of cases)
    assert.equal(edited(body, caretAt(at, 0), pasteTable(copied, way)).text, wanted, way);
  const looks = body.replaceAll('<w:r>', '<w:r><w:rPr><w:b/></w:rPr>');
  const plain = edited(looks, over(0, 1), pasteTable(copied, 'text'));
  assert.equal(plain.text, '[x y/z w]|behind');
  // Four bold marks divide the text into five pieces, so each of the four cells has the look of
  // the target, although the copied letters weren't bold.
  assert.equal(JSON.stringify(plain.tables[0]).split('<w:b/>').length, 5);
  const nested = edited(body, caretAt(1, 0), pasteTable(copied, 'nest'));
  const [inner] = walk(nested.tables[0]!, 'tbl');
  // The inner table has to be narrower than the second column of the outer one, in whose cell it
  // stands.
  assert.ok(sum(gridWidths(inner!)) < gridWidths(nested.tables[0]!)[1]!, 'it covers no other cell');
  const { document } = new WordEditorSession(parseDocx(wordFile(body)));
  // Joining is offered at the very beginning of the paragraph behind a table, and no longer one
  // letter further on.
  assert.deepEqual(cellPastes(document, caretAt(4, 0)), ['join']);
  assert.deepEqual(cellPastes(document, caretAt(4, 1)), []);
});

// 2 to 3 is the whole second row. Whole rows are put in above the row of the caret, whereas the
// part of a row in the test above on copied cells overwrote what was there.
test('whole rows are pasted as new ones, and a line comes above a table that begins a document', () => {
  const session = new WordEditorSession(parseDocx(wordFile(tableXml('a b/c d') + p(''))));
  const copied = copiedDocument(session.document, over(2, 3));
  session.select(caretAt(0, 0));
  session.run('Paste', pasteDocument(new OfficePackage(copied)));
  assert.equal(shown(elements(session.document.body, 'tbl')[0]!), 'c d/a b/c d');
  session.select(caretAt(0, 0));
  assert.equal(beginsWithTable(session.document, session.selection), true);
  // The table is the first block, so no caret could otherwise be set in front of it.
  session.run('Enter', lineAboveTable);
  assert.deepEqual([session.document.paragraphs[0]!.text, session.selection], ['', caretAt(0, 0)]);
  // Paragraph 1 is the first cell now, and the empty line before it means that the table no longer
  // begins the document.
  assert.equal(beginsWithTable(session.document, caretAt(1, 0)), false);
});

// Paragraphs are: before 0, a to d 1 to 4, after 5. The third selection runs backwards, from b up
// into the first paragraph, and has to do the same as a forward one.
test('rows that are selected with text beside their table go with it, and come back where they are pasted', () => {
  const place = (paragraph: number, offset = 0) => ({ paragraph, offset });
  const cases: [WordSelection, string][] = [
    [{ anchor: place(3, 1), focus: place(5, 2) }, 'before|[a b]|ter'],
    [{ anchor: place(1), focus: place(5, 2) }, 'before|ter'],
    [{ anchor: place(2), focus: place(0, 2) }, 'be|[c d]|after'],
  ];
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  const body = p('before') + tableXml('a b/c d') + p('after');
  const told = ({ document }: WordEditorSession) =>
    elements(document.body)
      .map(each => (each.name === 'w:tbl' ? `[${shown(each)}]` : textContent(each)))
      .join('|');
  for (const [selection, left] of cases) {
    const session = new WordEditorSession(parseDocx(wordFile(body)));
    session.select(selection);
    // The copy is made first, as the rows are gone after the deletion.
    const copied = new OfficePackage(copiedDocument(session.document, session.selection));
    session.run('Delete', deleteSelection);
    assert.equal(told(session), left);
    session.undo();
    // Tracked, the rows are only marked as deleted until someone decides; accepting must give the
    // same as deleting at once.
    session.run('Delete', deleteSelection, { track });
    session.run('Accept', resolveAll('accept'));
    assert.equal(told(session), left);
    // This takes back the acceptance alone, so the marked deletion is there again to be rejected.
    session.undo();
    session.run('Reject', resolveAll('reject'));
    assert.equal(told(session), 'before|[a b/c d]|after');
    session.select(selection);
    session.run('Paste', pasteDocument(copied));
    // Pasted rows may form a table of their own beside the rest. The replacement reads [a b]|[c d]
    // as [a b/c d], so both outcomes pass.
    assert.equal(told(session).replace(/\]\|*\[/, '/'), 'before|[a b/c d]|after');
  }
});

// The first step goes from a to b, the second finds no cell behind b and adds a row; its first
// cell is paragraph 2.
test('tab goes from cell to cell, and adds a row behind the last', () => {
  const { text, left } = edited(tableXml('a b') + p(''), caretAt(0, 0), nextCell(1), nextCell(1));
  assert.equal(text, '[a b/ ]|');
  assert.deepEqual(left, caretAt(2, 0));
  // Going back selects the text of the cell, here from 0 to 1, instead of only setting the caret.
  assert.deepEqual(edited(tableXml('a b') + p(''), caretAt(1, 0), nextCell(-1)).left, {
    anchor: { paragraph: 0, offset: 0 },
    focus: { paragraph: 0, offset: 1 },
  });
});

// 0 to 2 passes b in the order of paragraphs, but as a selection of cells it is the first column,
// so b must stay as it is.
test('only the cells of a selected column take on a look', () => {
  const { tables } = edited(tableXml('a b/c d') + p(''), over(0, 2), formatText(bold(true)));
  const bolds = tableGrid(tables[0]!)
    .flat()
    .map(({ cell }) => textContent(cell) + (/<w:b\/>/.test(JSON.stringify(cell)) ? '*' : ''));
  assert.deepEqual(bolds, ['a*', 'b', 'c*', 'd']);
});

// Columns begin at 1000 twentieths of a point each, while edges are moved in points: 10 points are
// 200.
test('widths agree in grid, cells and table', () => {
  const widths = (selection: WordSelection, command: WordCommand) =>
    gridWidths(edited(tableXml('a b c') + p(''), selection, command).tables[0]!);
  // An inner edge takes from one neighbor what it gives the other, so the sum stays 3000.
  assert.deepEqual(widths(caretAt(0, 0), moveColumnEdge(0, 10)), [1200, 800, 1000]);
  // The last edge has no neighbor, so the table itself becomes narrower.
  assert.deepEqual(widths(caretAt(0, 0), moveColumnEdge(2, -10)), [1000, 1000, 800]);
  assert.deepEqual(widths(caretAt(0, 0), distributeColumns()), [1000, 1000, 1000]);
  const table = createTable(1, 3, 100, 'w');
  // 100 points are 2000, which three columns can't share evenly; the last one gets the 2 that
  // remain.
  assert.deepEqual(gridWidths(table), [666, 666, 668]);
  // 2.5 points for three columns would be less than a point each.
  assert.throws(() => createTable(1, 3, 2.5, 'w'), /at least 1 pt/);
});

// No command is given, so `edited` just reads the table.
test('a range grows until it cuts no merged cell', () => {
  const { tables } = edited(tableXml('av bv/^ ^/c2') + p(''), caretAt(0, 0));
  const grid = tableGrid(tables[0]!);
  // Rows and columns count from 0, and both ends belong to the range.
  const at = (rowStart: number, rowEnd: number, columnStart: number, columnEnd: number) => ({
    rowStart,
    rowEnd,
    columnStart,
    columnEnd,
  });
  assert.deepEqual(expandTableRange(grid, at(1, 1, 0, 0)), at(0, 1, 0, 0));
  // c covers both columns, so the range widens to the second one; there it meets the merge of b,
  // which begins in row 0, and grows upwards as well.
  assert.deepEqual(expandTableRange(grid, at(1, 2, 0, 0)), at(0, 2, 0, 1));
  // There are only columns 0 and 1, so an end of 2 is refused.
  assert.throws(() => expandTableRange(grid, at(0, 0, 0, 2)), /Invalid table selection/);
});

// Lines set on a cell win over those of its style, so applying a style has to take them away to
// show.
test('a style shows in place of the lines that cells have themselves', () => {
  const lines = '<w:tcBorders><w:top w:val="double" w:sz="24" w:color="FF0000"/></w:tcBorders>';
  const body = tableXml('a b/c d').replaceAll('</w:tcPr>', `${lines}</w:tcPr>`) + p('');
  const { document } = edited(body, caretAt(0, 0), applyTableStyle('List Table 3 Accent 2'));
  const table = document.model.blocks.find(({ kind }) => kind === 'table') as WordTable;
  assert.equal(table.styleId, 'ListTable3-Accent2');
  // The heading of this family is filled with the accent, here the second of the theme.
  assert.equal(table.rows[0]!.cells[0]!.fill, '#ed7d31');
  assert.doesNotMatch(JSON.stringify(table), /#ff0000/i);
  // A name that is neither in the document nor among the known styles is an error meant for people
  // to read.
  assert.throws(() => edited(body, caretAt(0, 0), applyTableStyle('Mine')), { name: 'UserFacingError' });
});

// The quotes in the pattern below have backslashes because the table is compared as JSON, which
// escapes them.
test('looks are written where Word wants them', () => {
  const one = (command: WordCommand) =>
    JSON.stringify(edited(tableXml('a b/c d') + p(''), caretAt(0, 0), command).tables[0]);
  assert.match(one(shadeCells({ fill: '#ffcc00' })), /w:fill=\\"FFCC00\\"/);
  assert.match(one(borderCells('bottom')), /tcBorders/);
  assert.match(one(repeatHeaderRows), /tblHeader/);
  // Paragraph 4 is in the third row, yet the heading that repeats is the first.
  const { document } = edited(tableXml('a b/c d/e f') + p(''), caretAt(4, 0), repeatHeaderRows);
  const table = document.model.blocks.find(({ kind }) => kind === 'table') as WordTable;
  assert.deepEqual(
    table.rows.map(row => row.header === true),
    [true, false, false],
  );
  // Widths in percent are stored in fiftieths, so 5000 is the full width.
  assert.match(one(fitTable('window')), /5000/);
});

// The formula is proposed for an empty cell, and the number format is drawn from the cells it adds
// up.
test('the proposed sum leaves out years that head a column, and is written like the cells above', () => {
  const table = (...rows: readonly (readonly string[])[]) =>
    `<w:tbl>${rows.map(row => `<w:tr>${row.map(text => `<w:tc>${p(text)}</w:tc>`).join('')}</w:tr>`).join('')}</w:tbl>`;
  // A case is the rows, the formula, the format and, where it isn't 1, the column of the cell in
  // the last row. A year on top of a column is a number too, so SUM(ABOVE) would add 2025 to the
  // rent; the range B2:B3 avoids that. In the same way 2026 at the head of a row gives B2:C2.
  // Mixed kinds, such as 5% and 3 kg, give no format.
  const cases = [
    [
      [
        ['', '2025', '2026'],
        ['Rent', '1,200', '1,250'],
        ['Fees', '850', '90'],
        ['', '', ''],
      ],
      '=SUM(B2:B3)',
      '#,##0',
    ],
    [
      [
        ['Item', 'Paid'],
        ['Rent', '$1,200.50'],
        ['Fees', '$8'],
        ['', ''],
      ],
      '=SUM(ABOVE)',
      '$#,##0.00',
    ],
    [
      [
        ['Rent', '100', '250'],
        ['Fees', '20', '30'],
        ['', '', ''],
      ],
      '=SUM(ABOVE)',
      '',
    ],
    [
      [
        ['Amount', 'Total'],
        ['$5.00', ''],
      ],
      '=SUM(LEFT)',
      '$0.00',
    ],
    [
      [
        ['Year', 'May', 'June', 'Sum'],
        ['2026', '300', '400', ''],
      ],
      '=SUM(B2:C2)',
      '',
      3,
    ],
    [
      [
        ['Share', 'Part'],
        ['a', '5%'],
        ['b', '3 kg'],
        ['', ''],
      ],
      '=SUM(ABOVE)',
      '',
    ],
  ] as const;
  for (const [rows, formula, picture, column = 1] of cases) {
    const { document } = new WordEditorSession(parseDocx(wordFile(table(...rows))));
    // Each cell holds one paragraph, so the number follows from the place: four rows of three with
    // column 1 give 3 × 3 + 1 = 10.
    const cell = (rows.length - 1) * rows[0].length + column;
    assert.deepEqual(proposedSum(document, cell), { formula, picture });
  }
});
