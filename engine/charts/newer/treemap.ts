// Treemaps: every branch a box as large as its share, divided among its own branches.

import { type Branch, hierarchyOf } from '#charts/layout/hierarchy.ts';
import { branchText } from '#charts/marks/branch-text.ts';
import { type PaintTools, pointName } from '#charts/marks/group-painter.ts';
import type { BranchNames, ChartGroup } from '#charts/model/chart.ts';
import type { MarkLook } from '#charts/model/looks.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import { lineStep, shortened } from '#charts/paint/brush.ts';
import type { Box, SceneFont } from '#types/scene.ts';

/**
 * Divides a box into tiles whose areas follow the sizes of a series' branches, and paints them.
 * The top branches are laid out first; each may give up a strip for its name, and the rest of its
 * box is divided again, level by level, until leaves are reached. Leaves are what gets painted, so
 * the levels in between show no box of their own. The layout functions keep no state; painting
 * goes through the brush in the tools.
 */
const edge = { color: '#FFFFFF', widthPt: 1.5 } as const;

export function paintTreemap(group: ChartGroup, box: Box, tools: PaintTools): void {
  for (const series of group.series.slice(0, 1)) {
    const branches = hierarchyOf(series);
    // Later spreads win: the look for the branch's color, then the white edge, then what the point
    // itself states, which may replace that edge.
    const lookOf = ({ color, point }: Branch): MarkLook => ({
      ...tools.looks.lookAt(color, branches.length),
      line: edge,
      ...(point !== undefined && series.points[point]?.look),
    });
    for (const { branch, box: own } of tiles(branches, box)) {
      paintBranch(branch, own, group.branchNames ?? 'none', series, lookOf, tools);
    }
  }
}

function paintBranch(
  branch: Branch,
  box: Box,
  names: BranchNames,
  series: ChartSeries,
  lookOf: (branch: Branch) => MarkLook,
  tools: PaintTools,
): void {
  const font = series.labels?.font;
  const isNamed = font !== undefined && names !== 'none' && branch.children.length > 0;
  // A font of 10 asks for 16, but a box 30 high gives at most a third, 10. Zero means no strip,
  // and the leaves get the whole box.
  const banner = isNamed && names === 'banner' ? Math.min(font.size * 1.6, box.height / 3) : 0;
  if (banner) tools.brush.rect({ ...box, height: banner }, lookOf(branch));
  const inside = { ...box, y: box.y + banner, height: box.height - banner };
  for (const { leaf, box: own } of leavesOf(branch, inside)) {
    const paint = () => {
      tools.brush.rect(own, lookOf(leaf));
      if (font) paintName(branchText(leaf, series, tools), own, 'bottom', font, tools);
    };
    // A leaf without a point gets no element of its own, and so no place on the brush.
    if (leaf.point === undefined) paint();
    else tools.brush.within(pointName(series, leaf.point), paint);
  }
  // Comes after the leaves, because without a banner the name lies on top of them.
  if (isNamed) paintName(branch.name, box, 'top', font, tools);
}

/** In a corner on the left, as far as there is room. */
function paintName(
  text: string,
  box: Box,
  corner: 'top' | 'bottom',
  font: SceneFont,
  { brush }: PaintTools,
): void {
  const shown = shortened(text, box.width - 6, each => brush.widthOf(each, font));
  const height = font.size * lineStep;
  if (!shown || height > box.height) return;
  // The brush takes the middle of the text as its y, hence half the height besides the gap of 3.
  const y = corner === 'top' ? box.y + 3 + height / 2 : box.y + box.height - 3 - height / 2;
  brush.text(shown, font, { x: box.x + 4, y, align: 'left' });
}

interface Tile {
  readonly branch: Branch;
  readonly box: Box;
}

function leavesOf(branch: Branch, box: Box): { leaf: Branch; box: Box }[] {
  if (branch.children.length === 0) return [{ leaf: branch, box }];
  return tiles(branch.children, box).flatMap(each => leavesOf(each.branch, each.box));
}

/**
 * Rows along the shorter side, each with as many tiles as makes them nearest to squares. The branches come largest
 * first.
 */
function tiles(branches: readonly Branch[], box: Box): Tile[] {
  const total = branches.reduce((sum, { size }) => sum + size, 0);
  const placed: Tile[] = [];
  let [rest, room] = [branches, box];
  // Turns sizes into areas, so that all branches together fill the box.
  const scale = total > 0 ? (box.width * box.height) / total : 0;
  while (rest.length > 0 && room.width > 0 && room.height > 0) {
    const short = Math.min(room.width, room.height);
    // The row grows while one more tile makes its worst shape no worse. Sizes 6, 3 and 3 in a box
    // 6 by 4 have scale 2: the first alone is 3 by 4, at worst 1.33; with the second it would be
    // 3.38, so the row ends at one.
    let count = 1;
    while (
      count < rest.length &&
      worst(rest.slice(0, count + 1), scale, short) <= worst(rest.slice(0, count), scale, short)
    )
      count++;
    const row = rest.slice(0, count);
    const depth = (row.reduce((sum, { size }) => sum + size, 0) * scale) / short;
    const isUpright = room.width >= room.height;
    let along = isUpright ? room.y : room.x;
    for (const branch of row) {
      const length = (branch.size * scale) / depth;
      placed.push({
        branch,
        box: isUpright
          ? { x: room.x, y: along, width: depth, height: length }
          : { x: along, y: room.y, width: length, height: depth },
      });
      along += length;
    }
    // Cuts off the strip just filled. What remains has the area of the remaining branches, so the
    // same scale still holds.
    room = isUpright
      ? { ...room, x: room.x + depth, width: room.width - depth }
      : { ...room, y: room.y + depth, height: room.height - depth };
    rest = rest.slice(count);
  }
  return placed;
}

/** How much longer than broad the narrowest tile of a row would be. */
function worst(row: readonly Branch[], scale: number, short: number): number {
  const depth = (row.reduce((sum, { size }) => sum + size, 0) * scale) / short;
  return row.reduce((most, { size }) => {
    // Both ratios count, as a tile can be too long or too flat; a square gives 1, the least there
    // is.
    const length = (size * scale) / depth;
    return Math.max(most, depth / length, length / depth);
  }, 0);
}
