// Hides all objects of a workbook, so that its cells are seen and scrolled alone, and shows them again.
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { ensureChild } from '#xlsx/raw-xml/element.ts';
import { workbookOrder } from '#xlsx/raw-xml/schema-order.ts';
import { showsObjects } from '#xlsx/read/shown-objects.ts';

/** Call it within a step. */
export function showObjects(step: WorkbookStep, shown: boolean): void {
  if (showsObjects(step.book) === shown) return;
  editPart(step, step.book.part, root => {
    const { attrs } = ensureChild(root, 'workbookPr', workbookOrder);
    if (shown) attrs.delete('showObjects');
    else attrs.set('showObjects', 'none');
    return true;
  });
}
