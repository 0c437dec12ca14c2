// New hashes for the protection of sheets and workbooks.
import { toBase64 } from '#core/bytes/base64.ts';
import { iteratedPasswordHashAsync } from './iterated.ts';

/** The four attributes of a protection element, in the order in which they are written. */
export interface ProtectionHash {
  readonly algorithmName: string;
  readonly hashValue: string;
  readonly saltValue: string;
  readonly spinCount: string;
}

const algorithm = 'SHA-512';
const spinCount = 100_000;

/** A new hash of a password under a new salt, in slices that leave the event loop its turns. */
export async function newPasswordHashAsync(password: string): Promise<ProtectionHash> {
  const salt = crypto.getRandomValues(new Uint8Array(16));
  const hash = await iteratedPasswordHashAsync(password, salt, spinCount, algorithm);
  return {
    algorithmName: algorithm,
    hashValue: toBase64(hash),
    saltValue: toBase64(salt),
    spinCount: String(spinCount),
  };
}
