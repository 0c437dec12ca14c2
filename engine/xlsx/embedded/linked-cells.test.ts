import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { linkedCells } from './linked-cells.ts';

test('a link names cells by their numbers, by a name or not at all', () => {
  const row = (number: number, ...values: number[]) =>
    `<row r="${number}">${values.map((value, at) => `<c r="${'AB'[at]}${number}"><v>${value}</v></c>`).join('')}</row>`;
  // Another program saved the last one without its result.
  const sheet = `<sheetData>${row(1, 1, 2)}${row(2, 3, 4).replace('<v>4</v>', '<f>B1*2</f>')}</sheetData>`;
  const names = '<definedName name="Sums">\'My Sheet\'!$B$1:$B$2</definedName>';
  const book = sheetFile(
    { 'My Sheet': sheet },
    {
      'xl/workbook.xml': `<workbook ${sheetNamespaces}><sheets><sheet name="My Sheet" sheetId="1" r:id="rId1"/></sheets><definedNames>${names}</definedNames></workbook>`,
    },
  );
  const texts = (item?: string) =>
    linkedCells(book, item, 'en-US')
      ?.match(/(?<=>)[^<>]+(?=<\/td>)/g)
      ?.join();
  assert.equal(texts("'My Sheet'!R1C1:R2C1"), '1,3');
  assert.equal(texts('My Sheet!Z2S2'), '4');
  assert.equal(texts('Sums'), '2,4');
  assert.equal(texts(), '1,2,3,4');
  assert.deepEqual([texts('Gone!R1C1'), texts('Gone')], [undefined, undefined]);
});
