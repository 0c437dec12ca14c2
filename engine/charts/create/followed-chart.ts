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
import { sourcesByNames } from './follow-names.ts';
import { withoutFile } from './own-references.ts';

/** Where a chart stands in its workbook. */
export interface ChartPlace {
  readonly sheet: string;
  /** That of its sheet, which stays when the sheet is renamed. */
  readonly sheetId?: number;
  readonly name: string;
}

export interface PlacedChart extends ChartPlace {
  readonly sources: readonly SeriesSource[];
}

const uri = '{2D9B6A70-41C8-4E3F-8F15-7A0C9E5B3D26}';
const namespace = 'urn:kestro:charts:followed-chart';

const noteIn = (root: LosslessNode) =>
  elements(first(root, 'extLst') ?? create('none'), 'ext').find(each => attribute(each, 'uri') === uri);

export function noteFollowed(root: LosslessNode, { sheet, sheetId, name }: ChartPlace): void {
  forgetFollowed(root);
  const note = create('kefc:chart', { 'xmlns:kefc': namespace, sheet, sheetId, name });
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
 * name, or all. Call it while the chart still keeps what it showed before.
 */
export function followChart(
  root: LosslessNode,
  chartsNamed: (name?: string) => readonly PlacedChart[],
  cells: ReadCells,
): void {
  const names = seriesNames(root, cells);
  const own = readSources(root);
  const note = first(noteIn(root));
  // Other programs don't tell which chart it was. Where names are gone from their cells, one that has them all is it.
  const isInPlace = !note && own.every(each => names.now(each) === names.kept(each));
  const charts = isInPlace ? [] : chartsNamed(attribute(note, 'name'));
  const found = charts.flatMap(({ sheet, sheetId, sources }) => {
    const pairs = seriesPairs(own, sources, names);
    const isSure = note || pairs.every(([each, followed]) => names.now(followed) === names.kept(each));
    return pairs.length === own.length && isSure ? [{ sheet, sheetId, pairs }] : [];
  });
  // A sheet may have another name by now, and its copies have charts of the same names.
  const [sheet, sheetId] = [attribute(note, 'sheet'), attribute(note, 'sheetId')];
  const followed =
    found.find(each => each.sheet === sheet) ??
    found.find(each => String(each.sheetId) === sheetId) ??
    (found.length === 1 ? found[0] : undefined);
  if (followed) {
    readFrom(root, followed.pairs);
    return;
  }
  const moved = sourcesByNames(root, own, cells, plain);
  if (moved)
    readFrom(
      root,
      own.map((each, at) => [each, moved[at]!]),
    );
}

interface SeriesNames {
  /** As the chart showed it last. */
  readonly kept: (own: SeriesSource) => string | undefined;
  /** As its cell has it. */
  readonly now: (source: SeriesSource) => string | undefined;
}

function seriesNames(root: LosslessNode, cells: ReadCells): SeriesNames {
  const caches = new Map(cachesIn(root).map(({ reference, cache }) => [`=${reference}`, cache]));
  return {
    kept({ name }) {
      const cache = name === undefined ? undefined : caches.get(name);
      return cache ? textContent(walk(cache, 'v')[0]) : name;
    },
    now: ({ name }) => (name?.startsWith('=') ? cells(plain(name))?.[0]?.text : name),
  };
}

type SeriesPair = readonly [own: SeriesSource, followed: SeriesSource];

/**
 * Series with those that they come from: these are called as they were, or have their names in the same cells. One is
 * missing where another chart has got the name.
 */
function seriesPairs(
  own: readonly SeriesSource[],
  sources: readonly SeriesSource[],
  names: SeriesNames,
): readonly SeriesPair[] {
  return own.flatMap((each, at): SeriesPair[] => {
    const called = sources.filter(source => names.now(source) === names.kept(each));
    const alike = called.length > 0 ? called : sources.filter(({ name }) => plain(name) === plain(each.name));
    const [only, ...others] = alike;
    const followed = alike.includes(sources[at]!) ? sources[at] : others.length === 0 ? only : undefined;
    return followed ? [[each, followed]] : [];
  });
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
