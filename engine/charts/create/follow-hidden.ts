// Colors and labels of single points stay with their cells when the file behind a linked chart hides others than before.
import { cachesIn } from '#charts/data/caches.ts';
import { readAllSources } from '#charts/data/series-sources.ts';
import { hiddenNumber, movePoints, ownPoints } from '#charts/edit/series/own-points.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, valueIn } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** Call it while the chart still keeps what it showed before. `all` gives hidden cells, too, and `shown` doesn't. */
export function followHidden(root: LosslessNode, all: ReadCells, shown: ReadCells): void {
  const own = ownPoints(root);
  if (own.every(numbers => numbers.length === 0)) return;
  const kept = new Map(cachesIn(root).map(({ reference, cache }) => [reference, cache]));
  for (const [series, { values, categories }] of readAllSources(root).entries()) {
    const [reference, names] = [values, categories ?? ''].map(text => text.slice(1)) as [string, string];
    const cells = own[series]!.length > 0 && values.startsWith('=') && all(reference);
    const cache = kept.get(reference);
    if (!cells || !cache) continue;
    const places = (shown(reference) ?? []).map(({ place }, at) => place ?? at);
    const count = Number(valueIn(cache, 'ptCount') ?? 0);
    const namedPlace = placesByName(kept.get(names), all(names)?.map(({ text }) => text) ?? []);
    const placeOf = (number: number) => {
      if (number < 0) return hiddenNumber(number);
      if (count === cells.length) return number;
      return namedPlace(number) ?? (count === places.length ? places[number] : undefined) ?? number;
    };
    const moves = own[series]!.map(number => {
      const place = placeOf(number);
      const at = places.indexOf(place);
      return [number, at < 0 ? hiddenNumber(place) : at] as const;
    });
    movePoints(root, series, new Map(moves));
  }
}

/** Where the name is now that a point had in the cache; nothing where several have it. */
function placesByName(
  cache: LosslessNode | undefined,
  texts: readonly string[],
): (number: number) => number | undefined {
  const points = cache ? elements(cache, 'pt') : [];
  const known = new Map(
    points.map(point => [Number(attribute(point, 'idx')), textContent(first(point, 'v')!)]),
  );
  return number => {
    const place = texts.indexOf(known.get(number) ?? '');
    return place < 0 || texts.indexOf(texts[place]!, place + 1) >= 0 ? undefined : place;
  };
}
