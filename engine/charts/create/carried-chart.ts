// A chart on its way from one document to another of any kind: its part, and the cells that it shows.
import { areasOf, areaText, type SheetArea } from '#charts/data/area.ts';
import { referencesIn, renewCaches } from '#charts/data/caches.ts';
import { isNewerRoot } from '#charts/data/newer-data.ts';
import { withLetters } from '#charts/design/new-chart.ts';
import { writeFont } from '#charts/edit/looks.ts';
import type { ReadCells, SourceCell } from '#charts/read/source-cells.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { attributeEntries } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement, parseLossless } from '#core/lossless/parse.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { tr } from '#types/tr.ts';
import { addChartPart, type ChartLink } from './chart-part.ts';
import { chartWorkbooks, type HiddenLines } from './chart-workbook.ts';
import type { DataFormats, DataTable } from './default-data.ts';
import { attachWorkbook } from './embedded-chart.ts';
import { type ChartPlace, noteFollowed } from './followed-chart.ts';
import { forgetPictured } from './former-kinds.ts';
import { leaveCells } from './leave-cells.ts';
import { leaveReport } from './leave-report.ts';
import { addLink } from './linked-workbook.ts';
import { SheetDraft } from './sheet-draft.ts';
import { keepColors } from './theme-override.ts';

export interface CarriedChart {
  readonly xml: string;
  /** The sheet that it reads, from its first cell on; nothing else of that workbook comes along. */
  readonly sheet?: string;
  readonly table?: DataTable;
  readonly formats?: DataFormats;
  /** They stay empty: what is hidden doesn't come along. */
  readonly hidden?: HiddenLines;
  /** The path of the workbook that it comes from; nothing for one that was never saved. */
  readonly file?: string;
  /** Where it stands in that file. */
  readonly place?: ChartPlace;
  /** The address of that file, which the chart follows from now on instead of having the cells. */
  readonly link?: string;
  /** Those of the theme that it comes from. */
  readonly colors?: ColorsBySlot;
  /** It keeps them where it is pasted, in place of those that it finds there. */
  readonly keepsColors?: boolean;
  /** In points. */
  readonly width: number;
  readonly height: number;
}

/** `cells` gives what the chart shows, and no hidden ones; without it, the numbers that its part keeps stay as they are. */
export function carriedChart(
  root: LosslessNode,
  { width, height }: Pick<CarriedChart, 'width' | 'height'>,
  cells?: ReadCells,
): CarriedChart {
  const copy = cloneTree(root);
  const own = cells && leaveReport(copy, cells) ? cells : undefined;
  if (own) renewCaches(copy, own);
  dropLinks(copy);
  return { xml: serialize(copy), width, height, ...(own && cellsBehind(copy, own)) };
}

/** The table of the sheet that the first reference names. With too many cells, the chart goes on with what it keeps. */
function cellsBehind(
  root: LosslessNode,
  cells: ReadCells,
): Pick<CarriedChart, 'sheet' | 'table' | 'formats' | 'hidden'> {
  const references = referencesIn(root).map(reference => ({ reference, areas: areasOf(reference) }));
  const sheet = references.flatMap(({ areas }) => areas ?? [])[0]?.sheet;
  if (sheet === undefined) return {};
  const draft = new SheetDraft();
  const hidden = { rows: new Set<number>(), columns: new Set<number>() };
  for (const { reference, areas } of references) {
    if (!areas?.every(area => area.sheet === sheet)) continue;
    // What stands above a column tells a person what it holds.
    const heads = areas
      .filter(({ top, bottom }) => top > 1 && bottom > top)
      .map(area => areaText(headOf(area)));
    const found = heads.flatMap(head => cells(head) ?? []).filter(({ value }) => typeof value === 'string');
    const shown = cells(reference) ?? [];
    noteHidden(hidden, areas, shown);
    for (const { row = 1, column = 1, value, format } of [...found, ...shown]) {
      if (!SheetDraft.holds(row, column)) return {};
      draft.put(row, column, typeof value === 'boolean' ? String(value) : value, format);
    }
  }
  const { table, formats } = draft;
  const [rows, columns] = [[...hidden.rows], [...hidden.columns]];
  return { sheet, table, formats, ...(rows.length + columns.length > 0 && { hidden: { rows, columns } }) };
}

/** Lines of the areas without any cell that shows. */
function noteHidden(
  hidden: { readonly rows: Set<number>; readonly columns: Set<number> },
  areas: readonly SheetArea[],
  shown: readonly SourceCell[],
): void {
  if (shown.length === 0) return;
  const [rows, columns] = [new Set(shown.map(({ row }) => row)), new Set(shown.map(({ column }) => column))];
  for (const { top, left, bottom, right } of areas) {
    // Behind the last filled cell of a whole column nothing is read.
    if (!SheetDraft.holds(bottom, right)) continue;
    for (let row = top; row <= bottom; row++) if (!rows.has(row)) hidden.rows.add(row);
    for (let column = left; column <= right; column++) if (!columns.has(column)) hidden.columns.add(column);
  }
}

const headOf = (area: SheetArea): SheetArea => ({ ...area, top: area.top - 1, bottom: area.top - 1 });

/** Pictures and shapes lie in parts that don't come along. */
function dropLinks(root: LosslessNode): void {
  removeChildren(first(root, 'chartData') ?? root, 'externalData');
  removeChildren(root, 'userShapes');
  forgetPictured(root);
  const walk = (node: LosslessNode) => {
    node.children = node.children.filter(
      child => typeof child === 'string' || localName(child) !== 'blipFill' || !hasLink(child),
    );
    for (const child of elements(node)) walk(child);
  };
  walk(root);
}

const hasLink = (node: LosslessNode): boolean =>
  attributeEntries(node).some(([name]) => /:(?:embed|link|id)$/.test(name)) || elements(node).some(hasLink);

/** The chart's root, to be stored; what came over the clipboard may be anything. */
function rootOf({ xml }: CarriedChart): LosslessNode {
  const root = first(parseLossless(xml));
  if (!root || localName(root) !== 'chartSpace') throw new Error('The clipboard holds no chart');
  dropLinks(root);
  return root;
}

/** In points: the smallest letters of charts on slides, and those that can still be read on paper. */
const letters = { onSlides: 12, readable: 7 };
/** Of texts that don't say how large they are. */
const usualLetters = { text: 10, title: 18 };

const sizesIn = (xml: string) => [...xml.matchAll(/ sz="(\d+)"/g)].map(([, size]) => Number(size) / 100);

/** The chart in a smaller frame: the large letters of a slide would leave no room for its bars. */
export function shrunkChart(chart: CarriedChart, width: number): CarriedChart {
  const smallest = Math.min(...sizesIn(chart.xml));
  const scale = width / chart.width;
  const readable =
    smallest < letters.onSlides ? 1 : Math.min(1, Math.max(scale, letters.readable / smallest));
  // Letters that can't shrink as far as the frame need more lines.
  const height = Math.max(chart.height * scale, Math.min(chart.height * readable, width));
  return { ...chart, xml: withLetters(chart.xml, readable), width, height };
}

/** The chart as large as a slide needs it, which is read from further away than a page; `room` is what it may fill. */
export function grownChart(
  chart: CarriedChart,
  room: { readonly width: number; readonly height: number },
): CarriedChart {
  const root = parseElement(chart.xml);
  const sizes = sizesIn(chart.xml);
  // Newer programs say it of every text, older ones leave it to the chart.
  const isUnsaid = sizes.length === 0 || (!isNewerRoot(root) && !first(root, 'txPr'));
  const smallest = Math.min(...sizes, ...(isUnsaid ? [usualLetters.text] : []));
  const scale = Math.min(letters.onSlides / smallest, room.width / chart.width, room.height / chart.height);
  if (scale <= 1) return chart;
  if (isUnsaid && !isNewerRoot(root)) {
    const title = first(first(root, 'chart'), 'title');
    if (title && sizesIn(serialize(title)).length === 0) writeFont(title, { fontSize: usualLetters.title });
    writeFont(root, { fontSize: usualLetters.text });
  }
  return {
    ...chart,
    xml: withLetters(serialize(root), scale),
    width: chart.width * scale,
    height: chart.height * scale,
  };
}

/** Adds it to a presentation or Word document with a workbook of its own, or with a link to the one it comes from. */
export function addCarriedChart(parts: StagedParts, owner: string, chart: CarriedChart): ChartLink {
  const { sheet, table, formats, hidden, link, place, colors, keepsColors } = chart;
  const root = rootOf(chart);
  if (link !== undefined && isNewerRoot(root))
    throw new ChartEditError(tr('Charts of this kind can’t be linked. Paste the chart itself.'));
  if (link !== undefined && place) noteFollowed(root, place);
  return addChartPart(parts, owner, root, part => {
    if (colors && keepsColors) keepColors(parts, part, colors);
    if (link !== undefined) return addLink(parts, part, link);
    if (sheet !== undefined && table)
      attachWorkbook(parts, part, chartWorkbooks().create(sheet, table, formats, hidden));
  });
}

/** For a worksheet, whose cells mean something else: the chart keeps its numbers as if they were typed. */
export function chartForSheet(chart: CarriedChart): LosslessNode {
  const root = rootOf(chart);
  leaveCells(root);
  return root;
}
