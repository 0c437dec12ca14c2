// A workbook may ask to be opened for looking at it only; the person decides.
import type { ViewHost } from '#pages/shared/document-view.ts';
import { openedPackage } from '#pages/shared/editor/opened-package.ts';
import type { OpenedDocument } from '#shared/documents.ts';
import { tr } from '#types/tr.ts';
import { recommendsReadOnly } from '#xlsx/edit/workbook/read-only.ts';

/** Whether the workbook is to be opened as read-only. */
export async function opensReadOnly(document: OpenedDocument, host: ViewHost): Promise<boolean> {
  if (!asksFor(document)) return false;
  const { name } = document;
  const chosen = await host.ask({
    message: tr('Do you want to open “{name}” as read-only?', { name }),
    detail: tr('Its author recommends that, unless you need to make changes.'),
    buttons: [tr('Read-Only'), tr('Edit')],
  });
  return chosen === 0;
}

/** Whoever reads the workbook next says what is wrong with a damaged one. */
function asksFor(document: OpenedDocument): boolean {
  try {
    const source = openedPackage(document);
    const part = source.related('', 'officeDocument');
    return part !== undefined && recommendsReadOnly({ package: source, part });
  } catch {
    return false;
  }
}
