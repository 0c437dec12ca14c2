// New hashes for the protection of sheets and workbooks.
import { toBase64 } from '#core/bytes/base64.ts';
import { iteratedPasswordHash, iteratedPasswordHashAsync } from './iterated.ts';
import { type HashRequest, hashKey, runPrepared, takeFresh } from './prepared.ts';

/** The four attributes of a protection element, in the order in which they are written. */
export interface ProtectionHash {
  readonly algorithmName: string;
  readonly hashValue: string;
  readonly saltValue: string;
  readonly spinCount: string;
}

const algorithm = 'SHA-512';
const spinCount = 100_000;

function protection(hash: Uint8Array, salt: Uint8Array): ProtectionHash {
  const [hashValue, saltValue] = [toBase64(hash), toBase64(salt)];
  return { algorithmName: algorithm, hashValue, saltValue, spinCount: String(spinCount) };
}

function newSalt(): Uint8Array {
  return crypto.getRandomValues(new Uint8Array(16));
}

/** A new hash of a password under a new salt; one prepared ahead is taken. */
export function newPasswordHash(password: string): ProtectionHash {
  const salt = newSalt();
  return takeFresh(password) ?? protection(iteratedPasswordHash(password, salt, spinCount, algorithm), salt);
}

/** As `newPasswordHash`, in slices that leave the event loop its turns. */
export async function newPasswordHashAsync(password: string): Promise<ProtectionHash> {
  const salt = newSalt();
  return protection(await iteratedPasswordHashAsync(password, salt, spinCount, algorithm), salt);
}

/**
 * Computes hashes in slices and then runs a command that finds them ready: those of `verify`, and one new protection
 * for each entry of `fresh`. What the command does after it has returned finds them no more.
 */
export async function withPreparedPasswordHashes<T>(
  requests: { readonly verify?: readonly HashRequest[]; readonly fresh?: readonly string[] },
  run: () => T,
): Promise<T> {
  const hashes = new Map<string, Uint8Array>();
  for (const request of requests.verify ?? []) {
    const key = hashKey(request);
    if (hashes.has(key)) continue;
    const { password, salt, spinCount: rounds, algorithm: digest } = request;
    hashes.set(key, await iteratedPasswordHashAsync(password, salt, rounds, digest));
  }
  const fresh = new Map<string, ProtectionHash[]>();
  for (const password of requests.fresh ?? []) {
    const made = await newPasswordHashAsync(password);
    fresh.set(password, [...(fresh.get(password) ?? []), made]);
  }
  return runPrepared({ hashes, fresh }, run);
}
