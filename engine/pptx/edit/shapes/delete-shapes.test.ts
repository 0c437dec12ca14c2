/*
 * Deletes the same picture under different conditions and reads the slide again after each
 * deletion, to tell a shape that is gone from one that is only emptied.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';

/**
 * The index has to survive the first deletion, since it ties the emptied placeholder to its slot
 * on the layout.
 */
const holder = '<p:ph type="pic" idx="13"/>';
const picture = (own: string) =>
  `<p:pic><p:nvPicPr><p:cNvPr id="4" name="Picture Placeholder 3"/><p:cNvPicPr/><p:nvPr>${own}</p:nvPr></p:nvPicPr><p:blipFill><a:blip/></p:blipFill><p:spPr><a:xfrm><a:off x="9" y="9"/><a:ext cx="9525" cy="9525"/></a:xfrm></p:spPr></p:pic>`;

test('what filled a placeholder leaves it empty, and that goes with the next deletion', () => {
  // Keeping the placeholder matters only where there is one: the third picture has none and goes
  // at once, though the flag is set.
  const cases: readonly [own: string, keepsPlaceholder: boolean, left: readonly string[]][] = [
    [holder, true, ['4 PICTURE 13']],
    [holder, false, []],
    ['', true, []],
  ];
  for (const [own, keepsPlaceholder, left] of cases) {
    const builder = PptxBuilder.fromBuffer(slideFile([picture(own)]));
    const shapes = () => parsePptx(builder.parts).slides[0]!.shapes;
    const remove = () =>
      runBatch(builder, [{ type: 'shape.delete', slideIndex: 0, shapeId: '4', keepsPlaceholder }]);
    remove();
    const seen = shapes().map(
      ({ id, placeholderType, placeholderIdx }) => `${id} ${placeholderType} ${placeholderIdx}`,
    );
    assert.deepEqual(seen, left);
    // The second deletion still asks to keep the placeholder, yet an empty one has nothing left to
    // give up and is removed itself.
    if (left.length > 0) remove();
    assert.equal(shapes().length, 0);
  }
});
