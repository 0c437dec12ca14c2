// The sheet that a workbook shows first.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, children, numberAttr } from '#core/xml/node.ts';

/** Sheets of fewer bytes are read before anybody would see the difference. */
const largeSheet = 12 * 2 ** 20;

/** The part of the sheet in front; nothing for a package without a workbook. */
export function frontSheetPart(source: OfficePackage): string | undefined {
  const workbook = source.related('', 'officeDocument');
  if (workbook === undefined) return undefined;
  const root = source.xml(workbook);
  const tabs = children(child(root, 'sheets'), 'sheet');
  const active = numberAttr(children(child(root, 'bookViews'), 'workbookView')[0], 'activeTab', 0);
  const id = attr(tabs[active] ?? tabs[0], 'id');
  return source.relationships(workbook).find(each => each.id === id && !each.external)?.target;
}

/** Whether reading the part takes so long that its first rows are shown before. */
export const isLargeSheet = (source: OfficePackage, part: string): boolean =>
  (source.partLength(part) ?? 0) >= largeSheet;
