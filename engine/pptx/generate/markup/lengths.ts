// Lengths as whoever writes a slide gives them: a number of inches, a text with a unit, or a share of the slide.
import { elementXml } from './element.ts';

export type Coordinate = number | string;

const emuPerUnit: Readonly<Record<string, number>> = {
  '': 914_400,
  in: 914_400,
  pt: 12_700,
  cm: 360_000,
  mm: 36_000,
  px: 9525,
  emu: 1,
};

/** A length in whole EMU; `wholeEmu` is what percentages are taken of. Fails on a text that is no length. */
export function coordToEmu(value: Coordinate, wholeEmu?: number): number {
  if (typeof value === 'number' && Number.isFinite(value)) return Math.round(value * emuPerUnit.in!);
  if (typeof value !== 'string') throw new Error(`Invalid coordinate: ${value}`);
  const [, number, unit = ''] = /^(-?(?:\d+(?:\.\d+)?|\.\d+)) *(%|[a-z]*)$/i.exec(value.trim()) ?? [];
  if (unit === '%' && number !== undefined) {
    if (wholeEmu === undefined) throw new Error(`Percentage coordinate "${value}" needs a slide dimension`);
    return Math.round((Number(number) / 100) * wholeEmu);
  }
  const factor = emuPerUnit[unit.toLowerCase()];
  if (number === undefined || factor === undefined) throw new Error(`Invalid coordinate: "${value}"`);
  return Math.round(Number(number) * factor);
}

/** Points as scripts give them: a number, or a text such as "20pt" or "1cm". Fails on anything else. */
export function pointsOf(value: number | string): number {
  const points =
    typeof value === 'string' && /\d *(?:pt|in|cm|mm|px)$/i.test(value)
      ? coordToEmu(value) / 12_700
      : Number(value);
  if (value === '' || !Number.isFinite(points))
    throw new Error(`“${value}” is no size in points, such as 12 or "12pt".`);
  return points;
}

const numberOf =
  (unit: RegExp, what: string) =>
  (value: number | string): number => {
    const number = typeof value === 'string' && value.trim() ? Number(value.trim().replace(unit, '')) : value;
    if (typeof number === 'number' && Number.isFinite(number)) return number;
    throw new Error(`“${value}” is no ${what}.`);
  };

/** A number, or a text such as "45deg". */
export const degreesOf = numberOf(/ *(?:deg|°)$/i, 'angle in degrees, such as 45');

/** A number, or a text such as "50%". */
export const percentOf = numberOf(/ *%$/, 'share in percent, such as 50');

export const pointsToEmu = (points: number): number => Math.round(pointsOf(points) * 12_700);

/** Where an element stands on its slide. */
export interface TransformSpec {
  readonly xEmu: number;
  readonly yEmu: number;
  readonly wEmu: number;
  readonly hEmu: number;
  /** Degrees, clockwise. */
  readonly rotate?: number;
  readonly flipH?: boolean;
  readonly flipV?: boolean;
}

/** `name` is the element's own: a table's frame has its place in `p:xfrm`. */
export function xfrmXml(
  { xEmu, yEmu, wEmu, hEmu, rotate = 0, flipH, flipV }: TransformSpec,
  name = 'a:xfrm',
): string {
  const turned = Math.round((((degreesOf(rotate) % 360) + 360) % 360) * 60_000);
  const size = (emu: number) => Math.max(0, Math.round(emu));
  return elementXml(
    name,
    { rot: turned || undefined, flipH: flipH ? 1 : undefined, flipV: flipV ? 1 : undefined },
    elementXml('a:off', { x: Math.round(xEmu), y: Math.round(yEmu) }),
    elementXml('a:ext', { cx: size(wEmu), cy: size(hEmu) }),
  );
}
