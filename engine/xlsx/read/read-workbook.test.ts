/*
 * Feeds small handwritten sheets through `parseXlsx` and compares the resulting model with
 * expected values; a last test runs over a folder of sample files. `firstSheet` packs a piece of
 * worksheet XML into a file and parses it, and `shown` turns the cells into short lines that are
 * easy to compare. The style test builds its package itself, because it needs styles, shared texts
 * and a theme with relationships that lead to them.
 */
import assert from 'node:assert/strict';
import { existsSync, globSync, readFileSync } from 'node:fs';
import { test } from 'node:test';
import { relationships, sheetFile, sheetNamespaces, themeXml } from '#test-support/office-file.ts';
import { formatCellText } from '#xlsx/display/cell-text.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { parseXlsx } from './workbook.ts';

function firstSheet(content: string): Sheet {
  return parseXlsx(sheetFile({ One: content })).sheets[0];
}

/**
 * A line reads like "A1 n 1 =B1*$C$1"; the part from the equals sign is there just for cells with
 * a formula. The order is that of `forEach`, so the tests check it too.
 */
function shown(sheet: Sheet): string[] {
  const cells: string[] = [];
  sheet.cells.forEach(({ address, valueType, value, formula }) => {
    cells.push(`${address} ${valueType} ${value}${formula === undefined ? '' : ` =${formula}`}`);
  });
  return cells;
}

test('cells are read whatever way they are written', () => {
  // Cells without `r` follow the one before, so after B2 comes C2, and rows without `r` do
  // likewise. Rows and cells written out of order come out sorted. A date becomes a day number,
  // with noon as .5. An empty `v` gives null even for a text, and phonetic text in `rPh` is left
  // out. A shared formula moves with its cell: B1 becomes B2 one row down, while $C$1 stays.
  const cases: [rows: string, cells: string[]][] = [
    ['<row r="2"><c r="B2"><v>1.5</v></c><c><v>-2E3</v></c></row>', ['B2 n 1.5', 'C2 n -2000']],
    ['<row><c><v>1</v></c></row><row><c><v>2</v></c></row>', ['A1 n 1', 'A2 n 2']],
    [
      '<row r="2"><c r="C2"><v>3</v></c><c r="A2"><v>1</v></c></row><row r="1"><c r="A1"><v>0</v></c></row>',
      ['A1 n 0', 'A2 n 1', 'C2 n 3'],
    ],
    ["<row r='1' ><c t='str' r='A1' ><v>a&lt;b&#10;c</v ></c></row>", ['A1 s a<b\nc']],
    [
      '<row><c t="b"><v>1</v></c><c t="e"><v>#N/A</v></c><c t="d"><v>2024-03-01T12:00:00</v></c></row>',
      ['A1 b true', 'B1 e #N/A', 'C1 n 45352.5'],
    ],
    ['<row><c t="inlineStr"><is><t>a_x000D_b</t><rPh><t>no</t></rPh></is></c></row>', ['A1 s a\rb']],
    ['<row><!-- <c> --><c><v><![CDATA[7]]></v><extLst><ext><v>9</v></ext></extLst></c></row>', ['A1 n 7']],
    [
      '<row r = "2"><?a b?><c r = "B2" t = "b"><?a b?><v><?a b?>1</v></c><c><v>1&#50;</v></c></row>',
      ['B2 b true', 'C2 n 12'],
    ],
    [
      '<row><c><v>123456789012345678</v></c><c><v>0.1</v></c><c/></row>',
      ['A1 n 123456789012345680', 'B1 n 0.1', 'C1 n null'],
    ],
    ['<row><c><v></v></c><c t="str"><v></v></c></row>', ['A1 n null', 'B1 n null']],
    [
      '<row><c t="str"><f>"a"&amp;1</f><v>a1</v></c><c><f>1+1</f></c></row>',
      ['A1 str a1 ="a"&1', 'B1 n null =1+1'],
    ],
    [
      '<row><c><f t="shared" ref="A1:A3" si="0">B1*$C$1</f><v>1</v></c></row><row><c><f t="shared" si="0"/><v>2</v></c></row>',
      ['A1 n 1 =B1*$C$1', 'A2 n 2 =B2*$C$1'],
    ],
  ];
  for (const [rows, cells] of cases) {
    assert.deepEqual(shown(firstSheet(`<sheetData>${rows}</sheetData>`)), cells, rows);
    // Each case runs again with prefixed element names. The pattern asks for a letter behind `<`
    // or `</`, so comments, CDATA and processing instructions stay as they are.
    const prefixed = rows.replace(/<(\/?)(?=[a-zA-Z])/g, '<$1x:');
    const sheet = firstSheet(`<x:sheetData xmlns:x="urn:x">${prefixed}</x:sheetData>`);
    assert.deepEqual(shown(sheet), cells, prefixed);
  }
  // `cells` is reached inside the function, so an error that comes up no earlier than there is
  // caught as well.
  assert.throws(() => firstSheet('<sheetData><row><c><v>1</v></sheetData>').cells, /never ends/);
  // A sheet ends at row 1048576; this is the first number beyond it.
  assert.throws(() => firstSheet('<sheetData><row r="1048577"/></sheetData>').cells, /below the sheet/);
});

test('sizes, formats and views of a sheet are read', () => {
  const sheet = firstSheet(
    `<sheetPr><tabColor theme="4" tint="0.5"/></sheetPr><sheetViews><sheetView showGridLines="0" zoomScale="85"><pane xSplit="1" ySplit="2" topLeftCell="D9" state="frozen"/><selection pane="bottomRight" activeCell="E10" sqref="E10:F11 H1"/></sheetView></sheetViews><sheetFormatPr baseColWidth="10" defaultRowHeight="16"/><cols><col min="2" max="4" width="20.5" customWidth="1"/><col min="6" max="16384" hidden="1"/></cols><sheetData><row r="3" ht="30" customHeight="1"/><row r="4" hidden="1"/></sheetData><mergeCells><mergeCell ref="A1:B2"/></mergeCells>`,
  );
  // Halfway from #4472C4 to white, as the tint of 0.5 asks: for red, 0x44 and 0xFF meet at 0xA2.
  assert.equal(sheet.tabColor, '#A2B9E2');
  assert.deepEqual(sheet.view.frozen, { columns: 1, rows: 2, top: 1, left: 1 });
  // D9 is where the scrolling pane begins, apart from `top` and `left` above, which belong to the
  // frozen part.
  assert.deepEqual(sheet.view.paneTopLeft, { row: 9, column: 4 });
  assert.equal(sheet.view.zoom, 85);
  assert.equal(sheet.view.showGridlines, false);
  assert.equal(sheet.view.selection.length, 2);
  // Column 3 lies within the first `col` element, from 2 to 4; column 5 falls between the two and
  // has no width of its own.
  assert.deepEqual([sheet.columnWidths.get(3), sheet.columnWidths.get(5)], [20.5, undefined]);
  assert.ok(sheet.hiddenColumns.has(16384) && sheet.hiddenRows.has(4) && sheet.customHeights.has(3));
  assert.deepEqual(sheet.merges, [{ top: 1, left: 1, bottom: 2, right: 2 }]);
});

test('texts, formats and colors are those of the workbook', () => {
  // The second `xf` points to the second font, fill and border by their positions, counted from 0,
  // but to the number format by its id, 164.
  const styles = `<styleSheet ${sheetNamespaces}><numFmts><numFmt numFmtId="164" formatCode="0.0&quot;x&quot;"/></numFmts><fonts><font><sz val="11"/><name val="Calibri"/><scheme val="minor"/></font><font><b/><sz val="14"/><color rgb="FFFF0000"/><name val="Arial"/></font></fonts><fills><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="solid"><fgColor theme="5"/></patternFill></fill></fills><borders><border/><border><left style="thin"><color indexed="10"/></left><right style="thin"><color indexed="65"/></right></border></borders><cellXfs><xf/><xf numFmtId="164" fontId="1" fillId="1" borderId="1"><alignment horizontal="center" textRotation="120"/><protection locked="0"/></xf></cellXfs></styleSheet>`;
  // Three texts: a plain one, one of two runs whose second begins with a space that must survive,
  // and an empty one.
  const strings = `<sst ${sheetNamespaces}><si><t>plain</t></si><si><r><t>a</t></r><r><rPr><b/></rPr><t xml:space="preserve"> b</t></r></si><si/></sst>`;
  const book = parseXlsx(
    sheetFile(
      {
        One: '<sheetData><row><c t="s"><v>0</v></c><c t="s"><v>1</v></c><c s="1"><v>2</v></c><c t="s"><v>99</v></c></row></sheetData>',
      },
      {
        'xl/styles.xml': styles,
        'xl/sharedStrings.xml': strings,
        'xl/theme/theme1.xml': themeXml,
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['styles', 'styles.xml'],
          rId3: ['sharedStrings', 'sharedStrings.xml'],
          rId4: ['theme', 'theme/theme1.xml'],
        }),
      },
    ),
  );
  const { cells } = book.sheets[0];
  assert.equal(cells.get('A1')?.value, 'plain');
  const rich = cells.get('B1');
  assert.equal(rich?.value, 'a b');
  assert.deepEqual(
    rich?.richText?.map(run => [run.text, run.font?.bold]),
    [
      ['a', undefined],
      [' b', true],
    ],
  );
  // Index 99 is past the three shared texts: the cell is read as an empty text instead of failing
  // the workbook.
  assert.equal(cells.get('D1')?.value, '');
  // C1 has no `t`, so its 2 is a number and not the third shared text; `s="1"` gives it the second
  // `xf`.
  const cell = cells.get('C1')!;
  assert.equal(formatCellText(cell), '2.0x');
  const { font, fill, borders, horizontal, textRotation, protection } = cell.style;
  assert.deepEqual([font.family, font.size, font.bold, font.color], ['Arial', 14, true, '#FF0000']);
  assert.deepEqual(fill, { kind: 'solid', color: '#ED7D31' });
  assert.deepEqual(borders.left, { line: 'thin', color: '#FF0000' });
  assert.deepEqual(borders.right, { line: 'thin', color: '#FFFFFF' });
  // Rotations above 90 count downwards from the horizontal: 90 - 120 = -30.
  assert.deepEqual([horizontal, textRotation, protection.locked], ['center', -30, false]);
});

/**
 * Relative to the directory the tests are run from; where the folder is absent, the test is
 * skipped.
 */
const samples = '../shared/samples';

test('every sample workbook shows all its cells', { skip: !existsSync(samples) }, () => {
  // Failures are collected rather than thrown, so that one run names each refused file with its
  // message.
  const refused: string[] = [];
  for (const file of globSync(`${samples}/{xlsx,xlsm,xltx}/*`).sort()) {
    try {
      for (const sheet of parseXlsx(readFileSync(file)).sheets)
        sheet.cells.forEach(cell => void formatCellText(cell));
    } catch (error) {
      refused.push(`${file.split('/').pop()}: ${error instanceof Error ? error.message : error}`);
    }
  }
  // Encrypted ones are opened with their password before they come here.
  const expected = /extenxls_pwd123|protect\.xlsx|protected_passtika|invalid\.xlsx|corrupted|49609/;
  // Files that match `expected` may fail but don't have to; any other refusal shows up in the
  // difference.
  assert.deepEqual(
    refused.filter(each => !expected.test(each)),
    [],
  );
});
