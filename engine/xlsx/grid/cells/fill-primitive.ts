// The fill of a cell as one primitive.
import type { Box, GradientPaint, Primitive } from '#types/scene.ts';
import type { Fill } from '#xlsx/model/style.ts';

/** Eight columns wide; the rows repeat until there are as many. */
const rows: Readonly<Record<string, readonly string[]>> = {
  darkGray: ['11101110', '10111011'],
  mediumGray: ['10101010', '01010101'],
  lightGray: ['10001000', '00100010'],
  gray125: ['10001000', '00000000', '00100010', '00000000'],
  gray0625: ['10000000', '00000000', '00001000', '00000000'],
  darkHorizontal: ['11111111', '11111111', '00000000', '00000000'],
  darkVertical: ['11001100'],
  darkDown: ['11001100', '01100110', '00110011', '10011001'],
  darkUp: ['00110011', '01100110', '11001100', '10011001'],
  darkGrid: ['11001100', '11001100', '00110011', '00110011'],
  darkTrellis: ['11111111', '01100110', '11111111', '10011001'],
  lightHorizontal: ['11111111', '00000000', '00000000', '00000000'],
  lightVertical: ['10001000'],
  lightDown: ['10001000', '01000100', '00100010', '00010001'],
  lightUp: ['00010001', '00100010', '01000100', '10001000'],
  lightGrid: ['11111111', '10001000', '10001000', '10001000'],
  lightTrellis: ['10001000', '01010101', '00100010', '01010101'],
};

/**
 * Each pattern is filled up to eight rows by going round its own rows: darkGray has two, so its
 * first row lands at 0, 2, 4 and 6, and darkVertical repeats its only row eight times. Keep row
 * counts that divide eight, such as 1, 2 or 4, or the repeat breaks off where one tile meets the
 * next.
 */
const masks = new Map(
  Object.entries(rows).map(([name, own]) => [
    name,
    Array.from({ length: 8 }, (_, at) => own[at % own.length]!),
  ]),
);

/** `cell` is the size of a pattern's smallest square. */
export function fillPrimitive(fill: Fill, box: Box, cell: number): Primitive {
  switch (fill.kind) {
    case 'solid':
      return { kind: 'rect', ...box, fill: fill.color };
    case 'pattern': {
      // Only undefined colours fall back to black on white.
      const { pattern, foreground = '#000000', background = '#FFFFFF' } = fill;
      const mask = masks.get(pattern);
      // A pattern name without a mask still covers the cell, with the background colour alone.
      if (!mask) return { kind: 'rect', ...box, fill: background };
      return {
        kind: 'rect',
        ...box,
        pattern: { preset: pattern, foreground, background, cell, tile: { mask } },
      };
    }
    // Only the gradient kinds are left here, which is what lets the fill pass to gradientOf;
    // another kind of fill needs its own case above.
    default:
      return boxPath(box, gradientOf(fill));
  }
}

function gradientOf(fill: Extract<Fill, { kind: 'linear' | 'path' }>): GradientPaint {
  if (fill.kind === 'linear') {
    return { kind: 'linear', stops: fill.stops, angle: fill.degrees, scaled: true };
  }
  // The focus wants each side as a distance from its own edge, so right and bottom are turned
  // round: a stored right of 0.75 becomes 0.25, while left and top stay.
  const { left, top, right, bottom, stops } = fill;
  // Stored sides are all counted from the left and the top.
  const focus = { left, top, right: 1 - right, bottom: 1 - bottom };
  return { kind: 'path', path: 'rect', stops, focus };
}

function boxPath(box: Box, gradient: GradientPaint): Primitive {
  // The box places the path, so its commands start from 0, 0 and must not add x and y again.
  const { width, height } = box;
  return {
    kind: 'path',
    ...box,
    commands: [['M', 0, 0], ['L', width, 0], ['L', width, height], ['L', 0, height], ['Z']],
    gradient,
  };
}

/** Whether two cells beside each other can be filled at once. */
export const sameSolidFill = (one: Fill, other: Fill): boolean =>
  one === other || (one.kind === 'solid' && other.kind === 'solid' && one.color === other.color);
