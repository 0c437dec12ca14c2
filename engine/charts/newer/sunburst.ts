// Sunbursts: rings around each other, each the branches of the one inside.

import { type Branch, hierarchyOf } from '#charts/layout/hierarchy.ts';
import { branchText } from '#charts/marks/branch-text.ts';
import { type PaintTools, pointName } from '#charts/marks/group-painter.ts';
import { type Disc, outlineOf, towards } from '#charts/marks/round/slices.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { shortened } from '#charts/paint/brush.ts';
import type { Box } from '#types/scene.ts';

const edge = { color: '#FFFFFF', widthPt: 1 } as const;

/**
 * Counts the rings: none without branches, and one more than the deepest child otherwise. Branches
 * may end at different depths.
 */
const depthOf = (branches: readonly Branch[]): number =>
  branches.reduce((most, { children }) => Math.max(most, 1 + depthOf(children)), 0);

export function paintSunburst(group: ChartGroup, box: Box, tools: PaintTools): void {
  const [series] = group.series;
  if (!series) return;
  const branches = hierarchyOf(series);
  const rings = depthOf(branches);
  const radius = Math.min(box.width, box.height) / 2;
  const hole = radius * (group.holeSize / 100);
  // In a box of 200 by 300 with a hole of 25 percent, the radius is 100 and the hole 25, so three
  // rings are 25 wide each and the first ends at 50.
  const disc = {
    center: { x: box.x + box.width / 2, y: box.y + box.height / 2 },
    squash: 1,
    rim: 0,
    inner: hole,
    outer: hole + (radius - hole) / Math.max(rings, 1),
  };
  paintRing(branches, -90, 270, disc, { series, count: branches.length }, tools);
}

interface Burst {
  readonly series: ChartSeries;
  /**
   * The number of innermost branches, handed on unchanged to outer rings, so that lookAt gets the
   * same count at each depth.
   */
  readonly count: number;
}

function paintRing(
  branches: readonly Branch[],
  from: number,
  to: number,
  disc: Disc,
  burst: Burst,
  tools: PaintTools,
): void {
  const { brush, looks } = tools;
  const { series, count } = burst;
  const total = branches.reduce((sum, { size }) => sum + size, 0);
  let start = from;
  for (const branch of branches) {
    // Branches share the angle of their parent by size: 3 and 1 between -90 and 270 end at 180 and
    // 270.
    const end = start + (branch.size / total) * (to - from);
    const slice = { ...disc, from: start, to: end };
    const points = outlineOf(slice);
    const own = branch.point === undefined ? undefined : series.points[branch.point]?.look;
    const look = {
      ...looks.lookAt(branch.color, count),
      line: edge,
      ...own,
    };
    const paint = () => brush.polygon(points, look);
    // A branch without a point of its own is painted without the name of a point around it.
    if (branch.point === undefined) paint();
    else brush.within(pointName(series, branch.point), paint, { points, isLine: false });
    paintName(branchText(branch, series, tools), start, end, disc, series, tools);
    // The next ring begins where this one ends and is as wide: 25 to 50 is followed by 50 to 75.
    const next = { ...disc, inner: disc.outer, outer: 2 * disc.outer - disc.inner };
    paintRing(branch.children, start, end, next, burst, tools);
    start = end;
  }
}

/** Along the radius, readable from the right side up. */
function paintName(
  name: string,
  from: number,
  to: number,
  disc: Disc,
  { labels }: ChartSeries,
  { brush }: PaintTools,
): void {
  if (!labels || !name) return;
  const { font } = labels;
  const distance = (disc.inner + disc.outer) / 2;
  const middle = (from + to) / 2;
  const breadth = ((to - from) * Math.PI * distance) / 180;
  // The breadth is the arc at the middle of the ring. An eighth of a turn at distance 100 is about
  // 78 long, enough for a font of 9, which needs 9.9.
  if (breadth < font.size * 1.1) return;
  const text = shortened(name, disc.outer - disc.inner - 4, each => brush.widthOf(each, font));
  const isLeft = Math.cos((middle * Math.PI) / 180) < 0;
  // On the left half the text would stand on its head, so it is turned by 180 degrees: 200 becomes
  // 20.
  brush.text(text, font, { ...towards(disc, middle, distance), rotation: isLeft ? middle - 180 : middle });
}
