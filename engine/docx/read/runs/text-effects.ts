// The newer effects on text: its fill, outline, shadow, glow and reflection.
import { child, type XmlNode } from '#core/xml/node.ts';
import type { WordFont } from '#docx/read/fonts/word-font.ts';
import type { WordTheme } from '#docx/read/styles/theme.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { fontGlow, fontReflection, fontShadow } from '#drawing/effects/font-effects.ts';
import { readEffects, splitOpacity } from '#drawing/effects/read-effects.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import { readOutline } from '#drawing/fills/read-outline.ts';
import type { Effects } from '#drawing/model/effects.ts';
import type { ColorText, Fill, GradientStop } from '#drawing/model/paint.ts';
import { themeColorSlots } from '#drawing/theme/theme-scheme.ts';
import { dashOf } from '#painting/shapes/line-paint.ts';
import type { GradientPaint, TextOutline } from '#types/scene.ts';
import { w14Opacity } from './typography.ts';

/**
 * Reads the glow, shadow, reflection, outline and fill that stand in a run's properties and turns
 * them into font fields. Theme colors are first laid out by slot name, and every color goes
 * through one resolver built on them. The markup is reshaped until the readers for drawings can
 * take it, and their results are converted to what the font holds. A field is set only when its
 * element is there, so the result can be spread over another font without touching the rest.
 */
const NAMES = new Set(['glow', 'shadow', 'reflection', 'textOutline', 'textFill']);

type ColorOf = (color: ColorText | undefined) => string;

/** The font's fields that a run's effects set; none for a run without effects. */
export function textEffects(props: XmlNode, theme: WordTheme): Partial<WordFont> {
  if (!props.children.some(each => NAMES.has(each.name))) return {};
  const slots = Object.fromEntries(
    themeColorSlots.map((slot, at) => [slot, `#${theme.colors[at] ?? '000000'}`]),
  );
  // A color that can't be resolved, or is missing, becomes black, so the helpers below get a
  // string in every case.
  const colorOf: ColorOf = color => resolveColorText(color, slots) ?? '#000000';
  const effects = effectsOf(props);
  const outline = child(props, 'textOutline');
  const fill = child(props, 'textFill');
  return {
    ...(effects.shadow && { shadow: fontShadow(effects.shadow, colorOf) }),
    ...(effects.glow && {
      glow: fontGlow(effects.glow, colorOf),
    }),
    ...(effects.reflection && { reflection: fontReflection(effects.reflection) }),
    ...(outline && { textOutline: outlineOf(w14Opacity(outline), colorOf) }),
    ...(fill && fillOf(readFill(w14Opacity(fill), usualColors), colorOf)),
  };
}

/** The run's effects as the list that drawings have; only the shadow has another name there. */
function effectsOf(props: XmlNode): Effects {
  // Opacity is converted on the whole subtree of an effect, since its `alpha` stands below the
  // color.
  const list = props.children
    .filter(
      each => ['glow', 'shadow', 'reflection'].includes(each.name) && Object.keys(each.attributes).length > 1,
    )
    .map(w14Opacity)
    .map(each => (each.name === 'shadow' ? { ...each, name: 'outerShdw' } : each));
  // The made-up parent only carries the list. The empty object lets the caller test each effect
  // without a guard.
  return readEffects({ name: 'effectLst', attributes: {}, children: list, text: '' }, usualColors) ?? {};
}

const CAPS = { flat: 'butt', rnd: 'round', sq: 'square' } as const;

function outlineOf(node: XmlNode, colorOf: ColorOf): TextOutline | undefined {
  const line = readOutline(node, usualColors);
  // The caller still writes the `textOutline` key, with undefined in it, so an outline without
  // paint clears one that it is spread over.
  if (line.none || (!line.color && !line.gradientStops)) return undefined;
  // The default width also goes to `dashOf`, so it has to be settled before the dash.
  const width = line.widthPt ?? 0.75;
  const dash = dashOf(line, width);
  return {
    width,
    ...(dash && { dash }),
    ...(line.color && { color: colorOf(line.color) }),
    ...(line.gradientStops && { gradient: gradientOf(line.gradientStops, line.gradientAngle, colorOf) }),
    ...(line.lineCap && { lineCap: CAPS[line.lineCap] }),
    ...(line.lineJoin && { lineJoin: line.lineJoin }),
  };
}

function gradientOf(
  stops: readonly GradientStop[],
  angle: number | undefined,
  colorOf: ColorOf,
): GradientPaint {
  // Only a missing angle makes a path gradient. The test is against undefined because an angle of
  // 0 is a valid linear one.
  return {
    kind: angle === undefined ? 'path' : 'linear',
    stops: stops.map(({ position, color }) => ({ position, color: colorOf(color) })),
    ...(angle !== undefined && { angle }),
  };
}

function fillOf(fill: Fill | undefined, colorOf: ColorOf): Partial<WordFont> {
  if (fill?.type === 'none') return { noFill: true };
  if (fill?.type === 'solid') {
    // The undefined fields are written on purpose: spread over a font, they remove an automatic
    // color or gradient that would otherwise stay beside the new color.
    return { color: colorOf(fill.color), automaticColor: undefined, gradientFill: undefined };
  }
  // A missing fill, another type or a gradient without stops sets nothing.
  if (fill?.type !== 'gradient' || !fill.gradientStops) return {};
  const gradient = gradientOf(fill.gradientStops, fill.gradientAngle, colorOf);
  const [first] = gradient.stops;
  // Surfaces without gradients draw the first color.
  return {
    gradientFill: gradient,
    automaticColor: undefined,
    ...(first && { color: splitOpacity(first.color).color }),
  };
}
