/*
 * Builds small workbooks from inline XML and checks what the formula functions about a cell
 * answer: its address, format, file, kana reading and linked-data fields. One test hands a list of
 * formulas and expected results to checkFormulas. The others parse a workbook first and then
 * either enter formulas through a WorkbookEditor, reading the cells back, or evaluate a single
 * formula against a WorkbookHost. In the latter case the site is a cell away from the data, so the
 * formula never stands inside the range it reads.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { checkFormulas } from '#test-support/formula-results.ts';
import { contentTypes, relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { evaluateFormulaValue } from '#xlsx/formula/evaluate/evaluator.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

// Several expectations are joined answers. $B$222 is the address $B$2, the row 2 of the top left
// cell of B2:C9 and the column 2. C2D1G is C2 for the currency, D1 for the date and G for the
// empty Z9. CELL("row") has no reference, so its 500 is the row of the formula's own cell.
test('CELL tells of a cell what others see', () => {
  checkFormulas(
    [
      ['CELL("address",B2)&CELL("row",B2:C9)&CELL("col",B2)', '$B$222'],
      ['CELL("contents",A1)', 12.5],
      ['CELL("Format",A1)&CELL("format",A2)&CELL("format",Z9)', 'C2D1G'],
      ['CELL("type",A1)&CELL("type",A3)&CELL("type",Z9)', 'vlb'],
      ['CELL("prefix",A3)&CELL("protect",A3)', "'1"],
      ['CELL("row")', 500],
      ['CELL("Zeile",A3)', 3],
      ['CELL("colour",A1)', '#VALUE!'],
      ['INFO("numfile")', 1],
    ],
    { cells: { A1: '$12.50', A2: '1-Mar-24', A3: 'text' } },
  );
});

test('CELL tells where the workbook is, once it has a file', () => {
  const options = { filePath: '' };
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Plan: '<sheetData/>' })), options);
  setInput(editor, editor.book.sheets[0], 1, 1, '=CELL("filename",B2)');
  // A2 cuts the sheet's name out of A1's text, taking what follows the closing bracket.
  setInput(editor, editor.book.sheets[0], 2, 1, '=MID(A1,FIND("]",A1)+1,31)');
  const shown = () => [1, 2].map(row => editor.book.sheets[0].cells.at(row, 1)!.value);
  // Without a path A1 is an empty text, in which FIND meets no bracket, so A2 shows #VALUE!.
  assert.deepEqual(shown(), ['', '#VALUE!']);
  // The editor was given this same object, so the new path reaches it by changing the property in
  // place.
  options.filePath = '/home/me/Year.xlsx';
  // No cell was entered since the path changed, so the recalculation has to be run to its end
  // before the values are read again.
  finished(editor.calculateMovedInSteps());
  assert.deepEqual(shown(), ['/home/me/[Year.xlsx]Plan', 'Plan']);
});

test('PHONETIC reads names by their stored kana', () => {
  const run = (start: number, end: number, kana: string) =>
    `<rPh sb="${start}" eb="${end}"><t>${kana}</t></rPh>`;
  // Runs cover characters from sb up to but not including eb. In the first text と at position 2
  // has no run and is read as itself, while the last run, 4 to 9, reaches past the five characters
  // and adds nothing to the expected reading.
  const texts = [
    `<t>豊田と会社</t>${run(0, 2, 'トヨタ')}${run(3, 5, 'カイシャ')}${run(4, 9, 'x')}<phoneticPr fontId="1" type="Hiragana"/>`,
    `<t>日本</t>${run(0, 2, 'ニホン')}<phoneticPr fontId="1" type="halfwidthKatakana"/>`,
    '<t>plain</t>',
  ];
  // Each cell holds the index of its shared string, so cells and items must be made from the same
  // list in the same order.
  const cells = texts.map((_, index) => `<c r="${'ABC'[index]}1" t="s"><v>${index}</v></c>`).join('');
  const items = texts.map(text => `<si>${text}</si>`).join('');
  const book = parseXlsx(
    sheetFile(
      { Data: `<sheetData><row r="1">${cells}<c r="D1"><v>5</v></c></row></sheetData>` },
      {
        '[Content_Types].xml': contentTypes({
          'xl/workbook.xml': 'spreadsheetml.sheet.main',
          'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
          'xl/sharedStrings.xml': 'spreadsheetml.sharedStrings',
        }),
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['sharedStrings', 'sharedStrings.xml'],
        }),
        'xl/sharedStrings.xml': `<sst ${sheetNamespaces}>${items}</sst>`,
      },
    ),
  );
  const site = { sheet: book.sheets[0].id, row: 9, column: 9 };
  // The stored katakana come out in the script that phoneticPr names: hiragana for A1, half-width
  // for B1. C1 has no runs and gives its own text, and the number in D1 gives nothing.
  assert.equal(
    evaluateFormulaValue('PHONETIC(A1:D1)', new WorkbookHost(book), site),
    'とよたとかいしゃﾆﾎﾝplain',
  );
});

test('fields of linked data are what the file keeps of them', () => {
  const types = '<metadataTypes><metadataType name="XLRICHVALUE"/></metadataTypes>';
  // The cell's vm="1" counts from one and picks the first block of valueMetadata. Its v="0" picks
  // the first block of futureMetadata, whose rvb i="0" points at the first rich value.
  const metadata = `<metadata ${sheetNamespaces}>${types}<futureMetadata name="XLRICHVALUE"><bk><rvb i="0"/></bk></futureMetadata><valueMetadata><bk><rc t="1" v="0"/></bk></valueMetadata></metadata>`;
  const kinds =
    '<rvStructures><s t="_linkedentity"><k n="%cvi" t="r"/></s><s t="_linkedentitycore"><k n="_DisplayString" t="s"/><k n="Price" t="r"/><k n="Parent" t="r"/></s><s t="_formattednumber"><k n="_Format" t="spb"/></s></rvStructures>';
  // Rich value 0 only points at value 1, which holds the fields in the order of their structure:
  // the display text Acme, Price as a pointer to value 2, and Parent as a pointer back to value 1
  // itself. Value 2 is the formatted number 12.5, so twice the price is 25.
  const values =
    '<rvData><rv s="0"><v>1</v></rv><rv s="1"><v>Acme</v><v>2</v><v>1</v></rv><rv s="2"><fb>12.5</fb><v>7</v></rv></rvData>';
  const book = parseXlsx(
    sheetFile(
      {
        Data: '<sheetData><row r="1"><c r="A1" t="e" vm="1"><v>#VALUE!</v></c><c r="B1"><v>5</v></c></row></sheetData>',
      },
      {
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['sheetMetadata', 'metadata.xml'],
          rId3: ['rdRichValue', 'richData/values.xml'],
          rId4: ['rdRichValueStructure', 'richData/kinds.xml'],
        }),
        'xl/metadata.xml': metadata,
        'xl/richData/values.xml': values,
        'xl/richData/kinds.xml': kinds,
      },
    ),
  );
  const site = { sheet: book.sheets[0].id, row: 9, column: 9 };
  const result = (formula: string) => evaluateFormulaValue(formula, new WorkbookHost(book), site);
  assert.equal(result('FIELDVALUE(A1,"price")*2'), 25);
  assert.equal(result('_FV(A1,"Parent")'), 'Acme');
  // A1 has no field Color and B1 is a plain number, so both look-ups fail and each gives "none".
  assert.equal(
    result('IFERROR(FIELDVALUE(A1,"Color"),"none")&IFERROR(FIELDVALUE(B1,"Price"),"none")'),
    'nonenone',
  );
});
