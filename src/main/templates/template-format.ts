// Under which extension a document is kept as a template, and what dialogs call the kinds of templates.
import { strFromU8, unzipSync } from 'fflate';
import type { FileFilter } from '#shared/dialogs.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';
import { type FileType, fileTypes } from '#shared/documents/file-types.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';

export interface TemplateFormat {
  readonly extension: string;
  readonly label: string;
}

const templatesOf = (kind: DocumentKind): readonly FileType[] =>
  fileTypes.filter(type => type.kind === kind && type.isTemplate && type.saved);

export function templateFormat(kind: OfficeKind, macroEnabled: boolean): TemplateFormat {
  const [plain, macro] = templatesOf(kind);
  const { ending, saved } = (macroEnabled ? macro : plain)!;
  return { extension: ending, label: saved! };
}

const typesPart = '[Content_Types].xml';
const macroType =
  /\bContentType\s*=\s*["']application\/vnd\.ms-(?:word|excel|powerpoint)\.[a-z]+\.macroEnabled(?:Template)?\.main\+xml["']/;

/** Whether the package says of its main part that it may hold macros; what can't be read says nothing. */
export function isMacroEnabledPackage(bytes: Uint8Array): boolean {
  try {
    const { [typesPart]: types } = unzipSync(bytes, { filter: ({ name }) => name === typesPart });
    return types !== undefined && macroType.test(strFromU8(types));
  } catch {
    return false;
  }
}

/** For the choice of a template of any kind. */
export function templateFilters(): readonly FileFilter[] {
  const endings = (kind: DocumentKind) => templatesOf(kind).map(({ ending }) => ending);
  const kinds = [
    { name: tr('PowerPoint Templates'), extensions: endings('pptx') },
    { name: tr('Word Templates'), extensions: endings('docx') },
    { name: tr('Excel Templates'), extensions: endings('xlsx') },
  ];
  return [{ name: tr('Office Templates'), extensions: kinds.flatMap(kind => kind.extensions) }, ...kinds];
}
