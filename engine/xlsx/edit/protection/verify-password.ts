// Compares a password with what a file keeps of one.
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import { digestFor } from '#core/password-hash/digests.ts';
import { iteratedPasswordHashAsync } from '#core/password-hash/iterated.ts';
import { legacyPasswordHash } from '#core/password-hash/legacy.ts';
import { tr } from '#types/tr.ts';
import type { PasswordVerifier } from '#xlsx/model/sheet.ts';
import { ProtectionError } from './may-edit.ts';

/** More rounds would only keep people waiting. */
const mostRounds = 10_000_000;

/** Without a verifier there is no password, and everything matches. */
export async function verifyPassword(
  stored: PasswordVerifier | undefined,
  password: string,
): Promise<boolean> {
  if (!stored) return true;
  const { hashValue, algorithmName = 'SHA-512', saltValue = '', spinCount = 0, legacy } = stored;
  if (hashValue === undefined) {
    return legacy?.toUpperCase().padStart(4, '0') === legacyPasswordHash(password);
  }
  if (!digestFor(algorithmName)) {
    throw new ProtectionError(
      tr("Passwords hashed with {algorithm} can't be verified here.", { algorithm: algorithmName }),
    );
  }
  if (!Number.isInteger(spinCount) || spinCount < 0 || spinCount > mostRounds) {
    throw new ProtectionError(tr("This password's protection settings aren't valid."));
  }
  const hash = await iteratedPasswordHashAsync(password, fromBase64(saltValue), spinCount, algorithmName);
  return toBase64(hash) === hashValue.trim();
}
