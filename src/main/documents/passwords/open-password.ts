// Sets the passwords to open and to modify a document's file, and reads locked files for the agent's tools.
import { basename } from 'node:path';
import { isEncryptedPackage } from '#core/encryption/encrypted-package.ts';
import { IncorrectPasswordError } from '#core/encryption/errors.ts';
import type { Desk } from '#main/documents/registry/desk.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { fileKindOf } from '#shared/documents/file-kind.ts';
import { UserFacingError } from '#types/errors.ts';
import { isOffice, type OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { modifyVerifier, newModifyVerifier } from './modify-password.ts';
import { isPassword } from './password-prompts.ts';
import { plainPackage } from './plain-package.ts';

/**
 * The next save writes the file with this password; an empty text takes it away. Kept versions still hold the
 * plain file, which the page's dialog tells.
 */
export function setOpenPassword(desk: Pick<Desk, 'happened'>, doc: DocumentRecord, password: unknown): void {
  assertPossible(doc, password);
  doc.openPassword = password || undefined;
  // Copies were kept without it.
  if (password) desk.happened.workSettled.emit({ docId: doc.docId });
  noteNewPassword(desk, doc);
}

/** The next save writes what tells this password to modify; an empty text takes it away. */
export async function setModifyPassword(
  desk: Pick<Desk, 'happened'>,
  doc: DocumentRecord,
  password: unknown,
): Promise<void> {
  assertPossible(doc, password);
  if (doc.isOnlyRead) {
    throw new UserFacingError(tr('To change the password to modify, open the document with it first.'));
  }
  doc.newModifyVerifier = password ? await newModifyVerifier(doc.kind as OfficeKind, password) : null;
  noteNewPassword(desk, doc);
}

function assertPossible(doc: DocumentRecord, password: unknown): asserts password is string {
  if (!isOffice(doc.kind)) throw new Error('No Office document is open.');
  if (!isPassword(password)) throw new Error('A password can be up to 255 characters.');
}

function noteNewPassword(desk: Pick<Desk, 'happened'>, doc: DocumentRecord): void {
  doc.passwordGeneration = (doc.passwordGeneration ?? 0) + 1;
  doc.dirty = doc.beganUnsaved = true;
  desk.happened.unsavedChanged.emit();
}

/**
 * An Office file as the agent's tools read it: with the password of the document open from it, or the one with which the
 * agent wrote it, never by asking. `file` is what lies on disk.
 */
export async function readOfficePackage(
  desk: Pick<Desk, 'registry'>,
  filePath: string,
  written?: string,
): Promise<{ readonly bytes: Uint8Array; readonly file: Uint8Array; readonly openPassword?: string }> {
  const file = await readBytes(filePath);
  if (!isEncryptedPackage(file)) return { bytes: file, file };
  const name = basename(filePath);
  const open = desk.registry.byPath(filePath);
  const password = open ? open.openPassword : written;
  if (!open && password === undefined) {
    throw new Error(
      `${name} is password-protected. Ask the user to open it in kestro with its password, then try again.`,
    );
  }
  try {
    const { bytes, openPassword } = await plainPackage(file, password, name);
    return { bytes, file, ...(openPassword ? { openPassword } : {}) };
  } catch (error) {
    if (!(error instanceof IncorrectPasswordError)) throw error;
    throw new Error(
      `${name} was saved with another password to open than the one it is open with. Ask the user to open it again, then try again.`,
      { cause: error },
    );
  }
}

/** Fails where only its password to modify lets somebody change the file, and no window has been given it. */
export function assertModifiable(
  desk: Pick<Desk, 'registry'>,
  filePath: string,
  plainBytes: Uint8Array,
): void {
  const kind = fileKindOf(filePath);
  // Delimited text counts as a workbook, but is no package.
  const isPackage = plainBytes[0] === 0x50 && plainBytes[1] === 0x4b;
  if (!isOffice(kind) || !isPackage || !modifyVerifier(plainBytes, kind)) return;
  const open = desk.registry.byPath(filePath);
  if (open && !open.isOnlyRead) return;
  throw new Error(
    `${basename(filePath)} can only be changed with its password to modify. Ask the user to open it in kestro with that password, then try again.`,
  );
}
