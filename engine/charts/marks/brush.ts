// Collects the primitives of one chart. Positions are points on the page.

import type { MarkLook } from '#charts/chart.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import { pathFill } from '#painting/shapes/fill-paint.ts';
import { strokeOf } from '#painting/shapes/line-paint.ts';
import { pictureFill } from '#painting/shapes/picture-fill.ts';
import type { Box, PathCommand, Primitive, SceneFont, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

/**
 * Turns shapes, lines and texts into a flat list of primitives, in the order of the calls.
 * Rectangles become polygons and polygons become paths, so the checks and the shift to a local
 * origin happen in one place; lines and texts are added directly. Everything added carries the
 * clip and source of the context. What would not show, such as a path without paint or a blank
 * line of text, adds nothing. Breaking a text into lines stands apart and needs only a function
 * that measures.
 */
export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface TextPlace extends Point {
  /** What of the text stands at `x`; its middle without this. `y` is always the middle of its lines. */
  readonly align?: 'left' | 'center' | 'right';
  /** Degrees, clockwise, around the point. */
  readonly rotation?: number;
}

/** The lines of a text stand this far from each other, in sizes of its font. */
export const lineStep = 1.2;

export interface BrushContext {
  readonly measure: TextMeasurer;
  readonly colors: ColorsBySlot;
  readonly source: SceneSource;
  readonly pictureOf?: (fill: Fill) => string | undefined;
  /** Nothing of the chart shows outside of it. */
  readonly clip: Box;
}

export class ChartBrush {
  readonly primitives: Primitive[] = [];
  readonly context: BrushContext;

  constructor(context: BrushContext) {
    this.context = context;
  }

  widthOf(text: string, font: SceneFont): number {
    // Lines are measured one by one, as a break starts a new line and adds no width.
    return Math.max(...text.split('\n').map(line => this.context.measure.measure(line, font)));
  }

  rect({ x, y, width, height }: Box, look: MarkLook): void {
    const [right, bottom] = [x + width, y + height];
    this.polygon(
      [
        { x, y },
        { x: right, y },
        { x: right, y: bottom },
        { x, y: bottom },
      ],
      look,
    );
  }

  polygon(points: readonly Point[], look: MarkLook): void {
    const commands = points.map(({ x, y }, at): PathCommand => [at === 0 ? 'M' : 'L', x, y]);
    this.path([...commands, ['Z']], look);
  }

  /** The commands hold positions on the page. What lies in the shade is darker. */
  path(commands: readonly PathCommand[], { fill, line }: MarkLook, isShaded = false): void {
    const { colors, source, clip, pictureOf } = this.context;
    const picture = fill?.type === 'picture' ? pictureOf?.(fill) : undefined;
    const paint = { ...pathFill(fill, isShaded ? 'darkenLess' : 'norm', colors), ...strokeOf(line, colors) };
    // A picture counts as paint even when neither fill nor stroke gives any properties.
    if (!picture && Object.keys(paint).length === 0) return;
    // Takes the numbers of a command as alternating x and y. Control points count as well, so the
    // box of a curve can be larger than the curve.
    const xs = commands.flatMap(each => each.slice(1).filter((_, at) => at % 2 === 0) as number[]);
    const ys = commands.flatMap(each => each.slice(1).filter((_, at) => at % 2 === 1) as number[]);
    // One position that is not finite drops the whole path, since it would spoil the box and every
    // shifted number.
    if (![...xs, ...ys].every(Number.isFinite)) return;
    const [x, y] = [least(xs), least(ys)];
    // Positions become relative to the corner of the box: with the corner at 10, 20, a line to 30,
    // 50 becomes one to 20, 30.
    const moved = commands.map(
      ([letter, ...values]) =>
        [letter, ...values.map((value, at) => value - (at % 2 === 0 ? x : y))] as never,
    );
    const box = { x, y, width: most(xs) - x, height: most(ys) - y };
    const outline = { kind: 'path', ...box, commands: moved, clip, source } as const;
    if (fill && picture) {
      // The picture goes in before the path, so the outline follows it in the list.
      this.primitives.push(...pictureFill(fill, picture, outline, colors).map(each => ({ ...each, clip })));
    }
    if (Object.keys(paint).length > 0) this.primitives.push({ ...outline, ...paint });
  }

  line(from: Point, to: Point, outline: Outline | undefined): void {
    const { colors, source, clip } = this.context;
    const stroke = strokeOf(outline, colors);
    if (!stroke?.stroke) return;
    const { stroke: color, strokeWidth: width = 0.75, dash } = stroke;
    this.primitives.push({
      kind: 'line',
      x1: from.x,
      y1: from.y,
      x2: to.x,
      y2: to.y,
      color,
      width,
      ...(dash && { dash }),
      clip,
      source,
    });
  }

  text(text: string, font: SceneFont, { x, y, align = 'center', rotation }: TextPlace): void {
    const { measure, source, clip } = this.context;
    const lines = text.split('\n');
    const share = { left: 0, center: 0.5, right: 1 }[align];
    for (const [index, line] of lines.entries()) {
      // A blank line adds nothing but still counts in the height, so the others keep their
      // distance.
      if (!line.trim()) continue;
      const left = -measure.measure(line, font) * share;
      // The baseline relative to the middle of all lines. At size 10 a single line sits 3.5 below
      // it, and two lines sit at -2.5 and 9.5.
      const base = font.size * ((index - (lines.length - 1) / 2) * lineStep + 0.35);
      const common = { kind: 'text', text: line, font, clip, source } as const;
      // Turned text is placed relative to its point and the transform holds that point, so all
      // lines turn together around it.
      if (rotation) this.primitives.push({ ...common, x: left, y: base, transform: { x, y, rotation } });
      else this.primitives.push({ ...common, x: x + left, y: y + base });
    }
  }
}

/**
 * Needs at least one value, as reduce without a start throws on an empty list. Unlike spreading
 * into Math.min, it has no trouble with very long paths.
 */
const least = (values: readonly number[]) => values.reduce((one, other) => Math.min(one, other));
const most = (values: readonly number[]) => values.reduce((one, other) => Math.max(one, other));

/** Breaks a text between its words so that no line is longer than `width`, where words allow that. */
export function wrapped(text: string, width: number, measure: (text: string) => number): string {
  const lines = text.split('\n').flatMap(paragraph => {
    const done: string[] = [];
    let line = '';
    for (const word of paragraph.split(' ')) {
      const longer = line ? `${line} ${word}` : word;
      // The first word of a line is taken whatever its width, so a word that is too long gets a
      // line of its own and no empty line comes before it.
      if (line && measure(longer) > width) {
        done.push(line);
        line = word;
      } else line = longer;
    }
    return [...done, line];
  });
  return lines.join('\n');
}
