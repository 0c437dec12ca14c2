// Packages that open with a password, until the core's own cipher stands.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export class IncorrectPasswordError extends Error {
  override name = 'IncorrectPasswordError';
}

const compoundFile = Buffer.from('d0cf11e0a1b11ae1', 'hex');

export function isEncryptedPackage(bytes: Uint8Array): boolean {
  // This is a view over the same memory, not a copy; offset and length keep it to these bytes
  // where the array is part of a larger buffer.
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  // Old binary Office files begin with the same signature, so the stream's name, which compound
  // files store in UTF-16, decides.
  return (
    file.subarray(0, 8).equals(compoundFile) && file.includes(Buffer.from('EncryptedPackage', 'utf16le'))
  );
}

export async function decryptPackageWithPassword(_bytes: Uint8Array, _password: string): Promise<Uint8Array> {
  throw new UserFacingError(tr('Files with a password to open can’t be read yet.'));
}

export async function encryptPackageWithPassword(_bytes: Uint8Array, _password: string): Promise<Uint8Array> {
  throw new UserFacingError(tr('Files with a password to open can’t be written yet.'));
}
