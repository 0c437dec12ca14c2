/*
 * Checks the reading and rewriting of stored drawings by comparing markup text. Small builders
 * make slides, shapes and embedded objects whose positions are parameters, so an expected result
 * is mostly the same builder called with other numbers. Because whole texts are compared, a test
 * also fails when an edit touches anything beside its target. The tests share only these builders
 * and can run in any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { identities, translateNativeClone } from '#pptx/stored/drawing/clone.ts';
import { detachShapeConnections } from '#pptx/stored/drawing/connectors.ts';
import { formatView } from '#pptx/stored/drawing/format-view.ts';
import { syncOlePreviewTransforms, wrapOleObjectsAsSaved } from '#pptx/stored/drawing/ole-previews.ts';
import { promotionExtension, withoutSlidePromotionMarkers } from '#pptx/stored/drawing/promotion-marker.ts';
import { nativeDrawingReadView } from '#pptx/stored/drawing/read-view.ts';
import { setTransformChild } from '#pptx/stored/drawing/transform.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { shapeLocks } from '#pptx/stored/shape-index/lock-flags.ts';
import { nativeShapeFragmentRoot } from '#pptx/stored/shape-index/slide-root.ts';
import { slideNamespaces } from '#test-support/office-file.ts';

const drawingml = 'http://schemas.openxmlformats.org/drawingml/2006/main';
/**
 * The name holds an escaped ampersand, so a view that forgets to decode it fails.
 */
const slide = (inner: string, attributes = '') =>
  `<p:sld ${slideNamespaces}${attributes}><p:cSld name="A &amp; B">${inner}</p:cSld></p:sld>`;
const place = (x: number, y = 2) => `<a:off x="${x}" y="${y}"/><a:ext cx="3" cy="4"/>`;
const shape = (x: number) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name=""/></p:nvSpPr><p:spPr><a:xfrm>${place(x)}</a:xfrm></p:spPr></p:sp>`;
/**
 * The frame and its preview picture have the same size and y; equal x values put the preview
 * exactly over the frame, different ones put it elsewhere.
 */
const ole = (x: number, preview: number) =>
  `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="2" name=""/></p:nvGraphicFramePr><p:xfrm>${place(x)}</p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/presentationml/2006/ole"><p:oleObj spid="_x1" r:id="rId1"><p:embed/><p:pic><p:nvPicPr><p:cNvPr id="0" name=""/></p:nvPicPr><p:spPr><a:xfrm>${place(preview)}</a:xfrm></p:spPr></p:pic></p:oleObj></a:graphicData></a:graphic></p:graphicFrame>`;

test('equal markup has one view, however it is written', () => {
  // The two texts differ in prefix, quotes, blanks, a comment, the way the ampersand is escaped
  // and how the empty element is closed. The second also holds an element of a foreign namespace,
  // which must vanish.
  const views = [
    `<a:solidFill xmlns:a="${drawingml}"><a:srgbClr val="FF&amp;0"/> <!-- c --></a:solidFill>`,
    `<solidFill xmlns='${drawingml}'>\n<srgbClr val='FF&#38;0'></srgbClr><x:y xmlns:x="other"/></solidFill>`,
  ].map(xml => nativeDrawingReadView(rootElement(xml)));
  assert.deepEqual(views, Array(2).fill('<a:solidFill><a:srgbClr val="FF&amp;0"/></a:solidFill>'));
});

test('a slide tells its background, name and what it hides', () => {
  const fill = '<a:solidFill><a:srgbClr val="1"/></a:solidFill>';
  const both = '<p:bg><p:bgPr/><p:bgRef idx="1"/></p:bg>';
  // The shape tree is left open on purpose: only the head before it is read, so what follows can't
  // make the reading fail. The empty effect list isn't a fill and drops out of the background.
  const seen = formatView(
    slide(`<p:bg><p:bgPr>${fill}<a:effectLst/></p:bgPr></p:bg><p:spTree>`, ' show="0"'),
  );
  assert.deepEqual(seen, {
    background: `<p:bg><p:bgPr>${fill}</p:bgPr></p:bg>`,
    hideMasterGraphics: false,
    root: { hidden: true, name: 'A & B' },
  });
  // A background with both properties and a reference says two things, so it reads as empty, while
  // name and flags are still told.
  assert.deepEqual(formatView(slide(both, ' showMasterSp="false"')), {
    background: '',
    hideMasterGraphics: true,
    root: { hidden: false, name: 'A & B' },
  });
  // Text that can't be parsed gives no root instead of an error.
  assert.deepEqual(formatView('<broken'), { background: '', hideMasterGraphics: false });
});

test('a shape is moved, within a tolerance not at all', () => {
  // The stored x of 1 is 3 away from the wanted 4, within the tolerance of 5, so it stays; y has
  // no tolerance and becomes 9.
  assert.equal(
    setTransformChild(shape(1), 'off', { x: { emu: 4, tolerance: 5 }, y: 9 }),
    shape(1).replace('y="2"', 'y="9"'),
  );
  // A missing extent is added in its place after the offset.
  assert.equal(
    setTransformChild(shape(1).replace('<a:ext cx="3" cy="4"/>', ''), 'ext', { cx: 3, cy: 4 }),
    shape(1),
  );
  assert.equal(translateNativeClone(shape(1), { x: 10, y: 0 }), shape(11));
  // The preview lies exactly in the frame and moves along, from 1 to 11.
  assert.equal(translateNativeClone(ole(1, 1), { x: 10, y: 0 }), ole(11, 11));
  // Here the preview is at 5 while the frame was at 1, so it stays when the frame moves.
  assert.equal(syncOlePreviewTransforms(ole(1, 5), ole(11, 5)), ole(11, 5));
  assert.throws(() => translateNativeClone(shape(1), { x: Number.NaN, y: 0 }), /must be finite/);
  const mc = 'xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"';
  const either = (x: number) =>
    `<mc:AlternateContent ${mc}><mc:Choice Requires="x">${shape(x)}</mc:Choice><mc:Fallback>${shape(x)}</mc:Fallback></mc:AlternateContent>`;
  // Both the choice and the fallback must move, or programs would show the shape in different
  // places.
  assert.equal(translateNativeClone(either(1), { x: 10, y: 0 }), either(11));
  const copies: never[] = [];
  // One number checks both lists: 1 identity in the result and 1 among the copies give 1 + 10 =
  // 11, whereas 2 in the result would give 2.
  assert.equal(identities(nativeShapeFragmentRoot(either(1)), copies).length + copies.length * 10, 11);
});

test('an embedded object is saved for old and new programs', () => {
  const wrapped = wrapOleObjectsAsSaved(slide(`<p:spTree>${ole(1, 1)}</p:spTree>`));
  const [, choice, fallback] = /<mc:Choice[^>]*>(.*)<\/mc:Choice><mc:Fallback>(.*)<\/mc:Fallback>/.exec(
    wrapped,
  )!;
  // The choice loses the picture and keeps the shape id; the fallback does the reverse.
  assert.equal(choice, '<p:oleObj spid="_x1" r:id="rId1"><p:embed/></p:oleObj>');
  assert.match(fallback!, /^<p:oleObj r:id="rId1"><p:embed\/><p:pic>/);
  // Wrapping again changes nothing, since the object no longer sits directly in the graphic data.
  assert.equal(wrapOleObjectsAsSaved(wrapped), wrapped);
});

test('marks and glue of shapes that are gone are taken away', () => {
  // The argument also closes the identity's tag, so one builder makes it with or without children.
  const identity = (inner: string) =>
    slide(`<p:spTree><p:sp><p:nvSpPr><p:cNvPr id="2" name=""${inner}</p:nvSpPr></p:sp></p:spTree>`);
  const marked = identity(
    `><a:extLst>${promotionExtension({ layer: 'layout', shapeId: '7' })}</a:extLst></p:cNvPr>`,
  );
  // The extension list goes together with its only entry; a marker of a layer that isn't named
  // stays.
  assert.equal(withoutSlidePromotionMarkers(marked, new Set(['layout'])), identity('/>'));
  assert.equal(withoutSlidePromotionMarkers(marked, new Set(['master'])), marked);
  const connector = (ends: string) =>
    slide(
      `<p:spTree><p:grpSp><p:cxnSp><p:nvCxnSpPr><p:cNvCxnSpPr>${ends}</p:cNvCxnSpPr></p:nvCxnSpPr></p:cxnSp></p:grpSp></p:spTree>`,
    );
  // Only the end glued to shape 3 is cut, even inside a group; the end at shape 4 stays.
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
  // A value that is no boolean leaves the lock unknown rather than off.
  assert.equal(locks(properties('noChangeAspect="yes"'))?.aspect, undefined);
  assert.equal(locks(properties('noGrp="1" noMove="1" noResize="true" noSelect="1"'))?.object, true);
  // With the properties given twice it is unclear which ones hold, so no locks are told.
  assert.equal(locks(properties('noGrp="1"').repeat(2)), undefined);
});
