// The kinds of documents that have an editor of their own. Everything else is text, or only shown.

export type OfficeKind = 'docx' | 'xlsx' | 'pptx';

/** Whether a kind of file, such as `text`, is one of them. */
export const isOffice = (kind: string): kind is OfficeKind =>
  kind === 'docx' || kind === 'xlsx' || kind === 'pptx';
