// Colors as fields show them, and the part of a color that shines through.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import type { ColorText } from '#drawing/model/paint.ts';

const alpha = /\|alpha=(\d+)/;

/** Without what makes it transparent. */
export const plainColor = (color: ColorText): ColorText => color.replace(alpha, '');

/** As `#rrggbb`, whatever the color refers to. */
export function shownColor(color: ColorText | undefined, colors: ColorsBySlot): string {
  return (color && resolveColorText(plainColor(color), colors)) || '#000000';
}

/** In percent. */
export function transparencyOf(color: ColorText | undefined): number {
  const [, share] = alpha.exec(color ?? '') ?? [];
  return share === undefined ? 0 : Math.round(100 - Number(share) / 1000);
}

export const withTransparency = (color: ColorText, percent: number): ColorText =>
  percent > 0 ? `${color}|alpha=${Math.round((100 - percent) * 1000)}` : color;
