// The kinds of documents that old files become.
export type OfficeKind = 'docx' | 'xlsx' | 'pptx';
