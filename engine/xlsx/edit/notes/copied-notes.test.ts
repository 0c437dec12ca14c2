/*
 * Checks that notes and answered comments stay with their cells through copying, cutting, filling,
 * special pasting, sorting and clearing. A small workbook is built from literal markup, opened in
 * an editor and changed by the same commands that cells go through. The notes are then read back
 * from a freshly saved and parsed file as short strings, which the tests compare with the expected
 * cells. The steps within a test build on one another, because they share one editor and its book.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { contentTypes, relationships, sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { putLink } from '#xlsx/edit/cells/hyperlinks.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { arrivedCells, carriedCells } from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { clearCells } from '#xlsx/edit/clipboard/empty-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { pasteSpecial } from '#xlsx/edit/data/pasting/paste-special.ts';
import { listedRules } from '#xlsx/edit/data/rules/listed-rules.ts';
import { addRule } from '#xlsx/edit/data/rules/rule-commands.ts';
import { fillingCells } from '#xlsx/edit/data/series/fill.ts';
import { sortRows } from '#xlsx/edit/data/sorting/sort-rows.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress, parseRange, rangeText } from '#xlsx/model/address.ts';
import { sheetLinks } from '#xlsx/read/links.ts';
import { noteKey, sheetNotes } from '#xlsx/read/notes.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { resolveComment } from './write-threads.ts';

const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const threaded = 'http://schemas.microsoft.com/office/spreadsheetml/2018/threadedcomments';
const newer = 'http://schemas.microsoft.com/office/2017/10/relationships';
/**
 * One id ties the fixture together: it is the first entry's own id, the parent of the answer, and
 * the part after `tc=` in the author of the note that stands for the comment.
 */
const id = '{11111111-1111-1111-1111-111111111111}';
/**
 * Rows and columns count from zero here, unlike in the calls of the tests: `box(1025, 0, 0)`
 * belongs to A1 and `box(1026, 1, 1)` to B2. The `<br>` is left unclosed, so the drawing isn't
 * well-formed XML and has to be read leniently.
 */
const box = (number: number, row: number, column: number) =>
  `<v:shape id="_x0000_s${number}" type="#_x0000_t202" style="position:absolute;visibility:hidden" fillcolor="#ccffcc"><v:textbox><div><br></div></v:textbox><x:ClientData ObjectType="Note"><x:MoveWithCells/><x:SizeWithCells/><x:Anchor>${column + 1}, 15, ${row}, 2, ${column + 3}, 15, ${row + 4}, 4</x:Anchor><x:AutoFill>False</x:AutoFill><x:Row>${row}</x:Row><x:Column>${column}</x:Column></x:ClientData></v:shape>`;

/** A note on A1, a comment with an answer on B2, and a second sheet without any. */
function noted() {
  const sheet =
    '<sheetData><row r="1"><c r="A1"><v>1</v></c></row><row r="2"><c r="B2"><v>2</v></c></row></sheetData>';
  // The comment on B2 is stored twice, as a plain note in the comments part and as a discussion of
  // two entries. The people hang on the workbook, while the other parts hang on the first sheet,
  // whose `legacyDrawing` names `rId2`.
  const file = sheetFile(
    { One: `${sheet}<legacyDrawing r:id="rId2"/>`, Two: '<sheetData/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({
        rId1: ['comments', '../comments1.xml'],
        rId2: ['vmlDrawing', '../drawings/vmlDrawing1.vml'],
        rId3: [`${newer}/threadedComment`, '../threadedComments/threadedComment1.xml'],
      }),
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['worksheet', 'worksheets/sheet2.xml'],
        rId3: [`${newer}/person`, 'persons/person.xml'],
      }),
      'xl/comments1.xml': `<comments xmlns="${main}"><authors><author>Ann</author><author>tc=${id}</author></authors><commentList><comment ref="A1" authorId="0"><text><r><rPr><b/></rPr><t>Ann:</t></r><r><t xml:space="preserve"> look</t></r></text></comment><comment ref="B2" authorId="1"><text><t>Why?</t></text></comment></commentList></comments>`,
      'xl/drawings/vmlDrawing1.vml': `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:x="urn:schemas-microsoft-com:office:excel"><o:shapelayout v:ext="edit"><o:idmap v:ext="edit" data="1"/></o:shapelayout><v:shapetype id="_x0000_t202"/>${box(1025, 0, 0)}${box(1026, 1, 1)}</xml>`,
      'xl/threadedComments/threadedComment1.xml': `<ThreadedComments xmlns="${threaded}"><threadedComment ref="B2" dT="2026-01-02T10:00:00.00" personId="{A}" id="${id}"><text>Why?</text></threadedComment><threadedComment ref="B2" dT="2026-01-02T11:00:00.00" personId="{A}" id="{2}" parentId="${id}"><text>Because</text></threadedComment></ThreadedComments>`,
      'xl/persons/person.xml': `<personList xmlns="${threaded}"><person displayName="Bo" id="{A}" userId="Bo" providerId="None"/></personList>`,
      '[Content_Types].xml': contentTypes({
        'xl/workbook.xml': 'spreadsheetml.sheet.main',
        'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
        'xl/worksheets/sheet2.xml': 'spreadsheetml.worksheet',
        'xl/comments1.xml': 'spreadsheetml.comments',
      }),
    },
  );
  return edited(file);
}

function edited(file: Uint8Array) {
  // Kept beside the editor, since saving takes the workbook as it was opened along with the
  // changed book.
  const opened = parseXlsx(file);
  const editor = new WorkbookEditor(opened);
  // `two` is undefined for a file with a single sheet.
  const [one, two] = opened.sheets;
  /** As the saved file gives them back. */
  const notes = (sheet = one) => {
    const book = parseXlsx(saveWorkbook(editor.book, opened));
    // The parsed book has sheet objects of its own, so the sheet is found again by its id.
    const home = book.sheets.find(each => each.id === sheet.id)!;
    // Each call of `notes` also checks that the edited book and the saved file agree, so a change
    // that is only right in memory fails here.
    assert.deepEqual(
      sheetNotes(editor.book, editor.sheet(sheet)),
      sheetNotes(book, home),
      'as the window shows them',
    );
    // The discussion on B2 becomes `B2 comment Bo: Why? Bo: Because`, with its entries in order.
    return [...sheetNotes(book, home).values()].map(({ row, column, entries, threaded: isThread }) =>
      [
        cellAddress(row, column),
        isThread ? 'comment' : 'note',
        ...entries.map(each => `${each.author}: ${each.text}`),
      ].join(' '),
    );
  };
  return { editor, one, two, notes };
}

/**
 * Ann appears twice in the first text: once as the author, and once because the note's own text,
 * joined from its two runs, is `Ann: look`.
 */
const [ann, bo] = ['note Ann: Ann: look', 'comment Bo: Why? Bo: Because'];

test('notes and comments go along with copied, cut and filled cells, and are there in the saved file', () => {
  const { editor, one, two, notes } = noted();
  const all = parseRange('A1:B2');
  // From A1 to D5 is four rows down and three columns right, so the comment of B2 arrives at E6.
  pasteCells(editor, one, parseRange('D5'), copiedCells(editor.book, one, [all]));
  assert.deepEqual(notes(), [`A1 ${ann}`, `B2 ${bo}`, `D5 ${ann}`, `E6 ${bo}`]);
  // With `true` the cells are cut: their notes leave the first sheet, while the copies at D5 and
  // E6 stay.
  pasteCells(editor, two, parseRange('A1'), copiedCells(editor.book, one, [all], true));
  assert.deepEqual(
    [notes(), notes(two)],
    [
      [`D5 ${ann}`, `E6 ${bo}`],
      [`A1 ${ann}`, `B2 ${bo}`],
    ],
  );
  // One undo takes back both halves of the move, so A1 has its note again for the fill below.
  editor.undo();
  assert.deepEqual(notes(two), []);
  editor.transact('Fill', () =>
    finished(fillingCells(editor, one, parseRange('A1'), parseRange('A1:A3'), 'copy')),
  );
  // Looks at column A alone, as B2, D5 and E6 still have theirs.
  const inFirst = () => notes().filter(each => each.startsWith('A'));
  assert.deepEqual(inFirst(), [`A1 ${ann}`, `A2 ${ann}`, `A3 ${ann}`]);
  pasteCells(editor, one, parseRange('A2'), copiedCells(editor.book, one, [parseRange('H9')]));
  assert.deepEqual(
    inFirst(),
    [`A1 ${ann}`, `A3 ${ann}`],
    'a cell without a note takes that of the target away',
  );
});

test('notes are pasted alone, turned with their cells, and into other workbooks', () => {
  const { editor, one, notes } = noted();
  const copied = copiedCells(editor.book, one, [parseRange('A1:B2')]);
  const special = { operation: 'none', skipBlanks: false } as const;
  pasteSpecial(editor, one, parseRange('D4'), copied, { ...special, part: 'notes', transpose: false });
  // D4 got the note of A1 but not its value, 1.
  assert.equal(editor.sheet(one).cells.valueAt(4, 4), null);
  // Two cells high and one wide, this lands on H1:I1 when turned; the note of A1 comes first and
  // so stays at H1.
  const high = copiedCells(editor.book, one, [parseRange('A1:A2')]);
  pasteSpecial(editor, one, parseRange('H1'), high, { ...special, part: 'all', transpose: true });
  assert.deepEqual(notes(), [`A1 ${ann}`, `H1 ${ann}`, `B2 ${bo}`, `D4 ${ann}`, `E5 ${bo}`]);
  const other = edited(sheetFile({ Else: '<sheetData/>' }));
  // Cloning shows that the carried cells are plain data: `structuredClone` throws on functions and
  // drops the prototypes of class instances.
  const carried = structuredClone(carriedCells(copied));
  pasteCells(other.editor, other.one, parseRange('C1'), arrivedCells(other.editor.book, carried));
  // The other workbook began without notes, comments or people, so the paste has to bring all of
  // these.
  assert.deepEqual(other.notes(), [`C1 ${ann}`, `D2 ${bo}`]);
});

test('a resolved discussion has the same answers, people and dates in another workbook', () => {
  const { editor, one } = noted();
  editor.transact('Resolve', () => resolveComment(editor, id, true));
  const carried = structuredClone(carriedCells(copiedCells(editor.book, one, [parseRange('B2')])));
  const other = edited(sheetFile({ Else: '<sheetData/>' }));
  pasteCells(other.editor, other.one, parseRange('B2'), arrivedCells(other.editor.book, carried));
  const discussion = (from: typeof other) => {
    const book = parseXlsx(saveWorkbook(from.editor.book, from.editor.saved));
    const { entries, done } = sheetNotes(book, book.sheets[0]).get(noteKey(2, 2))!;
    // Ids are left out, so the comparison covers just what a reader sees.
    return { done, entries: entries.map(({ author, text, date }) => ({ author, text, date })) };
  };
  const copied = discussion(other);
  // `discussion` reads only the editor of what it gets; the other fields are spread in to satisfy
  // the type.
  assert.deepEqual(copied, discussion({ ...other, editor }));
  // Equality alone would also hold if both sides had lost the answer or the resolved state.
  assert.deepEqual([copied.done, copied.entries.length], [true, 2]);
});

test('notes and links go along when rows are sorted', () => {
  const { editor, one, notes } = noted();
  editor.transact('Links', () => {
    putLink(editor, one, parseRange('A1'), { address: 'https://a.example' });
    // A2 gets 0, which is less than the 1 in A1, so that the ascending sort by column A swaps the
    // two rows.
    setInput(editor, one, 2, 1, '0');
  });
  sortRows(editor, one, parseRange('A1:B2'), [{ line: 1, descending: false }]);
  // The comment moves from B2 to B1 and the note from A1 to A2, each keeping its column.
  assert.deepEqual(notes(), [`B1 ${bo}`, `A2 ${ann}`]);
  assert.deepEqual(
    sheetLinks(editor.book, editor.sheet(one)).map(({ range, target }) => [rangeText(range), target]),
    [['A2', 'https://a.example']],
  );
});

test('cells that are cleared lose all that belongs to them', () => {
  const { editor, one, notes } = noted();
  editor.transact('Fill', () => {
    putLink(editor, one, parseRange('A1:B1'), { address: 'https://a.example' });
    addRule(editor, one, [parseRange('A1:A4')], {
      test: { kind: 'average', above: true },
      format: { bold: true },
    });
    formatRange(editor, one, parseRange('A1:A9'), { font: { bold: true } });
  });
  // Clears A1:A2, which cuts through the link on A1:B1, the rule on A1:A4 and the bold cells
  // A1:A9.
  editor.transact('Clear', () => clearCells(editor, one, { top: 1, left: 1, bottom: 2, right: 1 }));
  const sheet = editor.sheet(one);
  assert.deepEqual(notes(), [`B2 ${bo}`]);
  assert.deepEqual(
    sheetLinks(editor.book, sheet).map(({ range }) => rangeText(range)),
    ['B1'],
  );
  // The rule loses rows 1 and 2 of its four and goes on with the rest.
  assert.equal(listedRules(editor.book, sheet)[0].ranges, 'A3:A4');
  // The cell itself is gone, and not just its value, although it had been made bold.
  assert.equal(sheet.cells.at(1, 1), undefined);
});
