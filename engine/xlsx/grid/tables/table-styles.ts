// The styles that tables may have: those that every workbook knows, and those that a workbook brings along.
import { remembered } from '#core/lists/remembered.ts';
import { attr, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { BorderLine } from '#xlsx/model/style.ts';
import type { Theme } from '#xlsx/model/theme.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { applyColorTint } from '#xlsx/read/styles/colors.ts';
import { type DifferentialFormat, differentialFormats } from '#xlsx/read/styles/differential-formats.ts';
import presets from './preset-styles.data.json' with { type: 'json' };

/** The parts of a table in the order in which their formats lie over each other. */
export const tableParts = [
  'wholeTable',
  'firstColumnStripe',
  'secondColumnStripe',
  'firstRowStripe',
  'secondRowStripe',
  'lastColumn',
  'firstColumn',
  'headerRow',
  'totalRow',
] as const;

export type TablePart = (typeof tableParts)[number];

export interface PartStyle {
  readonly format: DifferentialFormat;
  /** How many lines one stripe covers. */
  readonly size: number;
}

export type TableStyle = Readonly<Partial<Record<TablePart, PartStyle>>>;

type StoredColor = readonly number[] | string | null;

export interface StoredPart {
  readonly bold?: boolean;
  readonly color?: StoredColor;
  readonly fill?: StoredColor;
  readonly borders?: Readonly<Record<string, readonly [string, StoredColor]>>;
}

/** Those that were found: another one may still come into the workbook. */
const stylesIn = remembered((_: Theme) => new Map<string, TableStyle>());

/** Nothing for a name that stands for no style. */
export function tableStyle(book: Workbook, name: string): TableStyle | undefined {
  const styles = stylesIn(book.theme);
  const known = styles.get(name);
  if (known) return known;
  const made = presetTableStyle(name, book.theme) ?? ownStyle(book, name);
  if (made) styles.set(name, made);
  return made;
}

const stored = presets as unknown as Record<string, Readonly<Record<string, StoredPart>>>;

/** The names of the styles that every workbook knows, from light to dark. */
export const presetTableStyles: readonly string[] = ['Light', 'Medium', 'Dark'].flatMap(kind =>
  Object.keys(stored)
    .filter(name => name.startsWith(kind))
    .sort((one, other) => Number(one.slice(kind.length)) - Number(other.slice(kind.length)))
    .map(name => `TableStyle${name}`),
);

/** Nothing for a name that isn't among them. */
export function presetTableStyle(name: string, theme: Pick<Theme, 'colors'>): TableStyle | undefined {
  const preset = stored[name.replace(/^TableStyle/, '')];
  return preset && presetStyle(preset, theme);
}

const presetStyle = (parts: Readonly<Record<string, StoredPart>>, theme: Pick<Theme, 'colors'>): TableStyle =>
  presetParts(parts, theme);

/** The formats of a style's parts in the colors of a theme. */
export function presetParts(
  stored: Readonly<Record<string, StoredPart>>,
  { colors }: Pick<Theme, 'colors'>,
): Readonly<Record<string, PartStyle>> {
  const colorOf = (color: StoredColor | undefined) =>
    typeof color === 'string' ? color : color ? applyColorTint(colors[color[0]], color[1] ?? 0) : undefined;
  const parts = Object.entries(stored).map(([part, { bold, color, fill, borders = {} }]) => {
    const textColor = colorOf(color);
    const fillColor = colorOf(fill);
    const lines = Object.entries(borders).map(([side, [line, lineColor]]) => [
      side,
      { line: line as BorderLine, color: colorOf(lineColor) },
    ]);
    const format: DifferentialFormat = {
      ...((bold || textColor) && { font: { ...(bold && { bold }), ...(textColor && { color: textColor }) } }),
      ...(fillColor && { fill: { kind: 'solid', color: fillColor } }),
      ...(lines.length > 0 && { borders: Object.fromEntries(lines) }),
    };
    return [part, { format, size: 1 }];
  });
  return Object.fromEntries(parts);
}

function storedStyles(book: Workbook): readonly XmlNode[] {
  const part = book.package.related(book.part, 'styles');
  const root = part && book.package.has(part) ? book.package.xml(part) : undefined;
  return children(child(root, 'tableStyles'), 'tableStyle');
}

/** The names of the styles for tables that only this workbook has. */
export const ownTableStyles = (book: Workbook): readonly string[] =>
  storedStyles(book)
    .filter(each => booleanAttr(each, 'table') ?? true)
    .map(each => attr(each, 'name'));

function ownStyle(book: Workbook, name: string): TableStyle | undefined {
  const style = storedStyles(book).find(each => attr(each, 'name') === name);
  if (!style) return undefined;
  const formats = differentialFormats(book);
  const parts = children(style, 'tableStyleElement').flatMap(each => {
    const format = formats[numberAttr(each, 'dxfId', -1)];
    return format ? [[attr(each, 'type'), { format, size: Math.max(numberAttr(each, 'size', 1), 1) }]] : [];
  });
  return Object.fromEntries(parts);
}
