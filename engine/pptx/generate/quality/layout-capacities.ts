// How much text the placeholders of layouts hold, so that nobody has to find out by writing too much.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { computeCharCapacity } from './text-capacity.ts';

const written = new Set(['TITLE', 'CENTER_TITLE', 'SUBTITLE', 'BODY', 'OBJECT']);

/** By the numbers of a layout's placeholders; the deck is to be read in points. */
export const layoutCapacities =
  ({ layouts }: Pick<DeckModel, 'layouts'>) =>
  (layoutPath: string): ReadonlyMap<number, number> => {
    const shapes = layouts.find(({ partPath }) => partPath === layoutPath)?.ownShapes ?? [];
    return new Map(
      shapes
        .filter(({ placeholderType = '' }) => written.has(placeholderType))
        .map(shape => [shape.placeholderIdx ?? 0, roughly(capacityOf(shape))]),
    );
  };

function capacityOf(shape: SlideShape): number {
  const [level] = shape.placeholderLevelStyles ?? [];
  const { marginLeftPt, marginRightPt, marginTopPt, marginBottomPt, width, height } = shape;
  return computeCharCapacity({
    fontName: level?.fontName ?? shape.fontName ?? 'Arial',
    fontPt: level?.fontSize ?? shape.fontSizePt ?? 18,
    bold: level?.bold ?? shape.fontBold ?? false,
    innerWidthPt: width - marginLeftPt - marginRightPt,
    innerHeightPt: height - marginTopPt - marginBottomPt,
    outerHeightPt: height,
    lineSpacingPct: level?.lineSpacingPct ?? 100,
  });
}

/** An estimate is no exact number. */
const roughly = (count: number) =>
  count < 100 ? Math.round(count / 5) * 5 || 5 : Math.round(count / 50) * 50;
