// Formats that change only a part of a cell's look: those of rules, table styles and filters.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, booleanAttr, child, type XmlNode } from '#core/xml/node.ts';
import type { Border, Borders, CellFont, Fill, Underline } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { readBorderSide } from './border-side.ts';
import { type ColorSource, readColor, usualPalette } from './colors.ts';
import { entriesOf } from './styles.ts';

/** What isn't named stays; `false` takes away. */
export interface DifferentialFormat {
  /**
   * Each property has three states: absent leaves the cell's own, true or a value sets it, and
   * false switches it off. Testing for truth alone would mix up the first and the last.
   */
  readonly font?: {
    readonly bold?: boolean;
    readonly italic?: boolean;
    readonly strike?: boolean;
    readonly underline?: Underline | false;
    readonly color?: string;
  };
  readonly fill?: Fill;
  /** Of table styles, also the lines between the cells of an area. */
  readonly borders?: Borders & { readonly vertical?: Border; readonly horizontal?: Border };
  readonly numberFormat?: string;
}

/** In the order in which rules and styles count them. */
export function differentialFormats(book: Workbook): readonly DifferentialFormat[] {
  const source = book.package;
  const part = source.related(book.part, 'styles');
  // A workbook without a stylesheet has no version to remember by, and gets an empty list.
  const version = part && source.partVersion(part);
  return version ? formatsIn(version, source, part, book.theme) : [];
}

const formatsIn = remembered(
  (_version: object, source: OfficePackage, part: string, theme: Workbook['theme']) =>
    read(source, part, { theme, palette: usualPalette }),
);

function read(source: OfficePackage, part: string, colors: ColorSource): readonly DifferentialFormat[] {
  return entriesOf(child(source.xml(part), 'dxfs'), 'dxf').map(each => readDifferential(each, colors));
}

export function readDifferential(node: XmlNode, colors: ColorSource): DifferentialFormat {
  const font = readFontChange(child(node, 'font'), colors);
  const fill = readFillChange(child(child(node, 'fill'), 'patternFill'), colors);
  const borders = readBorderChange(child(node, 'border'), colors);
  const numberFormat = attr(child(node, 'numFmt'), 'formatCode');
  // Spreading undefined adds no key, so a part that changes nothing is absent from the result
  // instead of standing there as undefined.
  return {
    ...(font && { font }),
    ...(fill && { fill }),
    ...(borders && { borders }),
    ...(numberFormat && { numberFormat }),
  };
}

function readFontChange(node: XmlNode | undefined, colors: ColorSource): DifferentialFormat['font'] {
  if (!node) return undefined;
  const flag = (name: string) => {
    const found = child(node, name);
    // A missing element gives undefined, `<b/>` gives true, and `<b val="0"/>` gives false.
    return found && (booleanAttr(found, 'val') ?? true);
  };
  const [bold, italic, strike] = [flag('b'), flag('i'), flag('strike')];
  const line = child(node, 'u');
  // An underline element without a value means a single line; `none` becomes false below, which
  // takes the underline away.
  const underline = line && attr(line, 'val', 'single');
  const color = readColor(child(node, 'color'), colors);
  // An automatic color reads as nothing, so no key is set and `changedFont` keeps the font's
  // color. An empty `font` element gives an empty object.
  return {
    ...(bold !== undefined && { bold }),
    ...(italic !== undefined && { italic }),
    ...(strike !== undefined && { strike }),
    ...(underline && { underline: underline === 'none' ? false : (underline as Underline) }),
    ...(color && { color }),
  };
}

/** Here the background is the color of a solid fill. */
function readFillChange(node: XmlNode | undefined, colors: ColorSource): Fill | undefined {
  if (!node) return undefined;
  // A missing pattern type counts as solid here, so a fill that names only a background color
  // still paints.
  const pattern = attr(node, 'patternType', 'solid');
  const background = readColor(child(node, 'bgColor'), colors);
  const foreground = readColor(child(node, 'fgColor'), colors);
  if (pattern === 'none') return undefined;
  if (pattern !== 'solid') return { kind: 'pattern', pattern, foreground, background };
  // With a background of `FFFFC7CE` the fill is `#FFC7CE`, whatever the foreground says; the
  // foreground counts only when there is no background. With neither, the cell's fill stays as it
  // is.
  const color = background ?? foreground;
  return color ? { kind: 'solid', color } : undefined;
}

function readBorderChange(node: XmlNode | undefined, colors: ColorSource): DifferentialFormat['borders'] {
  if (!node) return undefined;
  // Takes both names of a side, since either may be stored.
  const side = (...names: string[]) => readBorderSide(node, names, colors);
  // Any `border` element gives an object, even if all its sides are undefined, so look at the
  // sides and not at the object to learn whether there is a line.
  return {
    left: side('left', 'start'),
    right: side('right', 'end'),
    top: side('top'),
    bottom: side('bottom'),
    vertical: side('vertical'),
    horizontal: side('horizontal'),
  };
}

/** The font with the change applied. */
export function changedFont(font: CellFont, change: DifferentialFormat['font']): CellFont {
  // Returns the very same font object, not a copy.
  if (!change) return font;
  // These defaults step in for undefined only, so a `false` in the change wins over a `true` in
  // the font. `underline` gets no default because its false has to be turned into undefined.
  const {
    bold = font.bold,
    italic = font.italic,
    strike = font.strike,
    color = font.color,
    underline,
  } = change;
  // An absent underline keeps the font's, false removes it, and a style replaces it. A bold,
  // underlined font changed by bold false and underline false ends with `bold` false and
  // `underline` undefined.
  return {
    ...font,
    bold,
    italic,
    strike,
    color,
    underline: underline === undefined ? font.underline : underline || undefined,
  };
}
