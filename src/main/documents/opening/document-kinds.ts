// How messages speak of the kinds of Office documents, and which part each kind is built on.
import type { OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';

export const OFFICE_MAIN_PARTS: Readonly<Record<OfficeKind, string>> = {
  docx: 'word/document.xml',
  xlsx: 'xl/workbook.xml',
  pptx: 'ppt/presentation.xml',
};

/** The folder in which a package of this kind keeps its parts. */
export const kindFolder = (kind: OfficeKind) => `${OFFICE_MAIN_PARTS[kind].split('/', 1)[0]}/`;

export const DOCUMENT_KINDS: Readonly<Record<OfficeKind, { readonly app: string }>> = {
  docx: { app: 'Word' },
  xlsx: { app: 'Excel' },
  pptx: { app: 'PowerPoint' },
};

export const aKind = (kind: OfficeKind): string =>
  ({
    docx: tr('a Word document'),
    xlsx: tr('an Excel workbook'),
    pptx: tr('a PowerPoint presentation'),
  })[kind];

export const isntKind = (kind: OfficeKind): string =>
  ({
    docx: tr("isn't a Word document"),
    xlsx: tr("isn't an Excel workbook"),
    pptx: tr("isn't a PowerPoint presentation"),
  })[kind];
