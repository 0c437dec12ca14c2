// The looks that people gave series and points of a PivotChart, remembered by the items that they show: chart and report
// each keep a list, and a number pairs their entries. So they come back with items that were filtered out, and other
// programs find them when they read the data anew.
import { areasOf } from '#charts/data/area.ts';
import { readSources, seriesOf } from '#charts/data/series-sources.ts';
import { writeValue } from '#charts/stored/values.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { ensureChild, insertInOrder, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, elementMaker, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { settleList } from '#xlsx/markup/settle-list.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotLayout, pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { valuesField, valuesReference } from '#xlsx/pivots/model/definition.ts';

/** What makes up a look, in the words of charts. */
const parts = ['spPr', 'marker'] as const;

type Items = readonly (readonly [field: number, place: number])[];

/** A series, or one of its points, with the items that lead to it. */
interface Shown {
  readonly items: Items;
  readonly series: LosslessNode;
  /** Nothing for the series itself. */
  readonly point?: number;
}

const keyOf = (items: Items, isSeries: boolean) =>
  JSON.stringify([isSeries, ...items.map(item => item.join()).sort()]);

type Line = PivotLayout['rows']['lines'][number];

function itemsOf({ fields }: PivotLayout['rows'], { path, value }: Line): Items {
  return path.flatMap((place, depth) => {
    const field = fields[depth];
    if (field === undefined) return [];
    return [field === valuesField ? ([valuesReference, value ?? place] as const) : ([field, place] as const)];
  });
}

/** Lines whose items go on in the next one are headings, which charts leave out. */
const detailsOf = ({ lines }: PivotLayout['rows']): readonly Line[] =>
  lines.filter(({ type, path }, at) => {
    const next = lines[at + 1];
    const goesOn = next?.type === 'data' && next.path.length > path.length;
    return type === 'data' && !(goesOn && path.every((place, depth) => next.path[depth] === place));
  });

/** All that the chart shows of the report; of each series also its points. */
function shownIn(root: LosslessNode, layout: PivotLayout): readonly Shown[] {
  const { rows, columns, firstColumn } = layout;
  const details = detailsOf(rows);
  const sources = readSources(root);
  return seriesOf(root).flatMap(({ series }, at): Shown[] => {
    const [area] = areasOf((sources[at]?.values ?? '').replace(/^=/, '')) ?? [];
    const line = area && columns.lines[area.left - firstColumn];
    if (!line) return [];
    const own = itemsOf(columns, line);
    const items = own.some(([field]) => field === valuesReference)
      ? own
      : [[valuesReference, 0] as const, ...own];
    const points = details.map((detail, point) => ({
      items: [...items, ...itemsOf(rows, detail)],
      series,
      point,
    }));
    return [{ items, series }, ...points];
  });
}

const pointIn = (series: LosslessNode, point: number) =>
  elements(series, 'dPt').find(each => valueIn(each, 'idx') === String(point));

const lookOf = ({ series, point }: Shown) => (point === undefined ? series : pointIn(series, point));

const formatOf = (root: LosslessNode): string => valueIn(first(root, 'pivotSource'), 'fmtId') ?? '0';

/** The numbers of the report's entries for a chart, by what they stand for. */
function entriesFor(list: readonly LosslessNode[], chart: string): ReadonlyMap<string, LosslessNode> {
  const own = list.filter(each => (attribute(each, 'chart') ?? '0') === chart);
  return new Map(
    own.map(entry => {
      const items = walk(entry, 'reference').flatMap(reference =>
        elements(reference).map(
          each => [Number(attribute(reference, 'field')), Number(attribute(each, 'v') ?? 0)] as const,
        ),
      );
      return [keyOf(items, /^(?:1|true)$/.test(attribute(entry, 'series') ?? '')), entry];
    }),
  );
}

/** Takes note of how a chart looks now. Call it within a step. */
export function rememberColors(editor: WorkbookEditor, chart: string, sheet: Sheet, report: string): void {
  const layout = pivotLayouts(editor.book, sheet).find(({ part }) => part === report);
  if (!layout) return;
  changeParts(editor, staged => {
    const root = first(staged.write(chart))!;
    const looks = new Map<string, LosslessNode>();
    editPart(editor, report, definition => {
      const list = ensureChild(definition, 'chartFormats');
      const known = entriesFor(elements(list), formatOf(root));
      let next = Math.max(-1, ...elements(list).map(each => Number(attribute(each, 'format') ?? 0))) + 1;
      const gone = new Set<LosslessNode>();
      for (const shown of shownIn(root, layout)) {
        const isSeries = shown.point === undefined;
        const entry = known.get(keyOf(shown.items, isSeries));
        const look = lookOf(shown);
        if (!look || !parts.some(name => first(look, name))) {
          if (entry) gone.add(entry);
          continue;
        }
        const number = attribute(entry, 'format') ?? String(next++);
        looks.set(number, look);
        if (!entry) list.children.push(newEntry(definition, shown, formatOf(root), number));
      }
      keepChildren(list, entry => !gone.has(entry));
      settleList(definition, 'chartFormats');
      return true;
    });
    writeLooks(root, looks);
  });
}

function newEntry(
  definition: LosslessNode,
  { items, point }: Shown,
  chart: string,
  format: string,
): LosslessNode {
  const made = elementMaker(definition);
  const order = (field: number) => (field === valuesReference ? -1 : field);
  const references = items
    .toSorted(([one], [other]) => order(one) - order(other))
    .map(([field, v]) => made('reference', { field, count: 1, selected: 0 }, [made('x', { v })]));
  return made('chartFormat', { chart, format, series: point === undefined ? 1 : undefined }, [
    made('pivotArea', { type: 'data', outline: 0, fieldPosition: 0 }, [
      made('references', { count: references.length }, references),
    ]),
  ]);
}

function writeLooks(root: LosslessNode, looks: ReadonlyMap<string, LosslessNode>): void {
  const chart = first(root, 'chart');
  if (!chart || looks.size === 0) return;
  let list = first(chart, 'pivotFmts');
  if (!list) {
    list = create(sameNamespace(chart, 'pivotFmts'));
    setChild(chart, list);
  }
  for (const [number, look] of looks) {
    let format = elements(list, 'pivotFmt').find(each => valueIn(each, 'idx') === number);
    if (!format) {
      format = create(sameNamespace(chart, 'pivotFmt'), {}, [
        create(sameNamespace(chart, 'idx'), { val: number }),
      ]);
      list.children.push(format);
    }
    copyLook(look, format);
  }
}

function copyLook(from: LosslessNode, to: LosslessNode): void {
  removeChildren(to, ...parts);
  for (const name of parts) {
    const part = first(from, name);
    if (part) insertInOrder(to, cloneTree(part));
  }
}

/** Series that weren't there in `before`, and points, look as they are remembered. Call it once the report is written. */
export function recallColors(
  root: LosslessNode,
  { package: source }: Workbook,
  layout: PivotLayout,
  before: ReadonlySet<LosslessNode>,
): void {
  const list = first(first(root, 'chart'), 'pivotFmts');
  if (!list || elements(list).length === 0) return;
  const definition = storedRoot(source, layout.part);
  const entries = entriesFor(elements(first(definition, 'chartFormats')), formatOf(root));
  if (entries.size === 0) return;
  pairFormats(list, [...entries.values()]);
  const looks = new Map(elements(list).map(each => [valueIn(each, 'idx'), each]));
  for (const { items, series, point } of shownIn(root, layout)) {
    const number = attribute(entries.get(keyOf(items, point === undefined)), 'format');
    const look = looks.get(number);
    if (!look || !parts.some(name => first(look, name))) continue;
    if (point === undefined) {
      if (!before.has(series)) copyLook(look, series);
    } else if (!pointIn(series, point)) {
      const made = create(sameNamespace(series, 'dPt'), {}, [
        create(sameNamespace(series, 'idx'), { val: point }),
      ]);
      copyLook(look, made);
      insertInOrder(series, made);
    }
  }
}

/** The chart keeps a look for each entry of the report, and no others; new ones of values look as the first of them. */
function pairFormats(list: LosslessNode, entries: readonly LosslessNode[]): void {
  const numberOf = (element: LosslessNode) => Number(attribute(element, 'format') ?? 0);
  const sorted = entries.toSorted((one, other) => numberOf(one) - numberOf(other));
  const saved = elements(list, 'pivotFmt');
  const find = (number: number) => saved.find(each => valueIn(each, 'idx') === String(number));
  const isOfValue = (entry: LosslessNode) =>
    attribute(entry, 'series') !== undefined &&
    walk(entry, 'reference').some(each => attribute(each, 'field') === String(valuesReference));
  const model = sorted.filter(isOfValue).flatMap(entry => find(numberOf(entry)) ?? [])[0] ?? saved[0]!;
  const next = sorted.map(entry => {
    const known = find(numberOf(entry));
    if (known) return known;
    const made = cloneTree(model);
    writeValue(made, 'idx', numberOf(entry));
    return made;
  });
  if (next.length !== saved.length || next.some(each => !saved.includes(each))) list.children = next;
}
