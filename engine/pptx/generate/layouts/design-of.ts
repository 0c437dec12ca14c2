// Which of several masters new slides follow.
import type { CatalogMaster, PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { mastersUsedBySlides } from '#pptx/edit/masters/unused-masters.ts';

/** The first master that slides use: others may be left from another design. Without slides, the first one. */
export function designOf(builder: PptxBuilder): CatalogMaster | undefined {
  const masters = builder.getSlideMasterCatalog();
  if (masters.length < 2) return masters[0];
  const used = mastersUsedBySlides(builder);
  return masters.find(({ partPath }) => used.has(partPath)) ?? masters[0];
}
