// Charts keep the numbers of their cells for programs that don't calculate. A save brings those up to date that the edits
// since the last one reached; typing needn't wait for that.
import { areasOf } from '#charts/data/area.ts';
import { referencesIn, refreshCaches } from '#charts/data/caches.ts';
import { isNewerRoot } from '#charts/data/newer-data.ts';
import { fitDateAxes } from '#charts/design/date-axes.ts';
import { renewPiledTexts } from '#charts/edit/series/piled-texts.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { countHidden } from '#xlsx/drawings/hidden-points.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

const chartPart = /^xl\/charts\/[^/]+\.xml$/i;

/** `changed` are the sheets whose cells hold something else now. Between charts somebody else may work. */
export function* writingChartCaches(
  parts: StagedParts,
  book: Workbook,
  changed: readonly Sheet[],
): Generator<undefined, void> {
  const [home] = book.sheets;
  if (changed.length === 0 || !home) return;
  const names = new Set(changed.map(({ name }) => name.toLowerCase()));
  const cells = chartCells(book, { home });
  for (const part of parts.partNames().filter(name => chartPart.test(name))) {
    const tree = readable(parts, part);
    if (!tree || !reads(tree, names)) continue;
    const root = first(parts.write(part));
    if (root) {
      countHidden(root, book);
      if (refreshCaches(root, cells) && !isNewerRoot(root)) fitDateAxes(root);
      renewPiledTexts(root);
    }
    yield;
  }
}

/** A damaged part is saved as it lies in the file. */
function readable(parts: StagedParts, part: string): LosslessNode | undefined {
  try {
    return first(parts.read(part));
  } catch {
    return undefined;
  }
}

/** What a name or a table's column means follows from the cells, so that they count as changed. */
const reads = (root: LosslessNode, sheets: ReadonlySet<string>): boolean =>
  referencesIn(root).some(
    reference => areasOf(reference)?.some(({ sheet }) => sheets.has(sheet.toLowerCase())) ?? true,
  );
