// The texts that a chart's own part holds: titles, names of series and categories, in the order in which they are read.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { type StoredText, storedIn } from '#core/lossless/stored-text.ts';

/** Each run of a rich text is a text of its own. A category that several series name is one text. */
export function chartTexts(root: LosslessNode): readonly StoredText[] {
  const chart = first(root, 'chart');
  if (!chart) return [];
  const isNewer = walk(root, 'series').length > 0 && walk(root, 'ser').length === 0;
  const plot = first(chart, 'plotArea');
  const own = elements(chart, 'title').flatMap(runsIn);
  const others = plot ? walk(plot, 'title').flatMap(runsIn) : [];
  const series = isNewer ? newerSeries(root, chart) : plainSeries(chart);
  return [...own, ...series, ...others].map(storedIn);
}

type Places = readonly LosslessNode[];

const runsIn = (element: LosslessNode): Places[] => walk(element, 't').map(run => [run]);

/** By the numbers of the categories, over all series. */
class Categories {
  readonly #known = new Map<string, LosslessNode[]>();

  /** Answers the text when it is a new one. */
  add(key: string, place: LosslessNode): Places[] {
    const places = this.#known.get(key);
    if (places?.includes(place)) return [];
    if (places) places.push(place);
    else {
      const made = [place];
      this.#known.set(key, made);
      return [made];
    }
    return [];
  }
}

function plainSeries(chart: LosslessNode): readonly Places[] {
  const categories = new Categories();
  return walk(chart, 'ser').flatMap(series => {
    const names = first(first(series, 'cat'), 'strRef') ?? first(series, 'cat');
    const points = elements(first(names, 'strCache') ?? first(names, 'strLit') ?? series, 'pt');
    return [
      ...seriesName(first(series, 'tx')),
      ...points.flatMap(point => {
        const value = first(point, 'v');
        return value ? categories.add(attribute(point, 'idx') ?? '', value) : [];
      }),
    ];
  });
}

function seriesName(name: LosslessNode | undefined): readonly Places[] {
  if (!name) return [];
  const rich = first(name, 'rich');
  if (rich) return runsIn(rich);
  const cache = walk(name, 'strCache')[0] ?? walk(name, 'strLit')[0];
  const value = cache ? first(first(cache, 'pt'), 'v') : walk(name, 'v')[0];
  return value ? [[value]] : [];
}

function newerSeries(root: LosslessNode, chart: LosslessNode): readonly Places[] {
  const blocks = new Map(walk(root, 'data').map(block => [attribute(block, 'id') ?? '', block]));
  const categories = new Categories();
  return walk(chart, 'series').flatMap(series => {
    const id = attribute(first(series, 'dataId'), 'val') ?? '';
    const block = blocks.get(id);
    const names = block && elements(block, 'strDim').find(each => attribute(each, 'type') === 'cat');
    const points = names ? walk(names, 'pt').filter(each => hasLocalName(each, 'pt')) : [];
    return [
      ...seriesName(first(series, 'tx')),
      ...points.flatMap(point => categories.add(`${id}:${attribute(point, 'idx')}`, point)),
    ];
  });
}
