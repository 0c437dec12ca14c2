// What a placeholder takes from its layout and master: each one names the next, until a property is stated.
import { child, type XmlNode } from '#core/xml/node.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { type PlaceholderInfo, readPlaceholder } from '#pptx/reading/shapes/identity.ts';
import { type LevelSource, LevelStyles, LookOverLevels } from '#text/reading/level-styles.ts';

/** A placeholder of a layout or master, for those that inherit from it. */
export interface PlaceholderSource {
  readonly info: PlaceholderInfo;
  readonly node: XmlNode;
  readonly context: PartContext;
  readonly styles: LevelStyles;
  readonly below?: PlaceholderSource;
}

/** The text styles of a master, for placeholders that nothing stands below. */
export interface MasterTextStyles {
  readonly title: LevelSource;
  readonly body: LevelSource;
  readonly other: LevelSource;
}

/** The placeholder with everything it inherits; `below` is its counterpart in the layer under it. */
export function placeholderSource(
  info: PlaceholderInfo,
  node: XmlNode,
  context: PartContext,
  below: PlaceholderSource | undefined,
  master: MasterTextStyles,
): PlaceholderSource {
  const list = child(child(node, 'txBody'), 'lstStyle');
  const color = readColor(child(child(node, 'style'), 'fontRef'), context.colors);
  const inheritedStyles = below?.styles ?? stylesFor(info.type, master);
  const colored = color ? new LookOverLevels({ color }, inheritedStyles) : inheritedStyles;
  const styles = new LevelStyles(colored, list, context);
  return { info, node, context, styles, ...(below && { below }) };
}

/** The placeholders among the shapes of a layout or master, groups included. */
export function placeholdersOf(
  tree: XmlNode | undefined,
  context: PartContext,
  belowOf: (info: PlaceholderInfo) => PlaceholderSource | undefined,
  master: MasterTextStyles,
): PlaceholderSource[] {
  return (tree?.children ?? []).flatMap(node => {
    if (node.name === 'grpSp') return placeholdersOf(node, context, belowOf, master);
    const info = readPlaceholder(node);
    return info === undefined ? [] : [placeholderSource(info, node, context, belowOf(info), master)];
  });
}

const titleTypes = new Set(['title', 'ctrTitle']);
const fieldTypes = new Set(['dt', 'ftr', 'hdr', 'sldNum']);

function stylesFor(type: string, master: MasterTextStyles): LevelSource {
  if (titleTypes.has(type)) return master.title;
  return fieldTypes.has(type) ? master.other : master.body;
}

/** The type by which a placeholder finds its counterpart on a master: titles, the three fields, and all else. */
function masterType(type: string): string {
  if (titleTypes.has(type)) return 'title';
  return fieldTypes.has(type) ? type : 'body';
}

/**
 * The placeholder of a layout that a slide's placeholder fills: the one with its type and index, else with its
 * index, else of its type. Fields and titles never take the place of content.
 */
export function layoutCounterpart(
  info: PlaceholderInfo,
  candidates: readonly PlaceholderSource[],
): PlaceholderSource | undefined {
  const family = masterType(info.type);
  const sameFamily = candidates.filter(each => masterType(each.info.type) === family);
  if (family !== 'body') return sameFamily.find(each => each.info.idx === info.idx) ?? sameFamily[0];
  return (
    sameFamily.findLast(each => each.info.type === info.type && each.info.idx === info.idx) ??
    sameFamily.findLast(each => each.info.idx === info.idx) ??
    (info.idx === 0 ? sameFamily.find(each => each.info.type === info.type) : undefined)
  );
}

/** The placeholder of a master that a layout's placeholder follows. */
export function masterCounterpart(
  info: PlaceholderInfo,
  candidates: readonly PlaceholderSource[],
): PlaceholderSource | undefined {
  const family = masterType(info.type);
  const sameFamily = candidates.filter(each => masterType(each.info.type) === family);
  return sameFamily.find(each => each.info.type === info.type && each.info.idx === info.idx) ?? sameFamily[0];
}

/** The first thing that `read` finds in a placeholder or those below it, with where it was found. */
export function inherited<Found>(
  source: PlaceholderSource | undefined,
  read: (node: XmlNode, context: PartContext) => Found | undefined,
): Found | undefined {
  for (let each = source; each !== undefined; each = each.below) {
    const found = read(each.node, each.context);
    if (found !== undefined) return found;
  }
  return undefined;
}
