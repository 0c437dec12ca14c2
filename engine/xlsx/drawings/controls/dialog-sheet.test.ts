/*
 * Reads a workbook built in memory, whose second sheet is a dialog sheet, and checks the controls
 * that come from its VML drawing. The parts are linked by relationships: the workbook names the
 * dialog sheet, and that sheet names the drawing as its legacy drawing. Labels, states and places
 * all come from the shapes there.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { sheetGeometry, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { macroSheet } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { formControls } from './read-controls.ts';

test('a dialog of old macros shows its parts where they lie', () => {
  // The anchor counts columns and rows, each followed by an offset into it: left, top, right,
  // bottom. The frame thus reaches from column 1 to 9, and the check box from 2 to 5.
  const shape = (id: number, type: string, text: string, anchor: string, more = '') =>
    `<v:shape id="_x0000_s${id}"><v:textbox><div><font face="Tahoma" size="160">${text}</font></div></v:textbox><x:ClientData ObjectType="${type}"><x:Anchor>${anchor}</x:Anchor>${more}</x:ClientData></v:shape>`;
  const drawing = `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:x="urn:schemas-microsoft-com:office:excel">${shape(1, 'Dialog', 'Options', '1, 0, 1, 0, 9, 0, 9, 0')}${shape(2, 'Checkbox', 'Fast', '2, 0, 2, 0, 5, 0, 3, 0', '<x:Checked>1</x:Checked>')}${shape(3, 'Note', 'no', '2, 0, 2, 0, 5, 0, 3, 0')}</xml>`;
  const book = parseXlsx(
    sheetFile(
      { One: '<sheetData/>' },
      {
        'xl/workbook.xml': `<workbook ${sheetNamespaces}><sheets><sheet name="One" sheetId="1" r:id="rId1"/><sheet name="Ask" sheetId="2" r:id="rId2"/></sheets></workbook>`,
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['dialogsheet', 'dialogsheets/sheet1.xml'],
        }),
        'xl/dialogsheets/sheet1.xml': `<dialogsheet ${sheetNamespaces}><sheetProtection sheet="1"/><legacyDrawing r:id="rId1"/></dialogsheet>`,
        'xl/dialogsheets/_rels/sheet1.xml.rels': relationships({
          rId1: ['vmlDrawing', '../drawings/vmlDrawing1.vml'],
        }),
        'xl/drawings/vmlDrawing1.vml': drawing,
      },
    ),
  );
  const dialog = macroSheet(book, 2)!;
  const controls = formControls(book, dialog, {
    geometry: sheetGeometry(dialog, usualDigit),
    pointsPerUnit: 0.75,
  });
  // The dialog itself comes out as a group box that is not checked, and the note is left out
  // though it has the same anchor as the check box.
  assert.deepEqual(
    controls.map(({ type, label, properties }) => [type, label[0]?.text, properties.checked]),
    [
      ['GBox', 'Options', 'Unchecked'],
      ['CheckBox', 'Fast', 'Checked'],
    ],
  );
  // Only the order and proportion are compared, so the test doesn't depend on exact column widths.
  const [frame, box] = controls;
  assert.ok(frame!.box.x < box!.box.x && frame!.box.width > box!.box.width);
});
