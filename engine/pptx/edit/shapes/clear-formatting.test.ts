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
  for (const clear of [
    { type: 'shape.clearFormatting', ...at, kinds: ['fill'] },
    { type: 'shape.update', ...at, updates: { useBackgroundFill: true } },
  ] as const) {
    const builder = PptxBuilder.fromBuffer(slideFile([shape]));
    const text = () => getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
    runBatch(builder, [{ type: 'shape.update', ...at, updates: { fill: { type: 'none' } } }]);
    assert.match(text(), /hiddenFill/);
    runBatch(builder, [clear]);
    assert.doesNotMatch(text(), /hiddenFill|solidFill|noFill/);
  }
});
