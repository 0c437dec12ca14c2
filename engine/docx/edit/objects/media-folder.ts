// Where a document keeps its pictures.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';

export const mediaFolder = ({ model }: Pick<WordEditingDocument, 'model'>): string =>
  `${model.part.slice(0, model.part.lastIndexOf('/') + 1)}media/`;
