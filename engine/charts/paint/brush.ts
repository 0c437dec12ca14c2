// Collects the primitives of one chart, and where its elements lie. Positions are points on the page.
import {
  type ChartFont,
  type LineLook,
  lookOfLine,
  type MarkLook,
  type TextLine,
  type TextPiece,
} from '#charts/model/looks.ts';
import type { ChartPlace, ElementName, PlacePoint } from '#charts/model/places.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { OutlinePath } from '#drawing/geometry/outline-paths.ts';
import type { Effects } from '#drawing/model/effects.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { intersectBox } from '#painting/scene/affine.ts';
import { beveledEdges } from '#painting/shapes/bevels.ts';
import { pathFill } from '#painting/shapes/fill-paint.ts';
import { strokeOf } from '#painting/shapes/line-paint.ts';
import { pictureFill, shownSize } from '#painting/shapes/picture-fill.ts';
import { effectsBelow, innerShadows, softEdged } from '#painting/shapes/shape-effects.ts';
import type { Box, PathCommand, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { boundsOf } from './bounds.ts';

export type Point = PlacePoint;

export interface TextPlace extends Point {
  /** What of the text stands at `x`; its middle without this. `y` is always the middle of its lines. */
  readonly align?: 'left' | 'center' | 'right';
  /** Degrees, clockwise, around the point. */
  readonly rotation?: number;
}

const everywhere: Box = { x: -1e6, y: -1e6, width: 2e6, height: 2e6 };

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
  readonly #places: (ChartPlace | undefined)[] = [];
  readonly #widths = new Map<string, Map<string, number>>();
  #source: SceneSource;
  #clip: Box;

  constructor(context: BrushContext) {
    this.context = context;
    this.#clip = context.clip;
    this.#source = context.source;
  }

  get places(): readonly ChartPlace[] {
    return this.#places.filter(place => place !== undefined);
  }

  /**
   * What `paint` draws is this element. It can be pointed at within `outline`, else within its whole box. `told` is what panes
   * and handles know of it.
   */
  within(
    element: ElementName,
    paint: () => void,
    outline?: ChartPlace['outline'],
    told?: Pick<ChartPlace, 'grip' | 'scale'>,
  ): void {
    const outer = this.#source;
    const first = this.primitives.length;
    const place = this.#places.push(undefined) - 1;
    this.#source = { ...this.context.source, element };
    paint();
    this.#source = outer;
    const box = boundsOf(this.primitives, first, this.context.measure);
    if (box) this.#places[place] = { element, box, ...(outline && { outline }), ...told };
  }

  /** Nothing that `paint` draws shows outside of the box. */
  clipped(box: Box, paint: () => void): void {
    const outer = this.#clip;
    this.#clip = intersectBox(outer, box);
    paint();
    this.#clip = outer;
  }

  /** What `paint` draws may show outside of the chart, too. */
  beyond(paint: () => void): void {
    const outer = this.#clip;
    this.#clip = everywhere;
    paint();
    this.#clip = outer;
  }

  /** What others painted into the box. Where it shows less, such as a text alone, only that can be pointed at. */
  add(element: ElementName, box: Box, painted: readonly Primitive[]): void {
    const shown = boundsOf(painted, 0, this.context.measure);
    const hasArea = shown !== undefined && shown.width > 0 && shown.height > 0;
    this.#places.push({
      element,
      box,
      ...(hasArea && { outline: { points: corners(shown), isLine: false } }),
    });
    for (const each of painted) this.primitives.push(each);
  }

  /** An element that has a place, whether or not it shows anything there. */
  reserve(element: ElementName, box: Box): void {
    this.#places.push({ element, box });
  }

  widthOf(text: string, font: ChartFont): number {
    return text.includes('\n')
      ? text.split('\n').reduce((widest, line) => Math.max(widest, this.#lineWidth(line, font)), 0)
      : this.#lineWidth(text, font);
  }

  #lineWidth(stored: string, font: ChartFont): number {
    if (font.capitals === 'small')
      return smallCapitals({ text: stored, font }).reduce(
        (sum, piece) => sum + this.#lineWidth(piece.text, piece.font),
        0,
      );
    const text = shownText(stored, font);
    const key = `${font.size} ${font.bold} ${font.italic} ${font.letterSpacing} ${font.family}`;
    let widths = this.#widths.get(key);
    if (!widths) this.#widths.set(key, (widths = new Map()));
    let width = widths.get(text);
    if (width === undefined) widths.set(text, (width = this.context.measure.measure(text, font)));
    return width;
  }

  /** The shown size of a fill's picture, where that can be told. */
  pictureSize(fill: Fill): Fill['imageSize'] {
    const address = fill.imageSize ? undefined : this.context.pictureOf?.(fill);
    return fill.imageSize ?? (address === undefined ? undefined : shownSize(address));
  }

  rect({ x, y, width, height }: Box, look: MarkLook, shade?: OutlinePath['fill']): void {
    const [right, bottom] = [x + width, y + height];
    const corners = [
      { x, y },
      { x: right, y },
      { x: right, y: bottom },
      { x, y: bottom },
    ];
    this.polygon(corners, look, shade);
  }

  polygon(points: readonly Point[], look: MarkLook, shade?: OutlinePath['fill']): void {
    const commands = points.map(({ x, y }, at): PathCommand => [at === 0 ? 'M' : 'L', x, y]);
    this.path([...commands, ['Z']], look, shade);
  }

  /** The commands hold positions on the page. `shade` is that of a body's face: it is darker there, and has no raised edges. */
  path(
    commands: readonly PathCommand[],
    { fill, line, effects }: MarkLook,
    shade?: OutlinePath['fill'],
  ): void {
    const { colors, pictureOf } = this.context;
    const picture = fill?.type === 'picture' ? pictureOf?.(fill) : undefined;
    const paint = { ...pathFill(fill, shade ?? 'norm', colors), ...strokeOf(line, colors) };
    if (!picture && Object.keys(paint).length === 0) return;
    const box = boxOf(commands);
    if (!box) return;
    const { x, y } = box;
    const moved = commands.map(command => movedBy(command, x, y));
    const outline = { kind: 'path', ...box, commands: moved, source: this.#source } as const;
    const pictures = fill && picture ? pictureFill(fill, picture, outline, colors) : [];
    const painted = [...pictures, ...(Object.keys(paint).length > 0 ? [{ ...outline, ...paint }] : [])];
    const isRaised = shade === undefined && fill !== undefined && fill.type !== 'none';
    const edges = isRaised && effects?.bevel ? beveledEdges([outline], effects.bevel) : [];
    for (const each of effects ? [...withEffects(painted, effects, box, colors), ...edges] : painted) {
      this.primitives.push({ ...each, clip: this.#clip });
    }
  }

  line(from: Point, to: Point, outline: LineLook | undefined): void {
    const { colors } = this.context;
    const stroke = strokeOf(outline, colors);
    if (!stroke?.stroke || ![from.x, from.y, to.x, to.y].every(Number.isFinite)) return;
    // Dots are nothing but the round ends of their dashes.
    const hasEnds = stroke.dash !== undefined && stroke.lineCap !== undefined && stroke.lineCap !== 'butt';
    if (outline && (stroke.strokeGradient || outline.effects || hasEnds)) {
      const ends: PathCommand[] = [
        ['M', from.x, from.y],
        ['L', to.x, to.y],
      ];
      this.path(ends, lookOfLine(outline));
      return;
    }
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
      clip: this.#clip,
      source: this.#source,
    });
  }

  text(text: string, font: ChartFont, place: TextPlace): void {
    this.lines(
      text.split('\n').map(line => [{ text: line, font }]),
      place,
    );
  }

  /** Lines whose letters may look different. */
  lines(lines: readonly TextLine[], { x, y, align = 'center', rotation }: TextPlace): void {
    if (!Number.isFinite(x + y + (rotation ?? 0))) return;
    const share = { left: 0, center: 0.5, right: 1 }[align];
    const heights = lines.map(heightOf);
    let top = -heights.reduce((sum, height) => sum + height, 0) / 2;
    for (const [index, line] of lines.entries()) {
      const height = heights[index]!;
      const base = top + height / 2 + (height / lineStep) * 0.35;
      top += height;
      let left = -share * line.reduce((sum, { text, font }) => sum + this.#lineWidth(text, font), 0);
      for (const { text: stored, font, raise = 0 } of line.flatMap(smallCapitals)) {
        const text = shownText(stored, font);
        const width = this.#lineWidth(text, font);
        const common = { clip: this.#clip, source: this.#source } as const;
        const up = (raise * height) / lineStep;
        const place = (dx: number, dy: number) =>
          rotation ? { x: dx, y: dy, transform: { x, y, rotation } } : { x: x + dx, y: y + dy };
        if (font.highlight) {
          const box = { width, height: font.size * lineStep, ...place(left, base - up - font.size * 0.95) };
          this.primitives.push({ kind: 'rect', ...common, ...box, fill: font.highlight });
        }
        if (text.trim())
          this.primitives.push({ kind: 'text', ...common, text, font, ...place(left, base - up) });
        left += width;
      }
    }
  }
}

const shownText = (text: string, { capitals }: ChartFont) => (capitals === 'all' ? text.toUpperCase() : text);

/** Small letters become capitals that are hardly higher than they were. */
function smallCapitals(piece: TextPiece): readonly TextPiece[] {
  const { text, font } = piece;
  if (font.capitals !== 'small') return [piece];
  const parts = text.split(/(\p{Ll}+)/u);
  return parts.flatMap((part, at): TextPiece[] => {
    const size = at % 2 === 1 ? font.size * 0.8 : font.size;
    return part ? [{ ...piece, text: part, font: { ...font, size, capitals: 'all' } }] : [];
  });
}

/** Of one line: that of its largest letters. */
export const heightOf = (line: TextLine): number =>
  line.reduce((most, { font }) => Math.max(most, font.size), 0) * lineStep;

function withEffects(
  painted: readonly Primitive[],
  effects: Effects,
  box: Box,
  colors: ColorsBySlot,
): readonly Primitive[] {
  return [
    ...effectsBelow(painted, effects, { box }, colors),
    ...softEdged(painted, effects.softEdgeRadiusPt),
    ...innerShadows(painted, effects, { box }, colors),
  ];
}

/** Most commands of long paths are lines. */
function movedBy(command: PathCommand, x: number, y: number): PathCommand {
  if (command[0] === 'L') return ['L', command[1] - x, command[2] - y];
  return command.map((value, at) =>
    typeof value === 'number' ? value - (at % 2 === 1 ? x : y) : value,
  ) as unknown as PathCommand;
}

/** Nothing for a path that leads to where no page is. */
function boxOf(commands: readonly PathCommand[]): Box | undefined {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const command of commands) {
    for (let at = 1; at < command.length; at += 2) {
      const [x, y] = [command[at] as number, command[at + 1] as number];
      if (!Number.isFinite(x) || !Number.isFinite(y)) return undefined;
      left = Math.min(left, x);
      top = Math.min(top, y);
      right = Math.max(right, x);
      bottom = Math.max(bottom, y);
    }
  }
  return left <= right ? { x: left, y: top, width: right - left, height: bottom - top } : undefined;
}

/** Breaks a text between its words so that no line is longer than `width`, where words allow that. */
export function wrapped(text: string, width: number, measure: (text: string) => number): string {
  const lines = text.split('\n').flatMap(paragraph => {
    const done: string[] = [];
    let line = '';
    for (const word of paragraph.split(' ')) {
      const longer = line ? `${line} ${word}` : word;
      if (line && measure(longer) > width) {
        done.push(line);
        line = word;
      } else line = longer;
    }
    return [...done, line];
  });
  return lines.join('\n');
}

/** The text, or as much of its beginning as has room, with an ellipsis. */
export function shortened(text: string, width: number, measure: (text: string) => number): string {
  if (measure(text) <= width) return text;
  let [fits, tooLong] = [0, text.length];
  while (tooLong - fits > 1) {
    const middle = (fits + tooLong) >> 1;
    if (measure(`${text.slice(0, middle)}…`) <= width) fits = middle;
    else tooLong = middle;
  }
  return fits > 0 ? `${text.slice(0, fits).trimEnd()}…` : '';
}

const corners = ({ x, y, width, height }: Box) => [
  { x, y },
  { x: x + width, y },
  { x: x + width, y: y + height },
  { x, y: y + height },
];
