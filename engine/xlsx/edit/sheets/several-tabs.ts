// Sheets that are selected together are moved and copied together, in the order of their tabs.
import { tr } from '#types/tr.ts';
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { renameSheetInFormula } from '#xlsx/formula/rewrite/rename-sheet.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { tabOf, tabsInOrder } from '#xlsx/model/tabs.ts';
import { copyTab } from './copy-tab.ts';
import { moveSheet } from './sheet-commands.ts';

const inOrder = ({ book }: WorkbookEditor, ids: readonly number[]) =>
  tabsInOrder(book).filter(({ id }) => ids.includes(id));

/** Puts them before the tab with the given place, or at the end. */
export function moveTabs(editor: WorkbookEditor, ids: readonly number[], before?: number): void {
  const tabs = tabsInOrder(editor.book);
  const next = tabs.slice(before ?? tabs.length).find(({ id }) => !ids.includes(id));
  editor.transact(tr('Move or Copy Sheet'), () => {
    for (const { id } of inOrder(editor, ids)) {
      const others = tabsInOrder(editor.book).filter(tab => tab.id !== id);
      const place = others.findIndex(tab => tab.id === next?.id);
      moveSheet(editor, id, place < 0 ? others.length : place);
    }
  });
}

/** Puts copies before the tab with the given place, or at the end. What they say of each other is said of the copies. */
export function copyTabs(editor: WorkbookEditor, ids: readonly number[], before?: number): void {
  const first = before ?? tabsInOrder(editor.book).length;
  editor.transact(tr('Move or Copy Sheet'), () => {
    const names = inOrder(editor, ids).map(({ id, name }, at) => {
      copyTab(editor, id, first + at);
      return [name, tabOf(editor.book, editor.book.activeSheet)] as const;
    });
    if (names.length === 1) return;
    const copies = new Set(names.map(([, { id }]) => id));
    const follow = (formula: string, home: Sheet | undefined) =>
      home && copies.has(home.id)
        ? names.reduce((text, [from, { name }]) => renameSheetInFormula(text, from, name), formula)
        : formula;
    rewriteFormulas(editor, follow);
    for (const [name] of names) rewriteStoredFormulas(editor, name, follow);
    editor.changeBook({ activeSheet: names[0]![1].id });
  });
}
