// Puts what the deck's thread answers into the deck that the page shows. Records that say the same stay the same
// objects, so that what was drawn of them stays too.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide, SlideLayout } from '#pptx/deck-model/slide.ts';
import type { DeckChange } from '#pptx/editor/deck-change.ts';

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

/** The deck after a change. `shown` is what the page shows already, some of it before the answer came. */
export function mergeChange(before: DeckModel, change: DeckChange, shown: DeckModel): DeckModel {
  const known = new Map(before.slides.map(slide => [slide.partPath, slide]));
  const drawn = new Map(shown.slides.map(slide => [slide.partPath, slide]));
  const slides = change.slides.map((slide, index) => {
    if (typeof slide !== 'string') {
      const next = keepDrawn(slide, drawn.get(slide.partPath));
      // What lies beneath the slide may have changed, and it is drawn anew.
      return change.deck ? { ...next } : next;
    }
    const old = known.get(slide);
    if (old === undefined) throw new Error(`The deck has no slide ${slide}`);
    return old.index === index ? old : { ...old, index };
  });
  if (!change.deck) return { ...before, slides };
  return { ...change.deck, layouts: readLayouts(before.layouts, change.deck.layouts), slides };
}

/** The deck after a later step, once the one before it is answered: what that step leaves as it is shows the answer, too. */
export function withAnswer(later: DeckModel, foreseen: DeckModel, answer: DeckModel): DeckModel {
  if (later === foreseen) return answer;
  const answers = new Map(foreseen.slides.map((slide, index) => [slide, answer.slides[index]]));
  const slides = later.slides.map(slide => answers.get(slide) ?? slide);
  return slides.every((slide, index) => slide === later.slides[index]) ? later : { ...later, slides };
}

function keepDrawn(slide: Slide, old: Slide | undefined): Slide {
  if (old === undefined) return slide;
  const byId = new Map(old.shapes.map(shape => [shape.id, shape]));
  const shapes = slide.shapes.map((shape): SlideShape => {
    const drawn = byId.get(shape.id);
    return drawn && isSame(drawn, shape) ? drawn : shape;
  });
  const isUnchanged =
    shapes.length === old.shapes.length && shapes.every((shape, index) => shape === old.shapes[index]);
  const next = { ...slide, shapes: isUnchanged ? old.shapes : shapes };
  return isUnchanged && isSame({ ...old, shapes: [] }, { ...next, shapes: [] }) ? old : next;
}

/** Layouts that were read once aren't forgotten because a later answer leaves them for later. */
function readLayouts(before: readonly SlideLayout[], after: readonly SlideLayout[]): readonly SlideLayout[] {
  const known = new Map(before.map(layout => [layout.partPath, layout]));
  return after.map(layout => {
    const old = known.get(layout.partPath);
    return layout.lazy && old && !old.lazy ? { ...old, id: layout.id } : layout;
  });
}

/** All slides were read: those that stand in the deck as stubs take their place. */
export function withReadSlides(deck: DeckModel, whole: DeckModel): DeckModel {
  const read = new Map(whole.slides.map(slide => [slide.partPath, slide]));
  const slides = deck.slides.map(slide => {
    const full = slide.stub && read.get(slide.partPath);
    return full ? { ...full, index: slide.index } : slide;
  });
  return { ...deck, slides, layouts: readLayouts(whole.layouts, deck.layouts) };
}
