// A person pulls at one of the handles that change a preset shape's form: which adjust values bring it there.
import { guideValue } from './guides.ts';
import { SizedShape } from './outline-paths.ts';
import type { AdjustHandle, ShapeDefinition } from './preset-shapes.ts';

type Adjustments = Readonly<Record<string, number>>;

export interface PulledShape {
  readonly definition: ShapeDefinition;
  readonly width: number;
  readonly height: number;
  /** The values that the shape has already. */
  readonly adjustments?: Adjustments | undefined;
}

interface Point {
  readonly x: number;
  readonly y: number;
}

/** The adjust values after a handle, by its number, was pulled to a point in the shape's own coordinates. */
export function pullHandle(shape: PulledShape, index: number, to: Point): Adjustments {
  const { definition, width, height, adjustments = {} } = shape;
  const sized = (values: Adjustments) => new SizedShape(definition, width, height, values);
  const before = sized(adjustments);
  const handle = before.handles()[index]?.handle;
  if (!handle) return adjustments;
  const limit = (text: string | undefined, open: number) => guideValue(text, before.guides) ?? open;
  let values = adjustments;
  for (const { name, low, high, along } of axesOf(handle)) {
    const range = [limit(low, -mostValue), limit(high, mostValue)] as const;
    const distance = (value: number) => {
      const at = sized({ ...values, [name]: value }).handles()[index];
      if (!at) return Number.POSITIVE_INFINITY;
      return along ? at[along] - to[along] : Math.hypot(at.x - to.x, at.y - to.y);
    };
    const start = values[name] ?? before.guides.get(name) ?? 0;
    const found = along ? zeroOf(distance, start) : lowestOf(distance, range);
    values = { ...values, [name]: Math.round(Math.max(range[0], Math.min(range[1], found))) };
  }
  return values;
}

const mostValue = 2 ** 31 - 1;

interface Axis {
  readonly name: string;
  readonly low: string | undefined;
  readonly high: string | undefined;
  /** Moves the handle along this axis alone; without it, around the shape. */
  readonly along?: 'x' | 'y';
}

/** The adjust values that a handle sets, the radius before the angle. */
function axesOf(handle: AdjustHandle): Axis[] {
  const { gdRefX, gdRefY, gdRefR, gdRefAng } = handle;
  return [
    ...(gdRefX ? [{ name: gdRefX, low: handle.minX, high: handle.maxX, along: 'x' } as const] : []),
    ...(gdRefY ? [{ name: gdRefY, low: handle.minY, high: handle.maxY, along: 'y' } as const] : []),
    ...(gdRefAng ? [{ name: gdRefAng, low: handle.minAng, high: handle.maxAng }] : []),
    ...(gdRefR ? [{ name: gdRefR, low: handle.minR, high: handle.maxR }] : []),
  ];
}

/** Handles mostly move in proportion to their value, so that few steps along the slope lead there. */
function zeroOf(distance: (value: number) => number, start: number): number {
  let value = start;
  for (let step = 0; step < 6; step++) {
    const [here, beside] = [distance(value), distance(value + 500)];
    const slope = (beside - here) / 500;
    if (Math.abs(here) < 0.01 || !Number.isFinite(slope) || Math.abs(slope) < 1e-9) break;
    value -= here / slope;
  }
  return Number.isFinite(value) ? value : start;
}

/** The value with the least distance: looked for all over the range, then ever closer around the best one. */
function lowestOf(distance: (value: number) => number, [low, high]: readonly [number, number]): number {
  let [from, to] = [low, high];
  let best = low;
  for (let round = 0; round < 4; round++) {
    const step = (to - from) / 48;
    for (let count = 0; count <= 48; count++) {
      const value = from + step * count;
      if (distance(value) < distance(best)) best = value;
    }
    [from, to] = [Math.max(low, best - step), Math.min(high, best + step)];
  }
  return best;
}
