// Borders that run in waves.
import type { LinePrimitive } from '#types/scene.ts';
import type { BorderGeometry } from './border-line.ts';

/** The width of the pen, in which all measures of a wave are counted. */
const waveUnit = 0.24;

/**
 * Both count in pen widths: a single wave is 6 * 0.24 = 1.44 high, each half of a double one 0.96.
 */
const single = { amplitude: 6, gap: 1 };
const double = { amplitude: 4, gap: 1 };

/** `at` is the distance of the wave's middle from the edge; a double wave is two of them side by side. */
export function waveLines(
  geometry: BorderGeometry,
  at: number,
  isHorizontal: boolean,
  color: string,
  isDouble: boolean,
): LinePrimitive[] {
  if (!isDouble) return wave(geometry, at, isHorizontal, color, single);
  // Half a wave's height plus two pens: 0.48 + 0.48 = 0.96 to either side of the middle, so the
  // two never touch.
  const apart = (double.amplitude * waveUnit) / 2 + waveUnit * 2;
  return [-apart, apart].flatMap(side => wave(geometry, at + side, isHorizontal, color, double));
}

function wave(
  { x1, y1, x2, y2, source }: BorderGeometry,
  at: number,
  isHorizontal: boolean,
  color: string,
  shape: { readonly amplitude: number; readonly gap: number },
): LinePrimitive[] {
  const height = shape.amplitude * waveUnit;
  const length = isHorizontal ? x2 - x1 : y2 - y1;
  const period = 2 * height + (2 + shape.gap) * waveUnit;
  // One period as a slant, a short flat, a slant back and a longer flat that leads into the next
  // period. For a single wave the corners lie at 0, 1.44, 1.68, 3.12 and 3.6.
  const corners: readonly (readonly [along: number, side: number])[] = [
    [0, 1],
    [height, -1],
    [height + waveUnit, -1],
    [2 * height + waveUnit, 1],
    [period, 1],
  ];
  // Side runs from -1 to 1 across the wave's middle, so half the height is the furthest a corner
  // strays.
  const point = (along: number, side: number) => {
    const across = at + (side * height) / 2;
    return isHorizontal ? [x1 + along, y1 + across] : [x1 + across, y1 + along];
  };
  const lines: LinePrimitive[] = [];
  for (let start = 0; start < length; start += period) {
    for (let corner = 1; corner < corners.length; corner++) {
      const [fromAlong, fromSide] = corners[corner - 1]!;
      const [toAlong, toSide] = corners[corner]!;
      const from = start + fromAlong;
      if (from >= length) break;
      const to = Math.min(length, start + toAlong);
      if (to <= from) continue;
      // A slant cut off by the end of the edge keeps its slope. With length 4, the second period's
      // first slant runs from 3.6 to 4, a share of 0.28, and stops at side 0.44 rather than -1.
      const share = (to - from) / (toAlong - fromAlong);
      const [ax, ay] = point(from, fromSide) as [number, number];
      const [bx, by] = point(to, fromSide + (toSide - fromSide) * share) as [number, number];
      const line: LinePrimitive = {
        kind: 'line',
        x1: ax,
        y1: ay,
        x2: bx,
        y2: by,
        color,
        width: waveUnit,
        snapToPixels: true,
      };
      lines.push(source ? { ...line, source } : line);
    }
  }
  return lines;
}
