// Several slides on one sheet of paper.
import type { Box, Primitive, Scene } from '#types/scene.ts';
import { fittedBox, placeScene } from './place-scene.ts';

export interface Paper {
  /** Points. */
  readonly width: number;
  readonly height: number;
}

/** Columns and rows by the number of slides on a page. */
const grids: Readonly<Record<number, readonly [columns: number, rows: number]>> = {
  1: [1, 1],
  2: [1, 2],
  3: [2, 3],
  4: [2, 2],
  6: [2, 3],
  9: [3, 3],
};

export const handoutSizes: readonly number[] = Object.keys(grids).map(Number);

const margin = 36;
const gap = 24;
const ruleStep = 22;

export const emptyPage = ({ width, height }: Paper, primitives: readonly Primitive[]): Scene => ({
  width,
  height,
  units: 'pt',
  primitives,
  diagnostics: [],
});

/**
 * `slides` are those of this page. Three to a page leave room beside each, or below it on paper that lies, for what people
 * write down.
 */
export function handoutPage(slides: readonly Scene[], perPage: number, paper: Paper): Scene {
  const grid = grids[perPage] ?? [1, 1];
  const isLying = paper.width > paper.height;
  const [columns, rows] = isLying ? (grid.toReversed() as [number, number]) : grid;
  const width = (paper.width - 2 * margin - (columns - 1) * gap) / columns;
  const height = (paper.height - 2 * margin - (rows - 1) * gap) / rows;
  const hasRules = perPage === 3;
  return emptyPage(
    paper,
    slides.flatMap((slide, index) => {
      const place = hasRules && !isLying ? index * columns : index;
      const [column, row] = [place % columns, Math.floor(place / columns)];
      const room = { x: margin + column * (width + gap), y: margin + row * (height + gap), width, height };
      const beside = isLying ? { ...room, y: room.y + height + gap } : { ...room, x: room.x + width + gap };
      return [...placeScene(slide, fittedBox(slide, room)), ...(hasRules ? rules(beside) : [])];
    }),
  );
}

function rules({ x, y, width, height }: Box): Primitive[] {
  const count = Math.floor(height / ruleStep);
  return Array.from({ length: count }, (_, index): Primitive => {
    const at = y + (index + 1) * ruleStep;
    return { kind: 'line', x1: x, y1: at, x2: x + width, y2: at, color: '#808080', width: 0.5 };
  });
}
