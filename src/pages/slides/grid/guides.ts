// The lines to which a person aligns shapes, in the deck's unit.
import type { DeckGuide, DeckModel } from '#pptx/deck-model/deck.ts';
import type { Box } from '#types/scene.ts';
import { pixelsPerPoint } from '#types/units.ts';

export interface PlacedGuide {
  /** The axis on which it has its place: an upright guide stands somewhere along `x`. */
  readonly along: 'x' | 'y';
  readonly at: number;
  readonly color?: string;
}

type Deck = Pick<DeckModel, 'guides' | 'dimensions'>;

/** Those of the presentation. One without any begins with its middles: many programs store an empty list from the start. */
export function guidesOf({ guides, dimensions: { width, height } }: Deck): readonly PlacedGuide[] {
  if (!guides?.length)
    return [
      { along: 'x', at: width / 2 },
      { along: 'y', at: height / 2 },
    ];
  return guides.map(({ orientation, position, color }) => ({
    along: orientation === 'vertical' ? 'x' : 'y',
    at: position * pixelsPerPoint,
    ...(color && { color }),
  }));
}

/** As the presentation keeps them. */
export const keptGuides = (guides: readonly PlacedGuide[]): readonly DeckGuide[] =>
  guides.map(({ along, at, color }) => ({
    orientation: along === 'x' ? 'vertical' : 'horizontal',
    position: at / pixelsPerPoint,
    ...(color && { color }),
  }));

/** As boxes without a width or height, to which shapes are caught. */
export const guideBoxes = (deck: Deck): readonly Box[] =>
  guidesOf(deck).map(({ along, at }) =>
    along === 'x'
      ? { x: at, y: 0, width: 0, height: deck.dimensions.height }
      : { x: 0, y: at, width: deck.dimensions.width, height: 0 },
  );

/** The guide that lies that near to a place. */
export const guideNear = (
  guides: readonly PlacedGuide[],
  place: { readonly x: number; readonly y: number },
  reach: number,
): PlacedGuide | undefined => guides.find(({ along, at }) => Math.abs(place[along] - at) <= reach);
