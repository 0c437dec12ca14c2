// A series whose cells are all deleted leaves its chart.
import type { SeriesSource } from '#charts/data/series-source.ts';
import { readSources, writeSources } from '#charts/data/series-sources.ts';
import { first } from '#core/lossless/find.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

const isLost = ({ values }: SeriesSource): boolean => values.includes('#REF!');

/**
 * Call it when all formulas have followed. A chart that would be empty keeps the numbers that it remembers, and so do series
 * that were lost `before`.
 */
export function dropLostSeries(step: WorkbookStep, before: Workbook): void {
  const old = new WorkbookParts(before.package);
  const { package: source } = step.book;
  const changed = source
    .partNames()
    .filter(part => /^xl\/charts\/chart[^/]*\.xml$/i.test(part) && before.package.has(part))
    .filter(part => new TextDecoder().decode(source.partPeek(part)).includes('#REF!'));
  if (changed.length === 0) return;
  changeParts(step, parts => {
    for (const part of changed) {
      const root = first(parts.read(part))!;
      if (first(root, 'pivotSource')) continue;
      const sources = readSources(root);
      const known = readSources(first(old.read(part))!);
      const kept = sources.filter((each, at) => !isLost(each) || (known[at] && isLost(known[at])));
      if (kept.length > 0 && kept.length < sources.length) writeSources(first(parts.write(part))!, kept);
    }
  });
}
