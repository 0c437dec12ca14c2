// Surfaces over a grid of categories and series, colored by their height.
import { type SurfaceBand, surfaceBands } from '#charts/layout/surface-bands.ts';
import type { PaintTools } from '#charts/marks/group-painter.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import type { Point } from '#charts/paint/brush.ts';
import type { Outline } from '#drawing/model/paint.ts';
import type { PathCommand } from '#types/scene.ts';
import { flatHeight, usualHeight } from './box-room.ts';
import type { SpacePoint } from './camera.ts';
import type { Space } from './space.ts';

/** A corner of the surface, with its value. */
interface Corner extends SpacePoint {
  /**
   * Kept beside y because bands are cut by value, while y is already scaled to the box, held
   * within its bounds and turned round on a reversed axis.
   */
  readonly value: number;
}

/**
 * The grid becomes triangles in space, pieceIn cuts these into the part that lies in a band, and
 * the corners that remain are projected to the page. Wireframes get one path for each band, drawn
 * without sorting by depth.
 */
export function paintSurface(group: ChartGroup, space: Space, tools: PaintTools): void {
  const { brush, chart, looks, format } = tools;
  const bands = surfaceBands(chart, group, looks, format);
  const cells = cellsOf(group, space);
  const paint = () => {
    if (group.surface?.isWireframe) {
      for (const band of bands) brush.path(wiresOf(cells, band, space), { line: lineOf(band) });
      return;
    }
    // Nearer facets have to come later, since they cover what was painted before them.
    for (const facet of furthestFirst(cells.flat(), space)) {
      for (const band of bands) {
        const piece = pieceIn(facet, band);
        // A facet wholly outside the band leaves no corners. The light is taken from the whole
        // facet, not the piece, so the bands on one slope are shaded alike.
        if (piece.length >= 3) brush.polygon(piece.map(space.project), shaded(band.look, facet, space));
      }
    }
  };
  brush.within(`group:${chart.groups.indexOf(group)}`, paint);
}

/** The borders of the cells within a band, and its own ones. */
function wiresOf(
  cells: readonly (readonly Facet[])[],
  band: SurfaceBand,
  { project }: Space,
): readonly PathCommand[] {
  // Neighboring cells share borders. One map for the whole band keeps such a line from being drawn
  // twice.
  const drawn = new Map<string, readonly [Point, Point]>();
  for (const facets of cells) {
    const own = new Map<string, readonly [Point, Point]>();
    for (const piece of facets.map(facet => pieceIn(facet, band).map(project))) {
      if (piece.length < 3) continue;
      for (const [at, end] of piece.entries()) {
        // For the first corner this is the last one, which closes the outline.
        const start = piece.at(at - 1)!;
        // Sorting the two ends makes the key the same in either direction: the halves of a cell
        // run along their common line in opposite ways. Rounding to two decimals lets ends match
        // that differ by a trace of arithmetic.
        const key = [start, end]
          .map(({ x, y }) => `${x.toFixed(2)} ${y.toFixed(2)}`)
          .toSorted()
          .join(' ');
        // Both halves of a cell have the line between them, which is none of its borders.
        if (!own.delete(key)) own.set(key, [start, end]);
      }
    }
    for (const [key, line] of own) drawn.set(key, line);
  }
  return [...drawn.values()].flatMap(([start, end]): PathCommand[] => [
    ['M', start.x, start.y],
    ['L', end.x, end.y],
  ]);
}

/** Finer grids than that are drawn from some of their points. */
const mostCells = 20_000;

type Facet = readonly Corner[];

/** Two triangles for each cell of the grid. */
function cellsOf(group: ChartGroup, space: Space): readonly (readonly Facet[])[] {
  const { count, alongOf, rowMiddle, scale } = space;
  const rows = group.series.length;
  const corner = (row: number, index: number): Corner => {
    // A category without a value is drawn at the lowest value of the scale, so the surface has no
    // hole there.
    const value = group.series[row]!.values[index] ?? scale.min;
    return { ...space.at(alongOf(index), value, rowMiddle(row)), value };
  };
  const cells: Facet[][] = [];
  // Thinning is along the categories, and every series stays. With 30 series of 2,000 categories,
  // 60,000 / 20,000 gives 3, so every third category is a corner.
  const step = Math.max(Math.ceil((rows * count) / mostCells), 1);
  for (let row = 0; row + 1 < rows; row++) {
    for (let index = 0; index + 1 < count; index += step) {
      // The last step may be shorter, so that the surface still ends at the last category.
      const next = Math.min(index + step, count - 1);
      const [near, right, far, left] = [
        corner(row, index),
        corner(row, next),
        corner(row + 1, next),
        corner(row + 1, index),
      ];
      // The pair stays together in one entry because wiresOf finds the inner line by comparing the
      // halves of a cell.
      cells.push([
        [near, right, far],
        [near, far, left],
      ]);
    }
  }
  return cells;
}

function furthestFirst(facets: readonly Facet[], { camera }: Space): readonly Facet[] {
  // Height is left out, so a peak doesn't change the order of the cells. Facets have three corners
  // each, so sums compare as well as means would.
  const distance = (facet: Facet) =>
    facet.reduce((sum, point) => sum + camera.distance({ ...point, y: 0 }), 0);
  return facets.toSorted((one, other) => distance(other) - distance(one));
}

/** What of a facet lies between the two heights of a band. */
function pieceIn(facet: readonly Corner[], { from, to }: SurfaceBand): Corner[] {
  // With corners at 0, 10 and 10 and a band from 0 to 5, the first cut keeps the facet whole. The
  // second leaves the corner at 0 and the two points at 5 on the sides that rise from it.
  const above = cut(facet, value => value - from);
  return cut(above, value => to - value);
}

/**
 * Goes round the outline side by side. A corner stays where inside gives zero or more, and a side
 * that crosses the limit adds its crossing point before its end, which keeps the corners in order.
 */
function cut(corners: readonly Corner[], inside: (value: number) => number): Corner[] {
  return corners.flatMap((end, index) => {
    const start = corners.at(index - 1)!;
    const [before, after] = [inside(start.value), inside(end.value)];
    const kept = after >= 0 ? [end] : [];
    if (before >= 0 === after >= 0 || before === after) return kept;
    // The share of the side before the limit: from -4 to 6 it is -4 / -10, or 0.4. Value is
    // interpolated like the coordinates, so that the piece can be cut again.
    const way = before / (before - after);
    const between = (key: keyof Corner) => start[key] + way * (end[key] - start[key]);
    return [{ x: between('x'), y: between('y'), z: between('z'), value: between('value') }, ...kept];
  });
}

const lineOf = ({ look }: SurfaceBand): Outline => look.line ?? { color: look.fill?.color, widthPt: 0.75 };

/** Slopes that fall away from the light are darker. Facets throw no shadows on each other. */
function shaded(look: MarkLook, facet: Facet, { height }: Space): MarkLook {
  const stops = look.fill?.gradientStops ?? [];
  // A gradient is stood for by its middle stop, as a facet gets a single color to be shaded.
  const color = look.fill?.color ?? stops[stops.length >> 1]?.color;
  if (!color) return look;
  // Contours lie flat, and are lit as the surface that they stand for.
  const steep = height === flatHeight ? usualHeight / flatHeight : 1;
  const [one, other, third] = facet.map(corner => ({ ...corner, y: corner.y * steep }));
  const [a, b] = [difference(other!, one!), difference(third!, one!)];
  const normal = { x: a.y * b.z - a.z * b.y, y: a.z * b.x - a.x * b.z, z: a.x * b.y - a.y * b.x };
  // Corners that lie on one line give a normal of length 0; dividing by 1 instead keeps the light
  // a number.
  const length = Math.hypot(normal.x, normal.y, normal.z) || 1;
  // The normal may point down, depending on the order of the corners. It is turned upwards, so
  // both faces of a facet are lit alike.
  const sign = normal.y < 0 ? -1 : 1;
  const light = (sign * (normal.x * 0.4 + normal.y * 0.8 - normal.z * 0.45)) / length;
  // Theme colors aren't known as digits here, so the shade is appended to the name. A level facet
  // has a light of 0.8, which gives 0.96 and is written as 96000.
  const lit = `${color}|shade=${Math.round(Math.min(Math.max(0.6 + 0.45 * light, 0.45), 1) * 100_000)}`;
  const fill = { type: 'solid' as const, color: color.startsWith('theme:') ? lit : darker(color, light) };
  // Its own line closes the seams between facets.
  return { fill, line: look.line ?? { color: fill.color, widthPt: 0.25 } };
}

const difference = (one: SpacePoint, other: SpacePoint): SpacePoint => ({
  x: one.x - other.x,
  y: one.y - other.y,
  z: one.z - other.z,
});

/**
 * A level facet, with a light of 0.8, gets the factor 0.97, so a channel of 200 becomes 194. The
 * factor stays between 0.45 and 1, and colors that don't start with six hex digits after the #
 * come back unchanged.
 */
function darker(color: string, light: number): string {
  const factor = Math.min(Math.max(0.65 + 0.4 * light, 0.45), 1);
  const digits = /^#([0-9a-f]{6})/i.exec(color)?.[1];
  if (!digits) return color;
  const channels = [0, 2, 4].map(at => Math.round(Number.parseInt(digits.slice(at, at + 2), 16) * factor));
  return `#${channels.map(channel => channel.toString(16).padStart(2, '0')).join('')}`;
}
