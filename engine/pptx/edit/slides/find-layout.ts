// The layout that an operation means.
import type { CatalogLayout } from '#pptx/building/pptx-builder.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';

/** A layout by its part, by its registration id, or by its place among the first master's. */
export interface LayoutChoice {
  readonly layoutPath?: string;
  readonly layoutId?: string;
  readonly slideMasterId?: string | null;
  readonly layoutIndex?: number;
}

/** The part of the chosen layout. Fails when there is none, or when two masters have one with the id. */
export function chosenLayout(scope: EditScope, choice: LayoutChoice): string {
  const catalog = scope.builder.getSlideMasterCatalog();
  const { layoutPath, layoutId, slideMasterId, layoutIndex = 0 } = choice;
  if (layoutPath !== undefined) {
    const path = scope.part(layoutPath);
    if (catalog.some(master => master.layouts.some(layout => layout.partPath === path))) return path;
    throw new Error(`Slide layout ${layoutPath} was not found`);
  }
  if (layoutId === undefined) {
    const layout: CatalogLayout | undefined = catalog[0]?.layouts[layoutIndex];
    if (layout === undefined) throw new Error(`Layout index ${layoutIndex} is out of range`);
    return layout.partPath;
  }
  const found = catalog
    .filter(master => !slideMasterId || master.id === slideMasterId)
    .flatMap(master => master.layouts.filter(layout => layout.id === layoutId));
  if (found.length > 1) throw new Error(`Slide layout ${layoutId} is ambiguous; include slideMasterId`);
  if (found[0] === undefined) throw new Error(`Slide layout ${layoutId} was not found`);
  return found[0].partPath;
}
