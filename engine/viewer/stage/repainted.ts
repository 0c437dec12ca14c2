// Gives finished drawings other colors.
import { cssColor, parseCssColor } from '#drawing/colors/color-text.ts';
import type { Rgba } from '#drawing/colors/transforms.ts';

/** The same record with every color in it changed, however deep it lies. */
export function repainted<Value>(value: Value, paint: (color: Rgba) => Rgba): Value {
  if (typeof value === 'string') {
    const color = /^(?:#|rgb)/i.test(value) ? parseCssColor(value) : undefined;
    return (color ? cssColor(paint(color)) : value) as Value;
  }
  if (Array.isArray(value)) return value.map(each => repainted(each, paint)) as Value;
  if (typeof value !== 'object' || value === null) return value;
  const entries = Object.entries(value).map(([key, each]) => [key, repainted(each, paint)]);
  return Object.fromEntries(entries) as Value;
}

/** Those of a record's fields, with other colors. */
export const repaintedFields = (
  record: object,
  keys: readonly string[],
  paint: (color: Rgba) => Rgba,
): Readonly<Record<string, unknown>> =>
  Object.fromEntries(
    Object.entries(record)
      .filter(([key]) => keys.includes(key))
      .map(([key, value]) => [key, repainted(value, paint)]),
  );
