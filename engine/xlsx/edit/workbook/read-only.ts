// Whether a workbook asks to be opened for looking at it only. Nobody has to.
import { attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren } from '#core/lossless/child-order.ts';
import { first } from '#core/lossless/find.ts';
import { booleanAttr, child } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/**
 * The comparison with true makes a missing attribute count as a plain no.
 */
export const recommendsReadOnly = ({ package: source, part }: Pick<Workbook, 'package' | 'part'>): boolean =>
  booleanAttr(child(source.xml(part), 'fileSharing'), 'readOnlyRecommended') === true;

export function recommendReadOnly(editor: WorkbookEditor, on: boolean): void {
  // Besides sparing an empty step, this makes sure that `fileSharing` exists when `on` is false:
  // the recommendation could only have been read from it. The `!` below relies on that.
  if (recommendsReadOnly(editor.book) === on) return;
  editor.transact(tr('Always Open Read-Only'), () =>
    editPart(editor, editor.book.part, root => {
      const sharing = on ? ensureChild(root, 'fileSharing') : first(root, 'fileSharing')!;
      setAttribute(sharing, 'readOnlyRecommended', on ? '1' : undefined);
      // The element can also hold other things, such as a password for writing, so it goes only
      // when neither attributes nor children are left in it.
      const isLeft = attributeEntries(sharing).length > 0 || sharing.children.length > 0;
      if (!isLeft) removeChildren(root, 'fileSharing');
      return true;
    }),
  );
}
