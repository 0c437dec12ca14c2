// The font record of a run: typeface, size and everything with which its letters are painted.

import { resolveColorText } from '#drawing/colors/color-text.ts';
import { fontGlow, fontInnerShadow, fontReflection, fontShadow } from '#drawing/effects/font-effects.ts';
import type { CharacterLook, SlideTextRun, TextGradientFill, TextPatternFill } from '#drawing/model/text.ts';
import { scriptFace } from '#drawing/theme/script-faces.ts';
import { substituteOf } from '#painting/fonts/twins.ts';
import { gradientPaint } from '#painting/shapes/fill-paint.ts';
import { dashOf } from '#painting/shapes/line-paint.ts';
import { noLigatures } from '#painting/text/context-font.ts';
import type { FontContext } from '#text/model/text-context.ts';
import type { PatternPaint, SceneFont, TextOutline } from '#types/scene.ts';
import type { FontScript } from './scripts.ts';

/** Points, of text that states no size. */
export const usualSize = 18;

/** The look of a run, of a paragraph's mark or of a bullet. `size` is in points as it is drawn. */
export function runFont(
  look: CharacterLook & Pick<SlideTextRun, 'hyperlink' | 'hyperlinkColor'>,
  size: number,
  script: FontScript,
  context: FontContext,
): SceneFont {
  // Passed on to the helpers below, so that every color of the record resolves against the same
  // theme colors. What doesn't resolve is undefined and falls through to the next choice.
  const shown = (color: string | undefined) => resolveColorText(color, context.colors);
  const isLink = look.hyperlink !== undefined;
  // A link takes the theme's link color over its own, unless it is marked 'tx'. Where this is set,
  // the gradient and pattern below are left out, since they would paint over it; the underline
  // depends on `isLink` alone and stays.
  const linkColor = isLink && look.hyperlinkColor !== 'tx' ? shown('theme:hlink') : undefined;
  const color = linkColor ?? shown(look.color) ?? context.color;
  const { textGradientFill: gradient, textPatternFill: pattern } = look;
  const { textShadow: shadow, textEffects: effects } = look;
  // Fields that don't apply are absent instead of false or undefined. Order counts where two
  // spreads set the same field: with both shadows present, the outer one replaces the inner one.
  return {
    ...typefaces(look, script, context),
    size,
    color,
    // Slides have no ligatures.
    ...(isKerned(look) ? { fontFeatureSettings: noLigatures } : { kerning: false }),
    ...(look.bold && { bold: true }),
    ...(look.italic && { italic: true }),
    ...((look.underline || isLink) && { underline: look.underlineStyle ?? true }),
    ...(look.underlineColor && { underlineColor: shown(look.underlineColor) ?? color }),
    ...(look.strikethrough && { strike: true }),
    ...(look.doubleStrikethrough && { doubleStrike: true }),
    ...(look.letterSpacing && { letterSpacing: look.letterSpacing }),
    ...(look.textNoFill && { noFill: true }),
    ...(gradient && !linkColor && { gradientFill: gradientOf(gradient, shown) }),
    ...(pattern && !linkColor && { patternFill: patternOf(pattern, shown) }),
    ...outlineOf(look, shown),
    ...(effects?.innerShadow && { shadow: fontInnerShadow(effects.innerShadow, shown) }),
    ...(shadow && { shadow: fontShadow(shadow, shown) }),
    ...(effects?.glow && { glow: fontGlow(effects.glow, shown) }),
    ...(effects?.reflection && {
      reflection: { ...fontReflection(effects.reflection), anchor: 'baseline' as const },
    }),
  };
}

/** Resolves a color of the file. */
type Shown = (color: string | undefined) => string | undefined;

/**
 * Compares the size that the run states, not the scaled one it is drawn with, so shrinking a body
 * doesn't switch kerning off. With a least size of 12, text that states no size counts as 18 and
 * is kerned, while text of 10 is not; a least size of 0 means no kerning.
 */
const isKerned = ({ kerningMinPt: least = 0, fontSize = usualSize }: CharacterLook): boolean =>
  least > 0 && fontSize >= least;

/** The typeface for the script leads; the others show what it lacks, but never stand in for it. */
function typefaces(look: CharacterLook, script: FontScript, { family, faces }: FontContext) {
  const latin = look.fontName ?? family;
  // The theme is asked only for the script being set, so a Latin run gets no East Asian or complex
  // typeface of the theme among its fallbacks, only those it names itself.
  const themed = (letters: FontScript) =>
    faces && script === letters && letters !== 'latin'
      ? scriptFace(faces[look.themeFontKind ?? 'minor'], letters, [look.lang, look.altLang])
      : undefined;
  const { eastAsianFontName: eastAsian = themed('eastAsian') } = look;
  const { complexScriptFontName: complex = themed('complex') } = look;
  const first = { latin, eastAsian: eastAsian ?? latin, complex: complex ?? latin }[script];
  // With Latin A, East Asian B and script 'eastAsian', B leads and A is left as the fallback; a
  // name equal to the first is dropped.
  const others = [latin, eastAsian, complex].filter(name => name !== undefined && name !== first);
  if (others.length === 0) return { family: first };
  // Only Latin text that has fallbacks names a substitute; for other scripts this is false, which
  // spreads to nothing.
  const standIn = script === 'latin' && { alternativeFamily: substituteOf(first).family };
  return { family: first, ...standIn, fallbackFamilies: others as string[] };
}

const gradientOf = (gradient: TextGradientFill, shown: Shown) =>
  gradientPaint({ type: 'gradient', ...gradient }, shown);

/**
 * A color that is missing or doesn't resolve becomes black in front and white behind.
 */
const patternOf = ({ preset, foreground, background }: TextPatternFill, shown: Shown): PatternPaint => ({
  preset,
  foreground: shown(foreground) ?? '#000000',
  background: shown(background) ?? '#ffffff',
  drawingML: true,
});

/** A line around the letters: as wide as it says, or a pixel where it says nothing. */
function outlineOf(look: CharacterLook, shown: Shown): { readonly textOutline?: TextOutline } {
  const { textOutlineGradient: gradient, textOutlineWidthPt: width = 0.75 } = look;
  const color = shown(look.textOutlineColor);
  // A width alone draws nothing: it takes a color that resolves or a gradient, and a width above
  // zero.
  if ((color === undefined && gradient === undefined) || width <= 0) return {};
  const dash = dashOf({ ...(look.textOutlineDash && { dashStyle: look.textOutlineDash }) }, width);
  return {
    textOutline: {
      width,
      ...(color && { color }),
      ...(gradient && { gradient: gradientOf(gradient, shown) }),
      ...(dash && { dash }),
    },
  };
}
