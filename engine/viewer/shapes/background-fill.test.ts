/*
 * Draws a small slide from markup through the parser and the stage, to check the colour of a shape
 * that takes the slide's background as its fill. A slide without a visible background must still
 * yield white, not a hole.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile, withPart } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { SlideStage } from '#viewer/stage/slide-stage.ts';

test("a shape filled with the slide's background covers what stands behind it, whatever the background is", () => {
  const shape =
    '<p:sp useBgFill="1"><p:nvSpPr><p:cNvPr id="5" name="S"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="914400" cy="914400"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr></p:sp>';
  const stage = new SlideStage({ measure: simpleMeasurer, pictureUri: () => '' });
  const shown = (background: string) => {
    const file = withPart(slideFile([shape]), 'ppt/slides/slide1.xml', text =>
      text.replace('<p:cSld>', `<p:cSld>${background}`),
    );
    const deck = parsePptx(file);
    // An item without a fill gives false, so an extra or unfilled primitive would break the
    // comparison too.
    return stage
      .draw(deck, deck.slides[0]!)
      .shapes.flatMap(({ primitives }) => primitives.map(item => 'fill' in item && item.fill));
  };
  const filled = (fill: string) => `<p:bg><p:bgPr>${fill}<a:effectLst/></p:bgPr></p:bg>`;
  // No background and an explicit `noFill` both end as white paper; only the solid fill passes its
  // own colour on.
  assert.deepEqual(
    ['', filled('<a:noFill/>'), filled('<a:solidFill><a:srgbClr val="FF0000"/></a:solidFill>')].map(shown),
    [['#ffffff'], ['#ffffff'], ['#ff0000']],
  );
});
