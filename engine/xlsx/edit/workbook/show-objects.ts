// Hides all objects of a workbook, so that its cells are seen and scrolled alone, and shows them again.
import { setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { showsObjects } from '#xlsx/read/shown-objects.ts';

/** Call it within a step. */
export function showObjects(step: WorkbookStep, shown: boolean): void {
  if (showsObjects(step.book) === shown) return;
  editPart(step, step.book.part, root => {
    const element = ensureChild(root, 'workbookPr');
    setAttribute(element, 'showObjects', shown ? undefined : 'none');
    return true;
  });
}
