// Copies any tab: worksheets with all that belongs to them, chart and dialog sheets with their part and its objects.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { assertStructureEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { tabOf, tabsInOrder } from '#xlsx/model/tabs.ts';
import type { OtherSheet } from '#xlsx/model/workbook.ts';
import { copySheetPart } from '#xlsx/package/copy-sheet-part.ts';
import { newSheetPlace } from '#xlsx/read/empty-sheet.ts';
import { copySheet, forgetIdentity } from './copy-sheet.ts';
import { copyName } from './sheet-names.ts';
import { placeTabs } from './tab-order.ts';

/** Puts a copy before the tab with the given place, or at the end, and shows it. */
export function copyTab(editor: WorkbookEditor, id: number, before?: number): void {
  const tab = tabOf(editor.book, id);
  if ('cells' in tab) copySheet(editor, tab, before);
  else if (tab.kind === 'macro')
    throw new UserFacingError(tr('Macro and dialog sheets can only be looked at.'));
  else copyOtherSheet(editor, tab, before);
}

function copyOtherSheet(editor: WorkbookEditor, source: OtherSheet, before?: number): void {
  assertStructureEditable(editor.book);
  editor.transact(tr('Move or Copy Sheet'), () => {
    const { id } = newSheetPlace(editor.book);
    const name = copyName(editor.book, source.name);
    const part = changeParts(editor, parts => {
      const free = parts.freeName(source.part);
      copySheetPart(parts, source.part, free);
      return free;
    });
    editPart(editor, part, root => {
      forgetIdentity(root);
      return true;
    });
    const tabs = tabsInOrder(editor.book);
    const copy: OtherSheet = { ...source, id, name, part, tab: -1, state: 'visible' };
    placeTabs(editor, tabs.toSpliced(before ?? tabs.length, 0, copy));
    editor.changeBook({ activeSheet: id });
  });
}
