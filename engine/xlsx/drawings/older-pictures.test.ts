/*
 * Checks which shapes of a legacy drawing `olderPictures` returns, and where their boxes lie in
 * points. Each test writes VML shapes, which `shown` wraps into a workbook with one sheet and one
 * picture part.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { olderPictures } from './older-pictures.ts';

/** What a sheet shows of an older drawing. */
function shown(shapes: string) {
  // Both relationship files use rId1, but each id holds only for its own part: the sheet's leads
  // to the drawing, the drawing's to the picture.
  const book = parseXlsx(
    sheetFile(
      { One: '<sheetData/><legacyDrawing r:id="rId1"/>' },
      {
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['vmlDrawing', '../drawings/old.vml'] }),
        'xl/drawings/old.vml': `<xml xmlns:v="urn:v" xmlns:o="urn:o" xmlns:x="urn:x">${shapes}</xml>`,
        'xl/drawings/_rels/old.vml.rels': relationships({ rId1: ['image', '../media/image1.png'] }),
        'xl/media/image1.png': 'PNG',
      },
    ),
  );
  const [sheet] = book.sheets;
  return olderPictures(book, sheet, { geometry: sheetGeometry(sheet, 7), pointsPerUnit: 0.75 });
}

test('embedded objects and controls show the picture that the file keeps of them, unless they are hidden', () => {
  const shape = (style: string, kind: string) =>
    `<v:shape style="${style}" stroked="t"><v:imagedata o:relid="rId1"/><x:ClientData ObjectType="${kind}"><x:Anchor>1, 8, 2, 0, 3, 0, 4, 10</x:Anchor></x:ClientData></v:shape>`;
  const shapes =
    shape('position:absolute', 'Pict') +
    shape('visibility:hidden', 'Pict') +
    shape('position:absolute', 'Note') +
    '<v:group style="margin-left:10pt;margin-top:100pt;width:80pt;height:40pt" coordorigin="100,200" coordsize="160,80"><v:shape style="left:120;top:240;width:20;height:10"><v:imagedata o:relid="rId1"/><x:ClientData ObjectType="Pict"/></v:shape></v:group>';
  const [drawn, grouped, ...others] = shown(shapes);
  assert.deepEqual(others, []);
  // The group maps 160 by 80 units onto 80 by 40 points, so a unit is half a point. Left is 10 +
  // (120 − 100) / 2 = 20 and top is 100 + (240 − 200) / 2 = 120.
  assert.deepEqual(grouped!.box, { x: 20, y: 120, width: 10, height: 5 });
  // The anchor wins here, as the style gives no place: 48 + 8 × 0.75 = 54 across, and down to 60 +
  // 10 × 0.75 = 67.5, which is 37.5 below 30.
  assert.deepEqual(drawn!.box, { x: 54, y: 30, width: 90, height: 37.5 });
  assert.deepEqual(
    drawn!.primitives.map(({ kind }) => kind),
    ['rect', 'image'],
  );
});

test('grouped controls stay beside their cells where columns are narrower than they were', () => {
  const picture = '<v:imagedata o:relid="rId1"/><x:ClientData ObjectType="Pict">';
  const [, grouped] = shown(
    `<v:shape style="margin-left:108pt;margin-top:20pt;width:180pt;height:37.5pt">${picture}<x:Anchor>1, 8, 2, 0, 3, 0, 4, 10</x:Anchor></x:ClientData></v:shape>` +
      `<v:group style="margin-left:40pt;margin-top:100pt;width:400pt;height:40pt" coordsize="200,40"><v:shape style="left:100;top:0;width:10;height:10">${picture}</x:ClientData></v:shape></v:group>`,
  );
  // By its style the grouped shape would lie at 40 + 100 × 2 = 240 with width 20. The anchored
  // neighbor shows how the sheet has changed: its left goes from 108 to 54 and its width from 180
  // to 90, so both are halved, and its top moves from 20 to 30, which adds 10.
  assert.deepEqual(grouped!.box, { x: 120, y: 110, width: 10, height: 10 });
});
