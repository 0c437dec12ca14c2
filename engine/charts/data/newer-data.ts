// The data of newer chart parts: blocks of dimensions, each a reference to cells with what these held last.

import { mostPoints } from '#charts/read/chart-data.ts';
import type { ReadCells, SourceCell } from '#charts/read/source-cells.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { create, renamed } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { CheckedCache } from './checked-cache.ts';
import { levelsOf } from './levels.ts';
import type { SeriesSource } from './series-source.ts';
import { typedText } from './typed-values.ts';

/**
 * The element that holds the data blocks tells the kind of part. `dimensionsIn` and `blockOf` take
 * it for granted, so ask this before calling what builds on them.
 */
export const isNewerRoot = (root: LosslessNode): boolean => first(root, 'chartData') !== undefined;

export const plotRegion = (root: LosslessNode) =>
  first(first(first(root, 'chart'), 'plotArea'), 'plotAreaRegion');

const isLine = (series: LosslessNode) => attribute(series, 'layoutId') === 'paretoLine';

/**
 * Without a plot region the search falls back to direct children of the root.
 */
const allSeries = (root: LosslessNode) => elements(plotRegion(root) ?? root, 'series');

/** Without the line that goes with the bars of a Pareto chart. */
export const newerSeries = (root: LosslessNode): readonly LosslessNode[] =>
  allSeries(root).filter(series => !isLine(series));

/** With such lines behind all others: they have looks, and no data of their own. */
export const drawnNewerSeries = (root: LosslessNode): readonly LosslessNode[] => [
  ...newerSeries(root),
  ...allSeries(root).filter(isLine),
];

/**
 * Names set aside in the extension are included, so they are refreshed, checked and listed like
 * those in use.
 */
const dimensionsIn = (root: LosslessNode): readonly LosslessNode[] =>
  elements(first(root, 'chartData')!, 'data').flatMap(data =>
    [data, ...(unusedNames(data) ?? [])].flatMap(holder =>
      elements(holder).filter(each => /^(?:num|str)Dim$/.test(localName(each))),
    ),
  );

/** Histograms have no use for names, and might count by them. They wait beside the data for a kind that shows them. */
export const namesExtension = '{C3E9B6A4-52D1-4E0B-9F37-1A6D84B2E705}';

/** The extension of a block of data that holds them, as a list. */
const unusedNames = (data: LosslessNode): readonly LosslessNode[] | undefined => {
  // Extensions with another `uri` are passed over. A block without a list gives undefined, which
  // callers read as no names set aside.
  const list = first(data, 'extLst');
  return list && elements(list, 'ext').filter(each => attribute(each, 'uri') === namesExtension);
};

/** The names of the points, wherever they stand. */
export const namesIn = (data: LosslessNode | undefined): LosslessNode | undefined =>
  first(data, 'strDim') ?? first(data && unusedNames(data)?.[0], 'strDim');

/**
 * Empty where the owner or its formula is absent; callers take that to mean that nothing is linked
 * to cells.
 */
const formulaOf = (owner: LosslessNode | undefined) => textContent(first(owner, 'f') ?? '').trim();

const nameOf = (series: LosslessNode) => first(first(series, 'tx'), 'txData');

/** Every element that names cells, by the text that it names them with. */
export const newerFormulas = (root: LosslessNode): readonly LosslessNode[] =>
  [...dimensionsIn(root), ...newerSeries(root).flatMap(series => nameOf(series) ?? [])].flatMap(
    owner => first(owner, 'f') ?? [],
  );

export const newerReferences = (root: LosslessNode): readonly string[] =>
  newerFormulas(root).map(textContent).filter(Boolean);

/** As `cachesIn`, in the form that older parts have. */
export const newerCaches = (root: LosslessNode) => [
  ...dimensionsIn(root).flatMap(dimension => {
    const levels = elements(dimension, 'lvl');
    // With several levels the dimension itself stands in as the cache, under the name by which
    // `placedCells` knows to give each level its own column or row. A single level can serve as
    // the cache directly, and its `formatCode` attribute, where present, has its texts read as
    // numbers.
    const cache = levels.length > 1 ? renamed(dimension, 'multiLvlStrCache') : levels[0];
    return cache && formulaOf(dimension) ? [{ reference: formulaOf(dimension), cache }] : [];
  }),
  ...newerSeries(root).flatMap(series => {
    const name = nameOf(series);
    const text = first(name, 'v');
    // A name is kept as one text, not as points, so it is wrapped as point 0. An empty one gives
    // no cache at all.
    const point = text && textContent(text) !== '' && create('pt', { idx: 0 }, [text]);
    return point && formulaOf(name)
      ? [{ reference: formulaOf(name), cache: create('strCache', {}, [point]) }]
      : [];
  }),
];

/**
 * Series hold no data themselves but point to a block by its id. Where none matches,
 * `readNewerSources` gives empty values.
 */
export const blockOf = (root: LosslessNode, series: LosslessNode) => {
  const id = attribute(first(series, 'dataId'), 'val');
  return elements(first(root, 'chartData')!, 'data').find(data => attribute(data, 'id') === id);
};

export const sourceOf = (dimension: LosslessNode | undefined): string | undefined => {
  const formula = formulaOf(dimension);
  if (formula) return `=${formula}`;
  if (!dimension) return undefined;
  // Without a formula the points are turned into typed values, from the first level only, which is
  // the innermost.
  const points = elements(first(dimension, 'lvl') ?? dimension, 'pt').map(textContent);
  return typedText(points, localName(dimension) === 'strDim');
};

/**
 * `from` counts places in `newerSeries`, so Pareto lines don't shift it. An empty name is left
 * out, while categories are left out only when undefined.
 */
export const readNewerSources = (root: LosslessNode): readonly SeriesSource[] =>
  newerSeries(root).map((series, from) => {
    const data = blockOf(root, series);
    const told = nameOf(series);
    const name = formulaOf(told) ? `=${formulaOf(told)}` : textContent(first(told, 'v') ?? '');
    const categories = sourceOf(namesIn(data));
    return {
      from,
      values: sourceOf(first(data, 'numDim')) ?? '',
      ...(name && { name }),
      ...(categories !== undefined && { categories }),
    };
  });

/** What the part keeps of its cells says what these hold now; whether anything changed. */
export function refreshNewerData(root: LosslessNode, cells: ReadCells): boolean {
  let isChanged = false;
  for (const dimension of dimensionsIn(root)) {
    const current = cellsOf(dimension, cells);
    // Cells that can't be read leave the stored levels as they are, so a chart whose workbook is
    // gone keeps its data.
    if (!current) continue;
    const next = levelsFor(dimension, current);
    if (isSameLevels(elements(dimension, 'lvl'), next)) continue;
    const kept = dimension.children.filter(child => typeof child === 'string' || localName(child) !== 'lvl');
    // New levels go right behind the last formula element, whatever else follows. From `f`, `nf`,
    // `lvl` the first two are kept, so `at` is 2.
    const at = kept.findLastIndex(child => typeof child !== 'string' && /^n?f$/.test(localName(child))) + 1;
    dimension.children = kept.toSpliced(at, 0, ...next);
    isChanged = true;
  }
  for (const series of newerSeries(root)) {
    const told = nameOf(series);
    const text =
      told &&
      cellsOf(told, cells)
        ?.map(cell => cell.text)
        .join(' ');
    // The text is undefined without a name, a formula or readable cells, so past this line `told`
    // exists. Names from several cells are joined by spaces: "North" and "2024" give "North 2024".
    if (text === undefined || textContent(first(told, 'v') ?? '') === text) continue;
    const value = create(sameNamespace(told!, 'v'), {}, [escapeText(text)]);
    told!.children = [...elements(told!).filter(child => localName(child) !== 'v'), value];
    isChanged = true;
  }
  return isChanged;
}

/**
 * Unreadable cells are reported as unknown even where nothing is stored, since that test comes
 * first. Dimensions without a formula are left out, having nothing to compare with.
 */
export const checkNewerData = (root: LosslessNode, cells: ReadCells): readonly CheckedCache[] =>
  dimensionsIn(root).flatMap((dimension): CheckedCache[] => {
    const reference = formulaOf(dimension);
    if (!reference) return [];
    const current = cellsOf(dimension, cells);
    const stored = elements(dimension, 'lvl');
    if (!current) return [{ reference, state: 'unknown' }];
    if (stored.length === 0) return [{ reference, state: 'missing' }];
    const isSame = isSameLevels(stored, levelsFor(dimension, current));
    return [{ reference, state: isSame ? 'equal' : 'different' }];
  });

/**
 * The cut to `mostPoints` comes before levels are built, so `ptCount` counts no cells beyond it.
 */
function cellsOf(owner: LosslessNode, cells: ReadCells): readonly SourceCell[] | undefined {
  const formula = formulaOf(owner);
  return formula ? cells(formula)?.slice(0, mostPoints) : undefined;
}

function levelsFor(dimension: LosslessNode, cells: readonly SourceCell[]): readonly LosslessNode[] {
  const c = (local: string) => sameNamespace(dimension, local);
  const point = (idx: number, text: string) => create(c('pt'), { idx }, [escapeText(text)]);
  if (localName(dimension) === 'numDim') {
    const formatCode = cells.find(({ value }) => typeof value === 'number')?.format ?? 'General';
    // Cells without a number give no point but still count, and the others keep their index: 5,
    // blank, 7 give `ptCount` 3 with points at 0 and 2. The format is that of the first cell with
    // a number.
    const points = cells.flatMap(({ value }, index) =>
      typeof value === 'number' ? [point(index, String(value))] : [],
    );
    return [create(c('lvl'), { ptCount: cells.length, formatCode }, points)];
  }
  // For two rows and two columns the right column becomes the first level and the left one the
  // second, each with `ptCount` 2. A branch named only in its first row gives one point, at 0.
  return levelsOf(cells).map(level =>
    create(
      c('lvl'),
      { ptCount: level.length },
      level.flatMap(({ text }, index) => (text === '' ? [] : [point(index, text)])),
    ),
  );
}

/**
 * Points are matched by index, not by order, and one that is absent equals one with empty text.
 * Levels that pass are not rewritten, which keeps `refreshNewerData` from reporting a change.
 */
function isSameLevels(stored: readonly LosslessNode[], made: readonly LosslessNode[]): boolean {
  const textsOf = (level: LosslessNode) =>
    new Map(elements(level, 'pt').map(point => [attribute(point, 'idx') ?? '', textContent(point)]));
  const isSame = (one: LosslessNode, other: LosslessNode) => {
    const [before, now] = [textsOf(one), textsOf(other)];
    const places = new Set([...before.keys(), ...now.keys()]);
    return (
      attribute(one, 'ptCount') === attribute(other, 'ptCount') &&
      [...places].every(place => (before.get(place) ?? '') === (now.get(place) ?? ''))
    );
  };
  return stored.length === made.length && stored.every((level, at) => isSame(level, made[at]!));
}

/** A chart without its cells keeps what it showed. */
export function dropNewerLinks(root: LosslessNode): void {
  // Formulas are collected first and then taken out of whichever parent holds them. Levels and
  // name texts stay, so `sourceOf` afterwards reads the same points as typed values.
  const gone = new Set<LosslessNode | string>([...walk(root, 'f'), ...walk(root, 'nf')]);
  const drop = (node: LosslessNode) => {
    node.children = node.children.filter(child => !gone.has(child));
    for (const child of elements(node)) drop(child);
  };
  drop(root);
}
