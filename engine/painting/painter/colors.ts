// Colors as scenes write them: hexadecimal, with an alpha of their own or without, or as `rgba`.

export type Channels = readonly [red: number, green: number, blue: number, alpha: number];

/** Red, green and blue from 0 to 255, alpha from 0 to 1; nothing for color names. */
export function channelsOf(color: string): Channels | undefined {
  const digits = /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.exec(color)?.[1];
  if (digits) {
    const pairs = digits.length > 4 ? digits.match(/../g)! : Array.from(digits, digit => digit + digit);
    const [red, green, blue, alpha = 255] = pairs.map(pair => Number.parseInt(pair, 16));
    return [red!, green!, blue!, alpha / 255];
  }
  const numbers = /^rgba?\(([^)]*)\)$/i
    .exec(color)?.[1]
    ?.match(/[\d.]+/g)
    ?.map(Number);
  if (!numbers || numbers.length < 3) return undefined;
  return [numbers[0]!, numbers[1]!, numbers[2]!, numbers[3] ?? 1];
}

/**
 * A hexadecimal color as `rgba`, its alpha multiplied by another and rounded to three decimals. Any other color
 * text comes back unchanged.
 */
export function cssWithAlpha(color: string, alpha: number): string {
  const channels = /^#(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i.test(color) && channelsOf(color);
  if (!channels) return color;
  const [red, green, blue, own] = channels;
  const both = Math.min(1, Math.max(0, own * alpha));
  return `rgba(${red}, ${green}, ${blue}, ${Math.round(both * 1000) / 1000})`;
}

/** A color without its opacity, and that. */
export function apart(color: string): { readonly opaque: string; readonly alpha: number } {
  const channels = channelsOf(color);
  if (!channels || channels[3] >= 1) return { opaque: color, alpha: 1 };
  const [red, green, blue, alpha] = channels;
  return { opaque: `rgb(${red}, ${green}, ${blue})`, alpha };
}
