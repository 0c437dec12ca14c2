// The effects that commands are about: those chosen in the list, else all of the selected shapes.
import type { SlideSelection } from '#pages/slides/shapes/selection.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { blockAt } from '#pptx/animations/blocks.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';

interface Chosen {
  /** Whoever selects something else chooses nothing of it yet. */
  readonly selection: SlideSelection;
  readonly places: readonly number[];
}

const chosen = new WeakMap<SlideEditor, Chosen>();

/** An effect and its place among those of its slide. */
export interface PlacedEffect {
  readonly effect: AnimationEffect;
  readonly place: number;
}

export const canChangeAnimations = ({ slide, readOnly }: SlideEditor): boolean =>
  slide !== undefined && !readOnly && !slide.animationsFixed;

export function effectsOf(view: SlideEditor): readonly PlacedEffect[] {
  return (view.slide?.animations ?? []).map((effect, place) => ({ effect, place }));
}

export function chosenEffects(view: SlideEditor): readonly PlacedEffect[] {
  const ids = new Set(view.selected.map(({ id }) => id));
  const own = effectsOf(view).filter(({ effect }) => ids.has(effect.shapeId));
  const places = placesInList(view);
  const some = own.filter(({ place }) => places.includes(place));
  // That a click on a film plays it is no effect to a person who selects the film.
  return some.length > 0 ? some : own.filter(({ effect }) => effect.trigger !== effect.shapeId);
}

/** The places of the effects that were chosen one by one, and not with their shape. */
export function placesInList(view: SlideEditor): readonly number[] {
  const { selection, places = [] } = chosen.get(view) ?? {};
  return selection === view.selection ? places : [];
}

/** Where the chosen effects play as one, that block's first place and the one behind it. */
export function chosenBlock(view: SlideEditor): readonly [from: number, to: number] | undefined {
  const places = chosenEffects(view).map(({ place }) => place);
  if (places.length === 0) return undefined;
  const [from, to] = blockAt(view.slide?.animations ?? [], places[0]!);
  return places.every(place => place >= from && place < to) ? [from, to] : undefined;
}

/** Chooses effects, and selects what they are about. */
export function chooseEffects(view: SlideEditor, places: readonly number[]): void {
  const effects = places.flatMap(place => view.slide?.animations?.[place] ?? []);
  if (effects.length === 0) return;
  const ids = new Set(effects.map(({ shapeId }) => shapeId));
  const selection = { shapes: [...ids].filter(id => view.slide?.shapes.some(shape => shape.id === id)) };
  chosen.set(view, { selection, places });
  view.select(selection);
}
