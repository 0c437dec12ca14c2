// Solid areas and lines: slabs and ribbons that run from category to category.
import { isStacked, type Span, stacks } from '#charts/layout/data-ranges.ts';
import { labelOf, paintDataLabel } from '#charts/marks/data-labels.ts';
import { type PaintTools, seriesName } from '#charts/marks/group-painter.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { type Face, paintFaces } from './bodies.ts';
import type { SpacePoint } from './camera.ts';
import { rowsFromBack, type Space } from './space.ts';

/**
 * The front edge of a sheet. Both lists skip the same missing values, so equal places belong to
 * the same category. The upper one holds the ends of the spans, which can lie below the lower one
 * for values under the base.
 */
interface Profile {
  readonly upper: readonly SpacePoint[];
  readonly lower: readonly SpacePoint[];
  readonly depth: number;
}

/** What one sees of each series, from back to front. */
export function paintSheets(group: ChartGroup, space: Space, tools: PaintTools): void {
  const { brush, looks } = tools;
  const { min, max } = space.scale;
  const base = Math.min(Math.max(0, min), max);
  const spans: readonly (readonly (Span | undefined)[])[] = isStacked(group)
    ? stacks(group)
    : group.series.map(({ values }) =>
        values.map(value => (value === undefined ? undefined : ([base, value] as const))),
      );
  const isRows = group.grouping === 'standard';
  // Rows behind each other need the furthest first; otherwise the sheets share one depth and go in
  // the order of the series.
  const order = isRows ? rowsFromBack(space) : group.series.keys();
  for (const place of order) {
    const series = group.series[place]!;
    const front = (isRows ? space.rowOf(place) : 0) * space.rowDepth + (space.rowDepth - space.markDepth) / 2;
    // Missing values are dropped and their neighbours joined directly: 3, nothing, 7 gives two
    // points, which keep their own places along the axis.
    const edge = (end: 0 | 1) =>
      spans[place]!.flatMap((span, index) =>
        span ? [space.at(space.alongOf(index), span[end], front)] : [],
      );
    const profile = { upper: edge(1), lower: edge(0), depth: space.markDepth };
    // Two points make the shortest piece, and slab relies on there being a first and a last one.
    if (profile.upper.length < 2) continue;
    const faces = group.kind === 'line' ? ribbon(profile) : slab(profile);
    const { fill } = looks.filled(group, series);
    const { line } = series.look;
    // A ribbon that is seen from its edge is still a line.
    const outline =
      group.kind === 'line' && (!line || line.none) ? { color: fill?.color, widthPt: 0.75 } : line;
    const look = { ...(fill && { fill }), ...(outline && { line: outline }) };
    brush.within(seriesName(series), () => paintFaces(brush, faces, look, space.project));
    for (const [index, span] of spans[place]!.entries())
      if (span) paintLabel(group, series, { index, span, front }, space, tools);
  }
}

interface LabelPlace {
  readonly index: number;
  readonly span: Span;
  readonly front: number;
}

/** Beside the points of a line, in the middle of an area. */
function paintLabel(
  group: ChartGroup,
  series: ChartSeries,
  { index, span, front }: LabelPlace,
  { project, at, alongOf }: Space,
  tools: PaintTools,
): void {
  // A piece of a pile passes on its own value, not where it ends: 5 on top of 3 spans 3 to 8, but
  // its label is made from 5.
  const value = series.values[index];
  const label = value === undefined ? undefined : labelOf(group, series, { index, value }, tools);
  if (!label) return;
  const isLine = group.kind === 'line';
  const anchor = project(at(alongOf(index), isLine ? span[1] : (span[0] + span[1]) / 2, front));
  const x = isLine ? anchor.x + label.block.width / 2 + 4 : anchor.x;
  tools.later(() => paintDataLabel(tools, label, { x, y: anchor.y, anchor }));
}

const behind = ({ x, y, z }: SpacePoint, depth: number): SpacePoint => ({ x, y, z: z + depth });

/** Seen from above or from below, whichever it shows. */
function ribbon({ upper, depth }: Profile): Face[] {
  // Without the first point, index runs one behind, so upper[index] is where the piece that leads
  // to end starts. Four points give three pieces and six faces; the two of a piece have opposite
  // orders of corners, so that one of them is turned to the viewer.
  return upper.slice(1).flatMap((end, index): Face[] => {
    const start = upper[index]!;
    const corners = [behind(start, depth), behind(end, depth), end, start];
    return [
      { corners, shade: 'norm' },
      { corners: corners.toReversed(), shade: 'darkenLess' },
    ];
  });
}

function slab(profile: Profile): Face[] {
  const { upper, lower, depth } = profile;
  const [first, last] = [upper[0]!, upper.at(-1)!];
  const [below, beyond] = [lower[0]!, lower.at(-1)!];
  // Keeps the upward face of each piece, told by its shade, so the shades in ribbon can't change
  // without this filter.
  const tops = ribbon(profile).filter(({ shade }) => shade === 'norm');
  // With the upper edge above the lower one, corners run clockwise as seen from outside, so the
  // back goes round the opposite way to the front. A new face has to keep to that order.
  return [
    ...tops.map((face): Face => ({ ...face, shade: 'darkenLess' })),
    { corners: [behind(first, depth), first, below, behind(below, depth)], shade: 'darkenLess' },
    { corners: [last, behind(last, depth), behind(beyond, depth), beyond], shade: 'darkenLess' },
    { corners: [...lower, ...upper.toReversed()].map(point => behind(point, depth)), shade: 'norm' },
    { corners: [...upper, ...lower.toReversed()], shade: 'norm' },
  ];
}
