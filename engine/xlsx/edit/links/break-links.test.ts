/*
 * Breaks links in a small workbook and looks at what is left of its linked files, formulas and
 * names. The same summary is taken of the open workbook and of one that was saved and read back,
 * and both have to agree. The checks build on each other: the second break counts the links as the
 * first one left them, and two undos have to lead back to the start.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { breakLinks } from './break-links.ts';

/**
 * The two parts of one link. Its number is also the only value kept, in A1 of sheet S, so
 * [2]S!A1+[3]S!A1 shows 5.
 */
const link = (number: number) => ({
  [`xl/externalLinks/externalLink${number}.xml`]: `<externalLink ${sheetNamespaces}><externalBook r:id="rId1"><sheetNames><sheetName val="S"/></sheetNames><sheetDataSet><sheetData sheetId="0"><row r="1"><cell r="A1"><v>${number}</v></cell></row></sheetData></sheetDataSet></externalBook></externalLink>`,
  [`xl/externalLinks/_rels/externalLink${number}.xml.rels`]: relationships({
    rId1: ['externalLinkPath', `book${number}.xlsx`, true],
  }),
});
const cell = (at: string, formula: string, value: number) =>
  `<c r="${at}"><f>${formula}</f><v>${value}</v></c>`;

/** Reads three other workbooks; the third one in a list of entries, too. */
const file = sheetFile(
  {
    One: `<sheetData><row r="1">${cell('A1', '[1]S!A1*10', 10)}${cell('B1', 'Rate+1', 2)}${cell('C1', '[2]S!A1+[3]S!A1', 5)}${cell('D1', 'A1+1', 11)}</row></sheetData><dataValidations><dataValidation type="list" sqref="A9"><formula1>[3]S!$A$1</formula1></dataValidation></dataValidations>`,
  },
  {
    'xl/workbook.xml': `<workbook ${sheetNamespaces}><sheets><sheet name="One" sheetId="1" r:id="rId1"/></sheets><externalReferences><externalReference r:id="rId2"/><externalReference r:id="rId3"/><externalReference r:id="rId4"/></externalReferences><definedNames><definedName name="Rate">[1]S!$A$1</definedName><definedName name="Two">[2]S!$A$1</definedName></definedNames></workbook>`,
    'xl/_rels/workbook.xml.rels': relationships({
      rId1: ['worksheet', 'worksheets/sheet1.xml'],
      rId2: ['externalLink', 'externalLinks/externalLink1.xml'],
      rId3: ['externalLink', 'externalLinks/externalLink2.xml'],
      rId4: ['externalLink', 'externalLinks/externalLink3.xml'],
    }),
    ...link(1),
    ...link(2),
    ...link(3),
  },
);

test('formulas keep their values when a link is broken, and other links keep their workbooks', () => {
  const editor = new WorkbookEditor(parseXlsx(file));
  // Asks only for a book, so that the saved workbook fits as well as the editor.
  const held = ({ book }: Pick<WorkbookEditor, 'book'>) => ({
    files: linkedBooks(book).map(each => each?.file),
    cells: ['A1', 'B1', 'C1', 'D1'].map(at => {
      // A cell without a formula gives its bare value: 10 in the expected list means that the
      // formula went and its result stayed.
      const { formula, value } = book.sheets[0]!.cells.get(at)!;
      return formula ? `${formula} = ${value}` : value;
    }),
    names: book.names.map(({ name, formula }) => `${name} = ${formula}`),
  });
  // Each call is a step of its own, which is why two breaks take two undos.
  const broken = (...links: number[]) => editor.transact('Break', () => breakLinks(editor, new Set(links)));
  const before = held(editor);
  assert.deepEqual([...broken(1)], []);
  const after = {
    files: ['book2.xlsx', 'book3.xlsx'],
    cells: [10, 2, '[1]S!A1+[2]S!A1 = 5', 'A1+1 = 11'],
    names: ['Two = [1]S!$A$1'],
  };
  assert.deepEqual(held(editor), after);
  const saved = parseXlsx(saveWorkbook(editor.book, editor.saved));
  assert.deepEqual(held({ book: saved }), after);
  assert.equal(saved.package.has('xl/externalLinks/externalLink1.xml'), false);
  // The list entry read [3] before. With link 1 gone, book3.xlsx is number 2, and formulas in
  // rules have to follow that too.
  assert.match(
    new TextDecoder().decode(saved.package.bytes(saved.sheets[0]!.part)),
    /<formula1>\[2\]S!\$A\$1</,
  );
  // What a rule reads has to stay.
  assert.deepEqual([...broken(1, 2)], [2]);
  // By now 1 stood for book2.xlsx and 2 for book3.xlsx, so only the first could go.
  assert.deepEqual(held(editor).files, ['book3.xlsx']);
  editor.undo();
  editor.undo();
  assert.deepEqual(held(editor), before);
});
