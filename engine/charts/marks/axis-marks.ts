// Gridlines, and the axes with their ticks, labels and titles.
import {
  categoryAt,
  labelDepth,
  labelGap,
  type PlacedAxis,
  type Plot,
  titleDepth,
  titleSide,
  valueAt,
} from '#charts/layout/plot.ts';
import type { ChartBrush, Point } from '#charts/paint/brush.ts';

const tickLength = 4;

/** The places of the ticks along the axis; of categories, those between them. */
function tickPlaces(axis: PlacedAxis): number[] {
  if (axis.scale) return axis.ticks.map(tick => valueAt(axis, tick));
  const { from, to, count, between } = axis;
  const steps = between ? count : Math.max(count - 1, 1);
  const every = axis.categoryLabels?.step ?? 1;
  const all = Array.from({ length: steps + 1 }, (_, index) => from + (index / steps) * (to - from));
  return all.filter((_, index) => index % every === 0 || index === steps);
}

export function paintGridlines(brush: ChartBrush, { box, axes }: Plot): void {
  for (const placed of axes) {
    const { gridlines, deleted } = placed.axis;
    if (!gridlines || deleted) continue;
    const paint = (at: number) => {
      const [from, to] = placed.upright
        ? [
            { x: box.x, y: at },
            { x: box.x + box.width, y: at },
          ]
        : [
            { x: at, y: box.y },
            { x: at, y: box.y + box.height },
          ];
      brush.line(from, to, gridlines);
    };
    brush.within(`axis:${placed.index}/gridlines`, () => tickPlaces(placed).forEach(paint));
  }
}

export function paintAxes(brush: ChartBrush, plot: Plot): void {
  for (const placed of plot.axes) {
    const name = `axis:${placed.index}`;
    if (!placed.axis.deleted) {
      brush.within(name, () => {
        paintLine(brush, placed);
        paintLabels(brush, placed, plot);
      });
    }
    brush.within(`${name}/title`, () => paintTitle(brush, placed, plot));
  }
}

/** A point by its place along the axis and across it. */
const pointOf = ({ upright }: PlacedAxis, along: number, across: number): Point =>
  upright ? { x: across, y: along } : { x: along, y: across };

function paintLine(brush: ChartBrush, placed: PlacedAxis): void {
  const { axis, from, to, line, side, upright } = placed;
  brush.line(pointOf(placed, from, line), pointOf(placed, to, line), axis.line);
  if (axis.ticks === 'none') return;
  const outwards = (side === 'high') === upright ? 1 : -1;
  const [inner, outer] = [axis.ticks === 'out' ? 0 : -outwards, axis.ticks === 'in' ? 0 : outwards];
  for (const at of tickPlaces(placed)) {
    const ends = [inner, outer].map(reach => pointOf(placed, at, line + reach * tickLength));
    brush.line(ends[0], ends[1], axis.line);
  }
}

function paintLabels(brush: ChartBrush, placed: PlacedAxis, { box }: Plot): void {
  const { axis, upright, side, line, labels, categoryLabels: names } = placed;
  if (axis.labels === 'none') return;
  const isFar = side === 'high';
  const edge =
    axis.labels === 'nextTo'
      ? line
      : upright
        ? box.x + (isFar ? box.width : 0)
        : box.y + (isFar ? 0 : box.height);
  const { font } = axis;
  const gap = labelGap(placed);
  const texts = names?.texts ?? labels;
  const [rotation, step] = [names?.rotation ?? 0, names?.step ?? 1];
  const half = names && !upright ? names.depth / 2 : font.size * 0.6;
  for (const [index, text] of texts.entries()) {
    if (index % step !== 0) continue;
    const along = placed.scale ? valueAt(placed, placed.ticks[index]) : categoryAt(placed, index);
    if (upright) {
      const align = isFar ? 'left' : 'right';
      brush.text(text, font, { x: edge + (isFar ? gap : -gap), y: along, align });
    } else if (rotation) {
      const start = edge + (isFar ? -gap : gap) + font.size * 0.4;
      brush.text(text, font, { x: along, y: start, align: rotation < 0 ? 'right' : 'left', rotation });
    } else {
      const from = isFar ? edge - gap - half : edge + gap + half;
      brush.text(text, font, { x: along, y: from, align: 'center' });
    }
  }
}

function paintTitle(brush: ChartBrush, placed: PlacedAxis, { box }: Plot): void {
  const { axis, side, upright } = placed;
  const { title } = axis;
  if (!title) return;
  const away = titleSide(axis);
  const isBeyond = (side === 'high') === (away === 'right' || away === 'top');
  const distance = (side !== 'inside' && isBeyond ? labelDepth(placed) : 0) + titleDepth(axis) / 2 + 2;
  const middle = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const place = {
    left: { ...middle, x: box.x - distance },
    right: { ...middle, x: box.x + box.width + distance },
    top: { ...middle, y: box.y - distance },
    bottom: { ...middle, y: box.y + box.height + distance },
  }[away];
  brush.text(title.text, title.font, { ...place, rotation: title.rotation ?? (upright ? -90 : 0) });
}
