// A workbook may ask to be opened for looking at it only.
import { openedPackage } from '#pages/shared/editor/opened-package.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import { recommendsReadOnly } from '#xlsx/edit/workbook/read-only.ts';

/** Whoever reads the workbook next says what is wrong with a damaged one. */
export function asksForReadOnly(document: OpenedDocument): boolean {
  try {
    const source = openedPackage(document);
    const part = source.related('', 'officeDocument');
    return part !== undefined && recommendsReadOnly({ package: source, part });
  } catch {
    return false;
  }
}
