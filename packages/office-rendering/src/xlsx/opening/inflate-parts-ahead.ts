// Has workers inflate what a workbook shows first, side by side and beside the thread that reads it.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, children, numberAttr } from '#core/xml/node.ts';

/**
 * Begins with the shared texts and the sheet in front; `OfficePackage.partPending` gives their bytes as they come.
 * Settles once the texts are there, which cells can't be read without. Never rejects: what is wrong with the workbook,
 * reading it tells.
 */
export async function inflatePartsAhead(source: OfficePackage): Promise<void> {
  try {
    const workbook = source.related('', 'officeDocument');
    if (workbook === undefined) return;
    const texts = source.related(workbook, 'sharedStrings');
    const sheet = frontSheet(source, workbook);
    const ready = texts === undefined ? undefined : source.inflateAhead(texts);
    if (sheet !== undefined) void source.inflateAhead(sheet);
    await ready;
  } catch {
    return;
  }
}

function frontSheet(source: OfficePackage, workbook: string): string | undefined {
  const root = source.xml(workbook);
  const tabs = children(child(root, 'sheets'), 'sheet');
  const active = numberAttr(children(child(root, 'bookViews'), 'workbookView')[0], 'activeTab', 0);
  const id = attr(tabs[active] ?? tabs[0], 'id');
  return source.relationships(workbook).find(each => each.id === id && !each.external)?.target;
}
