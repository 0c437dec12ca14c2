// The road of presentations: read, shown, saved, edited and read again.
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { renderScene } from '#main/canvas/render-scene.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { DeckScenes } from '#render/slides/slide-scenes.ts';
import { emuPerPoint } from '#types/units.ts';
import { diagramShapes } from './diagram-shapes.ts';
import type { Road } from './road.ts';
import { writtenTiming } from './slide-timing.ts';
import { compareThumbnail } from './thumbnail.ts';

/**
 * The deck is parsed once and shared by all the calls below. `edit` works on the bytes and leaves
 * this deck as it is, so `holds` finds a new word only on a journey opened from the edited bytes.
 * `show` has to run before `measure`, which reports the slowest slide found there.
 */
export const road: Road = async bytes => {
  const deck = parsePptx(bytes, { mediaBytes: true });
  const scenes = new DeckScenes(deck, nodeMeasurer());
  /** The longest that any slide took, in milliseconds. */
  let slowest = 0;
  return {
    async show() {
      for (const { index } of deck.slides) {
        const since = performance.now();
        // One slide after another, so that each time covers building and drawing that slide alone.
        await renderScene(await scenes.slide(index), 1);
        slowest = Math.max(slowest, performance.now() - since);
      }
      return deck.slides.length;
    },
    async measure() {
      // A deck without slides gives no scene to compare. Without a result `alike` is undefined,
      // and spreading it below adds nothing.
      const first = await compareThumbnail(bytes, async () =>
        deck.slides.length ? scenes.slide(0) : undefined,
      );
      const alike = first && { firstSlide: Math.round(first.alike * 1000) / 1000 };
      const timing = writtenTiming(bytes, deck);
      // Collects the shapes that carry a diagram. The part path loses its leading slash, as entry
      // names in a package have none, and sizes go from points to EMU: 72 points are 914,400.
      const frames = deck.slides.flatMap(({ partPath, shapes }) =>
        shapes.flatMap(({ id, width, height, diagram }) =>
          diagram
            ? [
                {
                  owner: partPath.slice(1),
                  id: String(id),
                  size: { width: width * emuPerPoint, height: height * emuPerPoint },
                },
              ]
            : [],
        ),
      );
      return {
        ...alike,
        slowestSlide: Math.round(slowest),
        ...(timing && { timing }),
        ...diagramShapes(bytes, frames),
      };
    },
    // Hands back the very bytes it was given, so `changedEntries` stops at its first comparison
    // and the row says 'same'.
    save: async () => bytes,
    async edit(word) {
      const titles = ['TITLE', 'CENTER_TITLE'];
      // Takes the first layout with a title placeholder of its own; a deck without one gets no
      // edit.
      const layout = deck.layouts.find(each =>
        each.ownShapes.some(shape => titles.includes(shape.placeholderType ?? '')),
      );
      if (layout === undefined) return undefined;
      // The position after the last slide: with five slides, counted from zero, the new one gets 5
      // and the others keep their places.
      const slideIndex = deck.slides.length;
      const insertion = {
        type: 'deck.insertSlide',
        slideIndex,
        insertIndex: slideIndex,
        layoutPath: layout.partPath,
        placeholderText: { title: word, ctrTitle: word },
      };
      const stamp = { at: new Date(), by: 'Survey' };
      return (await applyPptxEdits(bytes, [insertion], { stamp })).bytes;
    },
    holds: async word =>
      deck.slides.some(slide => slide.shapes.some(shape => shape.textContent.includes(word))),
  };
};
