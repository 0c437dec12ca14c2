// The transforms that a DrawingML color carries, applied one after the other.
import { encodedOf, type Hsl, hslOf, linearOf, type Rgb, rgbOf, unit, wrapDegrees } from './color-spaces.ts';

/** One transform: its element's name and its value as stored; some have no value. */
export interface ColorTransform {
  readonly name: string;
  /** Thousandths of a percent, or 60000ths of a degree for hues. */
  readonly value?: number;
}

export interface Rgba {
  readonly rgb: Rgb;
  readonly alpha: number;
}

type Step = (color: Rgba, amount: number) => Rgba;

const onRgb =
  (change: (channel: number, amount: number) => number): Step =>
  (color, amount) => ({ ...color, rgb: color.rgb.map(each => unit(change(each, amount))) as unknown as Rgb });

const onHsl =
  (change: (hsl: Hsl, amount: number) => Hsl): Step =>
  (color, amount) => {
    const [hue, saturation, lightness] = change(hslOf(color.rgb), amount);
    const [red, green, blue] = rgbOf([wrapDegrees(hue), Math.max(0, saturation), unit(lightness)]);
    // Colors that are more than full keep their strongest channel, as the programs that made the themes have it.
    return { ...color, rgb: [unit(red), unit(green), unit(blue)] };
  };

const onChannel =
  (index: number, change: (channel: number, amount: number) => number): Step =>
  (color, amount) => ({
    ...color,
    rgb: color.rgb.map((each, at) =>
      at === index ? encodedOf(unit(change(linearOf(each), amount))) : each,
    ) as unknown as Rgb,
  });

const onAlpha =
  (change: (alpha: number, amount: number) => number): Step =>
  (color, amount) => ({ ...color, alpha: unit(change(color.alpha, amount)) });

const set = (_: number, amount: number) => amount;
const scale = (value: number, amount: number) => value * amount;
const shift = (value: number, amount: number) => value + amount;

const steps: Readonly<Record<string, Step>> = {
  // Tints and shades mix with white and black as light does, not as the stored numbers do.
  tint: onRgb((channel, amount) => encodedOf(unit(linearOf(channel) * amount + 1 - amount))),
  shade: onRgb((channel, amount) => encodedOf(unit(linearOf(channel) * amount))),
  alpha: onAlpha(set),
  alphaMod: onAlpha(scale),
  alphaOff: onAlpha(shift),
  hue: onHsl(([, saturation, lightness], degrees) => [degrees, saturation, lightness]),
  hueMod: onHsl(([hue, saturation, lightness], amount) => [hue * amount, saturation, lightness]),
  hueOff: onHsl(([hue, saturation, lightness], degrees) => [hue + degrees, saturation, lightness]),
  sat: onHsl(([hue, , lightness], amount) => [hue, amount, lightness]),
  satMod: onHsl(([hue, saturation, lightness], amount) => [hue, saturation * amount, lightness]),
  satOff: onHsl(([hue, saturation, lightness], amount) => [hue, saturation + amount, lightness]),
  lum: onHsl(([hue, saturation], amount) => [hue, saturation, amount]),
  lumMod: onHsl(([hue, saturation, lightness], amount) => [hue, saturation, lightness * amount]),
  lumOff: onHsl(([hue, saturation, lightness], amount) => [hue, saturation, lightness + amount]),
  red: onChannel(0, set),
  redMod: onChannel(0, scale),
  redOff: onChannel(0, shift),
  green: onChannel(1, set),
  greenMod: onChannel(1, scale),
  greenOff: onChannel(1, shift),
  blue: onChannel(2, set),
  blueMod: onChannel(2, scale),
  blueOff: onChannel(2, shift),
  comp: onHsl(([hue, saturation, lightness]) => [hue + 180, saturation, lightness]),
  inv: onRgb(channel => encodedOf(1 - linearOf(channel))),
  gray: ({ rgb: [red, green, blue], alpha }) => {
    const light = encodedOf(0.2126 * linearOf(red) + 0.7152 * linearOf(green) + 0.0722 * linearOf(blue));
    return { rgb: [light, light, light], alpha };
  },
  gamma: onRgb(encodedOf),
  invGamma: onRgb(linearOf),
};

const withoutValue = new Set(['comp', 'inv', 'gray', 'gamma', 'invGamma']);
const inDegrees = new Set(['hue', 'hueOff']);

/** Whether the name is a transform that `transformed` knows. */
export function isColorTransform(name: string): boolean {
  return Object.hasOwn(steps, name);
}

/** The color after its transforms, in their order. One that can't be applied is passed over. */
export function transformed(color: Rgba, transforms: readonly ColorTransform[]): Rgba {
  let result = color;
  for (const { name, value } of transforms) {
    if (!isColorTransform(name) || (value === undefined && !withoutValue.has(name))) continue;
    result = steps[name]!(result, (value ?? 0) / (inDegrees.has(name) ? 60_000 : 100_000));
  }
  return result;
}
