// Slicers and timelines open as far scrolled as they were left.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements } from '#core/lossless/find.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { isoDay } from '#xlsx/slicers/periods.ts';

export function writeScrolledFrames(parts: WorkbookParts, { part, view }: Sheet): void {
  const scrolled = view.scrolledFrames;
  if (!scrolled) return;
  for (const { type, target, external } of parts.relationships(part)) {
    const isTimeline = type.endsWith('/timeline');
    if (external || !parts.has(target) || !(isTimeline || type.endsWith('/slicer'))) continue;
    for (const each of elements(parts.root(target))) {
      // Positions are kept by the frame's name; a frame with none on record keeps what its part
      // says.
      const to = scrolled[attribute(each, 'name') ?? ''];
      if (to === undefined) continue;
      // A slicer at 0 gets undefined instead of a number, since the format takes a missing
      // `startItem` as 0: 3 is handed over as 3, 0 as undefined.
      if (isTimeline) setAttribute(each, 'scrollPosition', isoDay(to));
      else setAttribute(each, 'startItem', to > 0 ? to : undefined);
    }
  }
}
