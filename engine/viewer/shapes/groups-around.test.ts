/*
 * Checks that the camera of a diagram's quick style turns the diagram as one body. A file with two
 * text boxes is parsed and drawn, and the scale of the drawn letters is compared: seen from the
 * front they keep their size, seen from aside they must differ.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { transformAffine } from '#painting/scene/affine.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import {
  diagramGraphic,
  diagramLinks,
  diagramParts,
  diagramSize,
} from '#test-support/documents/diagram-file.ts';
import { relationships, slideFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { SlideStage } from '#viewer/stage/slide-stage.ts';

/** How large the letters of both boxes are seen beside their own size. */
function seenSizes(camera: string): readonly number[] {
  // The added `r:qs` has to name the same relationship id as the quick style in the slide's
  // relationships below, or the camera isn't found.
  const graphic = diagramGraphic.replace('r:dm="rId2"', 'r:dm="rId2" r:qs="rId4"');
  const frame = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="5" name="D"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="${diagramSize}" cy="${diagramSize}"/></p:xfrm>${graphic}</p:graphicFrame>`;
  const deck = parsePptx(
    slideFile([frame], {
      'ppt/slides/_rels/slide1.xml.rels': relationships({
        rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'],
        ...diagramLinks(),
        rId4: ['diagramQuickStyle', '../diagrams/quickStyle1.xml'],
      }),
      ...diagramParts('ppt'),
      'ppt/diagrams/quickStyle1.xml': `<dgm:styleDef xmlns:dgm="d" xmlns:a="a"><dgm:scene3d>${camera}</dgm:scene3d></dgm:styleDef>`,
    }),
  );
  const stage = new SlideStage({ measure: simpleMeasurer, pictureUri: () => '' });
  return stage.draw(deck, deck.slides[0]!).shapes.flatMap(({ primitives }) =>
    primitives.flatMap(item => {
      if (item.kind !== 'text') return [];
      const [a, b, c, d] = transformAffine(item.transform);
      // The root of the determinant is the mean scale: a matrix of 2, 0, 0, 2 gives 2, and a pure
      // rotation gives 1.
      return Math.sqrt(a * d - b * c);
    }),
  );
}

test('a diagram whose quick style looks at it from aside is turned as a whole', () => {
  assert.deepEqual(seenSizes('<a:camera prst="orthographicFront"/>'), [1, 1]);
  // The zero defaults make a missing text fail the check below.
  const [near = 0, far = 0] = seenSizes('<a:camera prst="perspectiveRight"/>');
  assert.ok(near !== far && near > 0.5 && far > 0.5, `${near} ${far}`);
});
