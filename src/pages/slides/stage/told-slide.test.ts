/*
 * Checks the sentences that are told about a slide, its selection and the place of typing. The
 * first test reads a small presentation through the real parser, so names, descriptions and
 * positions come from its XML. The second spreads tables and diagrams over parsed shapes, to check
 * that their texts are told and none twice.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { toldInShow, toldSelection, toldSlide, toldTarget } from './told-slide.ts';

/**
 * Each box has the same offset: 360000 units at 360000 to the centimetre are 1 cm, or 0.39 inches,
 * from the left.
 */
const box = (id: number, name: string, text: string, more = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${name}"${more}/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="360000" y="720000"/><a:ext cx="1800000" cy="1080000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr/><a:p><a:r><a:t>${text}</a:t></a:r></a:p></p:txBody></p:sp>`;

test('a slide and what is selected on it are told with names, kinds, texts and places', () => {
  const [slide] = parsePptx(
    slideFile([box(2, 'Note', 'Buy', ' descr="A list"') + box(3, 'Other', 'Sell')]),
  ).slides;
  const [note] = slide!.shapes;
  assert.equal(toldSlide(slide!), 'Slide 1');
  assert.equal(toldInShow(slide!, 3), 'Slide 1 of 3. Buy. Sell');
  assert.match(toldSelection(slide!, []), /^Slide 1\. Objects: 2/);
  // Either unit passes, as the length may be told in centimetres or inches.
  assert.match(
    toldSelection(slide!, [note!]),
    /^Note, text box\. A list\. Buy\. (1 cm|0\.39″) from the left/,
  );
  assert.equal(toldSelection(slide!, slide!.shapes), '2 objects: Note and Other');
});

test('tables and diagrams are told with their texts, and each text once', () => {
  const [slide] = parsePptx(
    slideFile([box(2, 'Plan', '') + box(3, 'Prices', '') + box(4, 'Drawn', 'Build')]),
  ).slides;
  const [plan, prices, drawn] = slide!.shapes.map(shape => ({ ...shape }));
  // The ids equal the texts, so the point id 'Build' below names the first item.
  const items = ['Build', 'Fit'].map(text => ({ id: text, level: 0, text }));
  const rowData = [{ cells: [{ text: 'Oak' }, { text: '480' }] }];
  const shapes = [
    { ...plan, diagram: { items } },
    { ...prices, tableData: { rowData } },
    { ...drawn, smartArtPointId: 'Build' },
  ] as unknown as SlideShape[];
  // The third shape also says 'Build', but its point id belongs to the diagram, so it is left out.
  assert.equal(toldInShow({ ...slide!, shapes }, 1), 'Slide 1 of 1. Build, Fit. Oak, 480');
  assert.match(toldSelection(slide!, [shapes[0]!]), /^Plan, text box\. Build, Fit\. /);
  // Rows and columns count from 0 in the cell and from 1 in what is told.
  assert.deepEqual(toldTarget({ shape: shapes[1]!, cell: { row: 0, column: 1 } }), [
    'Prices',
    'row 1',
    'column 2',
  ]);
});
