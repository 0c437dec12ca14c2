/*
 * Checks small edits of slide markup around drawings, and how the locks of a shape are read. The
 * helpers build the least markup that each case needs. The edits are compared as whole strings, so
 * a change anywhere else in the slide fails the test too.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { detachShapeConnections } from '#pptx/stored/drawing/connectors.ts';
import { syncOlePreviewTransforms } from '#pptx/stored/drawing/ole-previews.ts';
import { promotionExtension, withoutSlidePromotionMarkers } from '#pptx/stored/drawing/promotion-marker.ts';
import { shapeLocks } from '#pptx/stored/shape-index/lock-flags.ts';
import { nativeShapeFragmentRoot } from '#pptx/stored/shape-index/slide-root.ts';
import { slideNamespaces } from '#test-support/office-file.ts';

const slide = (inner: string, attributes = '') =>
  `<p:sld ${slideNamespaces}${attributes}><p:cSld name="A &amp; B">${inner}</p:cSld></p:sld>`;
const place = (x: number, y = 2) => `<a:off x="${x}" y="${y}"/><a:ext cx="3" cy="4"/>`;
/**
 * Frame and preview share y and size, so they lie in the same place exactly when `x` equals
 * `preview`.
 */
const ole = (x: number, preview: number) =>
  `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="2" name=""/></p:nvGraphicFramePr><p:xfrm>${place(x)}</p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/presentationml/2006/ole"><p:oleObj spid="_x1" r:id="rId1"><p:embed/><p:pic><p:nvPicPr><p:cNvPr id="0" name=""/></p:nvPicPr><p:spPr><a:xfrm>${place(preview)}</a:xfrm></p:spPr></p:pic></p:oleObj></a:graphicData></a:graphic></p:graphicFrame>`;

test('the picture of an embedded object moves with it, unless it lay elsewhere', () => {
  assert.equal(syncOlePreviewTransforms(ole(1, 1), ole(11, 1)), ole(11, 11));
  // The preview lay at 5 while its frame lay at 1, so it stays at 5 when the frame goes to 11.
  assert.equal(syncOlePreviewTransforms(ole(1, 5), ole(11, 5)), ole(11, 5));
});

test('marks and glue of shapes that are gone are taken away', () => {
  // `inner` also closes the `p:cNvPr` tag, so the expected result can show that an emptied element
  // shrinks to a self-closing one.
  const identity = (inner: string) =>
    slide(`<p:spTree><p:sp><p:nvSpPr><p:cNvPr id="2" name=""${inner}</p:nvSpPr></p:sp></p:spTree>`);
  const marked = identity(
    `><a:extLst>${promotionExtension({ layer: 'layout', shapeId: '7' })}</a:extLst></p:cNvPr>`,
  );
  assert.equal(withoutSlidePromotionMarkers(marked, new Set(['layout'])), identity('/>'));
  assert.equal(withoutSlidePromotionMarkers(marked, new Set(['master'])), marked);
  // The connector sits inside a group, so it is found only when the search goes down into groups.
  const connector = (ends: string) =>
    slide(
      `<p:spTree><p:grpSp><p:cxnSp><p:nvCxnSpPr><p:cNvCxnSpPr>${ends}</p:cNvCxnSpPr></p:nvCxnSpPr></p:cxnSp></p:grpSp></p:spTree>`,
    );
  assert.equal(
    detachShapeConnections(connector('<a:stCxn id="3" idx="0"/><a:endCxn id="4" idx="0"/>'), new Set(['3'])),
    connector('<a:endCxn id="4" idx="0"/>'),
  );
});

test('locks are told only where they are clear', () => {
  const locks = (xml: string) =>
    shapeLocks(nativeShapeFragmentRoot(`<p:sp><p:nvSpPr>${xml}</p:nvSpPr></p:sp>`));
  const properties = (flags: string) => `<p:cNvSpPr><a:spLocks ${flags}/></p:cNvSpPr>`;
  assert.deepEqual(locks(properties('noChangeAspect="0"')), {
    flags: new Set(),
    aspect: false,
    object: false,
  });
  // The value is no XML boolean, so the lock is reported neither as set nor as unset.
  assert.equal(locks(properties('noChangeAspect="yes"'))?.aspect, undefined);
  assert.equal(locks(properties('noGrp="1" noMove="1" noResize="true" noSelect="1"'))?.object, true);
  // Two property elements contradict a clear reading, so nothing is told at all.
  assert.equal(locks(properties('noGrp="1"').repeat(2)), undefined);
});
