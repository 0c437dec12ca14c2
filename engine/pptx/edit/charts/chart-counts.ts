// How many series and categories a slide's chart has.
import { isNewerRoot, newerSeries } from '#charts/data/newer-data.ts';
import { seriesOf } from '#charts/data/series-sources.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';

/**
 * A missing or unreadable count is taken as 0, and the result is at least 1: “3”, nothing and “5”
 * give 5, an empty list gives 1.
 */
const most = (counts: readonly (string | undefined)[]) =>
  Math.max(1, ...counts.map(count => Number(count) || 0));

/** `frameId` is that of the frame that shows the chart. */
export function chartCounts(scope: EditScope, slide: string, frameId: string) {
  const { frame } = shapeWithId(scope.text(slide), frameId);
  const link = attribute(walk(parseElement(frame.xml), 'chart')[0], 'id');
  // Names of parts have no leading slash here, unlike `slide`. A relationship whose part is
  // missing gives no root.
  const root = changeDeckParts(scope.parts, parts => {
    const found = parts.relationships(slide.slice(1)).find(({ id }) => id === link);
    return found && parts.has(found.target) ? first(parts.read(parts.partName(found.target))) : undefined;
  });
  // A frame without a chart, an unknown relationship and a missing part all end here, before
  // anything is counted.
  if (!root || link === undefined) throw cannotChange();
  if (isNewerRoot(root)) {
    // The newer format keeps the count as an attribute of each level; the older one below has an
    // element for it, with the number in `val`.
    const levels = walk(first(root, 'chartData')!, 'lvl').map(level => attribute(level, 'ptCount'));
    return { series: newerSeries(root).length, categories: most(levels) };
  }
  const series = seriesOf(root).map(each => each.series);
  // Categories are counted by the values, which scatter and bubble charts keep in `yVal`. Two
  // series with 4 and 6 points give 2 series and 6 categories.
  const values = series.flatMap(each => ['val', 'yVal'].flatMap(name => walk(each, name)));
  const counts = values.flatMap(each => walk(each, 'ptCount')).map(count => attribute(count, 'val'));
  return { series: series.length, categories: most(counts) };
}
