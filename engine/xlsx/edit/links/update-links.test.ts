/*
 * Runs edits of links between workbooks from end to end: small files built in memory are parsed,
 * their links are updated, redirected or added within a transaction, and the resulting cell values
 * are compared, in several cases again after a save and a reload. Several tests share the file
 * `reader`, whose link keeps old values, and the workbook `source`, which plays the other file and
 * holds different ones. Sources are handed over by link number when updating and by address when a
 * formula is typed, so nothing is looked up on disk. Tests that need a source with changing
 * content build their own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile, sheetNamespaces, withPart } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { defineName, deleteName } from '#xlsx/edit/workbook/names.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { unlinkedBooks } from '#xlsx/entry/typed-formula.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { changeSource, enterLinked, updateLinks } from './update-links.ts';

const cell = (at: string, formula: string, value: number) =>
  `<c r="${at}"><f>${formula}</f><v>${value}</v></c>`;
/**
 * The results stored in the cells differ from what the link's kept cells would give: A1 says 1,
 * while the kept A1 and B2 of Data add up to 1 + 9 = 10. A test can thus tell a stored result from
 * a calculated one. D1 reads a sheet, Old, that `source` doesn't have.
 */
const reader = sheetFile(
  {
    One: `<sheetData><row r="1">${cell('A1', 'SUM([1]Data!A1:B2)', 1)}${cell('B1', '[1]!Rate*2', 2)}${cell('C1', 'A1+1', 2)}${cell('D1', '[1]Old!A1', 7)}</row></sheetData>`,
  },
  {
    'xl/workbook.xml': `<workbook ${sheetNamespaces}><sheets><sheet name="One" sheetId="1" r:id="rId1"/></sheets><externalReferences><externalReference r:id="rId2"/></externalReferences></workbook>`,
    'xl/_rels/workbook.xml.rels': relationships({
      rId1: ['worksheet', 'worksheets/sheet1.xml'],
      rId2: ['externalLink', 'externalLinks/externalLink1.xml'],
    }),
    'xl/externalLinks/externalLink1.xml': `<externalLink ${sheetNamespaces}><externalBook r:id="rId1"><sheetNames><sheetName val="Data"/><sheetName val="Old"/></sheetNames><definedNames><definedName name="Rate" refersTo="='Data'!$A$1"/></definedNames><sheetDataSet><sheetData sheetId="0"><row r="1"><cell r="A1"><v>1</v></cell></row><row r="2"><cell r="B2"><v>9</v></cell></row></sheetData><sheetData sheetId="1"><row r="1"><cell r="A1"><v>7</v></cell></row></sheetData></sheetDataSet></externalBook></externalLink>`,
    'xl/externalLinks/_rels/externalLink1.xml.rels': relationships({
      rId1: ['externalLinkPath', 'source.xlsx', true],
    }),
  },
);
/**
 * Takes at most two values, since `'AB'` has no letter for a third. Fewer leave the rest of the
 * row blank, as B2 is in `source`.
 */
const row = (number: number, ...values: number[]) =>
  `<row r="${number}">${values.map((value, at) => `<c r="${'AB'[at]}${number}"><v>${value}</v></c>`).join('')}</row>`;
/**
 * Only the workbook is kept, not its editor. The tests share it and none of them edits it.
 */
const { book: source } = namedRate(
  sheetFile({ Data: `<sheetData>${row(1, 10, 20)}${row(2, 30)}</sheetData>` }),
);

function namedRate(file: Uint8Array): WorkbookEditor {
  const editor = new WorkbookEditor(parseXlsx(file));
  defineName(editor, { name: 'Rate', refersTo: '=Data!$A$1' });
  return editor;
}

/**
 * Asks only for `book`, so a parsed workbook can be passed as `{ book }` without an editor. Each
 * of the four cells has to exist, or reading its value throws.
 */
const shown = ({ book }: Pick<WorkbookEditor, 'book'>) =>
  ['A1', 'B1', 'C1', 'D1'].map(at => book.sheets[0]!.cells.get(at)!.value);

test('an update takes over what the other workbook holds now, and one undo takes it back', () => {
  const editor = new WorkbookEditor(parseXlsx(reader));
  // Size 0 means that no link was left out for wanting too many cells.
  assert.equal(editor.transact('Update', () => updateLinks(editor, new Map([[1, source]]))).size, 0);
  // A1 is 10 + 20 + 30 = 60, B1 is Rate, now 10, times 2, and C1 follows A1 to 61. D1 turns into
  // an error because the source has no sheet Old, although the link still kept a 7 for it.
  assert.deepEqual(shown(editor), [60, 20, 61, '#REF!']);
  const saved = parseXlsx(saveWorkbook(editor.book, editor.saved));
  assert.deepEqual(shown({ book: saved }), [60, 20, 61, '#REF!']);

  const kept = editor.book;
  editor.transact('Update', () => updateLinks(editor, new Map([[1, source]])));
  assert.equal(editor.book, kept, 'nothing new leaves no step');
  // As the second update left no step, this single undo reaches back past the first one and brings
  // back the stored results, not recalculated ones.
  editor.undo();
  assert.deepEqual(shown(editor), [1, 2, 2, 7]);
});

test('a link can be led to another file, and new ones are made for typed formulas', () => {
  const editor = new WorkbookEditor(parseXlsx(reader));
  editor.transact('Change Source', () => changeSource(editor, 1, 'other.xlsx', source));
  assert.deepEqual([linkedBooks(editor.book)[0]!.file, shown(editor)[0]], ['other.xlsx', 60]);
  const typed = '=SUM([prices.xlsx]Data!A1:B9)';
  // Asked before the link exists: the formula gives only the file name, and the folder comes in
  // later with the address.
  assert.deepEqual(unlinkedBooks(typed, editor.book, {}), ['prices.xlsx']);
  editor.transact('Typing', () =>
    enterLinked(editor, [{ address: '../2024/prices.xlsx', source }], () =>
      setInput(editor, editor.book.sheets[0]!, 1, 5, typed),
    ),
  );
  const [sheet] = editor.book.sheets;
  const links = [{ address: '../2024/prices.xlsx', source }];
  // The address equals the target of the link made for E1, so that link is found and used again.
  // B9 is blank in the source, and the read still leaves an entry for it.
  editor.transact('Typing', () =>
    enterLinked(editor, links, () => setInput(editor, sheet!, 2, 5, '=[prices.xlsx]Data!B9')),
  );
  const saved = parseXlsx(saveWorkbook(editor.book, editor.saved));
  assert.equal(saved.sheets[0]!.cells.get('E1')!.value, 60);
  const again = new WorkbookEditor(saved);
  // Entered without a source at hand, so the answer can only come from what the saved file keeps:
  // a blank B9 counts as 0, and 0 + 1 gives 1.
  setInput(again, again.book.sheets[0]!, 3, 5, '=[prices.xlsx]Data!B9+1');
  assert.equal(again.book.sheets[0]!.cells.get('E3')!.value, 1, 'a blank cell is known as such');
  // The first link is the one led to other.xlsx, so the added one comes second.
  const [, added] = linkedBooks(saved);
  assert.deepEqual([added!.file, added!.folder], ['prices.xlsx', '../2024/']);
});

test('OFFSET reads the cell of another workbook where a lookup there leads it', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  // MATCH finds 20 in B1 at position 1, so OFFSET goes one row down from A1 to A2, which holds 30.
  // The formula never names A2: it is wanted only once B1 has been read, which takes the second
  // pass of `updateLinks`.
  const typed = '=OFFSET([prices.xlsx]Data!A1,MATCH(20,[prices.xlsx]Data!B1,0),0)';
  const enter = () => setInput(editor, editor.book.sheets[0]!, 1, 1, typed);
  editor.transact('Typing', () => enterLinked(editor, [{ address: 'prices.xlsx', source }], enter));
  assert.equal(editor.book.sheets[0]!.cells.get('A1')!.value, 30);
});

test('links that lead to one file become one, and one that nothing reads any more goes', () => {
  const editor = new WorkbookEditor(parseXlsx(reader));
  const [sheet] = editor.book.sheets;
  const files = () => linkedBooks(editor.book).map(each => each?.file);
  editor.transact('Typing', () =>
    enterLinked(editor, [{ address: 'late.xlsx', source }], () => {
      // The link is already there when this callback runs, so both the name and the formula can
      // refer to it. Late is 20 and A1 is 10, which makes E1 30.
      defineName(editor, { name: 'Late', refersTo: '=[late.xlsx]Data!$B$1' });
      setInput(editor, sheet!, 1, 5, '=Late+[late.xlsx]Data!A1');
    }),
  );
  assert.deepEqual(files(), ['source.xlsx', 'late.xlsx']);
  // Link 2 leads to this address already, so link 1 is merged into it. The one that remains moves
  // up from number 2 to 1, and E1 keeps its 30.
  editor.transact('Change Source', () => changeSource(editor, 1, 'late.xlsx', source));
  assert.deepEqual(files(), ['late.xlsx']);
  assert.deepEqual([shown(editor)[0], editor.book.sheets[0]!.cells.valueAt(1, 5)], [60, 30]);

  editor.undo();
  editor.transact('Typing', () => setInput(editor, sheet!, 1, 5, ''));
  // Clearing E1 isn't enough, as the name still reads late.xlsx. The link goes with its last
  // reader.
  deleteName(editor, editor.book.names[0]!);
  assert.deepEqual(files(), ['source.xlsx']);
});

test('what is known of a workbook that wasn’t found at its last update counts on', () => {
  // Within this part only the kept cells of Old have that sheet number, so the error mark lands on
  // them alone.
  const failed = withPart(reader, 'xl/externalLinks/externalLink1.xml', xml =>
    xml.replaceAll('sheetId="1"', 'sheetId="1" refreshError="1"'),
  );
  const editor = new WorkbookEditor(parseXlsx(failed));
  editor.calculate();
  // Calculated from the kept cells: 1 + 9 = 10, Rate 1 * 2 = 2, and 10 + 1 = 11. The marked sheet
  // still gives its 7.
  assert.deepEqual(shown(editor), [10, 2, 11, 7]);
});

test('cells that are blank in the other workbook are known as such, also in a file that was saved meanwhile', () => {
  const address = 'near.xlsx';
  const formulas = [
    '=SUM([near.xlsx]One!L1:L3)',
    '=SUMIF([near.xlsx]One!L:L,">0")',
    '=COUNTA([near.xlsx]One!L2:N9)',
  ];
  // Writes the values down column 12, which is L, from row 1. Without values the sheet stays
  // blank.
  const there = (...values: readonly number[]) => {
    const near = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
    for (const [at, value] of values.entries()) setInput(near, 1, at + 1, 12, String(value));
    return near.book;
  };
  const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
  // Some programs declare the prefix of links where they use it.
  const file = sheetFile(
    { Here: '<sheetData/>' },
    {
      'xl/workbook.xml': `<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheets><sheet xmlns:ns0="${office}" name="Here" sheetId="1" ns0:id="rId1"/></sheets></workbook>`,
    },
  );
  let editor = new WorkbookEditor(parseXlsx(file));
  const results = () => formulas.map((_, at) => editor.book.sheets[0]!.cells.valueAt(at + 1, 1));
  editor.transact('Typing', () =>
    enterLinked(editor, [{ address, source: there() }], () => {
      for (const [at, text] of formulas.entries()) setInput(editor, 1, at + 1, 1, text);
    }),
  );
  const update = (...values: readonly number[]) => {
    // Saving and reopening first means that the update starts from what the file kept, not from
    // what the editor remembered. `results` reads the variable anew, so it sees the replaced
    // editor.
    editor = new WorkbookEditor(parseXlsx(saveWorkbook(editor.book, editor.saved)));
    editor.transact('Update', () => updateLinks(editor, new Map([[1, there(...values)]])));
    editor.calculate();
    return results();
  };
  assert.deepEqual(results(), [0, 0, 0]);
  // Both sums give 1 + 2 + 3 = 6. COUNTA begins at row 2, so it counts L2 and L3 but not L1.
  assert.deepEqual(update(1, 2, 3), [6, 6, 2]);
  // Values kept by the update before must not linger once the source is blank again.
  assert.deepEqual(update(), [0, 0, 0]);
});

test('tables and names of another workbook are read, also as other programs write them, and followed', () => {
  const near = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  for (const edit of [
    { op: 'set_cells', at: 'A1', values: [['Amount'], [1], [2]] },
    { op: 'create_table', at: 'A1:A3', name: 'Table1' },
    { op: 'define_name', name: 'Rate', refersTo: '=One!$A$3' },
    { op: 'define_name', name: 'Rate', refersTo: '=0.5', sheet: 'Two', ofSheet: true },
  ] as const)
    runRecord(near, edit);
  const options = { filePath: '/offers/offer.xlsx' };
  const here = sheetFile({ 'Near.xlsx': '<sheetData/>', Here: '<sheetData/>' });
  const editor = new WorkbookEditor(parseXlsx(here), options);
  // One has no Rate of its own, so the name of the whole workbook answers with A3: 2 * 3 = 6. Two
  // has its own 0.5, which gives 2. `Near.xlsx!A1` means the sheet of that name in this workbook
  // and not another file. The path takes its folder from `filePath` and spells One as the source
  // does, though it was typed small.
  const cases = [
    ['=SUM([prices.xlsx]!Table1[Amount])', 3],
    ['=SUM(prices.xlsx!Table1[Amount])', 3],
    ['=prices.xlsx!Rate*2', 4],
    ['=[prices.xlsx]One!Rate*3', 6],
    ['=[prices.xlsx]Two!Rate*4', 2],
    ['=SUM(Near.xlsx!A1)', 0],
    ['=CELL("filename",[prices.xlsx]one!A1)', '/offers/[prices.xlsx]One'],
  ] as const;
  const link = () => [{ address: 'prices.xlsx', source: near.book }];
  for (const [at, [text]] of cases.entries())
    editor.transact('Typing', () => enterLinked(editor, link(), () => setInput(editor, 2, at + 1, 1, text)));
  // Hides the outer helper of that name: the formulas stand below each other in column A of the
  // second sheet.
  const shown = ({ book }: Pick<WorkbookEditor, 'book'>) =>
    cases.map((_, at) => book.sheets[1]!.cells.valueAt(at + 1, 1));
  assert.deepEqual(
    shown(editor),
    cases.map(([, value]) => value),
  );
  // Sets A3 to 5, which is both the last row of the table and the cell behind Rate. The table now
  // sums to 1 + 5 = 6, and Rate gives 10 and 15, while the constant on Two stays at 2.
  setInput(near, 1, 3, 1, '5');
  const update = (each: WorkbookEditor) =>
    each.transact('Update', () => updateLinks(each, new Map([[1, near.book]])));
  update(editor);
  const path = '/offers/[prices.xlsx]One';
  assert.deepEqual(shown(editor), [6, 6, 10, 15, 2, 0, path]);
  const again = new WorkbookEditor(parseXlsx(saveWorkbook(editor.book, editor.saved)), options);
  again.calculate();
  assert.deepEqual(
    shown(again),
    [6, 6, 10, 15, 2, 0, path],
    'without the other workbook, tables keep their results',
  );
  // Now A2 changes, which only the table reads: 2 + 5 = 7. The reopened file has to keep its link
  // to the table for this to arrive.
  setInput(near, 1, 2, 1, '2');
  update(again);
  assert.deepEqual(shown(again), [7, 7, 10, 15, 2, 0, path]);
});
