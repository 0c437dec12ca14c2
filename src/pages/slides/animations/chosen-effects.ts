// The effects that commands are about: the one chosen in the list, else those of the selected shapes.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { blockAt } from '#pptx/animations/blocks.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';

interface Chosen {
  readonly slide: string;
  readonly place: number;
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
  const { slide, place } = chosen.get(view) ?? {};
  const one = slide === view.slide?.partPath ? own.filter(each => each.place === place) : [];
  // That a click on a film plays it is no effect to a person who selects the film.
  return one.length > 0 ? one : own.filter(({ effect }) => effect.trigger !== effect.shapeId);
}

/** Where the chosen effects play as one, that block's first place and the one behind it. */
export function chosenBlock(view: SlideEditor): readonly [from: number, to: number] | undefined {
  const places = chosenEffects(view).map(({ place }) => place);
  if (places.length === 0) return undefined;
  const [from, to] = blockAt(view.slide?.animations ?? [], places[0]!);
  return places.every(place => place >= from && place < to) ? [from, to] : undefined;
}

/** Chooses an effect, and selects what it is about. */
export function chooseEffect(view: SlideEditor, place: number): void {
  const { slide } = view;
  const effect = slide?.animations?.[place];
  if (!slide || !effect) return;
  chosen.set(view, { slide: slide.partPath, place });
  view.select({ shapes: slide.shapes.some(({ id }) => id === effect.shapeId) ? [effect.shapeId] : [] });
}
