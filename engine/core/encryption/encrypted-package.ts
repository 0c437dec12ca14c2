// Documents with a password to open: encrypted packages in compound files.
import { CompoundFile, isCompoundFile } from '#core/compound-file/read.ts';
import { writeCompoundFile } from '#core/compound-file/write.ts';
import { decryptAgile, encryptAgile } from './agile.ts';
import { dataSpacesStreams } from './data-spaces.ts';
import { damagedEncryption, olderEncryption } from './errors.ts';
import { decryptStandard } from './standard.ts';

const infoStream = 'EncryptionInfo';
const packageStream = 'EncryptedPackage';

/** Whether the bytes are an encrypted package: false for a plain one and for a 97-2003 document. */
export function isEncryptedPackage(bytes: Uint8Array): boolean {
  if (!isCompoundFile(bytes)) return false;
  try {
    const file = new CompoundFile(bytes);
    return file.has(infoStream) && file.has(packageStream);
  } catch {
    return false;
  }
}

/**
 * The plain package. Fails with `IncorrectPasswordError` when the password doesn't open the file, and with a message
 * for the person when the file is damaged or encrypted in a way that isn't read.
 */
export async function decryptPackageWithPassword(bytes: Uint8Array, password: string): Promise<Uint8Array> {
  const file = new CompoundFile(bytes);
  const info = file.stream(infoStream);
  const stream = file.stream(packageStream);
  if (info === undefined || stream === undefined || info.length < 8) throw damagedEncryption();
  const [major, minor] = [info[0]! | (info[1]! << 8), info[2]! | (info[3]! << 8)];
  if (major === 4 && minor === 4) return decryptAgile(info, stream, password);
  if (major >= 2 && major <= 4 && minor === 2) return decryptStandard(info, stream, password);
  throw olderEncryption();
}

/** The encrypted file of a plain package. */
export async function encryptPackageWithPassword(bytes: Uint8Array, password: string): Promise<Uint8Array> {
  const { info, stream } = await encryptAgile(bytes, password);
  return writeCompoundFile({ ...dataSpacesStreams(), [infoStream]: info, [packageStream]: stream });
}
