// Turns a file that may be encrypted into the package that the editors work on.
import { decryptPackageWithPassword, isEncryptedPackage } from '#core/encryption/encrypted-package.ts';
import { IncorrectPasswordError } from '#core/encryption/errors.ts';
import { tr } from '#types/tr.ts';

export class PasswordRequiredError extends Error {
  override name = 'PasswordRequiredError';
}

export interface PlainPackage {
  readonly bytes: Uint8Array;
  /** Only for a file that was encrypted: its own bytes, and the password that opened it. */
  readonly fileBytes?: Uint8Array;
  readonly openPassword?: string;
}

/** The password of a file that is read again and again while a document is open. */
export interface HeldPassword {
  password?: string;
}

/** A plain file is its own package, whatever password was given. */
export async function plainPackage(
  fileBytes: Uint8Array,
  password: string | undefined,
  name: string,
): Promise<PlainPackage> {
  if (!isEncryptedPackage(fileBytes)) return { bytes: fileBytes };
  if (!password) throw new PasswordRequiredError(tr('{name} is password-protected.', { name }));
  const plain = await decryptPackageWithPassword(fileBytes, password);
  // The package goes on alone: a view would keep the whole decrypted stream.
  const bytes = plain.byteLength === plain.buffer.byteLength ? plain : plain.slice();
  return { bytes, fileBytes, openPassword: password };
}

/**
 * The same, asking for the password as often as needed; nothing when the person gives up. `held` is tried first,
 * and its failure isn't told as a mistake in typing.
 */
export async function unlockPackage(
  fileBytes: Uint8Array,
  name: string,
  held: string | undefined,
  ask: (incorrect: boolean) => Promise<string | null>,
): Promise<PlainPackage | null> {
  if (!isEncryptedPackage(fileBytes)) return { bytes: fileBytes };
  let password = held;
  let incorrect = false;
  for (;;) {
    try {
      if (password) return await plainPackage(fileBytes, password, name);
    } catch (error) {
      if (!(error instanceof IncorrectPasswordError)) throw error;
    }
    const typed = await ask(incorrect);
    if (typed === null) return null;
    password = typed;
    incorrect = true;
  }
}
