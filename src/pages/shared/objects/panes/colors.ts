// Colors as fields show them, and the part of a color that shines through.
import { hexOf } from '#drawing/colors/color-spaces.ts';
import { type ColorsBySlot, parseCssColor, resolveColorText } from '#drawing/colors/color-text.ts';
import type { ColorText } from '#drawing/model/paint.ts';

const alpha = /\|alpha=(\d+)/;

/** Without what makes it transparent. */
export function plainColor(color: ColorText): ColorText {
  const named = color.replace(alpha, '');
  const written = parseCssColor(named);
  return written ? hexOf(written.rgb) : named;
}

/** As `#rrggbb`, whatever the color refers to. */
export function shownColor(color: ColorText | undefined, colors: ColorsBySlot): string {
  return (color && resolveColorText(plainColor(color), colors)) || '#000000';
}

/** In percent. */
export function transparencyOf(color: ColorText | undefined): number {
  const [, share] = alpha.exec(color ?? '') ?? [];
  const opacity = share === undefined ? (parseCssColor(color ?? '')?.alpha ?? 1) : Number(share) / 100_000;
  return Math.round(100 - opacity * 100);
}

export const withTransparency = (color: ColorText, percent: number): ColorText =>
  percent > 0 ? `${color}|alpha=${Math.round((100 - percent) * 1000)}` : color;
