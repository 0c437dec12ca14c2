// From a shape's guides to what is drawn: paths, the box for its text, connection sites and handles.
import type { CompactPath } from '#drawing/model/geometry.ts';
import type { PathCommand } from '#types/scene.ts';
import { evaluateGuides, type GuideTable, guideValue } from './guides.ts';
import type { AdjustHandle, ShapeDefinition } from './preset-shapes.ts';

/** One path of a shape's outline, in the units of the size that was asked for. */
export interface OutlinePath {
  readonly commands: readonly PathCommand[];
  /** How the path takes the shape's fill: as it is, not at all, or lighter or darker. */
  readonly fill: 'norm' | 'none' | 'lighten' | 'lightenLess' | 'darken' | 'darkenLess';
  /** Whether the shape's line is drawn along it. */
  readonly stroke: boolean;
}

/** A shape at one size: everything about it is worked out from one table of guides. */
export class SizedShape {
  readonly definition: ShapeDefinition;
  readonly width: number;
  readonly height: number;
  readonly guides: GuideTable;

  /** `adjustments` holds the adjust values that the file states, by name. */
  constructor(
    definition: ShapeDefinition,
    width: number,
    height: number,
    adjustments: Readonly<Record<string, number>> = {},
  ) {
    this.definition = definition;
    this.width = width;
    this.height = height;
    this.guides = evaluateGuides(definition, width, height, adjustments);
  }

  /** The paths back to front. What follows a command that can't be worked out is left out. */
  paths(): OutlinePath[] {
    return this.definition.paths.map(path => ({
      commands: this.#commands(path),
      fill: fillOf(path[2]),
      stroke: path[3] !== 'false' && path[3] !== '0',
    }));
  }

  /** The box that holds the text; the whole shape where the definition gives none that makes sense. */
  textBox(): {
    readonly left: number;
    readonly top: number;
    readonly right: number;
    readonly bottom: number;
  } {
    const whole = { left: 0, top: 0, right: this.width, bottom: this.height };
    const sides = this.definition.textRect?.map(side => guideValue(side, this.guides));
    if (sides === undefined) return whole;
    const [left, top, right, bottom] = sides;
    if (left === undefined || top === undefined || right === undefined || bottom === undefined) return whole;
    return right < left || bottom < top ? whole : { left, top, right, bottom };
  }

  /** Where connectors may end, with the angle in degrees at which they leave; unknown sites are nothing. */
  sites(): ({ readonly x: number; readonly y: number; readonly angle: number } | undefined)[] {
    return this.definition.sites.map(([angle, x, y]) => {
      const at = this.#point(x, y);
      return at && { x: at[0], y: at[1], angle: (guideValue(angle, this.guides) ?? 0) / 60_000 };
    });
  }

  /** The handles at their places. */
  handles(): { readonly handle: AdjustHandle; readonly x: number; readonly y: number }[] {
    return (this.definition.handles ?? []).flatMap(handle => {
      const at = this.#point(handle.x, handle.y);
      return at === undefined ? [] : [{ handle, x: at[0], y: at[1] }];
    });
  }

  #point(x: string | null | undefined, y: string | null | undefined): readonly [number, number] | undefined {
    const [across, down] = [guideValue(x, this.guides), guideValue(y, this.guides)];
    return across === undefined || down === undefined ? undefined : [across, down];
  }

  #commands(path: CompactPath): PathCommand[] {
    const commands: PathCommand[] = [];
    const [scaleX, scaleY] = [scaleOf(path[0], this.width), scaleOf(path[1], this.height)];
    const place = ([x, y]: readonly [number, number]) => [x * scaleX, y * scaleY] as const;
    let [startX, startY, x, y] = [0, 0, 0, 0];
    for (let at = 4; at < path.length; ) {
      const letter = path[at];
      const count = operandCounts[letter ?? ''];
      if (count === undefined) break;
      const values = path.slice(at + 1, at + 1 + count).map(value => guideValue(value, this.guides));
      if (values.includes(undefined)) break;
      at += 1 + count;
      if (letter === 'Z') {
        commands.push(['Z']);
        [x, y] = [startX, startY];
        continue;
      }
      if (letter === 'A') {
        const [radiusX, radiusY, from, sweep] = values as [number, number, number, number];
        const curves = arcCurves(x, y, radiusX, radiusY, from, sweep);
        for (const curve of curves) {
          const [one, two, end] = [
            place([curve[0], curve[1]]),
            place([curve[2], curve[3]]),
            place([curve[4], curve[5]]),
          ];
          commands.push(['C', ...one, ...two, ...end]);
          [x, y] = [curve[4], curve[5]];
        }
        continue;
      }
      const numbers = values as number[];
      const placed = numbers.map((value, index) => value * (index % 2 === 0 ? scaleX : scaleY));
      commands.push([letter, ...placed] as unknown as PathCommand);
      [x, y] = numbers.slice(-2) as [number, number];
      if (letter === 'M') [startX, startY] = [x, y];
    }
    return commands;
  }
}

const operandCounts: Readonly<Record<string, number>> = { M: 2, L: 2, Q: 4, C: 6, A: 4, Z: 0 };

function fillOf(fill: string | null | undefined): OutlinePath['fill'] {
  switch (fill) {
    case 'none':
    case 'lighten':
    case 'lightenLess':
    case 'darken':
    case 'darkenLess':
      return fill;
    default:
      return 'norm';
  }
}

/** A path with a size of its own is stretched over the shape. */
function scaleOf(own: string | null | undefined, size: number): number {
  const length = Number(own ?? 0);
  return length > 0 ? size / length : 1;
}

type Curve = readonly [number, number, number, number, number, number];

const quarter = Math.PI / 2;
const fullTurn = 360 * 60_000;

/** Who goes round more than once draws the same ellipse again. */
const onceRound = (sweep: number): number =>
  Math.abs(sweep) > fullTurn ? (sweep % fullTurn) + Math.sign(sweep) * fullTurn : sweep;

/**
 * An arc from the current point as curves of a quarter turn at most. Its angles are measured on the ellipse as it
 * is drawn, not on the circle that it was stretched from.
 */
function arcCurves(
  x: number,
  y: number,
  radiusX: number,
  radiusY: number,
  startAngle: number,
  sweepAngle: number,
): Curve[] {
  const toRadians = Math.PI / (180 * 60_000);
  const start = onCircle(startAngle * toRadians, radiusX, radiusY);
  const sweep = onCircle((startAngle + onceRound(sweepAngle)) * toRadians, radiusX, radiusY) - start;
  const [centerX, centerY] = [x - radiusX * Math.cos(start), y - radiusY * Math.sin(start)];
  const count = Math.max(1, Math.ceil(Math.abs(sweep) / quarter - 1e-9));
  const step = sweep / count;
  const reach = (4 / 3) * Math.tan(step / 4);
  return Array.from({ length: count }, (_, index): Curve => {
    const [from, to] = [start + index * step, start + (index + 1) * step];
    const point = (angle: number, along: number) =>
      [
        centerX + radiusX * (Math.cos(angle) - along * Math.sin(angle)),
        centerY + radiusY * (Math.sin(angle) + along * Math.cos(angle)),
      ] as const;
    return [...point(from, reach), ...point(to, -reach), ...point(to, 0)];
  });
}

/** The angle on the circle that stretches to this angle on the ellipse, in the same turn. */
function onCircle(angle: number, radiusX: number, radiusY: number): number {
  if (radiusX === radiusY || radiusX === 0 || radiusY === 0) return angle;
  const stretched = Math.atan2(radiusX * Math.sin(angle), radiusY * Math.cos(angle));
  return stretched + Math.round((angle - stretched) / (2 * Math.PI)) * 2 * Math.PI;
}

/** Path commands as the text that SVG and canvases take. */
export function svgPath(commands: readonly PathCommand[]): string {
  return commands.map(([letter, ...numbers]) => [letter, ...numbers.map(shortNumber)].join(' ')).join(' ');
}

function shortNumber(value: number): string {
  return String(Math.round(value * 1e6) / 1e6 || 0);
}
