// How the gradients of older shapes run: to the last color and perhaps back, and upright on the page
// while their shape is turned or mirrored.
import type { Fill, GradientStop, RelativeRect } from '#drawing/model/paint.ts';

export interface OlderGradient {
  readonly stops: readonly GradientStop[];
  /** Degrees, against the clock from a gradient that runs down. Below 0 the colors change places, also where one lies in the middle. */
  readonly angle: number;
  /** Where the last color lies between two times the first one: from -100 to 100. */
  readonly focus: number;
  /** Whether it turns with its shape. */
  readonly turns: boolean;
}

export function linearOfOlder({ stops, angle, focus, turns }: OlderGradient): Fill {
  return {
    type: 'gradient',
    gradientStops: focused(angle < 0 ? turnedAround(stops) : stops, focus),
    gradientAngle: withinCircle(90 - angle),
    gradientRotateWithShape: turns,
  };
}

/** What an older fill states beside its first color to run to the last one as this gradient does. */
export function olderGradient(
  { gradientAngle = 0, gradientRotateWithShape: turns }: Fill,
  last: string,
): Readonly<Record<string, string>> {
  const angle = Math.round(withinCircle(90 - gradientAngle));
  return {
    type: 'gradient',
    color2: last,
    ...(angle !== 0 && { angle: String(angle) }),
    focus: '100%',
    ...(turns !== false && { rotate: 't' }),
  };
}

const withinCircle = (degrees: number) => ((degrees % 360) + 360) % 360;

export const turnedAround = (stops: readonly GradientStop[]): readonly GradientStop[] =>
  stops.map(stop => ({ ...stop, position: 1 - stop.position })).reverse();

/** Without a focus the gradient runs backwards. */
function focused(stops: readonly GradientStop[], focus: number): readonly GradientStop[] {
  const backwards = turnedAround(stops);
  const [there, back] = focus < 0 ? [backwards, stops] : [stops, backwards];
  const middle = Math.min(1, Math.abs(focus) / 100);
  if (middle === 1) return there;
  if (middle === 0) return back;
  return [
    ...there.map(stop => ({ ...stop, position: stop.position * middle })),
    ...back.slice(1).map(stop => ({ ...stop, position: middle + stop.position * (1 - middle) })),
  ];
}

interface Flips {
  readonly flipH?: boolean | null | undefined;
  readonly flipV?: boolean | null | undefined;
}

/** The fill for a mirrored shape: gradients of today that don't turn with their shape are mirrored all the same. */
export function uprightWithin(fill: Fill, { flipH, flipV }: Flips): Fill {
  const { gradientAngle: angle, gradientFillToRect: rect, gradientRotateWithShape: turns } = fill;
  if (fill.type !== 'gradient' || turns !== false || !(flipH || flipV)) return fill;
  const across = (degrees: number) => (flipH ? 180 - degrees : degrees);
  const down = (degrees: number) => (flipV ? -degrees : degrees);
  return {
    ...fill,
    ...(angle !== undefined && { gradientAngle: withinCircle(down(across(angle))) }),
    ...(rect && { gradientFillToRect: mirrored(rect, { flipH, flipV }) }),
  };
}

const mirrored = ({ left, top, right, bottom }: RelativeRect, { flipH, flipV }: Flips): RelativeRect => ({
  ...(flipH ? { left: right, right: left } : { left, right }),
  ...(flipV ? { top: bottom, bottom: top } : { top, bottom }),
});
