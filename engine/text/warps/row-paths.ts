// The warps that set each row of text along a line of its own: arches, circle and button.
import { arc, type Curve, type Ellipse, polyline } from './curves.ts';

/** What a row needs across the path. */
export interface WarpRow {
  readonly spaceBefore: number;
  readonly height: number;
}

const degree = 60_000;

/** Start and sweep of an arch, in degrees. */
export function resolveTextArchAngles(up: boolean, adjustment: number): { start: number; sweep: number } {
  const a = clamped(adjustment);
  const [p1, p2] = [180 - a, 540 - a];
  const start = up ? a : p1 >= 0 ? p1 : p2;
  const end = up ? (p1 > 0 ? p1 : p2) : a;
  if (!up && start === 0) return { start, sweep: -180 };
  const near = end - start;
  const far = up ? 360 + near : near - 360;
  const isNear = 90 - a > 0 || (p1 <= 0 && 270 - a > 0);
  return { start, sweep: isNear ? near : far };
}

/** Start and sweep of text around a circle, in degrees. */
export function resolveTextCircleAngles(adjustment: number): { start: number; sweep: number } {
  const start = clamped(adjustment);
  if (start === 180) return { start, sweep: 360 };
  return { start, sweep: 2 * (start > 180 ? 360 - start : 180 - start) };
}

const clamped = (adjustment: number): number => Math.min(21_599_999, Math.max(0, adjustment)) / degree;

/** Whether the preset sets text along lines rather than bending it between two of them. */
export const followsPath = (preset: string): boolean =>
  ['textArchUp', 'textArchDown', 'textCircle', 'textButton'].includes(preset);

/** The baseline of each row. The last one lies on the box's ellipse where text stands on it, else the first. */
export function textWarpRowPaths(
  preset: string,
  adjustment: number | undefined,
  { width, height }: { readonly width: number; readonly height: number },
  rows: readonly WarpRow[],
): readonly Curve[] {
  const inset = (by: number): Ellipse => ({
    x: width / 2,
    y: height / 2,
    rx: Math.max(1, width / 2 - by),
    ry: Math.max(1, height / 2 - by),
  });
  if (preset === 'textButton') return buttonPaths(adjustment, rows, inset);
  const standsOnArc = preset !== 'textArchDown';
  const offsets = rowOffsets(rows, standsOnArc);
  const usual = preset === 'textArchDown' ? 0 : 180 * degree;
  const { start, sweep } =
    preset === 'textCircle'
      ? resolveTextCircleAngles(adjustment ?? usual)
      : resolveTextArchAngles(standsOnArc, adjustment ?? usual);
  return offsets.map(offset => arc(inset(offset), start, sweep));
}

/** How far each row's ellipse lies inside that of the box. */
function rowOffsets(rows: readonly WarpRow[], fromLast: boolean): number[] {
  let total = 0;
  const offsets = rows.map(({ spaceBefore, height }) => {
    const offset = total + spaceBefore;
    total = offset + height;
    return offset;
  });
  const last = fromLast ? (offsets.at(-1) ?? 0) : 0;
  return offsets.map(offset => offset - last);
}

/** The first rows stand on an arch, the last ones hang on one, and those between run straight. */
function buttonPaths(
  adjustment: number | undefined,
  rows: readonly WarpRow[],
  inset: (by: number) => Ellipse,
): readonly Curve[] {
  const span = clamped(adjustment ?? 180 * degree);
  const third = Math.ceil(rows.length / 3);
  const top = rows.slice(0, third);
  const bottom = rows.slice(Math.max(third, rows.length - third));
  const middle = rows.slice(third, rows.length - bottom.length);
  const between = rowOffsets(middle, false);
  const { x, y, rx } = inset(0);
  const center = ((between.at(-1) ?? 0) + (between[0] ?? 0)) / 2;
  return [
    ...rowOffsets(top, true).map(by => arc(inset(by), 270 - span / 2, span)),
    ...between.map(by => polyline([x - rx, y + by - center], [x + rx, y + by - center])),
    ...rowOffsets(bottom, false).map(by => arc(inset(-by), 90 + span / 2, -span)),
  ];
}
