// Decides whether somebody who opens a document may change it.
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { isModifyPassword, modifyVerifier } from './modify-password.ts';

/** Tells the person which document asks for its password to modify, or that the last one was wrong. */
export class ModifyPasswordNeeded extends Error {
  override name = 'ModifyPasswordNeeded';
}

/** `password` is what the person typed, or null to look at the document only; nothing when nobody was asked yet. */
export async function opensOnlyToRead(
  { kind, bytes, name }: DocumentRecord,
  password: string | null | undefined,
): Promise<boolean> {
  const verifier = isOffice(kind) ? modifyVerifier(bytes, kind) : undefined;
  if (!isOffice(kind) || !verifier) return false;
  if (password === null) return true;
  const asked = tr('To change {name}, type its password to modify.', { name });
  if (password === undefined) throw new ModifyPasswordNeeded(asked);
  if (await isModifyPassword(verifier, kind, password)) return false;
  // Several documents may be asked for at once.
  const wrong = tr('The password is incorrect. Check that Caps Lock is off, then try again.');
  throw new ModifyPasswordNeeded(`${asked} ${wrong}`);
}
