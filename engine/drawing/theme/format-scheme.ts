// The theme's numbered styles for fills, lines and effects, and what a shape's reference to one of them gives.
import { child, childElements, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import { edgeLight, materialOf } from '#drawing/effects/light-rigs.ts';
import { readEffects } from '#drawing/effects/read-effects.ts';
import { readThreeD } from '#drawing/effects/read-three-d.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import { readOutline } from '#drawing/fills/read-outline.ts';
import type { Effects, ThreeD } from '#drawing/model/effects.ts';
import type { ColorText, Fill, Outline } from '#drawing/model/paint.ts';
import { schemeOf } from './theme-scheme.ts';
import { usualTheme } from './usual-theme.ts';

/** The styles as the theme states them, in their order; they are read anew for each color that uses them. */
export interface FormatScheme {
  readonly fills: readonly XmlNode[];
  readonly backgroundFills: readonly XmlNode[];
  readonly lines: readonly XmlNode[];
  readonly effects: readonly XmlNode[];
}

let usual: XmlNode | undefined;

/** The format scheme of a theme's tree; that of the usual theme where there is none, as for its colors. */
export function readFormatScheme(theme: XmlNode | undefined): FormatScheme {
  const scheme = schemeOf(theme ?? (usual ??= parseXmlText(usualTheme)), 'fmtScheme');
  const list = (name: string) => childElements(child(scheme, name));
  return {
    fills: list('fillStyleLst'),
    backgroundFills: list('bgFillStyleLst'),
    lines: list('lnStyleLst'),
    effects: list('effectStyleLst'),
  };
}

/** The fill of a reference (`fillRef`, `bgRef`): 1 is the first fill, 1001 the first background fill. */
export function styleFill(
  reference: XmlNode | undefined,
  scheme: FormatScheme,
  context: ColorContext,
): Fill | undefined {
  const index = numberAttr(reference, 'idx', 0);
  const fill = numberedFill(index, readColor(reference, context), scheme, context);
  return fill && { ...fill, source: 'style', themeFillIndex: index };
}

/** The theme's fill of that number, with the color in the placeholder's place. */
export function numberedFill(
  index: number,
  placeholderColor: ColorText | undefined,
  scheme: FormatScheme,
  context: ColorContext,
): Fill | undefined {
  const entry = index > 1000 ? scheme.backgroundFills[index - 1001] : scheme.fills[index - 1];
  return readFill(entry, { ...context, ...(placeholderColor && { placeholderColor }) });
}

/** The line of a reference (`lnRef`). */
export function styleOutline(
  reference: XmlNode | undefined,
  scheme: FormatScheme,
  context: ColorContext,
): Outline | undefined {
  const entry = scheme.lines[numberAttr(reference, 'idx', 0) - 1];
  return entry && readOutline(entry, referenceContext(reference, context));
}

/** The effects of a reference (`effectRef`), and the 3-D settings that come with them. */
export function styleEffects(
  reference: XmlNode | undefined,
  scheme: FormatScheme,
  context: ColorContext,
): { readonly effects?: Effects; readonly threeD?: ThreeD } {
  const entry = scheme.effects[numberAttr(reference, 'idx', 0) - 1];
  if (entry === undefined) return {};
  const inner = referenceContext(reference, context);
  const effects = readEffects(entry, inner);
  const threeD = readThreeD(entry, inner);
  return { ...(effects && { effects }), ...(threeD && { threeD }) };
}

/** What a shape shows: its own effects, or those of its style, and the edges that either raises. */
export function shownEffects(
  properties: XmlNode | undefined,
  style: XmlNode | undefined,
  scheme: FormatScheme,
  context: ColorContext,
): Effects | undefined {
  const styled = styleEffects(child(style, 'effectRef'), scheme, context);
  const effects = readEffects(properties, context) ?? styled.effects;
  const threeD = readThreeD(properties, context) ?? styled.threeD;
  return threeD ? solidEffects(effects, threeD) : effects;
}

/** The effects of an object together with what its 3-D settings show. */
export function solidEffects(effects: Effects = {}, threeD: ThreeD): Effects {
  const { bevelTop: bevel, bevelBottom, cameraPreset = 'orthographicFront', cameraRotation } = threeD;
  // Raised edges don't fade, whatever is said of them.
  const { softEdgeRadiusPt, ...others } = effects;
  const isTurned = cameraRotation !== undefined || cameraPreset !== 'orthographicFront';
  const isSolid = isTurned || Boolean(threeD.contourWidthPt);
  const { seeThrough } = materialOf(threeD);
  return {
    ...others,
    ...(softEdgeRadiusPt && !bevel && !bevelBottom && { softEdgeRadiusPt }),
    ...(bevel && { bevel: { ...bevel, ...edgeLight(threeD) } }),
    ...(isSolid && { space: threeD }),
    // Without any edge or turn, no light falls on it.
    ...(seeThrough && (bevel || isSolid) && { seeThrough }),
  };
}

function referenceContext(reference: XmlNode | undefined, context: ColorContext): ColorContext {
  const color = readColor(reference, context);
  return { ...context, ...(color && { placeholderColor: color }) };
}
