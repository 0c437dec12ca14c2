// The names of the categories around a web.
import type { ChartFont } from '#charts/model/looks.ts';
import { type ChartBrush, lineStep, type Point, shortened, wrapped } from '#charts/paint/brush.ts';
import type { ValueScale } from '#charts/scales/value-scale.ts';
import { boxesOverlap } from '#painting/scene/affine.ts';
import type { Box } from '#types/scene.ts';

export interface Web {
  readonly center: Point;
  readonly radius: number;
  readonly count: number;
  readonly scale: ValueScale;
  /** The place of a category at a share of the radius. */
  readonly at: (index: number, fraction: number) => Point;
  /** How far from the middle a value lies, as such a share. */
  readonly shareOf: (value: number) => number;
}

export interface WebNames {
  readonly texts: readonly string[];
  /** What the widest one takes beside the web. */
  readonly width: number;
  readonly font: ChartFont;
}

const mostLines = 3;

/** Long ones stand in lines, so that the web keeps its room. */
export function webNames(
  texts: readonly string[],
  font: ChartFont,
  { width: room }: Box,
  brush: ChartBrush,
): WebNames {
  const widthOf = (text: string) => brush.widthOf(text, font);
  const widest = texts.reduce((most, text) => Math.max(most, widthOf(wrapped(text, room * 0.3, widthOf))), 0);
  return { texts, width: Math.min(widest, room * 0.35), font };
}

export function paintWebNames(
  { texts, width, font }: WebNames,
  { center, radius, at }: Web,
  room: Box,
  brush: ChartBrush,
): void {
  const widthOf = (text: string) => brush.widthOf(text, font);
  const taken: Box[] = [];
  // So many have room around the web at most.
  const step = Math.max(Math.ceil((0.9 * font.size * texts.length) / (2 * Math.PI * radius)), 1);
  for (let index = 0; index < texts.length; index += step) {
    const name = texts[index]!;
    const corner = at(index, 1);
    const leans = (corner.x - center.x) / radius;
    const align = leans > 0.1 ? 'left' : leans < -0.1 ? 'right' : 'center';
    const text = align === 'center' ? shortened(name, room.width, widthOf) : inLines(name, width, widthOf);
    const x = corner.x + leans * 4;
    // The highest number of the axis stands at the first corner.
    const y = corner.y + ((corner.y - center.y) / radius) * font.size * (index === 0 ? 1 : 0.8);
    const size = { width: widthOf(text), height: (text.split('\n').length - 0.4) * font.size * lineStep };
    const left = x - size.width * { left: 0, center: 0.5, right: 1 }[align];
    const box = { x: left, y: y - size.height / 2, ...size };
    // Names that would lie on others are left out.
    if (taken.some(other => boxesOverlap(box, other))) continue;
    taken.push(box);
    brush.text(text, font, { x, y, align });
  }
}

function inLines(name: string, width: number, widthOf: (text: string) => number): string {
  const lines = wrapped(name, width, widthOf).split('\n');
  const last = lines.slice(mostLines - 1).join(' ');
  return [...lines.slice(0, mostLines - 1), ...(last ? [last] : [])]
    .map(line => shortened(line, width, widthOf))
    .join('\n');
}
