// Labels of slices: inside where there is room, else around the pie, where they make room for each other.

import { type PointLabel, paintDataLabel } from '#charts/marks/data-labels.ts';
import type { PaintTools } from '#charts/marks/group-painter.ts';
import type { Point } from '#charts/paint/brush.ts';
import type { Box } from '#types/scene.ts';
import { fitsInside, type Slice, towards } from './slices.ts';

export interface SliceLabel {
  readonly label: PointLabel;
  readonly slice: Slice;
}

/** How far from the middle of a pie labels stand that lie inside. */
const insideAt = (position: string | undefined) => (position === 'inEnd' ? 0.8 : 0.62);

export function isOutside({ label: { labels, block }, slice }: SliceLabel): boolean {
  if (slice.inner > 0) return false;
  if (labels.position === 'outEnd') return true;
  if (labels.position === 'ctr' || labels.position === 'inEnd') return false;
  // Best fit.
  return !fitsInside(slice, slice.outer * insideAt(labels.position), block);
}

export function paintPieLabels(all: readonly SliceLabel[], tools: PaintTools): void {
  const outside = all.filter(isOutside);
  for (const each of all) if (!outside.includes(each)) paintInside(each, tools);
  const placed = outside.map(naturalPlace);
  const isFree = ({ label: { labels } }: OutsideLabel) =>
    labels.place?.x === undefined && labels.place?.y === undefined;
  // Labels that a person moved stay there.
  for (const { label, anchor, left, top } of placed.filter(each => !isFree(each))) {
    const { width, height } = label.block;
    paintDataLabel(tools, label, { x: left + width / 2, y: top + height / 2, anchor });
  }
  const { clip: chart } = tools.brush.context;
  for (const isRight of [true, false]) {
    const side = placed.filter(each => isFree(each) && each.isRight === isRight);
    madeRoom(side, chart);
    for (const { label, slice, anchor, natural, left, top } of side) {
      const { width, height } = label.block;
      const place = { x: left + width / 2, y: top + height / 2 };
      const isMoved = Math.abs(top - natural) > label.labels.font.size * 0.75;
      const isTall = label.block.lines.length > 1 && Math.abs(anchor.x - slice.center.x) > 0.4 * slice.outer;
      const beside =
        isMoved || isTall ? besideRim(place, label.block, slice, isRight, label.labels.font.size) : place;
      if (isMoved) tools.brush.line(anchor, nearest(beside, width, isRight), label.labels.leaderLines);
      paintDataLabel(tools, label, { ...beside, anchor });
    }
  }
}

function paintInside({ label, slice }: SliceLabel, tools: PaintTools): void {
  const { inner, outer, from, to } = slice;
  const distance = inner > 0 ? (inner + outer) / 2 : outer * insideAt(label.labels.position);
  const place = towards(slice, (from + to) / 2, distance);
  paintDataLabel(tools, label, { ...place, anchor: place });
}

interface OutsideLabel extends SliceLabel {
  readonly isRight: boolean;
  /** On the edge of the slice. */
  readonly anchor: Point;
  /** Where its top would lie if it were alone. */
  readonly natural: number;
  readonly left: number;
  top: number;
}

function naturalPlace({ label, slice }: SliceLabel): OutsideLabel {
  const middle = (slice.from + slice.to) / 2;
  const angle = (middle * Math.PI) / 180;
  const [leans, falls] = [Math.cos(angle), Math.sin(angle)];
  const anchor = towards(slice, middle, slice.outer);
  const { width, height } = label.block;
  const { size } = label.labels.font;
  const down = falls > 0 ? slice.rim : 0;
  // Beside the pie the box begins at its edge, above and below it stands over the middle.
  const aside = Math.max(-1, Math.min(1, leans / 0.4));
  const x = anchor.x + leans * size * 0.5 + (aside * width) / 2;
  const y = anchor.y + falls * size * 0.4 + (falls * height) / 2 + down;
  const top = y - height / 2;
  return { label, slice, anchor, isRight: leans >= 0, natural: top, left: x - width / 2, top };
}

const rounds = 60;

/** Moves labels that lie on each other apart, each by half, as long as it takes. */
function madeRoom(side: OutsideLabel[], chart: Box): void {
  side.sort((one, other) => one.top - other.top);
  for (let round = 0; round < rounds; round++) {
    let isFree = true;
    for (const [index, lower] of side.entries()) {
      const upper = side[index - 1];
      const overlap = upper ? upper.top + upper.label.block.height - lower.top : 0;
      if (!upper || overlap <= 0.1 || !isAcross(upper, lower)) continue;
      isFree = false;
      upper.top -= overlap / 2;
      lower.top += overlap / 2;
    }
    for (const each of side) {
      const lowest = chart.y + chart.height - each.label.block.height;
      each.top = Math.max(Math.min(each.top, lowest), chart.y);
    }
    if (isFree) return;
  }
}

const isAcross = (one: OutsideLabel, other: OutsideLabel) =>
  one.left < other.left + other.label.block.width && other.left < one.left + one.label.block.width;

/** A label that moved up or down stands beside the pie there, not on it; one of several lines does with all of them. */
function besideRim(
  place: Point,
  { width, height, lines }: PointLabel['block'],
  { center, outer, squash }: Slice,
  isRight: boolean,
  size: number,
): Point {
  const others = (height * (lines.length - 1)) / lines.length / 2;
  const away = Math.max(Math.abs(place.y - center.y) - others, 0);
  const high = Math.min(away / squash / outer, 1);
  const gap = lines.length > 1 ? 0.4 : 0.7;
  const reach = outer * Math.sqrt(1 - high * high) + size * gap + width / 2;
  const x = isRight ? Math.max(place.x, center.x + reach) : Math.min(place.x, center.x - reach);
  return { x, y: place.y };
}

const nearest = ({ x, y }: Point, width: number, isRight: boolean): Point => ({
  x: isRight ? x - width / 2 - 2 : x + width / 2 + 2,
  y,
});
