/*
 * Checks how stored shapes are found, rewritten and appended, on slide markup put together from
 * strings. An owner found by id carries offsets into the text that it was read from, so the same
 * text has to go to the lookup and to the patch. What comes back is compared as exact text, which
 * also shows that nothing around the shape has moved.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { appendNativeShapeFragments } from '#pptx/stored/shape-index/append-shapes.ts';
import { patchNativeShape } from '#pptx/stored/shape-index/patch-shape.ts';
import { nativeShapeById, nativeShapes, usedShapeIds } from '#pptx/stored/shape-index/shape-index.ts';
import { slideNamespaces } from '#test-support/office-file.ts';

const shape = (id: number, inner = '', name = `s${id}`) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${name}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="1" y="2"/><a:ext cx="3" cy="4"/></a:xfrm></p:spPr>${inner}</p:sp>`;
const slide = (shapes: string) =>
  `<p:sld ${slideNamespaces}><p:cSld><p:spTree>${shapes}</p:spTree></p:cSld></p:sld>`;
const either = (choice: string, ...fallbacks: string[]) =>
  `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice Requires="x">${choice}</mc:Choice>${fallbacks.map(each => `<mc:Fallback>${each}</mc:Fallback>`).join('')}</mc:AlternateContent>`;
const ink = (id: number) =>
  `<p:contentPart xmlns:p14="http://schemas.microsoft.com/office/powerpoint/2010/main"><p14:nvContentPartPr><p14:cNvPr id="${id}" name=""/></p14:nvContentPartPr></p:contentPart>`;

test('every shape that can be told is found, in groups and in alternate content', () => {
  // Alternate content gives a shape only where one object and a single fallback agree on the id:
  // ink 7 with shape 7 is found, ink 7 with shape 8 isn't. The last shape names its id twice, so
  // it can't be told.
  const cases: [string, string][] = [
    [
      `${shape(2)}<p:grpSp><p:nvGrpSpPr><p:cNvPr id="3" name=""/></p:nvGrpSpPr>${shape(4)}</p:grpSp>`,
      '2 3 4',
    ],
    [either(shape(5), shape(5)), '5'],
    [either(shape(5), shape(5) + shape(6)), ''],
    [either(shape(5), shape(5), shape(5)), ''],
    [either(ink(7), shape(7)), '7'],
    [either(ink(7), shape(8)), ''],
    ['<p:sp><p:nvSpPr><p:cNvPr id="9"/><p:cNvPr id="9"/></p:nvSpPr></p:sp>', ''],
  ];
  for (const [shapes, ids] of cases) {
    assert.equal(
      nativeShapes(slide(shapes))
        .map(owner => owner.id)
        .join(' '),
      ids,
      shapes,
    );
  }
  // Both branches count here, even where their ids differ. A set keeps the order of insertion,
  // hence 5, 6, 1.
  assert.deepEqual([...usedShapeIds(slide(either(shape(5), shape(6)) + shape(1)))], ['5', '6', '1']);
  assert.throws(() => nativeShapeById(slide(shape(2) + shape(2)), 2), /Two shapes/);
});

test('a shape is rewritten alone, and its copy follows', () => {
  const move = (xml: string) => xml.replace('x="1"', 'x="10"').replace('name="s5"', 'name="new &amp; old"');
  // Shape 9 stands in a comment and must not be touched. The fallback has a text body that the
  // choice lacks, so overwriting it with the new choice would lose that body.
  const text = slide(`<!-- ${shape(9)} -->${shape(4)}${either(shape(5), shape(5, '<p:txBody/>'))}`);
  const patched = patchNativeShape(text, nativeShapeById(text, 5)!, move);
  // Only the part from the choice onwards changes, so shapes 9 and 4 keep x="1".
  assert.equal(
    patched,
    text.replace(/(<mc:Choice.*)/s, part =>
      part.replaceAll('x="1"', 'x="10"').replaceAll('name="s5"', 'name="new &amp; old"'),
    ),
  );
  assert.equal(
    patchNativeShape(text, nativeShapeById(text, 4)!, () => null),
    text.replace(`-->${shape(4)}`, '-->'),
  );
  const seen: string[] = [];
  patchNativeShape(text, nativeShapeById(text, 4)!, xml => {
    seen.push(xml);
    return xml;
  });
  // The stored shape declares no prefixes itself; the writer gets them added, and they are cut out
  // again afterwards.
  assert.match(seen[0]!, /^<p:sp xmlns:a="[^"]+" xmlns:p="/);
  // This result lacks the added declarations, so cutting them out by length would take away other
  // text.
  assert.throws(
    () => patchNativeShape(text, nativeShapeById(text, 4)!, () => '<p:sp/>'),
    /temporary namespace scope/,
  );
});

test('new shapes come last, before extensions, with the prefixes that they need', () => {
  assert.equal(
    appendNativeShapeFragments(slide('<p:extLst/>'), [shape(2), shape(3)]),
    slide(`${shape(2)}${shape(3)}<p:extLst/>`),
  );
  // This slide binds its namespace to "x" alone, so the new shape is only found again if it brings
  // its own declaration of "p".
  const other =
    '<x:sld xmlns:x="http://schemas.openxmlformats.org/presentationml/2006/main"><x:cSld><x:spTree/></x:cSld></x:sld>';
  const appended = appendNativeShapeFragments(other, [shape(2)]);
  assert.deepEqual(
    nativeShapes(appended).map(owner => owner.id),
    ['2'],
  );
  assert.throws(() => appendNativeShapeFragments('<p:sld/>', [shape(2)]), /no native shape tree/);
});
