// Files of the 97-2003 formats open as new documents; the file itself never changes.
import { basename } from 'node:path';
import type { Converted } from '#legacy/shared/old-file.ts';
import type { Admission } from '#main/documents/opening/admission.ts';
import { type Blank, newDocument } from '#main/documents/opening/new-document.ts';
import { checkPackage } from '#main/documents/opening/package-checks.ts';
import { plainPackage } from '#main/documents/passwords/plain-package.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import { fileTypeOf } from '#shared/documents/file-kind.ts';
import type { OfficeKind } from '#types/office-kind.ts';

/** Tells by the content what a file is, and runs beside the main thread. */
export type LegacyConverter = (file: {
  readonly bytes: Uint8Array;
  readonly name: string;
}) => Promise<Converted>;

export const isLegacyName = (path: string) => fileTypeOf(path)?.isOlder === true;

const isZip = (bytes: Uint8Array) => bytes[0] === 80 && bytes[1] === 75;

/** The package that a file of an older format becomes; any other file stays as it is. */
export const inTodaysFormat = async (
  legacy: LegacyConverter,
  bytes: Uint8Array,
  name: string,
): Promise<Uint8Array> =>
  isLegacyName(name) && !isZip(bytes) ? (await legacy({ bytes, name })).bytes : bytes;

interface Parts {
  readonly admission: Admission;
  readonly blank: Blank;
  readonly legacy: LegacyConverter;
  readonly countUntitled: (kind: OfficeKind) => number;
}

/** The untitled document that the same file became before. */
export const convertedBefore = (registry: DocumentRegistry, path: string): DocumentRecord | undefined =>
  registry.all().find(doc => doc.convertedFrom === path && doc.filePath === null);

/** A document that isn't registered yet. `named` is the kind that the file's name promises. */
export async function convertLegacyDocument(
  { admission, blank, legacy, countUntitled }: Parts,
  path: string,
  named: OfficeKind,
  password?: string,
): Promise<DocumentRecord> {
  const { bytes: file, lease } = await admission.readAdmittedFile(path);
  try {
    const name = basename(path);
    // Packages of today also go by older names, with a password and without.
    const plain = await plainPackage(file, password, name);
    const isPackage = isZip(plain.bytes);
    if (isPackage) checkPackage(named, plain.bytes, path);
    const { kind, bytes, notice }: Converted = isPackage
      ? { kind: named, bytes: plain.bytes }
      : await legacy({ bytes: file, name });
    if (bytes !== file) admission.recheckPackage(lease, bytes);
    const { openPassword } = plain;
    const initial = { name, bytes, sourcePath: path, ...(openPassword ? { openPassword } : {}) };
    return {
      ...(await newDocument(kind, countUntitled(kind), blank, initial)),
      convertedFrom: path,
      memoryLease: lease,
      ...(notice ? { conversionNotice: notice } : {}),
    };
  } catch (error) {
    lease.release();
    throw error;
  }
}
