// What a chart part keeps of its cells, for programs that don't look into them: numbers and texts beside each reference.

import { mostPoints } from '#charts/read/chart-data.ts';
import type { ReadCells, SourceCell } from '#charts/read/source-cells.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { create, renamed } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { CheckedCache } from './checked-cache.ts';
import { levelsOf } from './levels.ts';
import { followFormats, linkedFormats } from './linked-formats.ts';
import { checkNewerData, isNewerRoot, newerCaches, newerReferences, refreshNewerData } from './newer-data.ts';

const cacheNames: Readonly<Record<string, string>> = {
  numRef: 'numCache',
  strRef: 'strCache',
  multiLvlStrRef: 'multiLvlStrCache',
  datalabelsRange: 'dlblRangeCache',
};

interface Found {
  readonly parent: LosslessNode;
  readonly source: LosslessNode;
}

/** Every reference to cells in a tree, with the element that holds it. */
function* sourcesIn(parent: LosslessNode): Generator<Found> {
  for (const source of elements(parent)) {
    if (localName(source) in cacheNames) yield { parent, source };
    else yield* sourcesIn(source);
  }
}

/** Names of the workbook itself are stored as if they were another's. */
export const ownBook = '[0]!';

export function referenceOf(source: LosslessNode | undefined): string {
  const stored = textContent(first(source, 'f') ?? '').trim();
  return stored.startsWith(ownBook) ? stored.slice(ownBook.length) : stored;
}

/** The references of a chart part. */
export const referencesIn = (root: LosslessNode): readonly string[] =>
  isNewerRoot(root)
    ? newerReferences(root)
    : Array.from(sourcesIn(root), ({ source }) => referenceOf(source)).filter(Boolean);

/** What a chart part keeps beside its references: levels of names, or points. */
export const cachesIn = (
  root: LosslessNode,
): readonly { readonly reference: string; readonly cache: LosslessNode }[] =>
  isNewerRoot(root)
    ? newerCaches(root)
    : Array.from(sourcesIn(root)).flatMap(({ source }) => {
        const cache = first(source, cacheNames[localName(source)]);
        return cache ? [{ reference: referenceOf(source), cache }] : [];
      });

/**
 * Has everything that a chart keeps of its cells say what these hold now. What can't be told stays, and so does what is
 * equal; whether anything changed. `cells` gives hidden ones too.
 */
export function refreshCaches(root: LosslessNode, cells: ReadCells): boolean {
  if (isNewerRoot(root)) return refreshNewerData(root, cells);
  // Reports keep only their details, which no plain area of cells tells.
  return !first(root, 'pivotSource') && writeCaches(root, cells);
}

/** For charts that leave their cells. Formats that a region writes in its own way count as equal otherwise, and would show. */
export function renewCaches(root: LosslessNode, cells: ReadCells): void {
  for (const { reference, cache } of cachesIn(root))
    if (cells(reference)) removeChildren(cache, 'formatCode');
  refreshCaches(root, cells);
}

/** Has the next refresh take over what cells hold also where that is written as before: a date may have been kept as a text. */
export function forgetTexts(root: LosslessNode, cells: ReadCells): void {
  for (const { reference, cache } of cachesIn(root))
    if (localName(cache) === 'strCache' && cells(reference)) removeChildren(cache, 'pt');
}

/** The same for charts of a report, too, by whoever knows its details. */
export function writeCaches(root: LosslessNode, cells: ReadCells): boolean {
  let isChanged = false;
  const formats = linkedFormats(root);
  for (const { parent, source } of [...sourcesIn(root)]) {
    const current = cellsOf(source, cells, localName(parent) === 'tx');
    if (!current) continue;
    const stored = first(source, cacheNames[localName(source)]);
    const next = sourceFor(parent, source, current, stored);
    const made = cacheFor(parent, next, current);
    if (next === source && stored && isSameCache(stored, made)) continue;
    const children = elements(source).filter(
      child => child !== stored && !localName(child).endsWith('Cache'),
    );
    const at = children.findIndex(child => localName(child) === 'f') + 1;
    next.children = children.toSpliced(at, 0, made);
    if (next !== source) parent.children.splice(parent.children.indexOf(source), 1, next);
    isChanged = true;
  }
  if (isChanged) followFormats(root, formats);
  return isChanged;
}

/** Compares what is kept with what the cells hold, and changes nothing. */
export function checkCaches(root: LosslessNode, cells: ReadCells): readonly CheckedCache[] {
  if (isNewerRoot(root)) return checkNewerData(root, cells);
  if (first(root, 'pivotSource')) return [];
  return Array.from(sourcesIn(root), ({ parent, source }) => {
    const reference = referenceOf(source);
    const current = cellsOf(source, cells, localName(parent) === 'tx');
    const stored = first(source, cacheNames[localName(source)]);
    if (!current) return { reference, state: 'unknown' };
    if (!stored) return { reference, state: 'missing' };
    return {
      reference,
      state: isSameCache(stored, cacheFor(parent, source, current)) ? 'equal' : 'different',
    };
  });
}

function cellsOf(
  source: LosslessNode,
  cells: ReadCells,
  withHidden: boolean,
): readonly SourceCell[] | undefined {
  const reference = referenceOf(source);
  return reference ? cells(reference, withHidden)?.slice(0, mostPoints) : undefined;
}

/** Names in several rows and columns tell branches, too. */
const isBlock = (cells: readonly SourceCell[]) =>
  new Set(cells.map(({ row }) => row)).size > 1 && new Set(cells.map(({ column }) => column)).size > 1;

/**
 * Categories that hold a text can't stay numbers: their names would be lost. Numbers and dates that took the place of texts
 * become numbers, which have a distance.
 */
function sourceFor(
  parent: LosslessNode,
  source: LosslessNode,
  cells: readonly SourceCell[],
  stored?: LosslessNode,
): LosslessNode {
  const isName = localName(source) === 'strRef' && /^(?:cat|xVal)$/.test(localName(parent));
  if (isName && areNumbers(cells) && !keepsTexts(stored, cells)) return renamed(source, 'numRef');
  if (localName(parent) !== 'cat') return source;
  if (localName(source) !== 'multiLvlStrRef' && isBlock(cells)) return renamed(source, 'multiLvlStrRef');
  const isNamed = localName(source) === 'numRef';
  return isNamed && cells.some(({ value }) => typeof value === 'string' && value !== '')
    ? renamed(source, 'strRef')
    : source;
}

const areNumbers = (cells: readonly SourceCell[]): boolean =>
  cells.some(({ value }) => typeof value === 'number') &&
  cells.every(({ value }) => value === null || value === '' || typeof value === 'number');

/** What another program took for names stays so until other cells come. */
const keepsTexts = (stored: LosslessNode | undefined, cells: readonly SourceCell[]): boolean => {
  const known = stored && pointsOf(stored);
  return known !== undefined && cells.every(({ text }, at) => (known.get(String(at)) ?? '') === text);
};

/** A reference of an extension keeps points as all others do. */
function cacheFor(parent: LosslessNode, source: LosslessNode, cells: readonly SourceCell[]): LosslessNode {
  const name = (local: string) => sameNamespace(parent, local);
  const kind = localName(source);
  const point = (index: number, text: string, formatCode?: string) =>
    create(name('pt'), { idx: index, ...(formatCode && { formatCode }) }, [
      create(name('v'), {}, [escapeText(text)]),
    ]);
  const texts = (each: readonly SourceCell[]) =>
    each.flatMap(({ text }, index) => (text === '' ? [] : [point(index, text)]));
  const count = (points: number) => create(name('ptCount'), { val: points });
  if (kind === 'multiLvlStrRef') {
    const levels = levelsOf(cells);
    return create(name('multiLvlStrCache'), {}, [
      count(levels[0]?.length ?? 0),
      ...levels.map(level => create(name('lvl'), {}, texts(level))),
    ]);
  }
  if (kind !== 'numRef')
    return create(sameNamespace(source, cacheNames[kind]!), {}, [count(cells.length), ...texts(cells)]);
  const plotted = cells.flatMap((cell, index) => {
    const text = plottedText(cell.value);
    return text === undefined ? [] : [{ cell, index, text }];
  });
  const format = plotted[0]?.cell.format ?? 'General';
  return create(name('numCache'), {}, [
    create(name('formatCode'), {}, [escapeText(format)]),
    count(cells.length),
    ...plotted.map(({ cell, index, text }) =>
      point(index, text, cell.format === format ? undefined : cell.format),
    ),
  ]);
}

/** A text among numbers is drawn as zero, also one without letters that a formula gave. */
function plottedText(value: SourceCell['value']): string | undefined {
  if (typeof value === 'number') return String(value === 0 ? 0 : value);
  return typeof value === 'string' ? '0' : undefined;
}

const pointsOf = (cache: LosslessNode): ReadonlyMap<string, string> =>
  new Map(
    elements(cache, 'pt').map(point => [
      attribute(point, 'idx') ?? '0',
      textContent(first(point, 'v') ?? ''),
    ]),
  );

/** Programs differ in the last digits of a number, and in whether empty texts have a point. */
function isSameCache(stored: LosslessNode, made: LosslessNode): boolean {
  if (countOf(stored) !== countOf(made)) return false;
  if (localName(made) === 'multiLvlStrCache') {
    const [levels, others] = [elements(stored, 'lvl'), elements(made, 'lvl')];
    return levels.length === others.length && levels.every((level, at) => isSamePoints(level, others[at]!));
  }
  return isSameFormat(stored, made) && isSamePoints(stored, made);
}

const countOf = (cache: LosslessNode) => Number(attribute(first(cache, 'ptCount'), 'val') ?? 0);

/** The same codes are written in several ways, and some are those of a region. */
const plainFormat = (code: string) =>
  code.replace(/["\\]/g, '').replace('# ##0', '#,##0').replace('yyyy', 'yy') || 'General';

/** Cells name it by number, and each region writes it in its own way. */
const regionDate = 'm/d/yy';

const isSameCode = (stored: string, made: string): boolean =>
  stored === made || (made === regionDate && /^[dmy/.-]+$/.test(stored));

/** The codes of all points; cells that hold nothing say nothing of a format. */
function formatsIn(cache: LosslessNode): readonly string[] {
  const usual = textContent(first(cache, 'formatCode') ?? 'General');
  return elements(cache, 'pt').map(point => plainFormat(attribute(point, 'formatCode') ?? usual));
}

function isSameFormat(stored: LosslessNode, made: LosslessNode): boolean {
  const now = formatsIn(made);
  return formatsIn(stored).every((code, at) => now[at] === undefined || isSameCode(code, now[at]));
}

function isSamePoints(stored: LosslessNode, made: LosslessNode): boolean {
  const [before, now] = [pointsOf(stored), pointsOf(made)];
  const places = new Set([...before.keys(), ...now.keys()]);
  return [...places].every(place => isSameValue(before.get(place) ?? '', now.get(place) ?? ''));
}

function isSameValue(one: string, other: string): boolean {
  if (one === other) return true;
  const [a, b] = [Number(one), Number(other)];
  if (one === '' || other === '') return false;
  return Math.abs(a - b) <= 1e-14 * Math.max(Math.abs(a), Math.abs(b));
}
