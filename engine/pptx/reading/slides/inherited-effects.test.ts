/*
 * Checks which effects of a layout reach the slides built on it, and in what order. The builders
 * put together shapes, paragraphs and effects as XML strings, which the test writes into the first
 * layout of a small deck before parsing it. Each inherited effect is then flattened to a string of
 * layer, shape id, first paragraph and start, so that one comparison covers targets, order and
 * timing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile, withPart } from '#test-support/office-file.ts';

const shape = (id: number, placeholder: string, ...paragraphs: readonly string[]) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S${id}"/><p:cNvSpPr/><p:nvPr>${placeholder}</p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/>${paragraphs.join('') || '<a:p/>'}</p:txBody></p:sp>`;
const p = (text: string, level = 0) => `<a:p><a:pPr lvl="${level}"/><a:r><a:t>${text}</a:t></a:r></a:p>`;
const effect = (id: number, start: string, paragraph?: number) => {
  const part =
    paragraph === undefined ? '' : `<p:txEl><p:pRg st="${paragraph}" end="${paragraph}"/></p:txEl>`;
  return `<p:par><p:cTn presetID="10" presetClass="entr" presetSubtype="0" nodeType="${start}"><p:childTnLst><p:set><p:cBhvr><p:cTn dur="1"/><p:tgtEl><p:spTgt spid="${id}">${part}</p:spTgt></p:tgtEl></p:cBhvr></p:set></p:childTnLst></p:cTn></p:par>`;
};
const timing = (...effects: readonly string[]) =>
  `<p:timing><p:tnLst><p:par><p:cTn nodeType="tmRoot"><p:childTnLst><p:seq><p:cTn nodeType="mainSeq"><p:childTnLst>${effects.join('')}</p:childTnLst></p:cTn></p:seq></p:childTnLst></p:cTn></p:par></p:tnLst></p:timing>`;
const [title, body] = ['<p:ph type="title"/>', '<p:ph type="body" idx="4"/>'];

test('effects of a layout reach its graphics, and the placeholders of slides paragraph by paragraph', () => {
  const layout = [
    shape(7, ''),
    shape(8, title, p('Title')),
    shape(9, body, p('First level'), p('Second level', 1)),
  ];
  const effects = [
    effect(8, 'withEffect'),
    effect(7, 'clickEffect'),
    effect(9, 'clickEffect', 0),
    effect(9, 'afterEffect', 1),
  ];
  // Shape 7 is the title here but a graphic on the layout, so equal ids on the two levels must be
  // kept apart.
  const slides = [
    shape(2, body, p('a'), p('b', 1), '<a:p/>', p('c', 3), p('d')) + shape(7, title, p('Seven')),
    shape(3, ''),
  ];
  const file = withPart(slideFile(slides), 'ppt/slideLayouts/slideLayout1.xml', text =>
    text
      .replace('</p:spTree>', `${layout.join('')}</p:spTree>`)
      .replace('</p:clrMapOvr>', `</p:clrMapOvr>${timing(...effects)}`),
  );
  // Without paragraphs an empty entry stays in the middle, hence the double spaces in the expected
  // strings.
  const told = parsePptx(file).slides.map(({ inheritedAnimations = [] }) =>
    inheritedAnimations.map(({ layer = '', shapeId, paragraphs, start }) =>
      [layer, shapeId, paragraphs?.[0], start].join(' ').trim(),
    ),
  );
  // The levels of shape 2 are 0, 1, none, 3 and 0. The empty paragraph gets no effect but keeps
  // its number 2, and level 3 falls back to the deepest of the prompt, 1.
  assert.deepEqual(told, [
    [
      '7  withPrevious',
      'layout 7  onClick',
      '2 0 onClick',
      '2 1 afterPrevious',
      '2 3 afterPrevious',
      '2 4 onClick',
    ],
    ['layout 7  onClick'],
  ]);
});
