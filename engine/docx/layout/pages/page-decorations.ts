// What a page shows around its text: its borders, lines between columns, and line numbers beside them.
import {
  borderExtent,
  isPaintedBorder,
  joinedCorners,
  tableBorderLines,
} from '#docx/layout/borders/border-strokes.ts';
import type { PlacedItem, PlacedLine } from '#docx/layout/page.ts';
import { drawnFont } from '#docx/layout/text/drawn-font.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import type { DrawnBorder } from '#docx/model/borders.ts';
import type { Font } from '#docx/model/font.ts';
import type { LineNumbers, PageSettings, WordSection } from '#docx/model/section.ts';
import type { Primitive } from '#types/scene.ts';
import type { ColumnBox } from './column-boxes.ts';

/** The part of a page that one section's columns fill. */
export interface ColumnRegion {
  readonly section: WordSection;
  readonly columns: readonly ColumnBox[];
  /** How many of them text has reached. */
  readonly used: number;
  readonly top: number;
  readonly bottom: number;
}

/** A line in the middle of each gap, as high as the text beside it. */
export function columnSeparators({ section, columns, used, top, bottom }: ColumnRegion): PlacedItem[] {
  if (!section.columns?.separator || used < 2 || bottom <= top) return [];
  const ordered = columns.slice(0, used).toSorted((one, other) => one.left - other.left);
  const primitives = ordered.slice(1).map((column, index): Primitive => {
    const before = ordered[index]!;
    const x = (before.left + before.width + column.left) / 2;
    return {
      kind: 'line',
      x1: x,
      y1: top,
      x2: x,
      y2: bottom,
      color: '#000000',
      width: 0.5,
      snapToPixels: true,
    };
  });
  return [{ kind: 'paint', x: 0, y: 0, primitives }];
}

/** Nothing on pages that the section leaves without borders. */
export function pageBorders(section: WordSection, page: PageSettings, isFirst: boolean): PlacedItem[] {
  const borders = section.pageBorders;
  if (
    !borders ||
    (borders.display === 'firstPage' && !isFirst) ||
    (borders.display === 'notFirstPage' && isFirst)
  ) {
    return [];
  }
  const fromText = borders.offsetFrom === 'text';
  const edge = (border: DrawnBorder | undefined, margin: number) => {
    const space = border?.space ?? 0;
    return fromText ? Math.abs(margin) - space - borderExtent(border) : space;
  };
  const left = edge(borders.left, page.left);
  const top = edge(borders.top, page.top);
  const right = page.width - edge(borders.right, page.right);
  const bottom = page.height - edge(borders.bottom, page.bottom);
  const primitives = joinedCorners({
    top: tableBorderLines(borders.top, { x1: left, x2: right, y1: top, y2: top }, 'top'),
    bottom: tableBorderLines(borders.bottom, { x1: left, x2: right, y1: bottom, y2: bottom }, 'bottom'),
    left: tableBorderLines(borders.left, { x1: left, x2: left, y1: top, y2: bottom }, 'left'),
    right: tableBorderLines(borders.right, { x1: right, x2: right, y1: top, y2: bottom }, 'right'),
  });
  return [borders.top, borders.bottom, borders.left, borders.right].some(isPaintedBorder)
    ? [{ kind: 'paint', x: 0, y: 0, primitives }]
    : [];
}

/** Without a distance of their own, numbers stand this far from the text. */
const NUMBER_DISTANCE = 18;

/** Numbers in front of lines of the text; `from` is that of the first. Lines of tables and frames have none. */
export function lineNumbers(
  lines: readonly PlacedLine[],
  { countBy, distance = NUMBER_DISTANCE }: LineNumbers,
  isMirrored: boolean,
  from: number,
  font: Font,
  measure: WordMeasurer,
): PlacedItem[] {
  const drawn = drawnFont(font).font;
  const primitives: Primitive[] = [];
  for (const [index, { x, y, width, line }] of lines.entries()) {
    const number = from + index;
    if (number % Math.max(1, countBy) !== 0) continue;
    const text = String(number);
    const left = isMirrored ? x + width + distance : x - distance - measure.measure(text, drawn);
    primitives.push({ kind: 'text', x: left, y: y + line.baseline, text, font: drawn });
  }
  return primitives.length > 0 ? [{ kind: 'paint', x: 0, y: 0, primitives }] : [];
}

export const isNumberedLine = (item: PlacedItem): item is PlacedLine =>
  item.kind === 'line' &&
  !item.paragraph.style.suppressLineNumbers &&
  !item.paragraph.style.frame &&
  !item.paragraph.style.dropCap;
