// The stylesheet of the new workbook.
import { escapeXml } from '#core/xml/entities.ts';
import { builtInFormatCode } from '#formats/locale/built-in-formats.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { OldBook } from '#legacy/workbook/read/book.ts';
import { fontIndex, type OldCellFormat, type OldFont, type OldStyle } from '#legacy/workbook/read/looks.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { colorMarkup, indexedColors } from './colors.ts';
import { NumberedList } from './numbered-list.ts';

/**
 * By the number stored in the font. One that isn't listed, such as 0, gives no underline.
 */
const underlines: Readonly<Record<number, string>> = {
  1: '<u/>',
  2: '<u val="double"/>',
  33: '<u val="singleAccounting"/>',
  34: '<u val="doubleAccounting"/>',
};
const scripts = ['', '<vertAlign val="superscript"/>', '<vertAlign val="subscript"/>'];

/** The font of cells, or with `rFont` that of letters within one. */
export function fontMarkup(
  font: OldFont,
  nameElement: 'name' | 'rFont',
  { text, fontScheme }: OldCellFormat['extras'] & {} = {},
): string {
  // 1 is the major font of the theme and any other number but 0 the minor one; 0 or nothing writes
  // no scheme.
  const scheme = fontScheme ? `<scheme val="${fontScheme === 1 ? 'major' : 'minor'}"/>` : '';
  // A size of 0 becomes 10 and an empty name becomes Arial, so size and name are always there.
  // Families outside 1 to 5 and the character sets 0 and 1 are left out.
  return [
    font.bold ? '<b/>' : '',
    font.italic ? '<i/>' : '',
    font.strike ? '<strike/>' : '',
    font.outline ? '<outline/>' : '',
    font.shadow ? '<shadow/>' : '',
    underlines[font.underline] ?? '',
    scripts[font.script] ?? '',
    `<sz val="${font.size || 10}"/>`,
    colorMarkup('color', font.color, text),
    `<${nameElement} val="${escapeXml(escapedText(font.name || 'Arial'))}"/>`,
    font.family > 0 && font.family < 6 ? `<family val="${font.family}"/>` : '',
    font.charset > 1 ? `<charset val="${font.charset}"/>` : '',
    scheme,
  ].join('');
}

/**
 * The place in the list is the number stored in a cell format: 0 is none, 1 is solid, 17 is
 * gray125. Names must not be moved or inserted.
 */
export const patterns =
  'none solid mediumGray darkGray lightGray darkHorizontal darkVertical darkDown darkUp darkGrid darkTrellis lightHorizontal lightVertical lightDown lightUp lightGrid lightTrellis gray125 gray0625'.split(
    ' ',
  );

function fillMarkup({ pattern, foreground, background, extras = {} }: OldCellFormat): string {
  const type = patterns[pattern] ?? 'solid';
  // A fill without a pattern drops its colors, so that all such fills have the same text as the
  // one that the constructor places.
  if (type === 'none') return '<fill><patternFill patternType="none"/></fill>';
  const colors =
    colorMarkup('fgColor', foreground, extras.foreground) +
    colorMarkup('bgColor', background, extras.background);
  return `<fill><patternFill patternType="${type}">${colors}</patternFill></fill>`;
}

/**
 * Here too the place is the stored number, from 0 for none to 13 for slantDashDot.
 */
export const edgeStyles =
  'none thin medium dashed dotted thick double hair mediumDashed dashDot mediumDashDot dashDotDot mediumDashDotDot slantDashDot'.split(
    ' ',
  );

function borderMarkup(xf: OldCellFormat): string {
  const { diagonal, extras = {} } = xf;
  // A side without a line, or with an unknown style, is still written as an empty element, so a
  // border always has its five sides in the same order.
  const edge = (name: 'left' | 'right' | 'top' | 'bottom' | 'diagonal') => {
    const { style, color } = xf[name];
    const type = edgeStyles[style];
    if (!type || style === 0) return `<${name}/>`;
    return `<${name} style="${type}">${colorMarkup('color', color, extras[name])}</${name}>`;
  };
  const ways = attributes({ diagonalUp: diagonal.up, diagonalDown: diagonal.down });
  return `<border${ways}>${edge('left')}${edge('right')}${edge('top')}${edge('bottom')}${edge('diagonal')}</border>`;
}

const horizontals = 'general left center right fill justify centerContinuous distributed'.split(' ');
const verticals = 'top center bottom justify distributed'.split(' ');

function alignmentMarkup(xf: OldCellFormat): string {
  // Bottom is the usual place and isn't written; an unknown number is taken for it.
  const vertical = verticals[xf.vertical] ?? 'bottom';
  // An indent of 0 in `extras` still wins over the format's own one, because `??` passes over only
  // a missing value. `||` then leaves the 0 out of the markup.
  const values = attributes({
    horizontal: xf.horizontal > 0 ? horizontals[xf.horizontal] : undefined,
    vertical: vertical === 'bottom' ? undefined : vertical,
    textRotation: xf.rotation || undefined,
    wrapText: xf.wrap,
    indent: (xf.extras?.indent ?? xf.indent) || undefined,
    justifyLastLine: xf.justifyLast,
    shrinkToFit: xf.shrink,
    readingOrder: xf.readingOrder || undefined,
  });
  return values && `<alignment${values}/>`;
}

/**
 * Masks for `used` of a cell format. What a set bit means depends on whether the format is a style
 * or belongs to cells, see `#xf`.
 */
const usedBits = { number: 1, font: 2, alignment: 4, border: 8, fill: 16, protection: 32 };

/** Number formats whose text belongs to the region in which the workbook was made. */
const regionalFormats = new Set([5, 6, 7, 8, 41, 42, 43, 44]);
const firstOwnFormat = 164;

/** Counts cell formats anew: the first one is that of cells that aren't stored. */
export class Styles {
  readonly #book: OldBook;
  readonly #fonts = new NumberedList();
  readonly #fills = new NumberedList();
  readonly #borders = new NumberedList();
  /**
   * Number formats to be written with their text, by their number in the new workbook.
   */
  readonly #formats = new Map<number, string>();
  /**
   * New numbers by the text of the format, so that two old formats with one text share a number.
   */
  readonly #ownFormats = new Map<string, number>();
  readonly #styleXfs: string[] = [];
  /**
   * From the index of an old format to its place in `#styleXfs`. `#cellOf` does the same for
   * `#cellXfs`: the two lists are counted apart, and one old index may stand in both.
   */
  readonly #styleOf = new Map<number, number>();
  readonly #cellXfs: string[] = [];
  readonly #cellOf = new Map<number, number>();
  readonly #differential: string[] = [];

  constructor(book: OldBook) {
    this.#book = book;
    const usual = book.xfs.findIndex(({ isStyle }) => !isStyle);
    // The first font gives the width of columns, and the first two fills are given.
    this.#styleNumber(0);
    this.#fills.place('<fill><patternFill patternType="none"/></fill>');
    this.#fills.place('<fill><patternFill patternType="gray125"/></fill>');
    // Named styles are numbered even if no cell uses them; without a number `#namedStyles` would
    // leave them out.
    for (const { xf } of book.styles) this.#styleNumber(xf);
    // This must be the first call of `cell`, as it takes number 0. Format 15 is preferred if it
    // belongs to cells, then the first one that does; where there is none, -1 is raised to 0.
    this.cell(book.xfs[15] && !book.xfs[15].isStyle ? 15 : Math.max(usual, 0));
  }

  /** The number in the new workbook of a cell format of the old one. */
  cell(index: number): number {
    const known = this.#cellOf.get(index);
    if (known !== undefined) return known;
    const xf = this.#book.xfs[index] ?? this.#book.xfs[0];
    // A format of cells refers to the style that is its parent. A style used directly by a cell
    // serves as its own parent, so it lands in both lists.
    const style = xf?.isStyle === false ? this.#styleNumber(xf.parent) : this.#styleNumber(index);
    const markup = xf ? this.#xf(xf, ` xfId="${style}"`, used => (used ? true : undefined)) : '<xf/>';
    // `push` returns the new length, so one less is the place of what was added.
    const number = this.#cellXfs.push(markup) - 1;
    this.#cellOf.set(index, number);
    return number;
  }

  /** The number of a format that lies over others: `markup` holds its elements. */
  differential(markup: string): number {
    // Equal markup isn't looked for: each call adds an entry and returns its place, counted from
    // 0.
    return this.#differential.push(`<dxf>${markup}</dxf>`) - 1;
  }

  formatCode(old: number): string | undefined {
    return this.#book.formats.get(old) ?? builtInFormatCode(old);
  }

  /** The number under which the new workbook knows a number format. */
  formatNumber(old: number): number {
    const code = this.#book.formats.get(old);
    // Without a text of its own, a number below 164 is kept as a built-in format. A higher one
    // would point to nothing and becomes 0.
    if (code === undefined) return old < firstOwnFormat ? old : 0;
    // A text that equals the built-in one needs no entry. From here on a number is kept if it is
    // 164 or higher or belongs to a regional format, and its text is written. Any other, say 20
    // with a text that differs from the built-in one, moves to a free number.
    if (old < firstOwnFormat && builtInFormatCode(old) === code) return old;
    if (old >= firstOwnFormat || regionalFormats.has(old)) {
      this.#formats.set(old, code);
      return old;
    }
    const own = this.#ownFormats.get(code) ?? this.#freeFormat();
    this.#ownFormats.set(code, own);
    this.#formats.set(own, code);
    return own;
  }

  #freeFormat(): number {
    // One above every number in use, at least 164. The book's own numbers count even before they
    // are asked for: with 164 and 165 in the book the first free one is 166, so a format kept
    // later can't collide with it.
    return Math.max(firstOwnFormat - 1, ...this.#book.formats.keys(), ...this.#formats.keys()) + 1;
  }

  #styleNumber(index: number): number {
    const known = this.#styleOf.get(index);
    if (known !== undefined) return known;
    const xf = this.#book.xfs[index];
    // An index that isn't a style falls back to entry 0. That entry exists because the constructor
    // numbers index 0 before anything else, and index 0 is let through here whatever it is.
    if (!xf?.isStyle && index !== 0) return 0;
    const number = this.#styleXfs.length;
    this.#styleOf.set(index, number);
    // A style says what it leaves to its cells, and a cell what it has of its own.
    this.#styleXfs.push(xf ? this.#xf(xf, '', left => (left ? 0 : undefined)) : '<xf/>');
    return number;
  }

  /**
   * Builds an entry of either list and places its font, fill and border on the way. `applied`
   * turns a bit of `used` into the value of an attribute: for cells a set bit gives 1 and a clear
   * one nothing, for styles a set bit gives 0 and a clear one nothing.
   */
  #xf(xf: OldCellFormat, more: string, applied: (bit: boolean) => true | 0 | undefined): string {
    const font = this.#book.fonts[fontIndex(xf.font)] ?? this.#book.fonts[0];
    const has = (bit: number) => applied((xf.used & bit) !== 0);
    const ids = attributes({
      numFmtId: this.formatNumber(xf.format),
      fontId: this.#fonts.place(
        `<font>${font ? fontMarkup(font, 'name', xf.extras) : '<sz val="10"/><name val="Arial"/>'}</font>`,
      ),
      fillId: this.#fills.place(fillMarkup(xf)),
      borderId: this.#borders.place(borderMarkup(xf)),
    });
    const flags = attributes({
      quotePrefix: xf.quotePrefix,
      applyNumberFormat: has(usedBits.number),
      applyFont: has(usedBits.font),
      applyFill: has(usedBits.fill),
      applyBorder: has(usedBits.border),
      applyAlignment: has(usedBits.alignment),
      applyProtection: has(usedBits.protection),
    });
    // Locked and not hidden is usual and needs no element. An unlocked cell gets `locked="0"`.
    const protection =
      xf.locked && !xf.hidden
        ? ''
        : `<protection${attributes({ locked: xf.locked ? undefined : 0, hidden: xf.hidden })}/>`;
    return `<xf${ids}${more}${flags}>${alignmentMarkup(xf)}${protection}</xf>`;
  }

  /** The part's content. */
  written(): string {
    // Takes the lists as they stand at the time of the call, so all calls of `cell`,
    // `differential` and `formatNumber` have to come before it.
    const { palette } = this.#book;
    const formats = [...this.#formats].map(
      ([id, code]) => `<numFmt numFmtId="${id}" formatCode="${escapeXml(escapedText(code))}"/>`,
    );
    const list = (name: string, items: readonly string[]) =>
      `<${name} count="${items.length}">${items.join('')}</${name}>`;
    const colors = palette ? `<colors>${indexedColors(palette)}</colors>` : '';
    return [
      '<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">',
      formats.length > 0 ? list('numFmts', formats) : '',
      this.#fonts.written('fonts'),
      this.#fills.written('fills'),
      this.#borders.written('borders'),
      list('cellStyleXfs', this.#styleXfs),
      list('cellXfs', this.#cellXfs),
      list('cellStyles', this.#namedStyles()),
      list('dxfs', this.#differential),
      colors,
      '</styleSheet>',
    ].join('');
  }

  /** Each look has one name: programs that count the names would miss a look for the second one. */
  #namedStyles(): readonly string[] {
    const names = new Set<string>();
    const named = new Set<number>();
    const styles: string[] = [];
    // Format 0 is put in front as Normal. A later style that has the same format, or the same name
    // in other letter case, is skipped, as is one without a name or a number.
    for (const style of [{ xf: 0, builtIn: 0 } as OldStyle, ...this.#book.styles]) {
      const name = styleName(style);
      const xfId = this.#styleOf.get(style.xf);
      if (!name || xfId === undefined || named.has(xfId) || names.has(name.toLowerCase())) continue;
      names.add(name.toLowerCase());
      named.add(xfId);
      const iLevel = style.builtIn === 1 || style.builtIn === 2 ? style.level : undefined;
      const ids = attributes({ xfId, builtinId: style.builtIn, iLevel });
      styles.push(`<cellStyle name="${escapeXml(escapedText(name))}"${ids}/>`);
    }
    return styles;
  }
}

/**
 * By the built-in number of a style. A name that ends in an underscore is completed with its
 * level.
 */
const builtInStyles = [
  'Normal',
  'RowLevel_',
  'ColLevel_',
  'Comma',
  'Currency',
  'Percent',
  'Comma [0]',
  'Currency [0]',
  'Hyperlink',
  'Followed Hyperlink',
];

function styleName({ builtIn, level = 0, name }: OldStyle): string | undefined {
  // A stored name wins. Otherwise levels count from 0 in the record and from 1 in the name:
  // built-in style 2 with level 3 is ColLevel_4. Built-in numbers beyond the list have no name.
  if (name !== undefined || builtIn === undefined) return name;
  const known = builtInStyles[builtIn];
  return known?.endsWith('_') ? known + (level + 1) : known;
}
