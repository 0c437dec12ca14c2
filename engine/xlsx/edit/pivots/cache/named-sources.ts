// PivotTables find their data by the name of a table or of a range: they follow when that changes.
import { attribute, attributeEntries, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { PivotSource } from '#xlsx/pivots/model/cache.ts';

/** Has those that ask for the name look elsewhere from now on. Call it within a step. */
export function replaceNamedSource(step: WorkbookStep, name: string, source: NonNullable<PivotSource>): void {
  for (const part of step.book.package.partNames()) {
    if (!/pivotCacheDefinition\d*\.xml$/i.test(part)) continue;
    editPart(step, part, root => {
      // The names of another workbook come with a link to it.
      const found = walk(root, 'worksheetSource').filter(
        each =>
          attribute(each, 'name')?.toLowerCase() === name.toLowerCase() &&
          !attributeEntries(each).some(([key]) => key.endsWith(':id')),
      );
      for (const each of found) {
        removeAttribute(each, 'name');
        for (const [key, value] of Object.entries(source)) setAttribute(each, key, value);
      }
      return found.length > 0;
    });
  }
}
