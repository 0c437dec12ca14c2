// The lines of a table. Two cells share the line between them: it is drawn once, by the cell that says most about it.
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Outline } from '#drawing/model/paint.ts';
import { compoundBands } from '#painting/shapes/compound-lines.ts';
import { strokeOf } from '#painting/shapes/line-paint.ts';
import type { SlideTableBorder, SlideTableCell } from '#pptx/deck-model/table.ts';
import type { Box, PathCommand, PathPrimitive } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';
import type { CellSide, CellStyle, StyledLine } from './cell-style.ts';

/** A line's color, width and kind; nothing where a side was switched off. */
interface CellLine {
  /**
   * A line without an outline still takes part by its rank and can suppress a neighbor's line.
   * That differs from no `CellLine` at all, which leaves the side to the neighbor.
   */
  readonly outline?: Outline;
  /** Explicit lines are above those of the style. */
  readonly rank: number;
}

type Segment = readonly [x1: number, y1: number, x2: number, y2: number];

/**
 * Ranks of style lines are places in the short list of parts that reach a cell, so they stay far
 * below this.
 */
const ownRank = 1000;
/**
 * One less is the rank of a side that the cell switches off, which counts as the cell's own word
 * too.
 */
const isOwn = ({ rank }: CellLine): boolean => rank >= ownRank - 1;

function ownLine(cell: SlideTableCell, side: CellSide): CellLine | undefined {
  const border = {
    left: cell.borderLeft,
    right: cell.borderRight,
    top: cell.borderTop,
    bottom: cell.borderBottom,
  }[side];
  // A stated width of 0 ranks as high as a drawn line and so wipes out the side. `borderNone`
  // ranks one lower: between two rows, a line stated by the other cell still wins over it.
  if (border) return border.widthPt === 0 ? { rank: ownRank } : { outline: outlineOf(border), rank: ownRank };
  return cell.borderNone[side] ? { rank: ownRank - 1 } : undefined;
}

/**
 * Transparency becomes a suffix of the color in 100,000ths of opacity: 0.25 gives `|alpha=75000`.
 * Absent values are left out rather than set to undefined.
 */
const outlineOf = ({
  color = '#000000',
  widthPt,
  transparency,
  dashStyle,
  cap,
  compound,
}: SlideTableBorder): Outline => ({
  color: transparency ? `${color}|alpha=${Math.round((1 - transparency) * 100_000)}` : color,
  ...(widthPt !== undefined && { widthPt }),
  ...(dashStyle && { dashStyle }),
  ...(cap && { lineCap: cap }),
  ...(compound && { compound }),
});

const styledLine = ({ line, rank }: StyledLine): CellLine => {
  // The rank survives without an outline, so a narrower part of the style can take away a line
  // that a wider part gives the neighbor.
  if (line.none || line.color === undefined) return { rank };
  const { color, widthEmu, dash, compound } = line;
  return {
    rank,
    outline: {
      color,
      ...(widthEmu !== undefined && { widthPt: widthEmu / emuPerPoint }),
      ...(dash && { dashStyle: dash }),
      ...(compound && { compound }),
    },
  };
};

/**
 * The cell's own word replaces the style's line as a whole; width and color of the two are never
 * mixed.
 */
function lineOf(cell: SlideTableCell, style: CellStyle, side: CellSide): CellLine | undefined {
  const styled = style.sides[side];
  return ownLine(cell, side) ?? (styled && styledLine(styled));
}

/** What a cell says of a side, by itself or by its style; nothing where no line is. */
export const lineOfSide = (cell: SlideTableCell, style: CellStyle, side: CellSide): Outline | undefined =>
  lineOf(cell, style, side)?.outline;

/**
 * Sides run downward or to the right. Cutting, keys and joining rely on this: the same side walked
 * backward would get another key and be drawn twice.
 */
const sidesOf = ({ x, y, width, height }: Box): readonly (readonly [CellSide, Segment])[] => [
  ['left', [x, y, x, y + height]],
  ['right', [x + width, y, x + width, y + height]],
  ['top', [x, y, x + width, y]],
  ['bottom', [x, y + height, x + width, y + height]],
];

/** Gathers the lines of all cells and draws each once. */
export class TableBorders {
  /**
   * By the rounded ends of the piece, so that two neighbors meet under one key.
   */
  readonly #lines = new Map<string, { readonly segment: Segment; readonly line: CellLine }>();
  /**
   * No other cell shares a diagonal, so these skip the contest by rank and aren't cut.
   */
  readonly #diagonals: { readonly segment: Segment; readonly outline: Outline }[] = [];
  readonly #xs: readonly number[];
  readonly #ys: readonly number[];

  /** Long sides are cut at the edges of the grid, so that each neighbor is met. */
  constructor(xs: readonly number[], ys: readonly number[]) {
    this.#xs = xs;
    this.#ys = ys;
  }

  /**
   * The order of the calls matters: at equal rank the later cell wins, except on upright sides
   * that an earlier cell has settled itself. The box has to be in the coordinates of `#xs` and
   * `#ys`.
   */
  add(cell: SlideTableCell, style: CellStyle, box: Box): void {
    for (const [side, segment] of sidesOf(box)) {
      const line = lineOf(cell, style, side);
      if (line) for (const piece of this.#pieces(segment)) this.#offer(piece, line, side);
    }
    const { x, y, width, height } = box;
    const down = cell.borderDiagonalDown;
    const up = cell.borderDiagonalUp;
    if (down) this.#diagonals.push({ segment: [x, y, x + width, y + height], outline: outlineOf(down) });
    if (up) this.#diagonals.push({ segment: [x, y + height, x + width, y], outline: outlineOf(up) });
  }

  /**
   * A side from 0 to 100 beside rows that meet at 40 becomes 0 to 40 and 40 to 100, and each piece
   * can then be won by another cell.
   */
  #pieces([x1, y1, x2, y2]: Segment): Segment[] {
    const isUpright = x1 === x2;
    const [from, to] = isUpright ? [y1, y2] : [x1, x2];
    // The margin keeps the side's own ends out of the cuts, which would otherwise leave pieces of
    // no length.
    const cuts = (isUpright ? this.#ys : this.#xs).filter(at => at > from + 0.01 && at < to - 0.01);
    const places = [from, ...cuts, to];
    return places.slice(1).map((end, index): Segment => {
      const start = places[index]!;
      return isUpright ? [x1, start, x1, end] : [start, y1, end, y1];
    });
  }

  /** Where two cells beside each other both say what is between them, the first one is right. */
  #offer(segment: Segment, line: CellLine, side: CellSide): void {
    // Two decimals absorb the rounding of sums: 33.3333 and 33.3334 both become 33.33.
    const key = segment.map(value => value.toFixed(2)).join();
    const known = this.#lines.get(key);
    if (known && isOwn(known.line) && (side === 'left' || side === 'right')) return;
    // Equal ranks go to the newcomer. A line without an outline replaces a known one as well,
    // which is how a side gets switched off.
    if (!known || line.rank >= known.line.rank) this.#lines.set(key, { segment, line });
  }

  /** Neighboring pieces of one look are drawn as one line, so that their ends don't show. */
  primitives(colors: ColorsBySlot): PathPrimitive[] {
    const looks = new Map<string, { readonly outline: Outline; readonly segments: Segment[] }>();
    // Switched-off sides are dropped only now, since until here they had to hold their place
    // against the neighbors.
    const drawn = [...this.#lines.values()].flatMap(({ segment, line }) =>
      line.outline ? [{ segment, outline: line.outline }] : [],
    );
    for (const { segment, outline } of [...drawn, ...this.#diagonals]) {
      const key = JSON.stringify(outline);
      const look = looks.get(key) ?? { outline, segments: [] };
      looks.set(key, look);
      look.segments.push(segment);
    }
    return [...looks.values()].flatMap(({ outline, segments }) => linesOf(joined(segments), outline, colors));
  }
}

function joined(segments: readonly Segment[]): Segment[] {
  const sorted = [...segments].sort((a, b) => a[0] - b[0] || a[1] - b[1]);
  const lines: Segment[] = [];
  // Uprights go by column and then downward, level lines by row and then to the right. Pieces that
  // continue each other thus follow directly, and comparing with the last line is enough.
  const uprightFirst = [
    ...sorted.filter(([x1, , x2]) => x1 === x2),
    ...byRow(sorted.filter(([x1, , x2]) => x1 !== x2)),
  ];
  for (const segment of uprightFirst) {
    const last = lines.at(-1);
    const goesOn =
      last &&
      Math.abs(last[2] - segment[0]) < 0.01 &&
      Math.abs(last[3] - segment[1]) < 0.01 &&
      sameWay(last, segment);
    // Keeps the start and moves the end: 0 to 40 and 40 to 100 become 0 to 100.
    if (goesOn) lines[lines.length - 1] = [last[0], last[1], segment[2], segment[3]];
    else lines.push(segment);
  }
  return lines;
}

const byRow = (segments: readonly Segment[]) => [...segments].sort((a, b) => a[1] - b[1] || a[0] - b[0]);

/**
 * Without this, an upright line that ends where a level one begins would be merged with it into a
 * slanted one. Diagonals are neither upright nor level and stay separate.
 */
const sameWay = ([a, b, c, d]: Segment, [e, f, g, h]: Segment): boolean =>
  (a === c && e === g) || (b === d && f === h);

function linesOf(segments: readonly Segment[], outline: Outline, colors: ColorsBySlot): PathPrimitive[] {
  const stroke = strokeOf(outline, colors);
  if (!stroke) return [];
  // One path for each band of a compound line, holding all segments of that look. A stroke that
  // states no width counts as 0.75 points.
  return compoundBands(outline.compound, stroke.strokeWidth ?? 0.75).map(({ offset, width }) => ({
    kind: 'path',
    x: 0,
    y: 0,
    width: 0,
    height: 0,
    commands: segments.flatMap(segment => commandsOf(shifted(segment, offset))),
    ...stroke,
    strokeWidth: width,
  }));
}

const commandsOf = ([x1, y1, x2, y2]: Segment): PathCommand[] => [
  ['M', x1, y1],
  ['L', x2, y2],
];

/**
 * Moves the segment sideways, at a right angle to its direction. With an offset of 2, a line
 * running right moves down by 2 and one running down moves left by 2.
 */
function shifted([x1, y1, x2, y2]: Segment, offset: number): Segment {
  if (offset === 0) return [x1, y1, x2, y2];
  // A segment of no length would divide by zero; with 1 instead it simply stays in place.
  const length = Math.hypot(x2 - x1, y2 - y1) || 1;
  const [dx, dy] = [(-(y2 - y1) / length) * offset, ((x2 - x1) / length) * offset];
  return [x1 + dx, y1 + dy, x2 + dx, y2 + dy];
}
