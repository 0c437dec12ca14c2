// Under which extension a document is kept as a template, and what dialogs call the kinds of templates.
import { strFromU8, unzipSync } from 'fflate';
import type { FileFilter } from '#shared/dialogs.ts';
import { tr } from '#types/tr.ts';

export interface TemplateFormat {
  readonly extension: string;
  readonly label: string;
}

export function templateFormat(kind: 'docx' | 'xlsx' | 'pptx', macroEnabled: boolean): TemplateFormat {
  const [plain, macro] = (
    {
      docx: [
        ['dotx', tr('Word Template')],
        ['dotm', tr('Word Macro-enabled Template')],
      ],
      xlsx: [
        ['xltx', tr('Excel Template')],
        ['xltm', tr('Excel Macro-Enabled Template')],
      ],
      pptx: [
        ['potx', tr('PowerPoint Template')],
        ['potm', tr('PowerPoint Macro-enabled Template')],
      ],
    } as const
  )[kind];
  const [extension, label] = macroEnabled ? macro : plain;
  return { extension, label };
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
  const kinds = [
    { name: tr('PowerPoint Templates'), extensions: ['potx', 'potm'] },
    { name: tr('Word Templates'), extensions: ['dotx', 'dotm'] },
    { name: tr('Excel Templates'), extensions: ['xltx', 'xltm'] },
  ];
  return [{ name: tr('Office Templates'), extensions: kinds.flatMap(kind => kind.extensions) }, ...kinds];
}
