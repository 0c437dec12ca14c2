// Slicers and timelines open as far scrolled as they were left.
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { elementChildren } from '#xlsx/raw-xml/element.ts';
import { isoDay } from '#xlsx/slicers/periods.ts';

export function writeScrolledFrames(parts: WorkbookParts, { part, view }: Sheet): void {
  const scrolled = view.scrolledFrames;
  if (!scrolled) return;
  for (const { type, target, external } of parts.relationships(part)) {
    const isTimeline = type.endsWith('/timeline');
    if (external || !parts.has(target) || !(isTimeline || type.endsWith('/slicer'))) continue;
    for (const { attrs } of elementChildren(parts.tree(target).root)) {
      const to = scrolled[attrs.get('name') ?? ''];
      if (to === undefined) continue;
      if (isTimeline) attrs.set('scrollPosition', isoDay(to));
      else if (to > 0) attrs.set('startItem', String(to));
      else attrs.delete('startItem');
    }
  }
}
