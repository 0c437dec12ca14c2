// The lines to which a person aligns shapes, in points.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckGuide } from '#pptx/deck-model/guides.ts';
import type { SlideLayout } from '#pptx/deck-model/slide.ts';
import type { OperationTarget } from '#pptx/edit/batch/operation.ts';
import type { Box } from '#types/scene.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';

export interface PlacedGuide {
  /** The axis on which it has its place: an upright guide stands somewhere along `x`. */
  readonly along: 'x' | 'y';
  readonly at: number;
  readonly color?: string;
}

/** The guides that a person sees on a slide, a layout or a master. */
export interface SeenGuides {
  readonly own: readonly PlacedGuide[];
  /** Of the layout and master below; they are pulled there. */
  readonly below: readonly PlacedGuide[];
  /** Where the own ones are kept; nothing for the presentation. */
  readonly target?: OperationTarget;
}

type Deck = Pick<DeckModel, 'guides' | 'dimensions'>;

/** Slides show the guides of the presentation, and masters and layouts their own. */
export function guidesSeen({ editor: { deck }, slide, showsMasters }: SlideEditor): SeenGuides {
  const { dimensions } = deck;
  const of = (layer: Pick<SlideLayout, 'guides'> | undefined) =>
    layer?.guides?.length ? guidesOf({ guides: layer.guides, dimensions }) : [];
  if (!showsMasters) {
    const { layout, master } = slide ? surroundingsOf(deck, slide) : {};
    return { own: guidesOf(deck), below: [...of(layout), ...of(master)] };
  }
  const partPath = slide?.partPath ?? '';
  const layout = deck.layouts.find(each => each.partPath === partPath);
  const master = deck.masters.find(({ id }) => id === (layout?.masterId ?? partPath));
  const { guides } = layout ?? master ?? {};
  return {
    own: guidesOf({ dimensions, ...(guides && { guides }) }),
    below: layout ? of(master) : [],
    target: { kind: layout ? 'layout' : 'master', partPath },
  };
}

/** Those of the presentation. One without any begins with its middles: many programs store an empty list from the start. */
export function guidesOf({ guides, dimensions: { width, height } }: Deck): readonly PlacedGuide[] {
  if (!guides?.length)
    return [
      { along: 'x', at: width / 2 },
      { along: 'y', at: height / 2 },
    ];
  return guides.map(({ orientation, position, color }) => ({
    along: orientation === 'vertical' ? 'x' : 'y',
    at: position,
    ...(color && { color }),
  }));
}

/** As the presentation keeps them. */
export const keptGuides = (guides: readonly PlacedGuide[]): readonly DeckGuide[] =>
  guides.map(({ along, at, color }) => ({
    orientation: along === 'x' ? 'vertical' : 'horizontal',
    position: at,
    ...(color && { color }),
  }));

/** As boxes without a width or height, to which shapes are caught. */
export function guideBoxes(view: SlideEditor): readonly Box[] {
  const { own, below } = guidesSeen(view);
  const { width, height } = view.deck.dimensions;
  return [...own, ...below].map(({ along, at }) =>
    along === 'x' ? { x: at, y: 0, width: 0, height } : { x: 0, y: at, width, height: 0 },
  );
}

/** The guide that lies that near to a place. */
export const guideNear = (
  guides: readonly PlacedGuide[],
  place: { readonly x: number; readonly y: number },
  reach: number,
): PlacedGuide | undefined => guides.find(({ along, at }) => Math.abs(place[along] - at) <= reach);
