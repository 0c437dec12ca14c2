// A page with what was said about it: a smaller copy of the page, and beside it the balloons. Others stay as they are.
import { placedOnPage } from '#painting/scene/place-primitive.ts';
import type { Box, Primitive, Scene } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { type PaperBalloon, type PlacedBalloon, padding, placeBalloons } from './place-balloons.ts';

/** The page's share of the paper's width. */
const scale = 0.74;
const margin = 18;

interface PaperSize {
  readonly width: number;
  readonly height: number;
}

export interface BalloonSheet {
  /** The page that it shows; nothing for a sheet that holds only what found no room before. */
  readonly page?: number;
  readonly size: PaperSize;
  readonly balloons: readonly PlacedBalloon[];
}

/** Which balloons stand on which sheet of paper. Behind the last page come as many sheets as the rest takes. */
export function balloonSheets(
  pages: readonly (PaperSize & { readonly balloons: readonly PaperBalloon[] })[],
  measure: TextMeasurer,
): readonly BalloonSheet[] {
  const sheets: BalloonSheet[] = [];
  let left: readonly PaperBalloon[] = [];
  const fill = (size: PaperSize, balloons: readonly PaperBalloon[], page?: number) => {
    const column = { width: columnOf(size).width, top: margin, bottom: size.height - margin };
    const result = placeBalloons([...left, ...balloons], column, y => heightOnSheet(size, y), measure);
    left = result.left;
    sheets.push({ size, balloons: result.placed, ...(page !== undefined && { page }) });
  };
  for (const [page, { balloons, ...size }] of pages.entries()) fill(size, balloons, page);
  while (left.length > 0) fill(sheets.at(-1)!.size, []);
  return sheets;
}

const topOf = ({ height }: PaperSize) => (height * (1 - scale)) / 2;

/** Where a height of the page stands on paper that shows it smaller. */
const heightOnSheet = (size: PaperSize, y: number): number => y * scale + topOf(size);

/** Where a height of the page stands on its sheet. */
export const heightOn = ({ size, balloons }: BalloonSheet, y: number): number =>
  balloons.length > 0 ? heightOnSheet(size, y) : y;

const columnOf = ({ width }: PaperSize): Pick<Box, 'x' | 'width'> => ({
  x: width * scale + 6,
  width: width * (1 - scale) - 6 - margin,
});

/** `own` is the page as it prints alone. */
export function balloonScene({ size, balloons }: BalloonSheet, own: Scene | undefined): Scene {
  if (own && balloons.length === 0) return own;
  const top = topOf(size);
  const page = own?.primitives.map(each => placedOnPage(each, scale, 0, top)) ?? [];
  const area: Primitive = {
    kind: 'rect',
    x: size.width * scale,
    y: 0,
    width: size.width * (1 - scale),
    height: size.height,
    fill: '#f2f2f2',
  };
  const { x, width } = columnOf(size);
  return {
    ...size,
    units: 'pt',
    diagnostics: own?.diagnostics ?? [],
    primitives: [area, ...page, ...balloons.flatMap(balloon => drawn(balloon, x, width, top))],
  };
}

function drawn(balloon: PlacedBalloon, x: number, width: number, pageTop: number): readonly Primitive[] {
  const { at, top, height, color, lines } = balloon;
  const line = { kind: 'line', color, width: 0.5, dash: [2, 1.5] } as const;
  const [startX, startY] = at ? [at.x * scale, at.y * scale + pageTop] : [];
  const knee = x - 12;
  const primitives: Primitive[] =
    startX === undefined || startY === undefined
      ? []
      : [
          { ...line, x1: startX, y1: startY, x2: knee, y2: startY },
          { ...line, x1: knee, y1: startY, x2: x, y2: top + 8 },
        ];
  primitives.push({
    kind: 'rect',
    x,
    y: top,
    width,
    height,
    fill: '#ffffff',
    stroke: color,
    strokeWidth: 0.5,
  });
  let y = top + padding;
  for (const { pieces, ascent, descent } of lines) {
    for (const { text, font, x: offset } of pieces)
      primitives.push({ kind: 'text', x: x + padding + offset, y: y + ascent, text, font });
    y += ascent + descent;
  }
  return primitives;
}
