// How the elements of a chart state fonts, fills, lines and places.

import type { ChartTitle, ManualPlace, MarkLook } from '#charts/chart.ts';
import {
  attrIfAny,
  booleanAttr,
  child,
  children,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import { readOutline } from '#drawing/fills/read-outline.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import type { FormatScheme } from '#drawing/theme/format-scheme.ts';
import { type ThemeScheme, themeTypeface } from '#drawing/theme/theme-scheme.ts';
import type { SceneFont } from '#types/scene.ts';
import type { ReadCells } from './chart-data.ts';

export interface ReadContext {
  readonly theme: ThemeScheme;
  /** The theme's numbered fills and lines; series are plain without them. */
  readonly formats?: FormatScheme;
  readonly colors: ColorContext;
  readonly cells?: ReadCells;
  /** Looks up the picture of a fill, where readers have to do that. */
  readonly withPicture?: (fill: Fill) => Fill;
  /** What lies behind a chart that states nothing of it; as on worksheets without this. */
  readonly area?: MarkLook;
}

export const textOf = (node: XmlNode | undefined, name: string) => attrIfAny(child(node, name), 'val');

export const numberOf = (node: XmlNode | undefined, name: string) => numberAttr(child(node, name), 'val');

/** An element without a value says yes. */
export function flagOf(node: XmlNode | undefined, name: string, fallback = false): boolean {
  const element = child(node, name);
  return element ? (booleanAttr(element, 'val') ?? true) : fallback;
}

/** What an element states of its fill and line over what its style gives. */
export function readLook(
  node: XmlNode | undefined,
  { colors, withPicture }: ReadContext,
  usual: MarkLook = {},
): MarkLook {
  const properties = child(node, 'spPr');
  const own = readFill(properties, colors);
  const fill = (own?.type === 'picture' && withPicture?.(own)) || own || usual.fill;
  const line = lineOver(readOutline(child(properties, 'ln'), colors), usual.line);
  return { ...(fill && { fill }), ...(line && { line }) };
}

function lineOver(own: Outline, usual: Outline | undefined): Outline | undefined {
  if (own.none || own.color || own.gradientStops) return { ...usual, ...own };
  return usual || Object.keys(own).length > 0 ? { ...own, ...usual } : undefined;
}

/** The font of character properties (`rPr`, `defRPr`) over another. */
function fontOver(
  properties: XmlNode | undefined,
  below: SceneFont,
  { theme, colors }: ReadContext,
): SceneFont {
  if (!properties) return below;
  const size = numberAttr(properties, 'sz');
  const face = attrIfAny(child(properties, 'latin'), 'typeface');
  const family = face && (themeTypeface(face, theme.fonts) ?? face);
  const color = resolveColorText(readColor(child(properties, 'solidFill'), colors), theme.colors);
  return {
    ...below,
    ...(size && { size: size / 100 }),
    ...(family && !family.startsWith('+') && { family }),
    ...(color && { color }),
    bold: booleanAttr(properties, 'b') ?? below.bold ?? false,
    italic: booleanAttr(properties, 'i') ?? below.italic ?? false,
  };
}

/** The font of a text body (`txPr` or `rich`): that of its first run, else that of its first paragraph. */
export function readFont(body: XmlNode | undefined, below: SceneFont, context: ReadContext): SceneFont {
  const paragraph = child(body, 'p');
  const font = fontOver(child(child(paragraph, 'pPr'), 'defRPr'), below, context);
  return fontOver(child(child(paragraph, 'r') ?? child(paragraph, 'fld'), 'rPr'), font, context);
}

/** Paragraphs stand below each other. */
export const richText = (body: XmlNode | undefined): string =>
  children(body, 'p')
    .map(paragraph =>
      paragraph.children.map(run => (run.name === 'br' ? '\n' : textContent(child(run, 't')))).join(''),
    )
    .join('\n');

export function readRotation(body: XmlNode | undefined): number | undefined {
  const turned = numberAttr(child(body, 'bodyPr'), 'rot');
  // The smallest number stands for the automatic rotation.
  return turned === undefined || Math.abs(turned) > 90 * 60_000 ? undefined : turned / 60_000;
}

export function readPlace(node: XmlNode | undefined): ManualPlace | undefined {
  const layout = child(child(node, 'layout'), 'manualLayout');
  if (!layout) return undefined;
  const parts = (['x', 'y', 'w', 'h'] as const).flatMap(name => {
    const value = numberOf(layout, name);
    return value === undefined ? [] : [[name, value] as const];
  });
  return {
    ...Object.fromEntries(parts),
    isOffset: textOf(layout, 'xMode') !== 'edge',
    isInner: textOf(layout, 'layoutTarget') === 'inner',
  };
}

/** A title with a text of its own, or with the one that belongs there. */
export function readTitle(
  node: XmlNode | undefined,
  usual: { readonly text: string; readonly font: SceneFont },
  context: ReadContext,
): ChartTitle | undefined {
  if (!node) return undefined;
  const rich = child(child(node, 'tx'), 'rich');
  const source = child(child(child(node, 'tx'), 'strRef'), 'strCache');
  const kept = children(source, 'pt').map(point => textContent(child(point, 'v')));
  const text = rich ? richText(rich) : kept.join(' ') || usual.text;
  if (!text.trim()) return undefined;
  const rotation = readRotation(rich ?? child(node, 'txPr'));
  const place = readPlace(node);
  return {
    text,
    font: readFont(rich, readFont(child(node, 'txPr'), usual.font, context), context),
    overlay: flagOf(node, 'overlay'),
    ...(rotation !== undefined && { rotation }),
    ...(place && { place }),
  };
}
