// A chart that was pasted as a link follows the one in its workbook, which goes on with its cells when rows come before
// them: the part remembers that chart, and takes over from where it reads.
import { areasOf, unionText } from '#charts/data/area.ts';
import { cachesIn } from '#charts/data/caches.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { readSources } from '#charts/data/series-sources.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { withoutFile } from './own-references.ts';

/** Where a chart stands in its workbook. */
export interface ChartPlace {
  readonly sheet: string;
  readonly name: string;
}

export interface PlacedChart extends ChartPlace {
  readonly sources: readonly SeriesSource[];
}

const uri = '{2D9B6A70-41C8-4E3F-8F15-7A0C9E5B3D26}';
const namespace = 'urn:kestro:charts:followed-chart';

const noteIn = (root: LosslessNode) =>
  elements(first(root, 'extLst') ?? create('none'), 'ext').find(each => attribute(each, 'uri') === uri);

export function noteFollowed(root: LosslessNode, { sheet, name }: ChartPlace): void {
  forgetFollowed(root);
  const note = create('kefc:chart', { 'xmlns:kefc': namespace, sheet, name });
  opened(ensureChild(root, 'extLst')).children.push(create(sameNamespace(root, 'ext'), { uri }, [note]));
}

/** For a chart that leaves its workbook. */
export function forgetFollowed(root: LosslessNode): void {
  const note = noteIn(root);
  const list = first(root, 'extLst');
  if (!note || !list) return;
  remove(list, note);
  if (elements(list).length === 0) remove(root, list);
}

/**
 * Has the references name the cells that the followed chart reads now; `chartsNamed` gives the charts of the workbook with a
 * name. Call it while the chart still keeps what it showed before.
 */
export function followChart(
  root: LosslessNode,
  chartsNamed: (name: string) => readonly PlacedChart[],
  cells: ReadCells,
): void {
  const note = first(noteIn(root));
  const [sheet, name] = [attribute(note, 'sheet'), attribute(note, 'name')];
  if (sheet === undefined || name === undefined) return;
  const found = chartsNamed(name).flatMap(chart => {
    const pairs = seriesPairs(root, chart.sources, cells);
    return pairs ? [{ sheet: chart.sheet, pairs }] : [];
  });
  // A sheet may have another name by now.
  const own = found.find(each => each.sheet === sheet) ?? (found.length === 1 ? found[0] : undefined);
  if (own) readFrom(root, own.pairs);
}

type SeriesPair = readonly [own: SeriesSource, followed: SeriesSource];

/**
 * Each series of the chart with the one that it comes from: this is called as it was, or has its name in the same cell.
 * Nothing when one lacks its own, since another chart may have got the name.
 */
function seriesPairs(
  root: LosslessNode,
  sources: readonly SeriesSource[],
  cells: ReadCells,
): readonly SeriesPair[] | undefined {
  const kept = new Map(cachesIn(root).map(({ reference, cache }) => [`=${reference}`, cache]));
  const nameOf = ({ name }: SeriesSource) => (name?.startsWith('=') ? cells(name.slice(1))?.[0]?.text : name);
  const pairs = readSources(root).flatMap((own, at): SeriesPair[] => {
    const { name } = own;
    const cache = name === undefined ? undefined : kept.get(name);
    const text = cache ? textContent(walk(cache, 'v')[0]) : name;
    const called = sources.filter(each => nameOf(each) === text);
    const alike = called.length > 0 ? called : sources.filter(each => plain(each.name) === plain(name));
    const [only, ...others] = alike;
    const followed = alike.includes(sources[at]!) ? sources[at] : others.length === 0 ? only : undefined;
    return followed ? [[own, followed]] : [];
  });
  return pairs.length === readSources(root).length ? pairs : undefined;
}

/** A reference without the file that it names. */
function plain(source = ''): string {
  const areas = source.startsWith('=') ? areasOf(source.slice(1)) : undefined;
  return areas ? unionText(areas.map(area => ({ ...area, sheet: withoutFile(area.sheet) }))) : source;
}

const fields = ['name', 'categories', 'values', 'sizes'] as const;

function readFrom(root: LosslessNode, pairs: readonly SeriesPair[]): void {
  const moved = new Map(
    pairs.flatMap(([own, followed]) =>
      fields.map(field => [own[field]?.slice(1), areasOf(followed[field]?.slice(1) ?? '')] as const),
    ),
  );
  const [file = ''] = /\[[^\]]*\]/.exec(pairs[0]?.[0].values ?? '') ?? [];
  for (const formula of walk(root, 'f')) {
    const areas = moved.get(textContent(formula).trim());
    if (!areas) continue;
    const named = areas.map(area => ({ ...area, sheet: `${file}${area.sheet}` }));
    formula.children = [escapeText(unionText(named))];
  }
}
