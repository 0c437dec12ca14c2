/*
 * Checks on the written slide markup that clearing or setting a fill leaves no trace of the
 * earlier state. Each case builds a new deck, runs updates on it one batch at a time and searches
 * the slide's text after each.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';

test('a cleared fill leaves nothing by which programs could bring an earlier one back', () => {
  const fill = '<a:solidFill><a:srgbClr val="FF8800"/></a:solidFill>';
  const shape = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="A"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr>${fill}</p:spPr></p:sp>`;
  const at = { slideIndex: 0, shapeId: '2' } as const;
  // Both ways of giving up a fill have to remove the kept one too.
  for (const clear of [
    { type: 'shape.clearFormatting', ...at, kinds: ['fill'] },
    { type: 'shape.update', ...at, updates: { useBackgroundFill: true } },
  ] as const) {
    const builder = PptxBuilder.fromBuffer(slideFile([shape]));
    const text = () => getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
    runBatch(builder, [{ type: 'shape.update', ...at, updates: { fill: { type: 'none' } } }]);
    // Setting no fill keeps the old one in the markup as a hidden fill; without this check, the
    // one below could pass for nothing.
    assert.match(text(), /hiddenFill/);
    runBatch(builder, [clear]);
    assert.doesNotMatch(text(), /hiddenFill|solidFill|noFill/);
  }
});

test('a fill takes the place of the slide’s background, also within a group', () => {
  const shape =
    '<p:sp useBgFill="1"><p:nvSpPr><p:cNvPr id="2" name="A"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/></p:sp>';
  const group = `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="3" name="G"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${shape}</p:grpSp>`;
  // Shape 3 is the group around shape 2, so a fill set on the group has to reach its member.
  for (const shapeId of ['2', '3']) {
    for (const fill of [{ type: 'solid', color: '#0000ff' }, { type: 'none' }, null] as const) {
      const builder = PptxBuilder.fromBuffer(slideFile([group]));
      const text = () => getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
      const update = (updates: object) =>
        runBatch(builder, [{ type: 'shape.update', slideIndex: 0, shapeId, updates }]);
      // A change that has nothing to do with fills must leave the attribute alone.
      update({ name: 'Other' });
      assert.match(text(), /useBgFill/);
      update({ fill });
      assert.doesNotMatch(text(), /useBgFill/);
    }
  }
});
