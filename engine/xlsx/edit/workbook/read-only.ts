// Whether a workbook asks to be opened for looking at it only. Nobody has to.
import { booleanAttr, child } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { ensureChild, rawChild, setRawChild } from '#xlsx/raw-xml/element.ts';
import { workbookOrder } from '#xlsx/raw-xml/schema-order.ts';

export const recommendsReadOnly = ({ package: source, part }: Pick<Workbook, 'package' | 'part'>): boolean =>
  booleanAttr(child(source.xml(part), 'fileSharing'), 'readOnlyRecommended') === true;

export function recommendReadOnly(editor: WorkbookEditor, on: boolean): void {
  if (recommendsReadOnly(editor.book) === on) return;
  editor.transact(tr('Always Open Read-Only'), () =>
    editPart(editor, editor.book.part, root => {
      const sharing = on ? ensureChild(root, 'fileSharing', workbookOrder) : rawChild(root, 'fileSharing')!;
      if (on) sharing.attrs.set('readOnlyRecommended', '1');
      else sharing.attrs.delete('readOnlyRecommended');
      const isLeft = sharing.attrs.size > 0 || sharing.children.length > 0;
      if (!isLeft) setRawChild(root, undefined, 'fileSharing', workbookOrder);
      return true;
    }),
  );
}
