// Gives newer charts their series: each with a block of data that names its cells, or holds what was typed.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { areasOf } from './area.ts';
import { blockOf, namesExtension, namesIn, newerSeries, plotRegion, sourceOf } from './newer-data.ts';
import { NoSeriesError, type SeriesSource } from './series-source.ts';
import { typedNumbers, typedValues } from './typed-values.ts';

/** As `writeSources` does; what the series looks like goes on with it. */
export function writeNewerSources(root: LosslessNode, sources: readonly SeriesSource[]): void {
  const stored = newerSeries(root);
  const [pattern] = stored;
  const region = plotRegion(root);
  const blocks = first(root, 'chartData')!;
  if (!pattern || !region || sources.length === 0) throw new NoSeriesError();
  const data = stored.map(series => blockOf(root, series));
  const made = sources.map((source, order) => {
    const series = (source.from !== undefined && stored[source.from]) || newSeries(pattern);
    const own = source.from === undefined ? undefined : data[source.from];
    const block = own ?? create(sameNamespace(root, 'data'), { id: 0 });
    setAttribute(block, 'id', String(order));
    setAttribute(first(series, 'dataId')!, 'val', String(order));
    writeNewerSource(series, opened(block), source);
    return { series, block };
  });
  // Something must stay to be seen.
  if (made.every(({ series }) => isHidden(series))) removeAttribute(made[0]!.series, 'hidden');
  for (const block of elements(blocks, 'data')) remove(blocks, block);
  blocks.children.push(...made.map(({ block }) => block));
  const others = elements(region, 'series').filter(series => !stored.includes(series));
  const rest = region.children.filter(child => typeof child === 'string' || localName(child) !== 'series');
  // What surrounds the plot stands before its series.
  const at = rest.findIndex(child => typeof child !== 'string' && localName(child) === 'extLst');
  const all = [...made.map(({ series }) => series), ...others];
  region.children = rest.toSpliced(at < 0 ? rest.length : at, 0, ...all);
}

const isHidden = (series: LosslessNode) => /^(?:1|true)$/.test(attribute(series, 'hidden') ?? '');

/** Only boxes stand beside each other: further series of other kinds wait for a kind that shows them. */
const showsMany = (series: LosslessNode) => attribute(series, 'layoutId') === 'boxWhisker';

/** It is drawn as the others are, in a color of its own. */
function newSeries(pattern: LosslessNode): LosslessNode {
  const series = cloneTree(pattern);
  series.children = series.children.filter(
    child => typeof child === 'string' || !/^(?:tx|spPr|dataPt|extLst)$/.test(localName(child)),
  );
  setAttribute(series, 'uniqueId', newGuid());
  if (!showsMany(series)) setAttribute(series, 'hidden', '1');
  return series;
}

/** What the numbers of a kind tell, where that isn't a height. */
const numbersOf: Readonly<Record<string, string>> = {
  treemap: 'size',
  sunburst: 'size',
  regionMap: 'colorVal',
};

function writeNewerSource(
  series: LosslessNode,
  data: LosslessNode,
  { name, categories, values }: SeriesSource,
): void {
  const c = (local: string) => sameNamespace(series, local);
  setDimension(holderOfNames(series, data, categories), 'strDim', 'cat', categories);
  setDimension(data, 'numDim', numbersOf[attribute(series, 'layoutId') ?? ''] ?? 'val', values);
  series.children = series.children.filter(child => typeof child === 'string' || localName(child) !== 'tx');
  if (!name) return;
  const text = name.startsWith('=')
    ? [create(c('f'), {}, [escapeText(name.slice(1).trim())]), create(c('v'))]
    : [create(c('v'), {}, [escapeText(name)])];
  series.children.unshift(create(c('tx'), {}, [create(c('txData'), {}, text)]));
}

function setDimension(
  data: LosslessNode,
  element: 'strDim' | 'numDim',
  type: string,
  text: string | undefined,
): void {
  const old = first(data, element);
  if (old && sourceOf(old) === text && attribute(old, 'type') === type) return;
  const others = data.children.filter(child => child !== old);
  const c = (local: string) => sameNamespace(data, local);
  if (!text) {
    data.children = others;
    return;
  }
  const content = text.startsWith('=')
    ? formula(c('f'), text.slice(1).trim())
    : typedLevel(c, text, element === 'numDim');
  const made = create(c(element), { type }, [content]);
  // Names stand before numbers, and extensions behind both.
  const last = others.findIndex(child => typeof child !== 'string' && localName(child) === 'extLst');
  const at = element === 'strDim' ? 0 : last < 0 ? others.length : last;
  data.children = others.toSpliced(at, 0, made);
}

/** Where the names of a series are to stand. */
function holderOfNames(series: LosslessNode, data: LosslessNode, names: string | undefined): LosslessNode {
  const isHistogram = first(first(series, 'layoutPr'), 'binning') !== undefined;
  const known = namesIn(data);
  if (!isHistogram || first(data, 'strDim') || (!known && !names)) return data;
  const c = (local: string) => sameNamespace(data, local);
  const list = opened(ensureChild(data, 'extLst'));
  let own = elements(list, 'ext').find(each => attribute(each, 'uri') === namesExtension);
  if (!own) list.children.push((own = create(c('ext'), { uri: namesExtension })));
  return opened(own);
}

/** Cells that lie beside each other are told from those below each other. */
function formula(name: string, reference: string): LosslessNode {
  const [area] = areasOf(reference) ?? [];
  const isWide = area && area.right - area.left > area.bottom - area.top;
  return create(name, isWide ? { dir: 'row' } : {}, [escapeText(reference)]);
}

function typedLevel(c: (name: string) => string, text: string, isNumbers: boolean): LosslessNode {
  const values = isNumbers ? typedNumbers(text) : typedValues(text);
  return create(
    c('lvl'),
    { ptCount: values.length, ...(isNumbers && { formatCode: 'General' }) },
    values.flatMap((value, idx) =>
      value.text === '' ? [] : [create(c('pt'), { idx }, [escapeText(value.text)])],
    ),
  );
}
