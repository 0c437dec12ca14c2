// The styles that tables may have: those that every workbook knows, and those that a workbook brings along.
import { attr, child, children, numberAttr } from '#core/xml/node.ts';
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

interface StoredPart {
  readonly bold?: boolean;
  readonly color?: StoredColor;
  readonly fill?: StoredColor;
  readonly borders?: Readonly<Record<string, readonly [string, StoredColor]>>;
}

const remembered = new WeakMap<Theme, Map<string, TableStyle>>();

/** Nothing for a name that stands for no style. */
export function tableStyle(book: Workbook, name: string): TableStyle | undefined {
  let styles = remembered.get(book.theme);
  if (!styles) remembered.set(book.theme, (styles = new Map()));
  const known = styles.get(name);
  if (known) return known;
  const stored = (presets as unknown as Record<string, Readonly<Record<string, StoredPart>>>)[
    name.replace(/^TableStyle/, '')
  ];
  const made = stored ? presetStyle(stored, book.theme) : ownStyle(book, name);
  if (made) styles.set(name, made);
  return made;
}

function presetStyle(stored: Readonly<Record<string, StoredPart>>, { colors }: Theme): TableStyle {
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

function ownStyle(book: Workbook, name: string): TableStyle | undefined {
  const part = book.package.related(book.part, 'styles');
  const root = part && book.package.has(part) ? book.package.xml(part) : undefined;
  const style = children(child(root, 'tableStyles'), 'tableStyle').find(each => attr(each, 'name') === name);
  if (!style) return undefined;
  const formats = differentialFormats(book);
  const parts = children(style, 'tableStyleElement').flatMap(each => {
    const format = formats[numberAttr(each, 'dxfId', -1)];
    return format ? [[attr(each, 'type'), { format, size: Math.max(numberAttr(each, 'size', 1), 1) }]] : [];
  });
  return Object.fromEntries(parts);
}
