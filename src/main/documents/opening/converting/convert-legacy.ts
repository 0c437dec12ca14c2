// Files of the 97-2003 formats, delimited text and web pages open as new documents; the file itself never changes.
import { basename } from 'node:path';
import type { Admission } from '#main/documents/opening/admission.ts';
import type { OfficeKind } from '#main/documents/opening/document-kinds.ts';
import { type Blank, newDocument } from '#main/documents/opening/new-document.ts';
import { checkPackage } from '#main/documents/opening/package-checks.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import { extensionOf } from '#shared/file-kind.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface Converted {
  readonly bytes: Uint8Array;
  /** What the new document lacks, in a sentence. */
  readonly notice?: string;
}

/** Runs beside the main thread. */
export type LegacyConverter = (file: {
  readonly bytes: Uint8Array;
  readonly kind: OfficeKind;
  readonly name: string;
  /** For a damaged Word file of which only the text can be read. */
  readonly blankWord: () => Promise<Uint8Array>;
}) => Promise<Converted>;

export const isLegacyName = (path: string) => /^(doc|dot|xls|xlt|ppt|pps|pot)$/.test(extensionOf(path));

interface Parts {
  readonly admission: Admission;
  readonly blank: Blank;
  readonly legacy: LegacyConverter | undefined;
}

/** A document that isn't registered yet, or the untitled one that the same file became before. */
export async function convertLegacyDocument(
  registry: DocumentRegistry,
  { admission, blank, legacy }: Parts,
  path: string,
  kind: OfficeKind,
  count: () => number,
): Promise<DocumentRecord> {
  const before = registry.all().find(doc => doc.convertedFrom === path && doc.filePath === null);
  if (before) return before;
  const { bytes: file, lease } = await admission.readAdmittedFile(path);
  try {
    const name = basename(path);
    const converted = isPackage(file)
      ? asItIs(kind, file, path)
      : await convert(legacy, file, kind, name, blank);
    if (converted.bytes !== file) admission.recheckPackage(lease, converted.bytes);
    const doc = await newDocument(kind, count(), blank, { name, bytes: converted.bytes, sourcePath: path });
    return {
      ...doc,
      convertedFrom: path,
      memoryLease: lease,
      ...(converted.notice ? { conversionNotice: converted.notice } : {}),
    };
  } catch (error) {
    lease.release();
    throw error;
  }
}

const isPackage = (bytes: Uint8Array) => bytes[0] === 80 && bytes[1] === 75;

/** A package of today under an older name. */
function asItIs(kind: OfficeKind, bytes: Uint8Array, path: string): Converted {
  checkPackage(kind, bytes, path);
  return { bytes };
}

async function convert(
  legacy: LegacyConverter | undefined,
  bytes: Uint8Array,
  kind: OfficeKind,
  name: string,
  blank: Blank,
): Promise<Converted> {
  if (!legacy)
    throw new UserFacingError(tr("{name} can't be opened: kestro can't read its format yet.", { name }));
  return legacy({ bytes, kind, name, blankWord: async () => blank('docx') });
}
