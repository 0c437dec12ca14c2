// Whether a workbook shows the fields of its PivotTables beside them, or keeps the list closed.
import { attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { booleanAttr, child } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export const hidesFieldList = ({ package: source, part }: Workbook): boolean =>
  source.has(part) && booleanAttr(child(source.xml(part), 'workbookPr'), 'hidePivotFieldList') === true;

/** Call it within a step. */
export function hideFieldList(step: WorkbookStep, hidden: boolean): void {
  if (hidesFieldList(step.book) === hidden) return;
  editPart(step, step.book.part, root => {
    const element = ensureChild(root, 'workbookPr');
    setAttribute(element, 'hidePivotFieldList', hidden ? '1' : undefined);
    if (attributeEntries(element).length === 0) removeChildren(root, 'workbookPr');
    return true;
  });
}
