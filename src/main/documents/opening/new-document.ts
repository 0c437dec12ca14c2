// Documents that have no file yet: new ones, and those made from a repair, a conversion or a recovered copy.
import { randomUUID } from 'node:crypto';
import { dirname, isAbsolute } from 'node:path';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { fittingName } from '#main/files/fitting-name.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';
import { isOffice, type OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { checkWorkbookOpenMemory } from './workbook-memory.ts';

/** Makes the bytes of a new blank document. */
export type Blank = (kind: OfficeKind) => Uint8Array | Promise<Uint8Array>;

export interface Initial {
  readonly bytes?: Uint8Array;
  /** A file's name: its stem goes on, its extension becomes that of the kind. */
  readonly name?: string;
  readonly openPassword?: string;
  /** The file that this was made from: the first save proposes its folder. */
  readonly sourcePath?: string;
  /** In place of the kind's own, such as one that keeps macros. */
  readonly extension?: string;
}

/** A document that isn't registered yet. It is unsaved exactly when it was made from something. */
export async function newDocument(
  kind: DocumentKind,
  count: number,
  blank: Blank,
  initial?: Initial,
): Promise<DocumentRecord> {
  const extension = initial?.extension ?? (kind === 'text' ? 'txt' : kind);
  const name = `${stemOf(initial?.name) || untitledStem(kind, count)}.${extension}`;
  const bytes = initial?.bytes ?? (isOffice(kind) ? await blank(kind) : new Uint8Array());
  const boundedRows = kind === 'xlsx' && initial?.bytes !== undefined && checkWorkbookOpenMemory(bytes, name);
  const source = initial?.sourcePath;
  return {
    docId: randomUUID(),
    kind,
    name,
    filePath: null,
    bytes,
    revision: 0,
    dirty: initial !== undefined,
    beganUnsaved: initial !== undefined,
    ...(initial?.openPassword ? { openPassword: initial.openPassword } : {}),
    ...(source && isAbsolute(source)
      ? { saveFolder: dirname(source), openedAt: { path: source, revision: 0 } }
      : {}),
    ...(boundedRows ? { boundedRows } : {}),
  };
}

function stemOf(name = ''): string {
  const last = name.split(/[\\/]/).at(-1)!;
  const stem = last
    .replace(/(?<=.)\.[^.]*$/, '')
    .replace(/^\.+/, '')
    .trim();
  return fittingName(stem.slice(0, 120), 180);
}

/** Whether nobody has given the document a name yet. */
export function isUntitled({ kind, name, filePath }: DocumentRecord): boolean {
  const stem = untitledStem(kind, 1).slice(0, -1);
  return filePath === null && name.startsWith(stem) && /^\d+(?: \(.*\))?\.\w+$/.test(name.slice(stem.length));
}

function untitledStem(kind: DocumentKind, count: number): string {
  const stem = { docx: tr('Document'), xlsx: tr('Book'), pptx: tr('Presentation') }[kind as 'docx'];
  return `${stem ?? tr('Untitled')}${count}`;
}
