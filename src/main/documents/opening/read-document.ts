// Turns a file on disk into the state of an open document: read, unlocked, checked.
import { randomUUID } from 'node:crypto';
import { constants } from 'node:fs';
import { access, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { isUtf16 } from '#core/bytes/utf8-part.ts';
import { plainPackage } from '#main/documents/passwords/plain-package.ts';
import { looksLikeText } from '#main/documents/passwords/text-sniff.ts';
import { withPhotos } from '#main/documents/recovery/photos-beside.ts';
import { isRecoveryFile } from '#main/documents/recovery/recovery-names.ts';
import type { ReadContent } from '#main/documents/registry/disk-checks.ts';
import { type DocumentRecord, isStreamed } from '#main/documents/registry/document-record.ts';
import { driveOf, fileIdOf, stampOf } from '#main/documents/registry/file-stamp.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';
import { isDelimitedText } from '#shared/documents/file-kind.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice, type OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import type { Admission } from './admission.ts';
import { readTextOffThread } from './converting/office-convert.ts';
import type { Blank } from './new-document.ts';
import { checkPackage } from './package-checks.ts';
import type { DocumentRepair } from './repair-document.ts';
import { withoutStrayBytes } from './stray-bytes.ts';
import { checkWorkbookOpenMemory } from './workbook-memory.ts';
import { withoutWrongBits } from './wrong-bits.ts';

export interface Reading {
  readonly admission: Admission;
  /** How the person writes dates and numbers, as a BCP 47 tag. */
  readonly region: () => string;
  readonly repair?: DocumentRepair;
}

/** The content of a file as a document of this kind holds it. */
export async function readContent(
  { admission, region, repair }: Reading,
  kind: DocumentKind,
  path: string,
  password: string | undefined,
): Promise<ReadContent & { readonly boundedRows?: boolean }> {
  if (isStreamed(kind)) return { bytes: new Uint8Array() };
  const { bytes: file, lease } = await admission.readAdmittedFile(path, kind === 'pptx');
  try {
    if (!isOffice(kind)) {
      if (kind === 'text') checkText(file, basename(path));
      return { bytes: file, lease };
    }
    if (kind === 'xlsx' && isDelimitedText(path)) {
      const bytes = await readTextOffThread({ bytes: file, name: basename(path), locale: region() });
      admission.recheckPackage(lease, bytes);
      const boundedRows = checkWorkbookOpenMemory(bytes, basename(path));
      return { bytes, fileBytes: file, lease, ...(boundedRows ? { boundedRows } : {}) };
    }
    const own = withoutStrayBytes(file);
    const unlocked = await plainPackage(own, password, basename(path));
    const whole = await wholeCopy(path, own === file ? unlocked : { fileBytes: file, ...unlocked }, file);
    const bytes = repair ? await withoutWrongBits(kind, whole.bytes, repair) : whole.bytes;
    const plain = bytes === whole.bytes ? whole : { fileBytes: file, ...whole, bytes };
    checkPackage(kind, plain.bytes, path);
    const boundedRows = kind === 'xlsx' && checkWorkbookOpenMemory(plain.bytes, basename(path));
    if (plain.bytes !== file) admission.recheckPackage(lease, plain.bytes);
    return { ...plain, lease, ...(boundedRows ? { boundedRows } : {}) };
  } catch (error) {
    lease.release();
    throw error;
  }
}

/** People also look for lost work in the folder of copies against a crash, whose photos lie beside them. */
async function wholeCopy<Plain extends { readonly bytes: Uint8Array }>(
  path: string,
  plain: Plain,
  file: Uint8Array,
): Promise<Plain & { readonly fileBytes?: Uint8Array }> {
  if (!isRecoveryFile(path)) return plain;
  const { bytes } = await withPhotos(path, plain.bytes);
  return bytes === plain.bytes ? plain : { ...plain, bytes, fileBytes: file };
}

/** Other data would be shown as signs without sense, and a save could damage it. */
function checkText(file: Uint8Array, name: string): void {
  if (isUtf16(file) || looksLikeText(file)) return;
  throw new UserFacingError(
    tr('{name} can’t be opened as text: it holds other data. Open it in the program that made it.', { name }),
  );
}

/** File managers make new documents as files without a byte, and people expect those to open. */
const isNew = (kind: DocumentKind, path: string, size: bigint): kind is OfficeKind =>
  size === 0n && isOffice(kind) && !isDelimitedText(path) && !isRecoveryFile(path);

/** A document that isn't registered yet. Fails with what reading, unlocking or checking says. */
export async function readDocument(
  reading: Reading & { readonly blank: Blank },
  kind: DocumentKind,
  path: string,
  password?: string,
): Promise<DocumentRecord> {
  const file = await stat(path, { bigint: true });
  if (!file.isFile()) throw Object.assign(new Error(`${basename(path)} is not a file.`), { code: 'EISDIR' });
  const { lease, ...rest }: Awaited<ReturnType<typeof readContent>> = isNew(kind, path, file.size)
    ? { bytes: await reading.blank(kind), fileBytes: new Uint8Array() }
    : await readContent(reading, kind, path, password);
  return {
    docId: randomUUID(),
    kind,
    name: basename(path),
    filePath: path,
    revision: 0,
    dirty: false,
    ...rest,
    ...(lease ? { memoryLease: lease } : {}),
    stamp: stampOf(file),
    size: Number(file.size),
    fileId: fileIdOf(file),
    drive: await driveOf(path),
    writtenStamp: stampOf(file),
  };
}

/** Whether a save can go over the file. */
export const isWritable = (path: string): Promise<boolean> =>
  access(path, constants.W_OK).then(
    () => true,
    () => false,
  );
