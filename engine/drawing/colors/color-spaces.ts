// Conversions between the color spaces that DrawingML's transforms work in. Channels run from 0 to 1.

/** Red, green and blue. */
export type Rgb = readonly [number, number, number];

/** Hue in degrees, saturation and lightness. */
export type Hsl = readonly [number, number, number];

/** `#RRGGBB` in either case, with or without the `#`; nothing for any other text. */
export function parseHex(text: string): Rgb | undefined {
  const digits = text.startsWith('#') ? text.slice(1) : text;
  if (!/^[0-9a-f]{6}$/i.test(digits)) return undefined;
  const value = Number.parseInt(digits, 16);
  return [(value >> 16) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255];
}

/** `#rrggbb`, each channel clamped and rounded. */
export function hexOf(color: Rgb): string {
  return `#${color.map(channel => byteOf(channel).toString(16).padStart(2, '0')).join('')}`;
}

/** A channel from 0 to 255. */
export function byteOf(channel: number): number {
  return Math.round(unit(channel) * 255);
}

/** The number, kept within 0 to 1. */
export function unit(value: number): number {
  return Math.min(1, Math.max(0, value));
}

export function linearOf(channel: number): number {
  return channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
}

export function encodedOf(linear: number): number {
  return linear <= 0.0031308 ? linear * 12.92 : 1.055 * linear ** (1 / 2.4) - 0.055;
}

export function hslOf([red, green, blue]: Rgb): Hsl {
  const high = Math.max(red, green, blue);
  const low = Math.min(red, green, blue);
  const range = high - low;
  const lightness = (high + low) / 2;
  if (range === 0) return [0, 0, lightness];
  const saturation = range / (1 - Math.abs(2 * lightness - 1));
  const sixths =
    high === red
      ? (green - blue) / range
      : high === green
        ? (blue - red) / range + 2
        : (red - green) / range + 4;
  return [wrapDegrees(sixths * 60), saturation, lightness];
}

export function rgbOf([hue, saturation, lightness]: Hsl): Rgb {
  const chroma = (1 - Math.abs(2 * lightness - 1)) * saturation;
  const channel = (shift: number) => {
    const at = (wrapDegrees(hue) / 30 + shift) % 12;
    return lightness - (chroma / 2) * Math.max(-1, Math.min(at - 3, 9 - at, 1));
  };
  return [channel(0), channel(8), channel(4)];
}

/** The same angle from 0 up to 360. */
export function wrapDegrees(angle: number): number {
  return ((angle % 360) + 360) % 360;
}
