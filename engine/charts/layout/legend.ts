// Where the legend stands, and its entries in it.
import type { ChartLegend } from '#charts/model/chart.ts';
import type { ManualPlace } from '#charts/model/looks.ts';
import { type ChartBrush, lineStep, type Point, shortened, wrapped } from '#charts/paint/brush.ts';
import type { Fill } from '#drawing/model/paint.ts';
import type { Box } from '#types/scene.ts';
import type { LegendEntry } from './legend-entries.ts';

export interface PlacedEntry {
  readonly entry: LegendEntry;
  /** In lines. */
  readonly text: string;
  /** The left end of its key, and the middle of its lines. */
  readonly x: number;
  readonly y: number;
  readonly textX: number;
}

export interface PlacedLegend {
  readonly box: Box;
  /** What the plot leaves to it: also where a person put it elsewhere, the room at its side. */
  readonly room: Box;
  readonly keyWidth: number;
  readonly entries: readonly PlacedEntry[];
  /** All colors between two numbers, which the entries tell. */
  readonly bar?: { readonly box: Box; readonly fill: Fill };
}

const gap = 4;

/** Lines need some length to be told apart, markers alone and patches don't. */
function widestKey(entries: readonly LegendEntry[], size: number): number {
  return entries.some(({ line }) => line && !line.none) ? size * 1.3 : size * 0.6;
}

/** Beside the plot in one column, above and below it in as few rows as its entries take. */
export function placeLegend(
  legend: ChartLegend,
  entries: readonly LegendEntry[],
  room: Box,
  chart: Box,
  brush: ChartBrush,
): PlacedLegend | undefined {
  if (entries.length === 0) return undefined;
  const { font, position, place } = legend;
  const { size } = font;
  const isUpright = position === 'r' || position === 'l' || position === 'tr';
  const keyWidth = widestKey(entries, size);
  const keyGap = keyWidth > size ? 1 : gap;
  const around = keyWidth + keyGap + 2 * gap;
  const given = place?.w ? place.w * chart.width : undefined;
  const most = given && place?.h ? place.h * chart.height : isUpright ? room.height : room.height / 2;
  // Names that another program's letters just fit into have room here, too.
  const stated = given && wholeWidth(entries, { given, most, around, size }, chart, brush);
  const across = stated ?? chart.width * (isUpright ? 0.4 : 0.9);
  const table = (columns: number, isCut: boolean) =>
    entryTable(
      entries,
      { widest: across / columns - around, around, isCut },
      stated ?? (isUpright ? 0 : room.width - 2 * gap),
      brush,
    );
  // Where whole names leave no room for others or for the plot, they are cut, and stand in more columns.
  const tables = [
    () => table(1, false),
    ...(isUpright ? [1] : [1, 2, 3, 4]).map(each => () => table(each, true)),
  ];
  let found = tables[0]!();
  for (const next of tables.slice(1)) {
    if (leastHeight(found, size) <= most) break;
    found = next();
  }
  const { texts, columnWidths, rows, lines } = found;
  const columns = columnWidths.length;
  const taken = sum(columnWidths);
  const wanted = size * (lineStep * lines + 0.3);
  const height = given && place?.h ? most : Math.min(rows * wanted + gap, most);
  const width = stated ?? taken;
  const side = cornerAt(position, { width, height }, room);
  const corner = placedAt(side, place, chart);
  const edge = stated === given ? 0 : 2;
  const box = {
    x: inside(corner.x, chart.x + edge, chart.x + chart.width - width - edge),
    y: inside(corner.y, chart.y, chart.y + chart.height - height),
    width,
    height,
  };
  // Rows move together until their letters touch; entries that have no room even so are left out.
  const rowHeight = Math.max((height - gap) / rows, leastRow(found, size));
  const spare = (width - taken) / columns;
  const placed = entries.map((entry, index): PlacedEntry => {
    const column = index % columns;
    const x = box.x + gap + sum(columnWidths.slice(0, column)) + column * spare;
    const y = box.y + gap / 2 + (Math.floor(index / columns) + 0.5) * rowHeight;
    return { entry, text: texts[index]!, x, y, textX: x + keyWidth + keyGap };
  });
  const lowest = box.y + height + 1 - size / 2;
  return { box, room: { ...side, width, height }, keyWidth, entries: placed.filter(({ y }) => y <= lowest) };
}

const sum = (widths: readonly number[]) => widths.reduce((all, width) => all + width, 0);

interface StatedSize {
  readonly given: number;
  /** How high it may be. */
  readonly most: number;
  readonly around: number;
  readonly size: number;
}

/** What a legend of a stated size needs so that none of its names is cut or left out, within reason. */
function wholeWidth(
  entries: readonly LegendEntry[],
  { given, most, around, size }: StatedSize,
  chart: Box,
  brush: ChartBrush,
): number {
  const names = entries.map(({ text, font }) => brush.widthOf(text, font) + around + 0.5);
  const rows = Math.max(Math.floor((most - gap) / (0.95 * size)), 1);
  const columns = Math.ceil(entries.length / rows);
  // In one column long names are broken between words.
  const words = entries.flatMap(({ text, font }) =>
    text.split(/\s/).map(word => brush.widthOf(word, font) + around + 0.5),
  );
  const needed = columns === 1 ? Math.max(...words) : rows === 1 ? sum(names) : columns * Math.max(...names);
  return Math.max(given, Math.min(needed, chart.width * (columns === 1 ? 0.4 : 0.95)));
}

interface EntryTable {
  readonly texts: readonly string[];
  readonly columnWidths: readonly number[];
  readonly rows: number;
  /** Of the highest text. */
  readonly lines: number;
}

interface EntryRules {
  /** Of a text; `around` is what its key and the gaps take. */
  readonly widest: number;
  readonly around: number;
  /** Texts have one line. */
  readonly isCut: boolean;
}

/** As many columns as fit into `across`. */
function entryTable(
  entries: readonly LegendEntry[],
  { widest, around, isCut }: EntryRules,
  across: number,
  brush: ChartBrush,
): EntryTable {
  const texts = entries.map(entry => shownText(entry, widest, isCut, brush));
  const widths = texts.map(
    (text, index) => Math.min(brush.widthOf(text, entries[index]!.font), widest) + around,
  );
  const lines = Math.max(1, ...texts.map(text => text.split('\n').length));
  // Entries of a single row stand close to each other, those of several below each other.
  if (sum(widths) <= across + 1) return { texts, columnWidths: widths, rows: 1, lines };
  const entryWidth = Math.max(...widths);
  const columns = Math.min(Math.max(Math.floor((across + 1) / entryWidth), 1), entries.length);
  const columnWidths = Array.from({ length: columns }, () => entryWidth);
  return { texts, columnWidths, rows: Math.ceil(entries.length / columns), lines };
}

/** Rows whose letters touch. */
const leastRow = ({ lines }: EntryTable, size: number) => size * (lineStep * (lines - 1) + 0.95);

const leastHeight = (table: EntryTable, size: number) => table.rows * leastRow(table, size) + gap;

/** Broken between words, and cut where a word is too long. */
function shownText({ text, font }: LegendEntry, widest: number, isCut: boolean, brush: ChartBrush): string {
  const measure = (each: string) => brush.widthOf(each, font);
  if (isCut) return shortened(text.replaceAll('\n', ' '), widest, measure);
  const lines = wrapped(text, widest, measure).split('\n');
  return lines.map(line => shortened(line, widest, measure)).join('\n');
}

/** Where a legend stands by itself. */
export function cornerAt(
  position: ChartLegend['position'],
  { width, height }: Pick<Box, 'width' | 'height'>,
  room: Box,
): Point {
  const middle = { x: room.x + (room.width - width) / 2, y: room.y + (room.height - height) / 2 };
  return {
    r: { x: room.x + room.width - width, y: middle.y },
    tr: { x: room.x + room.width - width, y: room.y },
    l: { x: room.x, y: middle.y },
    t: { x: middle.x, y: room.y },
    b: { x: middle.x, y: room.y + room.height - height },
  }[position];
}

/** A legend that was moved beyond its chart stays at the edge. */
const inside = (value: number, least: number, most: number) => Math.max(Math.min(value, most), least);

/** Where the person put it, else the automatic corner. */
function placedAt(automatic: Point, place: ManualPlace | undefined, chart: Box): Point {
  const origin = place?.isOffset ? automatic : chart;
  return {
    x: place?.x === undefined ? automatic.x : origin.x + place.x * chart.width,
    y: place?.y === undefined ? automatic.y : origin.y + place.y * chart.height,
  };
}
