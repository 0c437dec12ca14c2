// Which sheets are selected. A sheet in front beside another selected one would be grouped with it, and typing would
// change both.
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { changeHead } from './change-head.ts';
import { tabsOf } from './write-workbook.ts';

const view = /<(?:[\w.-]+:)?sheetView(?=[\s/>])[^<>]*>/g;
const selected = /\stabSelected=["'][^"']*["']/;
const isOn = /\stabSelected=["'](?:1|true)["']/;
const headBytes = 64 * 1024;

/** Selects the tab in front and no other one; parts that say so already stay as they are. */
export function selectFrontTab(parts: WorkbookParts, book: Workbook): void {
  for (const { id, part } of tabsOf(book)) {
    if (parts.has(part)) selectTab(parts, part, id === book.activeSheet);
  }
}

function selectTab(parts: WorkbookParts, part: string, select: boolean): void {
  let views = 0;
  changeHead(parts, part, headBytes, head =>
    head.replace(view, tag => {
      const wanted = select && views++ === 0;
      if (isOn.test(tag) === wanted) return tag;
      const plain = tag.replace(selected, '');
      return wanted ? plain.replace(/\s*\/?>$/, end => ` tabSelected="1"${end}`) : plain;
    }),
  );
}
