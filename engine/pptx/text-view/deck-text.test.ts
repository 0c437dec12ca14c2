/*
 * Checks how a deck becomes lines of text, and how links and unknown placeholder keys are worded.
 * Decks come from `slideFile`, given shape markup written by hand; one test first runs edits over
 * such a deck and reads the resulting bytes back. `shapeLinks` is called with plain objects, so it
 * needs no package. Slides come last in the output, which is why the assertions cut lines off its
 * end.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { unknownPlaceholderKeys } from '#pptx/generate/layouts/placeholder-keys.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { slideFile } from '#test-support/office-file.ts';
import { deckText, shapeLinks } from './deck-text.ts';

/**
 * At 12700 EMU to the point, the offset 127000, 254000 is 10, 20 and the extent 1270000 by 635000
 * is 100 by 50. Each text becomes a paragraph of its own.
 */
const box = (id: number, paragraphs: readonly string[]) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Box ${id}"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="127000" y="254000"/><a:ext cx="1270000" cy="635000"/></a:xfrm></p:spPr><p:txBody><a:bodyPr/>${paragraphs.map(text => `<a:p><a:r><a:t>${text}</a:t></a:r></a:p>`).join('')}</p:txBody></p:sp>`;

test('a presentation is told by slides, layouts and shapes, with boxes where asked', () => {
  const file = slideFile([box(2, ['one', 'two']) + box(3, [''])]);
  const lines = deckText(file);
  assert.match(lines.join('\n'), /layoutIndex 0 "Blank" \(as slide 1[^)]*\): no placeholders/);
  assert.match(lines[0]!, /^Slide size: \d+ × \d+ pt$/);
  // Box 3 has no text, so without geometry it gets no line and the heading comes right before
  // shape 2.
  assert.deepEqual(lines.slice(-2), ['# Slide 1 (slideIndex 0)', '- shape 2 "Box 2": one / two']);
  assert.deepEqual(deckText(file, true).slice(-2), [
    '- shape 2 "Box 2" @ 10,20 100×50: one / two',
    '- shape 3 "Box 3" @ 10,20 100×50',
  ]);
});

test('effects are told by the places that edits take, and transitions with what they do', async () => {
  // One operation for each kind of line read below; the slide index is the same for all, so it is
  // added at the end.
  const operations = [
    {
      type: 'animation.add',
      shapeId: '2',
      presetClass: 'entr',
      presetId: 10,
      presetSubtype: 0,
      start: 'onClick',
      durationMs: 500,
    },
    { type: 'slide.transition', effect: { kind: 'push', options: { dir: 'l' } } },
    { type: 'tags.change', shapeId: '2', tags: { SOURCE: 'Budget.xlsx' } },
  ].map(operation => ({ slideIndex: 0, ...operation }));
  const { bytes } = await applyPptxEdits(slideFile([box(2, ['one'])]), operations as never, {
    stamp: { at: new Date(0), by: 'Ann' },
  });
  // Tags, transition and animations follow the shapes in this order, and the slide has no notes or
  // comments that would come after them.
  const [tags, ...lines] = deckText(bytes).slice(-3);
  assert.equal(tags, 'Tags of programs: shape 2: SOURCE=Budget.xlsx');
  assert.match(lines[0]!, /^Transition: push, dir l/);
  assert.equal(lines[1], 'Animations by their places: 0: Fade In, shape 2, on click, 0.5 s');
});

test('links are told with what carries them', () => {
  const links = shapeLinks({
    hyperlink: { kind: 'slide', slideIndex: 2 },
    hoverHyperlink: { kind: 'jump', jump: 'nextslide' },
    textLines: [
      { text: 'a', level: 0, runs: [{ text: 'a', hyperlink: { kind: 'url', url: 'https://a.com' } }] },
    ],
  });
  // Slide index 2 is told as slide 3; the index itself appears only in slide headings.
  assert.equal(links, ' [links: shape click → slide 3; shape mouse-over → nextslide; "a" → https://a.com]');
  assert.equal(shapeLinks({}), '');
});

test('a text for a placeholder that the layout lacks is refused before anything is lost', () => {
  const builder = new PptxBuilder(new LazyPartMap(slideFile([''])));
  const insert = {
    type: 'deck.insertSlide',
    slideIndex: 0,
    insertIndex: 0,
    placeholderText: { nonsense: 'x' },
  };
  // The key is reported as a message in a list, not thrown, and the message names the operation by
  // its place.
  assert.match(
    unknownPlaceholderKeys(builder, [insert])[0]!,
    /^operations\[0\]: layout ".*" has no placeholder "nonsense"/,
  );
});
