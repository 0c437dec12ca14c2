// Color texts with an alpha of their own.

const twoDigits = (digit: string) => digit + digit;

/**
 * A hexadecimal color as `rgba`, its alpha multiplied by another and rounded to three decimals. Any other color
 * text comes back unchanged.
 */
export function cssWithAlpha(color: string, alpha: number): string {
  const short = /^#[\da-f]{3}$/i.test(color);
  if (!short && !/^#(?:[\da-f]{6}|[\da-f]{8})$/i.test(color)) return color;
  const digits = short ? Array.from(color.slice(1), twoDigits).join('') : color.slice(1);
  const [red, green, blue, own = 255] = digits.match(/../g)!.map(pair => Number.parseInt(pair, 16));
  const both = Math.min(1, Math.max(0, (own / 255) * alpha));
  return `rgba(${red}, ${green}, ${blue}, ${Math.round(both * 1000) / 1000})`;
}
