/*
 * Gives languageSource a plain object as its view and gathers the operations handed to `edit`, so
 * the outcome can be compared without a page.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { languageSource } from './text-language.ts';

const box = (id: number) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Box"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:rPr lang="en-GB"/><a:t>Text</a:t></a:r></a:p></p:txBody></p:sp>`;

test('a language counts for all text of the slides that are selected in the list', () => {
  const [slide] = parsePptx(slideFile([box(2) + box(3)])).slides;
  const given: DeckOperation[] = [];
  // The same slide stands under three indexes. No shape is selected and no text is open, so the
  // selection in the list decides.
  const view = {
    deck: { slides: [0, 1, 2].map(index => ({ ...slide, index })) },
    slide,
    current: 2,
    slideSelection: [0, 2],
    selected: [],
    selection: { shapes: [] },
    typing: {},
    edit: (operations: readonly DeckOperation[]) => given.push(...operations),
  } as unknown as SlideTools;
  const { enabled, now, change } = languageSource(view);
  // The language shown is that of the first text on the first selected slide.
  assert.deepEqual([enabled, now], [true, { language: 'en-GB', isChecked: true }]);
  change('Language', { language: 'de-DE' });
  const places = given.map(
    each => each.type === 'text.language' && [each.slideIndex, each.shapeId, each.lang],
  );
  // Both boxes of slides 0 and 2 are changed, slide by slide; slide 1 isn't selected and gets no
  // operation.
  assert.deepEqual(
    places,
    [0, 2].flatMap(at => ['2', '3'].map(id => [at, id, 'de-DE'])),
  );
});
