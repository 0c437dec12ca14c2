// The order of the tabs: worksheets, chart sheets and all others count together.

import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { changedSheet } from '#xlsx/model/sheet.ts';
import { tabsInOrder } from '#xlsx/model/tabs.ts';
import type { OtherSheet, Tab, Workbook } from '#xlsx/model/workbook.ts';

/** Changes what all kinds of tabs have. Call it within a step. */
export function changeTab(
  editor: WorkbookEditor,
  tab: Tab,
  changes: Partial<Pick<Tab, 'name' | 'state' | 'tabColor'>>,
): void {
  if ('cells' in tab) {
    editor.changeSheet(tab, changes);
    return;
  }
  const change = (list: readonly OtherSheet[]) =>
    list.map(each => (each.id === tab.id ? { ...each, ...changes } : each));
  const { chartSheets, otherSheets } = editor.book;
  editor.changeBook({ chartSheets: change(chartSheets), otherSheets: change(otherSheets) });
}

/** Gives the tabs the places that they have in the list; sheets that it doesn't hold go. Call it within a step. */
export function placeTabs(editor: WorkbookEditor, order: readonly Tab[]): void {
  const placed = order.map((tab, index) => {
    if (tab.tab === index) return tab;
    return 'cells' in tab ? changedSheet(tab, { tab: index }) : { ...tab, tab: index };
  });
  const ofKind = (test: (tab: OtherSheet) => boolean) =>
    placed.filter((tab): tab is OtherSheet => !('cells' in tab) && test(tab));
  editor.changeBook({
    sheets: placed.filter(tab => 'cells' in tab),
    chartSheets: ofKind(tab => tab.kind === 'chart'),
    otherSheets: ofKind(tab => tab.kind !== 'chart'),
  });
}

/** The visible tab that is shown in the place of one that goes: the next one, else the one before. */
export function tabBeside(book: Workbook, gone: Tab): Tab | undefined {
  const visible = tabsInOrder(book).filter(tab => tab.state === 'visible' && tab.id !== gone.id);
  return visible.find(tab => tab.tab > gone.tab) ?? visible.at(-1);
}
