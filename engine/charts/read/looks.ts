// How the elements of a chart part state fills, lines, effects and places.

import type { LineLook, ManualPlace, MarkLook } from '#charts/model/looks.ts';
import { attrIfAny, booleanAttr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { ColorContext } from '#drawing/colors/read-color.ts';
import { readEffects } from '#drawing/effects/read-effects.ts';
import { readThreeD } from '#drawing/effects/read-three-d.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import { readOutline } from '#drawing/fills/read-outline.ts';
import type { Effects, ThreeD } from '#drawing/model/effects.ts';
import type { Fill, Outline } from '#drawing/model/paint.ts';
import { type FormatScheme, solidEffects } from '#drawing/theme/format-scheme.ts';
import type { ThemeScheme } from '#drawing/theme/theme-scheme.ts';
import type { ReadCells } from './source-cells.ts';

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

/** Some programs write percents with their sign. */
export function numberOf(node: XmlNode | undefined, name: string): number | undefined {
  const element = child(node, name);
  const text = attrIfAny(element, 'val')?.trim();
  return text?.endsWith('%') ? Number.parseFloat(text) || undefined : numberAttr(element, 'val');
}

/** An element without a value says yes. */
export function flagOf(node: XmlNode | undefined, name: string, fallback = false): boolean {
  const element = child(node, name);
  return element ? (booleanAttr(element, 'val') ?? true) : fallback;
}

export function choiceOf<Name extends string>(
  node: XmlNode | undefined,
  name: string,
  names: readonly Name[],
  usual: Name,
): Name {
  const text = textOf(node, name);
  return names.find(each => each === text) ?? usual;
}

/** The record without fields that hold nothing; they would be lost on the way to a window. */
export const stated = <Fields extends object>(
  fields: Fields,
): { [Key in keyof Fields]: Exclude<Fields[Key], undefined> } =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as never;

/** What an element states of its fill, line and effects over what its style gives. */
export function readLook(
  node: XmlNode | undefined,
  { colors, withPicture }: ReadContext,
  usual: MarkLook = {},
): MarkLook {
  const properties = child(node, 'spPr');
  if (!properties) return usual;
  const own = readFill(properties, colors);
  const fill = (own?.type === 'picture' && withPicture?.(own)) || own || usual.fill;
  const line = lineOver(readOutline(child(properties, 'ln'), colors), usual.line);
  const threeD = child(properties, 'sp3d') && readThreeD(properties, colors);
  const effects = withRaisedEdges(readEffects(properties, colors) ?? usual.effects, threeD);
  return {
    ...(fill && { fill }),
    ...(line && { line }),
    ...(effects && { effects }),
    ...(threeD && { threeD }),
  };
}

/** Flat marks can't be turned in space, but their edges rise. */
function withRaisedEdges(effects: Effects | undefined, threeD: ThreeD | undefined) {
  if (!threeD?.bevelTop) return effects;
  const { space: _, ...flat } = solidEffects(effects, threeD);
  return flat;
}

/** Of an element that is nothing but a line. */
export function readLineLook(node: XmlNode, context: ReadContext, usual: MarkLook): LineLook | undefined {
  const { line, effects = {} } = readLook(node, context, usual);
  return line && { ...line, ...(Object.keys(effects).length > 0 && { effects }) };
}

function lineOver(own: Outline, usual: Outline | undefined): Outline | undefined {
  if (own.none || own.color || own.gradientStops) return { ...usual, ...own };
  return usual || Object.keys(own).length > 0 ? { ...usual, ...own } : undefined;
}

export function readPlace(node: XmlNode | undefined): ManualPlace | undefined {
  const layout = child(child(node, 'layout'), 'manualLayout');
  if (!layout) return undefined;
  const [x, y] = [numberOf(layout, 'x'), numberOf(layout, 'y')];
  const isOffset = textOf(layout, 'xMode') !== 'edge';
  // A size may be stored as the place of the far edge.
  const size = (name: 'w' | 'h', start: number | undefined) => {
    const stored = numberOf(layout, name);
    const isEdge = stored !== undefined && textOf(layout, `${name}Mode`) === 'edge';
    return isEdge ? Math.max(stored - (start ?? 0), 0) : stored;
  };
  return {
    ...stated({ x, y, w: size('w', x), h: size('h', y) }),
    isOffset,
    isInner: textOf(layout, 'layoutTarget') === 'inner',
  };
}
