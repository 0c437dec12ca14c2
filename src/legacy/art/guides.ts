// The formulas behind single points of a freeform: numbers that follow its size and its handles.
import { i16, u16 } from '#legacy/shared/bytes.ts';
import { formulaOperations } from '#shapes/older/paths/formulas.ts';
import { listElements, signedValue } from './properties.ts';
import type { ArtProperties } from './shape.ts';

const GUIDES = 0x156;
const firstGuide = 0x400;
const [firstHandle, lastHandle] = [0x147, 0x14e];

/** By the number of the operation. */
const names =
  'sum product mid abs min max if mod atan2 sin cos cosatan2 sinatan2 sqrt sumangle ellipse tan'.split(' ');

/** The value of each formula; nothing for one that can't be calculated. A formula refers to others by their places. */
export function guidesOf(properties: ArtProperties): (index: number) => number | undefined {
  const stored = listElements(properties.get(GUIDES));
  const known = new Map<number, number | undefined>();
  const guide = (index: number): number | undefined => {
    if (known.has(index)) return known.get(index);
    // One that leads back to itself has none.
    known.set(index, undefined);
    const data = stored[index];
    if (!data || data.length < 8) return undefined;
    const kind = u16(data, 0);
    const operands = [0, 1, 2].map(at =>
      kind & (0x2000 << at) ? named(u16(data, 2 + at * 2)) : i16(data, 2 + at * 2),
    );
    const [a, b, c] = operands;
    const operation = formulaOperations[names[kind & 0x1fff] ?? ''];
    const value = a === undefined || b === undefined || c === undefined ? undefined : operation?.(a, b, c);
    known.set(index, value);
    return value;
  };
  /** Another formula, a handle, or a side of the room in which the points lie. */
  const named = (number: number): number | undefined => {
    if (number >= firstGuide && number < firstGuide + 128) return guide(number - firstGuide);
    const usual = number >= firstHandle && number <= lastHandle ? 0 : undefined;
    return signedValue(properties, number) ?? usual;
  };
  return guide;
}
