// What a file opens as, told by its extension alone.
import type { DocumentKind } from './documents.ts';
import { type FileType, fileTypes } from './file-types.ts';

const byEnding = new Map(fileTypes.map(type => [type.ending, type]));

/** The extension in lower case, without its dot; a name that only begins with a dot has none. */
export function extensionOf(path: string): string {
  const name = path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot + 1).toLowerCase() : '';
}

/** Whether a file is a document of Office or a PDF: as text it can be neither read nor written. */
export function isDocumentFile(path: string): boolean {
  const type = fileTypeOf(path);
  return type !== undefined && !type.text && ['docx', 'xlsx', 'pptx', 'pdf'].includes(type.kind);
}

/** Nothing for a name whose ending isn't known. */
export const fileTypeOf = (path: string): FileType | undefined => byEnding.get(extensionOf(path));

/** Whether the file holds delimited text, which workbooks show and save. */
export const isDelimitedText = (path: string): boolean => fileTypeOf(path)?.text === 'delimited';

/** The kind of document that an Office template makes, or nothing for any other file. */
export function templateKindOf(path: string): DocumentKind | undefined {
  const type = fileTypeOf(path);
  return type?.isTemplate && type.kind;
}

/**
 * `asText` shows delimited text and web pages as text instead of as a workbook; `original` opens a template
 * itself, as the kind of document that it makes.
 */
export function fileKindOf(
  path: string,
  { asText = false, original = false }: { readonly asText?: boolean; readonly original?: boolean } = {},
): DocumentKind {
  const type = fileTypeOf(path);
  if (!type || (type.isTemplate && !original)) return 'binary';
  return type.text && asText ? 'text' : type.kind;
}
