// Looks that stay the same in another design.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';

/** The record with the theme's colors as fixed ones, and with its fonts by their names. */
export function fixedLook<Value>(value: Value, colors: ColorsBySlot): Value {
  if (typeof value === 'string')
    return (value.startsWith('theme:') ? (resolveColorText(value, colors) ?? value) : value) as Value;
  if (Array.isArray(value)) return value.map(each => fixedLook(each, colors)) as Value;
  if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return value;
  return Object.fromEntries(
    Object.entries(value)
      .filter(([key]) => !fromTheme.has(key))
      .map(([key, each]) => [key, fixedLook(each, colors)]),
  ) as Value;
}

/** What says that a look comes from the theme. */
const fromTheme = new Set(['themeFontKind', 'themeFontResolved', 'themeColor']);
