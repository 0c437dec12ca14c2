/*
 * Checks the room that a table or picture finds at a place, in points. The constants and helpers
 * build small drawings as XML, from the shape outwards, and each case wraps one of them in a
 * document. The first test measures inside the story of the text box, the second in a body
 * paragraph with indents.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { lineWidthAt, textWidthAt } from './text-width.ts';

const wps = 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape';
const wpg = 'http://schemas.microsoft.com/office/word/2010/wordprocessingGroup';
const text = '<w:txbxContent><w:p/></w:txbxContent>';
/**
 * A point has 12700 units here. The height is the same for everything, 1270000 units or 100
 * points, and that is the number the turned text ends up with.
 */
const extent = (name: string, points: number) => `<${name} cx="${points * 12700}" cy="1270000"/>`;
const place = '<a:off x="0" y="0"/>';
const drawing = (width: number, kind: string, content: string) =>
  `<w:drawing><wp:inline xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing">${extent('wp:extent', width)}<wp:docPr id="1" name="a"/><a:graphic xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><a:graphicData uri="${kind}">${content}</a:graphicData></a:graphic></wp:inline></w:drawing>`;
/**
 * `body` becomes attributes of `wps:bodyPr`, so an empty string leaves the margins to their
 * defaults. The `a:` prefix is declared only by the `a:graphic` that `drawing` puts around it.
 */
const shape = (width: number, body: string) =>
  `<wps:wsp xmlns:wps="${wps}"><wps:spPr><a:xfrm>${place}${extent('a:ext', width)}</a:xfrm><a:prstGeom prst="rect"/></wps:spPr><wps:txbx>${text}</wps:txbx><wps:bodyPr ${body}/></wps:wsp>`;
/**
 * Its content counts 100 units of width where the group takes 200, so a shape of 80 shows 160
 * wide. Both heights are 100 and scale nothing.
 */
const group = (inner: string) =>
  `<wpg:wgp xmlns:wpg="${wpg}"><wpg:cNvGrpSpPr/><wpg:grpSpPr><a:xfrm>${place}${extent('a:ext', 200)}<a:chOff x="0" y="0"/>${extent('a:chExt', 100)}</a:xfrm></wpg:grpSpPr>${inner}</wpg:wgp>`;
const older = (inset: string) =>
  `<w:pict><v:shape xmlns:v="urn:schemas-microsoft-com:vml" style="width:150pt;height:50pt"><v:textbox ${inset}>${text}</v:textbox></v:shape></w:pict>`;

test('what is put into a text box is as wide as the text of the box', () => {
  // Widths worked out by hand: 200 less 7.2 on either side is 185.6, 200 less 127000 / 12700 is
  // 190, and 150 less the left inset of 10 is 140. Turned lines run along the height of 100.
  const cases: [string, string, number][] = [
    ['usual margins', drawing(200, wps, shape(200, '')), 185.6],
    ['own margins', drawing(200, wps, shape(200, 'lIns="0" rIns="127000"')), 190],
    ['turned text', drawing(200, wps, shape(200, 'vert="vert270" tIns="0" bIns="0"')), 100],
    ['in a group of double size', drawing(200, wpg, group(shape(80, 'lIns="0" rIns="0"'))), 160],
    ['of an older program', older('inset="10pt,0,0,0"'), 140],
  ];
  for (const [name, object, width] of cases) {
    const model = parseDocx(wordFile(`<w:p><w:r>${object}</w:r></w:p><w:sectPr/>`));
    const box = storiesOf(model).find(({ address }) => address.includes('txbx'));
    // Scaling and margins give fractions, so a small difference is allowed.
    assert.ok(Math.abs(textWidthAt(new WordEditingDocument(model, box), 0) - width) < 0.01, name);
  }
});

test('what stands in the lines of an indented paragraph ends with its text', () => {
  // In twentieths of a point: 1440 on the left is 72 points and 200 on the right is 10. The
  // hanging indent moves only the first line and must not count.
  const indented = '<w:p><w:pPr><w:ind w:left="1440" w:right="200" w:hanging="360"/></w:pPr></w:p>';
  const page = '<w:pgSz w:w="12240" w:h="15840"/><w:pgMar w:left="1440" w:right="1440"/>';
  const model = parseDocx(wordFile(`${indented}<w:sectPr>${page}</w:sectPr>`));
  // The page leaves (12240 - 1440 - 1440) / 20 = 468 points between its margins, and the indents
  // bring that to 386.
  assert.equal(lineWidthAt(new WordEditingDocument(model), 0), 468 - 72 - 10);
});
