/*
 * Checks diagrams on a sheet from a small workbook in memory up to the primitives that
 * `sheetObjects` returns. `sheetWith` wraps a data model and an anchor in the parts and
 * relationships of a drawing, and `shownWith` reduces what is painted to kinds or texts with their
 * left edge. The saved drawing is in the package each time; the `dataModelExt` of the data model
 * decides whether it is used. Expected numbers are points, at 12,700 EMUs to the point.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { sheetObjects } from './sheet-objects.ts';

const frame =
  '<xdr:graphicFrame><a:graphic><a:graphicData><dgm:relIds r:dm="rId1" r:lo="rId2"/></a:graphicData></a:graphic></xdr:graphicFrame>';
/**
 * Begins 10 points from the left and is 100 points wide and high, wherever the cells lie.
 */
const fixed = `<xdr:absoluteAnchor><xdr:pos x="127000" y="0"/><xdr:ext cx="1270000" cy="1270000"/>${frame}</xdr:absoluteAnchor>`;
const item =
  '<pt modelId="doc" type="doc"/><pt modelId="a"><t><p><r><t>Item</t></r></p></t></pt><cxn srcId="doc" destId="a"/>';
const layout =
  '<layoutDef><layoutNode name="root"><alg type="lin"/><forEach axis="ch" ptType="node"><layoutNode name="box"><alg type="tx"/><shape type="rect"/><presOf axis="self"/></layoutNode></forEach></layoutNode></layoutDef>';
const shape = (x: number, transform: string) =>
  `<sp><spPr><xfrm${transform}><off x="${x}" y="254000"/><ext cx="635000" cy="127000"/></xfrm><prstGeom prst="rect"/><solidFill><srgbClr val="FF0000"/></solidFill></spPr></sp>`;
/**
 * Both shapes are 50 points wide and 10 high, and begin 10 and 20 points from the left of the
 * frame. 5400000 is a quarter turn in 60,000ths of a degree.
 */
const saved = `<drawing><spTree>${shape(127000, '')}${shape(254000, ' rot="5400000"')}</spTree></drawing>`;

function sheetWith(data: string, anchor: string) {
  const namespaces =
    'xmlns:xdr="xdr" xmlns:a="a" xmlns:dgm="dgm" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
  const file = sheetFile(
    { One: '<sheetData/><drawing r:id="rId1"/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['drawing', '../drawings/drawing1.xml'] }),
      'xl/drawings/drawing1.xml': `<xdr:wsDr ${namespaces}>${anchor}</xdr:wsDr>`,
      'xl/drawings/_rels/drawing1.xml.rels': relationships({
        rId1: ['diagramData', '../diagrams/data1.xml'],
        rId2: ['diagramLayout', '../diagrams/layout1.xml'],
        rId3: ['diagramDrawing', '../diagrams/drawing1.xml'],
      }),
      'xl/diagrams/data1.xml': `<dataModel>${data}</dataModel>`,
      'xl/diagrams/layout1.xml': layout,
      'xl/diagrams/drawing1.xml': saved,
    },
  );
  const book = parseXlsx(file);
  const sheet = book.sheets[0]!;
  return { book, sheet, geometry: sheetGeometry(sheet, 7) };
}

/**
 * Each text is 1 wide, so the places don't depend on the fonts of a machine.
 */
const measure = { measure: () => 1, fontMetrics: () => undefined };

/** The shapes and texts of the first sheet, and where they begin, in points. */
function shownWith(data: string): (string | number)[][] {
  const { book, sheet, geometry } = sheetWith(data, fixed);
  const options = { geometry, pointsPerUnit: 0.75, measure };
  return sheetObjects(book, sheet, options).flatMap(({ primitives }) =>
    primitives.map(each => {
      const x = 'x' in each ? Math.round(each.x) : Number.NaN;
      return [each.kind === 'text' ? each.text : each.kind, x];
    }),
  );
}

test('a diagram on a sheet shows its saved drawing or, without one, its items as they are laid out', () => {
  // The frame's 10 points and the first shape's own 10 give 20; half the width of 50 gives the
  // -25.
  assert.deepEqual(shownWith(`${item}<dataModelExt relId="rId3"/>`), [
    ['path', 20],
    // A turned shape counts from its middle, and keeps its length.
    ['path', -25],
  ]);
  // Nothing names rId3 now, so the layout is used; 60 is the middle of a frame that reaches from
  // 10 to 110.
  assert.deepEqual(shownWith(item), [['Item', 60]]);
});

test('a diagram fills its frame on paper, too, where rows are lower', () => {
  const corner = (name: string, line: number) =>
    `<xdr:${name}><xdr:col>${line}</xdr:col><xdr:row>${line}</xdr:row></xdr:${name}>`;
  const anchor = `<xdr:twoCellAnchor>${corner('from', 0)}${corner('to', 9)}${frame}</xdr:twoCellAnchor>`;
  const { book, sheet, geometry: screen } = sheetWith(`${item}<dataModelExt relId="rId3"/>`, anchor);
  // The second geometry has rows half as high and tells the first as its `screen`, from which the
  // size that the diagram was made for is taken.
  const heights = [screen, { ...screen, rows: screen.rows.scaled(height => height / 2), screen }].map(
    geometry => {
      const [object] = sheetObjects(book, sheet, { geometry, pointsPerUnit: 1, measure });
      const [shape] = object!.primitives;
      return shape?.kind === 'path' && [shape.y, shape.width, shape.height];
    },
  );
  // At half the height, 20 becomes 10 and 10 becomes 5; the width stays 50, as the columns are the
  // same.
  assert.deepEqual(heights, [
    [20, 50, 10],
    [10, 50, 5],
  ]);
});
