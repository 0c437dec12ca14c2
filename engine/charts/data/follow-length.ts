// What a series takes from cells beside its numbers, such as texts of labels and lengths of error bars, goes as far as these.
import { textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { areasOf, areaText, type SheetArea } from './area.ts';
import type { SeriesSource } from './series-source.ts';
import { readSources, seriesOf } from './series-sources.ts';

const areaOf = (text = ''): SheetArea | undefined => {
  const areas = areasOf(text.replace(/^=/, ''));
  return areas?.length === 1 ? areas[0] : undefined;
};

/** `before` are the sources as they were, in the order of the series. */
export function followLength(root: LosslessNode, before: readonly SeriesSource[]): void {
  const now = readSources(root);
  for (const [at, { series }] of seriesOf(root).entries()) {
    const [old, values] = [areaOf(before[at]?.values), areaOf(now[at]?.values)];
    if (!old || !values) continue;
    for (const formula of walk(series, 'f')) {
      const beside = areaOf(textContent(formula));
      const longer = beside && besideNumbers(beside, old, values);
      if (longer) formula.children = [escapeText(areaText(longer))];
    }
  }
}

function besideNumbers(beside: SheetArea, old: SheetArea, values: SheetArea): SheetArea | undefined {
  const { top, bottom, left, right } = values;
  if (beside.top === old.top && beside.bottom === old.bottom && bottom !== old.bottom)
    return { ...beside, top, bottom };
  if (beside.left === old.left && beside.right === old.right && right !== old.right)
    return { ...beside, left, right };
  return undefined;
}
