// Colors as a person chooses them, and how documents store them.

/** `#rrggbb`, or a color of the theme with its tint or shade and what it looks like now. */
export const namedColorPattern = /^(?:[a-z]\w*:-?[\da-f]{0,2}:)?#[\da-f]{6}$/i;

export interface StoredColor {
  /** What it looks like, for programs that don't look the name up; without `#`. */
  readonly shown: string;
  /** The theme's attributes, such as `themeColor`; none for a color that stays as it is. */
  readonly theme: Readonly<Record<string, string>>;
}

/** Takes `#rrggbb`, `auto`, `accent1:99:#rrggbb` for a tint, or `accent1:-BF:#rrggbb` for a shade. */
export function storedColor(color: string): StoredColor {
  if (color === 'auto') return { shown: color, theme: {} };
  const [slot = '', part = '', shown] = color.split(':');
  if (shown === undefined) return { shown: color.replace('#', '').toUpperCase(), theme: {} };
  const change: StoredColor['theme'] = part.startsWith('-')
    ? { themeShade: part.slice(1) }
    : part
      ? { themeTint: part }
      : {};
  return { shown: shown.slice(1).toUpperCase(), theme: { themeColor: slot, ...change } };
}
