// The editor of each kind of document. An editor's code loads when the first document of its kind opens.
import type { DocumentViewFactory } from '#pages/shared/document-view.ts';
import { expectWorkbook } from '#pages/sheet/link/ready-worker.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';

const editors: Partial<Record<DocumentKind, () => Promise<DocumentViewFactory>>> = {
  docx: () => import('#pages/word/view/word-view.ts').then(({ openWord }) => openWord),
  xlsx: () => import('#pages/sheet/view/sheet-view.ts').then(({ openWorkbook }) => openWorkbook),
  pptx: () => import('#pages/slides/slides-view.ts').then(({ openPresentation }) => openPresentation),
  text: () => import('#pages/text/text-view.ts').then(({ openText }) => openText),
  image: () => import('#pages/viewers/picture-viewer.ts').then(({ openPicture }) => openPicture),
  media: () => import('#pages/viewers/clip-viewer.ts').then(({ openClip }) => openClip),
  pdf: () => import('#pages/viewers/pdf-viewer.ts').then(({ openPdf }) => openPdf),
};

/** Loads what its editor needs, while the main process still reads the document. */
export function expectDocument(kind: DocumentKind): void {
  // Whoever opens the document hears what went wrong.
  editorOf(kind).catch(() => undefined);
  if (kind === 'xlsx') expectWorkbook();
}

/** Nothing where no editor shows this kind. */
export async function editorOf(kind: DocumentKind): Promise<DocumentViewFactory | undefined> {
  return editors[kind]?.();
}
