// The styles that tables refer to by id: those of the deck, else the built-in ones.
import { attr, attrIfAny, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import { readFill } from '#drawing/fills/read-fill.ts';
import { readOutline } from '#drawing/fills/read-outline.ts';
import type { Fill } from '#drawing/model/paint.ts';
import { numberedFill, styleOutline } from '#drawing/theme/format-scheme.ts';
import type { StyleUser } from '#drawing/theme/theme-styles.ts';
import type {
  TableStyle,
  TableStyleEdge,
  TableStyleLine,
  TableStylePart,
  TableStylePartName,
} from '#pptx/deck-model/table.ts';
import type { DeckPackage } from '#pptx/reading/package/deck-package.ts';
import { emuPerPoint } from '#types/units.ts';
import { builtInTableStyle } from './built-in-table-styles.ts';

/**
 * These names serve both as child elements of `tblStyle` and as keys of `parts`, which takes over
 * their order. A part that isn't listed here is not read.
 */
const partNames: readonly TableStylePartName[] = [
  'wholeTbl',
  'band1H',
  'band2H',
  'band1V',
  'band2V',
  'lastCol',
  'firstCol',
  'lastRow',
  'seCell',
  'swCell',
  'firstRow',
  'neCell',
  'nwCell',
];

/**
 * Element names inside `tcBdr` and, unchanged, the keys of `borders`. The last two are the
 * diagonals.
 */
const edges: readonly TableStyleEdge[] = [
  'left',
  'right',
  'top',
  'bottom',
  'insideH',
  'insideV',
  'tl2br',
  'tr2bl',
];

/** Looks up table styles; each is read once for every color map and theme that uses it. */
export class TableStyles {
  readonly #defined: ReadonlyMap<string, XmlNode>;
  /**
   * Keyed by the identity of the color context, so an equal but new context has the styles read
   * again, and entries go when their context does. The theme isn't part of the key: one context
   * has to belong to one theme.
   */
  readonly #read = new WeakMap<ColorContext, Map<string, TableStyle | undefined>>();

  /**
   * Only collects the elements by id; reading them waits for `get`, which knows the colors and
   * theme. A deck without a table style part gets an empty map, so lookups go on to the built-in
   * styles.
   */
  constructor(source: DeckPackage) {
    const path = source.related(source.mainPath, 'tableStyles');
    const styles = path === undefined ? [] : children(source.tree(path), 'tblStyle');
    // Of several with one id, the last counts.
    this.#defined = new Map(styles.map(style => [attr(style, 'styleId').toUpperCase(), style]));
  }

  /** The style with that id; nothing when neither the deck nor the program knows it. */
  get(id: string, user: StyleUser): TableStyle | undefined {
    let known = this.#read.get(user.colors);
    if (known === undefined) this.#read.set(user.colors, (known = new Map()));
    const key = id.toUpperCase();
    // Asks with `has` because undefined is a remembered answer, too: an unknown id is looked up
    // only once per color context.
    if (!known.has(key)) {
      // A definition in the deck goes before a built-in style of the same id. Both are searched by
      // the upper-case key, as ids may differ in case between a table and the style list.
      const defined = this.#defined.get(key);
      known.set(key, defined ? readTableStyle(defined, user) : builtInTableStyle(key, user));
    }
    return known.get(key);
  }
}

/** One `tblStyle` element, with its references to the theme's fills and lines looked up. */
function readTableStyle(element: XmlNode, user: StyleUser): TableStyle {
  const background = readStyleFill(child(element, 'tblBg'), user);
  // A part that the style doesn't contain gets no key, whereas one that is present but empty gets
  // an empty object.
  const parts = partNames.flatMap(name => {
    const part = child(element, name);
    return part === undefined ? [] : [[name, readPart(part, user)] as const];
  });
  // The id keeps the spelling of the file; only the lookup keys are in upper case.
  return {
    id: attr(element, 'styleId'),
    name: attr(element, 'styleName'),
    ...(background && { background }),
    parts: Object.fromEntries(parts),
  };
}

/**
 * Text comes from `tcTxStyle`, while borders and fill both come from `tcStyle`. If either element
 * is missing, its share is simply left out.
 */
function readPart(part: XmlNode, user: StyleUser): TableStylePart {
  const text = child(part, 'tcTxStyle');
  const cell = child(part, 'tcStyle');
  const borders = edges.flatMap(edge => {
    const line = readLine(child(child(cell, 'tcBdr'), edge), user);
    return line === undefined ? [] : [[edge, line] as const];
  });
  const fill = readStyleFill(cell, user);
  return {
    ...(text && { text: readText(text, user) }),
    ...(borders.length > 0 && { borders: Object.fromEntries(borders) }),
    ...(fill && { fill }),
  };
}

function readText(text: XmlNode, user: StyleUser): TableStylePart['text'] {
  const color = readColor(text, user.colors);
  // Only the theme's two fonts are taken over. Another `idx`, or no `fontRef`, leaves the font
  // unstated.
  const font = attr(child(text, 'fontRef'), 'idx');
  return {
    ...switched('bold', attrIfAny(text, 'b')),
    ...switched('italic', attrIfAny(text, 'i')),
    ...(color && { color }),
    ...((font === 'major' || font === 'minor') && { font }),
  };
}

/**
 * Three states: `on` gives true, `off` gives false, and anything else gives no key. A stated false
 * must stay, as it differs from a style that says nothing.
 */
function switched(key: 'bold' | 'italic', value: string | undefined) {
  return value === 'on' || value === 'off' ? { [key]: value === 'on' } : {};
}

/**
 * Serves `tblBg` and `tcStyle` alike, as both hold either a `fill` or a `fillRef`. A direct `fill`
 * decides even if nothing can be read from it; the reference is then not consulted.
 */
function readStyleFill(holder: XmlNode | undefined, user: StyleUser): Fill | undefined {
  const direct = child(holder, 'fill');
  if (direct !== undefined) return readFill(direct, user.colors);
  const reference = child(holder, 'fillRef');
  const color = readColor(reference, user.colors);
  // The reference gives a number in the theme's format scheme and a color to go with it. A missing
  // reference asks for number 0.
  return numberedFill(numberAttr(reference, 'idx', 0), color, user.theme.format, user.colors);
}

function readLine(edge: XmlNode | undefined, user: StyleUser): TableStyleLine | undefined {
  const line = child(edge, 'ln');
  // A line written out in the edge goes before a reference to the theme's lines.
  const outline = line
    ? readOutline(line, user.colors)
    : styleOutline(child(edge, 'lnRef'), user.theme.format, user.colors);
  if (outline === undefined) return undefined;
  // Kept apart from undefined: this edge states that it has no line, while undefined means that
  // the part doesn't speak of the edge.
  if (outline.none) return { none: true };
  // The outline's width is in points and goes back to whole EMU: 0.75 points times 12700 is 9525.
  // Rounding removes what the division left behind.
  return {
    ...(outline.color && { color: outline.color }),
    ...(outline.widthPt !== undefined && { widthEmu: Math.round(outline.widthPt * emuPerPoint) }),
    ...(outline.dashStyle && { dash: outline.dashStyle }),
    ...(outline.compound && { compound: outline.compound }),
  };
}
