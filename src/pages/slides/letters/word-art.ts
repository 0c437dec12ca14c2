// Ready-made looks for large letters, told as runs of text state them.
import { remembered } from '#core/lists/remembered.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { reflectionBelow, shadow } from '#pages/shared/objects/commands/effects.ts';
import { tr } from '#types/tr.ts';

interface WordArt {
  readonly label: string;
  readonly look: CharacterLook;
}

/**
 * From a lighter to a darker shade of one theme color. With a luminance of 0.5, the first stop
 * gets 0.5 × 0.6 + 0.4 = 0.7 and the last 0.5 × 0.75 = 0.375. Being told by slot, the colors
 * follow the theme.
 */
const fade = (slot: string) => ({
  textGradientFill: {
    gradientAngle: 90,
    gradientStops: [
      { position: 0, color: `theme:${slot}|lumMod=60000|lumOff=40000` },
      { position: 1, color: `theme:${slot}|lumMod=75000` },
    ],
  },
});

const outlined = (color: string, widthPt: number) => ({
  textOutlineColor: color,
  textOutlineWidthPt: widthPt,
});
const raised = { textShadow: shadow(45, 3, 3) };

const plain = (slot: string, label: string): WordArt => ({
  label,
  look: { color: `theme:${slot}`, ...raised },
});

/**
 * The order matters: tiles and commands know a look only by its position here. The first entry is
 * also what `insert.wordArt` falls back to, so the list must not be empty.
 */
export const wordArts: readonly WordArt[] = [
  plain('dk1', tr('Dark, with Shadow')),
  plain('accent1', tr('Accent 1, with Shadow')),
  plain('accent2', tr('Accent 2, with Shadow')),
  {
    label: tr('Light, Outlined'),
    look: { color: 'theme:lt1', ...outlined('theme:accent1', 1.5), bold: true },
  },
  {
    label: tr('Light, Outlined, with Shadow'),
    look: { color: 'theme:lt1', ...outlined('theme:accent2', 1.5), ...raised, bold: true },
  },
  { label: tr('Accent 1, Fading'), look: { ...fade('accent1'), bold: true } },
  {
    label: tr('Accent 4, Fading, Outlined'),
    look: { ...fade('accent4'), ...outlined('theme:accent4|lumMod=50000', 0.75), bold: true },
  },
  { label: tr('Hollow'), look: { textNoFill: true, ...outlined('theme:dk1', 1) } },
  {
    label: tr('Hollow, Accent 1'),
    look: { textNoFill: true, ...outlined('theme:accent1', 1.5), bold: true },
  },
  {
    label: tr('Accent 5, with Reflection'),
    look: { color: 'theme:accent5', textEffects: { reflection: reflectionBelow }, bold: true },
  },
  {
    label: tr('Accent 6, Glowing'),
    look: {
      color: 'theme:lt1',
      textEffects: { glow: { color: 'theme:accent6', radiusPt: 8, opacity: 0.6 } },
      bold: true,
    },
  },
  {
    label: tr('Accent 2, Engraved'),
    look: {
      color: 'theme:accent2',
      textEffects: {
        innerShadow: {
          kind: 'innerShadow',
          color: '#000000',
          opacity: 0.6,
          blurPt: 2,
          distPt: 2,
          dirDeg: 225,
        },
      },
      bold: true,
    },
  },
];

/** Tiles with a letter in each look. */
export const wordArtChoices = remembered((colors: ColorsBySlot): readonly Choice[] =>
  wordArts.map(({ label, look }, at) => ({
    value: String(at),
    label,
    picture: pictureOf(look, colors),
  })),
);

/**
 * Draws a letter A as an SVG image. It is an approximation for a small tile, with fixed strengths
 * for glow, shadow and reflection instead of those that the look states.
 */
function pictureOf(look: CharacterLook, colors: ColorsBySlot): string {
  // `none` is a valid paint in SVG, so a color that is missing or unknown leaves that part
  // unpainted.
  const css = (color: string | undefined) => resolveColorText(color, colors) ?? 'none';
  const stops = look.textGradientFill?.gradientStops ?? [];
  // Positions run from 0 to 1, which SVG accepts as offsets as they are.
  const gradient = stops
    .map(({ position, color }) => `<stop offset="${position}" stop-color="${css(color)}"/>`)
    .join('');
  // A hollow look beats a gradient, and a gradient beats the color. Without stops, `gradient` is
  // an empty string and the plain color is used.
  const fill = look.textNoFill ? 'none' : gradient ? 'url(#g)' : css(look.color);
  const { glow, reflection } = look.textEffects ?? {};
  const letter = (more: string) =>
    `<text x="24" y="25" text-anchor="middle" font-family="Arial, sans-serif" font-weight="${look.bold ? 700 : 400}" font-size="26" ${more}>A</text>`;
  const line = look.textOutlineColor
    ? `stroke="${css(look.textOutlineColor)}" stroke-width="${look.textOutlineWidthPt}"`
    : '';
  // SVG paints in the order of writing, so these layers come before the letter and lie beneath it.
  // The matrix maps y to 52 − y: the baseline at 25 lands on 27, and the mirrored letter hangs
  // just below the real one. What falls below 32 is cut off.
  const below = [
    glow ? letter(`fill="none" stroke="${css(glow.color)}" stroke-opacity=".5" stroke-width="6"`) : '',
    look.textShadow ? letter('fill="#0005" transform="translate(1.5 1.5)"') : '',
    reflection ? letter(`fill="${fill}" opacity=".3" transform="matrix(1 0 0 -1 0 52)"`) : '',
  ];
  // The id `g` can be the same in each tile, since each image is a document of its own.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 32" width="48" height="32"><defs><linearGradient id="g" x2="0" y2="1">${gradient}</linearGradient></defs>${below.join('')}${letter(`fill="${fill}" ${line}`)}</svg>`;
  // Without the encoding, the `#` of a color or of `url(#g)` would end the address and cut the
  // image short.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
