// Which color text needs so that it reads on what lies behind it.
import { isDarkColor } from './luminance.ts';

export interface ReadableQuery {
  readonly textColor: string;
  /** `#rrggbb` */
  readonly background: string;
  readonly light?: string;
  readonly dark?: string;
}

/** Colors of the theme fit its backgrounds, and stay. */
export function readableColor({
  textColor,
  background,
  light = '#FFFFFF',
  dark = '#000000',
}: ReadableQuery): string {
  if (textColor.startsWith('theme:')) return textColor;
  const isOnDark = isDarkColor(background);
  if (isDarkColor(textColor) !== isOnDark) return textColor;
  return isOnDark ? light : dark;
}
