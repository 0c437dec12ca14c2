// The names by which documents call the theme's colors. Records name its own slots (`theme:dk1`); a part that writes
// `tx1` keeps its contrast when its background changes.
import type { ColorContext } from './read-color.ts';

/** How Word documents and workbooks call the theme's text and background colors, as most slides do. */
export const usualColors: ColorContext = { colorMap: { bg1: 'lt1', tx1: 'dk1', bg2: 'lt2', tx2: 'dk2' } };

const usualNames: Readonly<Record<string, string>> = { lt1: 'bg1', dk1: 'tx1', lt2: 'bg2', dk2: 'tx2' };

/** A color by its usual name. */
export const usualColorName = (color: string): string =>
  color.replace(/^theme:(dk1|lt1|dk2|lt2)\b/, (_, slot: string) => `theme:${usualNames[slot]}`);

/** A record with every color of the theme in it named anew. */
export function withColorNames<Value>(value: Value, name: (color: string) => string): Value {
  if (typeof value === 'string') return (value.startsWith('theme:') ? name(value) : value) as Value;
  if (Array.isArray(value)) return value.map(each => withColorNames(each, name)) as Value;
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, each]) => [key, withColorNames(each, name)]),
  ) as Value;
}
