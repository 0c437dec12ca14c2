/*
 * Checks that a cut and paste to another sheet redirects what refers to the moved cells outside
 * the grid: a chart, a pivot cache, data validations and a sparkline. The test builds a package
 * with each of these pointing at Data, moves A1:B3 to C5 on the other sheet, and looks for the
 * expected text in the stored parts, before and after undo.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { copiedCells } from './copied-cells.ts';
import { pasteCells } from './paste-cells.ts';

const sparkline =
  '<extLst><ext uri="{05C60535-1F16-4fd2-B633-F4F36F0B64E0}"><x14:sparklineGroups xmlns:x14="urn:14" xmlns:xm="urn:m"><x14:sparklineGroup><x14:sparklines><x14:sparkline><xm:f>Data!A1:A3</xm:f><xm:sqref>J1</xm:sqref></x14:sparkline></x14:sparklines></x14:sparklineGroup></x14:sparklineGroups></ext></extLst>';
/**
 * The first check names fixed cells; the second has the relative A3, which means another cell for
 * each of J3 to J9.
 */
const checks =
  '<dataValidations count="2"><dataValidation type="list" sqref="J2"><formula1>Data!$A$1:$A$3</formula1></dataValidation><dataValidation type="custom" sqref="J3:J9"><formula1>Data!A3&gt;Data!$A$9</formula1></dataValidation></dataValidations>';

test('what shows or lists cells follows them when they are cut and pasted', () => {
  const cache = 'xl/pivotCache/pivotCacheDefinition1.xml';
  const file = sheetFile(
    {
      Data: '<sheetData><row r="1"><c r="A1"><v>1</v></c></row></sheetData>',
      'The rest': `<sheetData/>${checks}${sparkline}`,
    },
    {
      'xl/charts/chart1.xml':
        '<c:chart xmlns:c="urn:c"><c:f>Data!$A$1:$A$3</c:f><c:f>Data!$A$1:$A$9</c:f></c:chart>',
      [cache]: `<pivotCacheDefinition ${sheetNamespaces}><cacheSource type="worksheet"><worksheetSource ref="A1:B3" sheet="Data"/></cacheSource></pivotCacheDefinition>`,
    },
  );
  const editor = new WorkbookEditor(parseXlsx(file));
  const [data, rest] = editor.book.sheets;
  // Looks for literal text in a part as the package stores it now, so quoting and escaping must
  // match too.
  const holds = (expected: Readonly<Record<string, readonly string[]>>) => {
    for (const [part, texts] of Object.entries(expected)) {
      const stored = new TextDecoder().decode(editor.book.package.partPeek(part));
      for (const text of texts) assert.ok(stored.includes(text), `${text} in ${stored}`);
    }
  };
  // The move is four rows down and two columns right: A1:A3 becomes C5:C7, and A1:B3 becomes
  // C5:D7.
  pasteCells(editor, rest!, parseRange('C5'), copiedCells(editor.book, data!, [parseRange('A1:B3')], true));
  holds({
    'xl/charts/chart1.xml': ["<c:f>'The rest'!$C$5:$C$7</c:f>", '<c:f>Data!$A$1:$A$9</c:f>'],
    [cache]: ['ref="C5:D7" sheet="The rest"'],
    [rest!.part]: [
      "<formula1>'The rest'!$C$5:$C$7</formula1>",
      '<formula1>Data!A3&gt;Data!$A$9</formula1>',
      "<xm:f>'The rest'!C5:C7</xm:f>",
    ],
  });
  editor.undo();
  holds({ 'xl/charts/chart1.xml': ['<c:f>Data!$A$1:$A$3</c:f>'], [cache]: ['ref="A1:B3" sheet="Data"'] });
});
