// Reads a workbook's stylesheet into resolved cell formats.
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  childElements,
  children,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import { builtInFormatCode, builtInFormatId } from '#formats/locale/built-in-formats.ts';
import type {
  Borders,
  CellFont,
  CellStyle,
  Fill,
  HorizontalAlignment,
  Underline,
  VerticalAlignment,
} from '#xlsx/model/style.ts';
import type { Theme } from '#xlsx/model/theme.ts';
import { complementOf } from '#xlsx/read/cells/cell-controls.ts';
import { readBorderSide } from './border-side.ts';
import { type ColorSource, readColor, usualPalette } from './colors.ts';

/**
 * Turns a stylesheet's XML into cell formats that stand on their own. `readStyles` first builds
 * the palette, then reads the fonts, fills and borders with it, and last lets `formatOf` join
 * these by index with the number format, alignment and protection of each `xf`. The theme and the
 * palette travel together as one `ColorSource` through the readers. Places in the lists are what
 * the file refers to, so the lists keep the file's order, also where an entry comes out undefined.
 * An index that leads nowhere ends in a default and not in an error.
 */
export interface Stylesheet {
  /** The entries of `cellXfs` in order; always at least one. */
  readonly formats: readonly CellStyle[];
  /** The entries of `cellStyleXfs`, which the named styles refer to. */
  readonly named: readonly CellStyle[];
  /** The font of the Normal style. */
  readonly normalFont: CellFont;
  readonly colors: ColorSource;
}

/**
 * Serves twice: as the base for stored fonts that leave out their family or size, and as the font
 * of a format whose `fontId` leads nowhere.
 */
const usualFont = (theme: Theme): CellFont => ({ family: theme.minorFont, size: 11, scheme: 'minor' });

/** The entries of a list: where it offers alternatives, the one for everybody. */
export function entriesOf(list: XmlNode | undefined, name: string): XmlNode[] {
  return childElements(list).flatMap(each => {
    // Only the `Fallback` counts. Taking the other branches too would add entries and shift the
    // index of all that follow.
    if (each.name === 'AlternateContent') return children(child(each, 'Fallback'), name);
    return each.name === name ? [each] : [];
  });
}

/**
 * The formats of a stylesheet's root element; a workbook without one has a single plain format. `checkboxes` are the
 * numbers by which formats ask for one.
 */
export function readStyles(
  root: XmlNode | undefined,
  theme: Theme,
  checkboxes: ReadonlySet<number> = new Set(),
): Stylesheet {
  const own = children(child(child(root, 'colors'), 'indexedColors'), 'rgbColor');
  // A workbook's own colors replace the usual ones place by place, and entries beyond the usual
  // palette are ignored. The last six digits are kept, so that an alpha in front falls away:
  // `ff00cc99` becomes `#00CC99`.
  const palette = usualPalette.map((color, index) => {
    const rgb = attrIfAny(own[index], 'rgb');
    return rgb ? `#${rgb.slice(-6).toUpperCase()}` : color;
  });
  const colors = { theme, palette };
  const plainFont = usualFont(theme);
  const fonts = entriesOf(child(root, 'fonts'), 'font').map(each => readFont(each, colors, plainFont));
  const fills = entriesOf(child(root, 'fills'), 'fill').map(each => readFill(each, colors));
  const borders = entriesOf(child(root, 'borders'), 'border').map(each => readBorders(each, colors));
  // A format without an id goes under -1, because 0 is what an `xf` without `numFmtId` asks for.
  // Of two entries with the same id, the later one counts.
  const codes = new Map(
    children(child(root, 'numFmts'), 'numFmt').map(each => [
      numberAttr(each, 'numFmtId', -1),
      attr(each, 'formatCode'),
    ]),
  );
  // Also works without an element: every index is then 0 and the other settings take their
  // defaults. Cells are locked unless the format says otherwise. `checkbox` and `pivotButton` are
  // left out unless they are true.
  const formatOf = (xf: XmlNode | undefined): CellStyle => ({
    ...readNumberFormat(numberAttr(xf, 'numFmtId', 0), codes),
    font: fonts[numberAttr(xf, 'fontId', 0)] ?? plainFont,
    fill: fills[numberAttr(xf, 'fillId', 0)],
    borders: borders[numberAttr(xf, 'borderId', 0)] ?? {},
    ...readAlignment(child(xf, 'alignment')),
    protection: {
      locked: booleanAttr(child(xf, 'protection'), 'locked') ?? true,
      hidden: booleanAttr(child(xf, 'protection'), 'hidden') ?? false,
    },
    quotePrefix: booleanAttr(xf, 'quotePrefix') ?? false,
    ...(checkboxes.size > 0 && checkboxes.has(complementOf(xf)) && { checkbox: true }),
    ...(booleanAttr(xf, 'pivotButton') && { pivotButton: true }),
  });
  // An empty list still gives one format, so that format 0 exists.
  const formats = entriesOf(child(root, 'cellXfs'), 'xf').map(formatOf);
  // Found by its number, since the name may differ in the file. Without such a style, the first
  // entry of `cellStyleXfs` is taken for it.
  const normal = children(child(root, 'cellStyles'), 'cellStyle').find(
    each => numberAttr(each, 'builtinId') === 0,
  );
  const named = entriesOf(child(root, 'cellStyleXfs'), 'xf');
  const normalXf = named[numberAttr(normal, 'xfId', 0)];
  return {
    named: named.map(formatOf),
    formats: formats.length > 0 ? formats : [formatOf(undefined)],
    normalFont: fonts[numberAttr(normalXf, 'fontId', 0)] ?? plainFont,
    colors,
  };
}

function readNumberFormat(
  id: number,
  codes: ReadonlyMap<number, string>,
): Pick<CellStyle, 'numberFormat' | 'builtinNumberFormat'> {
  const stored = codes.get(id);
  const builtin = builtInFormatCode(id);
  // A stored code wins over the built-in one of the same id. Below 164 an id that is built in is
  // kept, even with another code; for any other id, such as 170, the number is looked up by the
  // code itself. An empty code becomes `General`.
  if (stored !== undefined && stored !== builtin) {
    const known = id < 164 && builtin !== undefined ? id : builtInFormatId(stored);
    return { numberFormat: stored || 'General', builtinNumberFormat: known };
  }
  // Here the file stores no code, or the same as the built-in one. An id that is unknown in both
  // places becomes `General` with number 0.
  return { numberFormat: builtin ?? 'General', builtinNumberFormat: builtin === undefined ? 0 : id };
}

const underlines: readonly string[] = ['single', 'double', 'singleAccounting', 'doubleAccounting'];

/** The font of a `font` or `rPr` element; what it doesn't say is as in `base`. */
export function readFont(node: XmlNode | undefined, colors: ColorSource, base: CellFont): CellFont {
  if (!node) return base;
  // The element alone means yes, so `<b/>` is bold. With a `val` of false the result is undefined,
  // the same as without the element.
  const flag = (name: string) => {
    const found = child(node, name);
    return found && (booleanAttr(found, 'val') ?? true) ? true : undefined;
  };
  const underline = child(node, 'u');
  // `<u/>` without a value is a single underline. Values outside `underlines`, such as `none`,
  // give no underline.
  const kind = attr(underline, 'val', 'single');
  const align = attr(child(node, 'vertAlign'), 'val');
  const scheme = attr(child(node, 'scheme'), 'val');
  // A `font` names its family in `name`, an `rPr` in `rFont`. An empty name also falls back to
  // `base`.
  const family = attr(child(node, 'name') ?? child(node, 'rFont'), 'val') || base.family;
  const { majorFont, minorFont } = colors.theme;
  // A scheme outranks the stored family: with `minor`, the font is the theme's minor one whatever
  // `name` says. This way the text follows the theme.
  return {
    family: scheme === 'major' ? majorFont : scheme === 'minor' ? minorFont : family,
    size: numberAttr(child(node, 'sz'), 'val') ?? base.size,
    color: readColor(child(node, 'color'), colors),
    bold: flag('b'),
    italic: flag('i'),
    underline: underline && underlines.includes(kind) ? (kind as Underline) : undefined,
    strike: flag('strike'),
    verticalAlign: align === 'superscript' || align === 'subscript' ? align : undefined,
    scheme: scheme === 'major' || scheme === 'minor' ? scheme : undefined,
  };
}

/**
 * A gradient is looked for first, and a pattern beside it is ignored. In a solid fill the
 * foreground is the color that shows, so the background is dropped; without a foreground it is
 * black.
 */
function readFill(node: XmlNode, colors: ColorSource): Fill | undefined {
  const gradient = child(node, 'gradientFill');
  if (gradient) return readGradient(gradient, colors);
  const pattern = child(node, 'patternFill');
  const kind = attr(pattern, 'patternType', 'none');
  const foreground = readColor(child(pattern, 'fgColor'), colors);
  const background = readColor(child(pattern, 'bgColor'), colors);
  if (kind === 'none') return undefined;
  if (kind === 'solid') return { kind: 'solid', color: foreground ?? '#000000' };
  return { kind: 'pattern', pattern: kind, foreground, background };
}

function readGradient(node: XmlNode, colors: ColorSource): Fill {
  const stops = children(node, 'stop').map(each => ({
    position: numberAttr(each, 'position', 0),
    color: readColor(child(each, 'color'), colors) ?? '#FFFFFF',
  }));
  // Any type but `path` is taken as linear, also a missing one. The names below must stay in the
  // order in which they are taken apart.
  if (attr(node, 'type') !== 'path') return { kind: 'linear', degrees: numberAttr(node, 'degree', 0), stops };
  const [left, right, top, bottom] = ['left', 'right', 'top', 'bottom'].map(side =>
    numberAttr(node, side, 0),
  );
  return { kind: 'path', left, right, top, bottom, stops };
}

function readBorders(node: XmlNode, colors: ColorSource): Borders {
  // The left and right sides can also be stored as `start` and `end`, so both names are handed on.
  const side = (...names: string[]) => readBorderSide(node, names, colors);
  return {
    left: side('left', 'start'),
    right: side('right', 'end'),
    top: side('top'),
    bottom: side('bottom'),
    diagonal: side('diagonal'),
    diagonalUp: booleanAttr(node, 'diagonalUp'),
    diagonalDown: booleanAttr(node, 'diagonalDown'),
  };
}

function readAlignment(node: XmlNode | undefined) {
  // Angles up to 90 turn upwards and stay as they are. From 91 on they count downwards: 135
  // becomes -45 and 180 becomes -90. The value 255 is no angle but stands for letters stacked
  // above each other.
  const turn = numberAttr(node, 'textRotation', 0);
  const order = numberAttr(node, 'readingOrder', 0);
  return {
    horizontal: attr(node, 'horizontal', 'general') as HorizontalAlignment,
    vertical: attr(node, 'vertical', 'bottom') as VerticalAlignment,
    wrap: booleanAttr(node, 'wrapText') ?? false,
    shrinkToFit: booleanAttr(node, 'shrinkToFit') ?? false,
    indent: numberAttr(node, 'indent', 0),
    textRotation: turn === 255 ? ('stacked' as const) : turn > 90 ? 90 - turn : turn,
    readingOrder: order === 1 ? ('leftToRight' as const) : order === 2 ? ('rightToLeft' as const) : undefined,
    justifyLastLine: booleanAttr(node, 'justifyLastLine') ?? false,
  };
}
