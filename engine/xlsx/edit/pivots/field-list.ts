// Whether a workbook shows the fields of its PivotTables beside them, or keeps the list closed.
import { booleanAttr, child } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { ensureChild, setRawChild } from '#xlsx/raw-xml/element.ts';
import { workbookOrder } from '#xlsx/raw-xml/schema-order.ts';

export const hidesFieldList = ({ package: source, part }: Workbook): boolean =>
  source.has(part) && booleanAttr(child(source.xml(part), 'workbookPr'), 'hidePivotFieldList') === true;

/** Call it within a step. */
export function hideFieldList(step: WorkbookStep, hidden: boolean): void {
  if (hidesFieldList(step.book) === hidden) return;
  editPart(step, step.book.part, root => {
    const { attrs } = ensureChild(root, 'workbookPr', workbookOrder);
    if (hidden) attrs.set('hidePivotFieldList', '1');
    else attrs.delete('hidePivotFieldList');
    if (attrs.size === 0) setRawChild(root, undefined, 'workbookPr', workbookOrder);
    return true;
  });
}
