// The cell styles that every workbook offers, with the ids by which files name them.
import { builtInFormatCode } from '#formats/locale/built-in-formats.ts';
import { tr } from '#types/tr.ts';
import type { BorderLine, ColorChoice } from '#xlsx/model/style.ts';

export interface StyleLine {
  readonly line: BorderLine;
  readonly color: ColorChoice;
}

/**
 * A flag left out doesn't mean that the cell keeps its own: `fontOf` writes `false` or `null` for
 * it, so bold, italic and underline are reset.
 */
export interface StyleFont {
  /** Set in the theme's font for headings. */
  readonly major?: boolean;
  /**
   * Without it the usual font's size is taken, as for Heading 3 and Heading 4.
   */
  readonly size?: number;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
  readonly color?: ColorChoice;
}

export interface BuiltInStyle {
  /** As stored; files in all languages have the same names. */
  readonly name: string;
  /**
   * 0 is a case of its own in `cellStylePatch`: that style defines font, fill, border and number
   * format although its entry names none of them.
   */
  readonly builtinId: number;
  /**
   * Also decides what a style does, as `cellStylePatch` compares it with `numberStyleGroup`.
   */
  readonly group: string;
  readonly font?: StyleFont;
  readonly fill?: ColorChoice;
  /**
   * Sides left out become `null` in the patch, so a style with only a bottom line takes the other
   * three away.
   */
  readonly border?: Readonly<Partial<Record<'left' | 'right' | 'top' | 'bottom', StyleLine>>>;
  readonly numberFormat?: string;
  readonly numberFormatBuiltin?: number;
}

/**
 * A style of this group brings a cell nothing but its number format; a font, fill or border in
 * such an entry would not reach the patch's looks.
 */
export const numberStyleGroup = tr('Number Format');
const state = tr('Good, Bad and Neutral');
const model = tr('Data and Model');
const titles = tr('Titles and Headings');
const themed = tr('Themed Cell Styles');

/**
 * A tint that is missing or 0 adds no `tint` key at all.
 */
const theme = (slot: number, tint?: number): ColorChoice => ({ theme: slot, ...(tint && { tint }) });
const gray = '#7F7F7F';
const dark = '#3F3F3F';
/**
 * All four sides hold the same object, so changing one in place would change the others.
 */
const around = (line: BorderLine, color: ColorChoice) => {
  const side = { line, color };
  return { left: side, right: side, top: side, bottom: side };
};

const builtIn = (id: number) => ({ numberFormat: builtInFormatCode(id), numberFormatBuiltin: id });

/**
 * The order counts, since a tint's place gives both name and id: 0.8 at place 0 is named 20% and
 * gets `first + 1`.
 */
const light = [0.8, 0.6, 0.4] as const;
/**
 * Every accent takes four ids in a row, the full color first. For number 1, `slot` is 4 and
 * `first` is 29: Accent1 is 29, and its 20%, 40% and 60% shades are 30, 31 and 32. Number 6 ends
 * at 52, just below the 53 of Explanatory Text. Text on the 60% shade and on the full color has
 * theme color 0, on the two lighter ones 1.
 */
const accents: readonly BuiltInStyle[] = [1, 2, 3, 4, 5, 6].flatMap((number): readonly BuiltInStyle[] => {
  const slot = number + 3;
  const first = 25 + number * 4;
  return [
    ...light.map((tint, at) => ({
      name: `${20 * (at + 1)}% - Accent${number}`,
      builtinId: first + at + 1,
      group: themed,
      font: { color: theme(at === 2 ? 0 : 1) },
      fill: theme(slot, tint),
    })),
    {
      name: `Accent${number}`,
      builtinId: first,
      group: themed,
      font: { color: theme(0) },
      fill: theme(slot),
    },
  ];
});

/**
 * Ids are unique but not in order, and the styles of one group stand next to each other.
 */
export const builtInStyles: readonly BuiltInStyle[] = [
  { name: 'Normal', builtinId: 0, group: state },
  { name: 'Bad', builtinId: 27, group: state, font: { color: '#9C0006' }, fill: '#FFC7CE' },
  { name: 'Good', builtinId: 26, group: state, font: { color: '#006100' }, fill: '#C6EFCE' },
  { name: 'Neutral', builtinId: 28, group: state, font: { color: '#9C5700' }, fill: '#FFEB9C' },
  {
    name: 'Calculation',
    builtinId: 22,
    group: model,
    font: { bold: true, color: '#FA7D00' },
    fill: '#F2F2F2',
    border: around('thin', gray),
  },
  {
    name: 'Check Cell',
    builtinId: 23,
    group: model,
    font: { bold: true, color: theme(0) },
    fill: '#A5A5A5',
    border: around('double', dark),
  },
  { name: 'Explanatory Text', builtinId: 53, group: model, font: { italic: true, color: gray } },
  {
    name: 'Hyperlink',
    builtinId: 8,
    group: model,
    font: { underline: true, color: theme(10) },
  },
  {
    name: 'Input',
    builtinId: 20,
    group: model,
    font: { color: '#3F3F76' },
    fill: '#FFCC99',
    border: around('thin', gray),
  },
  {
    name: 'Linked Cell',
    builtinId: 24,
    group: model,
    font: { color: '#FA7D00' },
    border: { bottom: { line: 'double', color: '#FF8001' } },
  },
  { name: 'Note', builtinId: 10, group: model, fill: '#FFFFCC', border: around('thin', '#B2B2B2') },
  {
    name: 'Output',
    builtinId: 21,
    group: model,
    font: { bold: true, color: dark },
    fill: '#F2F2F2',
    border: around('thin', dark),
  },
  { name: 'Warning Text', builtinId: 11, group: model, font: { color: '#FF0000' } },
  { name: 'Title', builtinId: 15, group: titles, font: { major: true, size: 18, color: theme(3) } },
  {
    name: 'Heading 1',
    builtinId: 16,
    group: titles,
    font: { size: 15, bold: true, color: theme(3) },
    border: { bottom: { line: 'thick', color: theme(4) } },
  },
  {
    name: 'Heading 2',
    builtinId: 17,
    group: titles,
    font: { size: 13, bold: true, color: theme(3) },
    border: { bottom: { line: 'thick', color: theme(4, 0.5) } },
  },
  {
    name: 'Heading 3',
    builtinId: 18,
    group: titles,
    font: { bold: true, color: theme(3) },
    border: { bottom: { line: 'medium', color: theme(4, 0.4) } },
  },
  { name: 'Heading 4', builtinId: 19, group: titles, font: { bold: true, color: theme(3) } },
  {
    name: 'Total',
    builtinId: 25,
    group: titles,
    font: { bold: true },
    border: { top: { line: 'thin', color: theme(4) }, bottom: { line: 'double', color: theme(4) } },
  },
  ...accents,
  {
    name: 'Comma',
    builtinId: 3,
    group: numberStyleGroup,
    ...builtIn(43),
  },
  {
    name: 'Comma [0]',
    builtinId: 6,
    group: numberStyleGroup,
    ...builtIn(41),
  },
  {
    name: 'Currency',
    builtinId: 4,
    group: numberStyleGroup,
    ...builtIn(44),
  },
  {
    name: 'Currency [0]',
    builtinId: 7,
    group: numberStyleGroup,
    ...builtIn(42),
  },
  { name: 'Percent', builtinId: 5, group: numberStyleGroup, ...builtIn(9) },
];
