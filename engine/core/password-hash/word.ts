// The hash with which Word protects documents: it is made of the password's legacy key, not of the password.
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import { Rounds, utf16 } from './iterated.ts';
import { legacyPasswordKey } from './legacy.ts';

export interface WordPasswordHash {
  readonly hash: string;
  readonly salt: string;
  readonly spinCount: number;
}

/** A document's protection as stored; the algorithm stands there by name or by number. */
export interface StoredWordProtection {
  readonly hash?: string;
  readonly salt?: string;
  readonly spinCount?: number;
  readonly algorithmName?: string;
  readonly algorithmSid?: number;
}

const defaultSpinCount = 100_000;
const mostRounds = 500_000;

/** What Word hashes in the place of a password: its legacy key in hexadecimal digits, the lowest byte first. */
export function wordPasswordText(password: string): string {
  const key = legacyPasswordKey(password).toString(16).toUpperCase().padStart(8, '0');
  return key.replace(/(..)(..)(..)(..)/, '$4$3$2$1');
}

/** Word's protection hash in Base64; a new salt is made when none is given. Fails for more than 500000 rounds. */
export function wordPasswordHash(
  password: string,
  salt: Uint8Array = crypto.getRandomValues(new Uint8Array(16)),
  spinCount = defaultSpinCount,
  algorithm = 'SHA-512',
): WordPasswordHash {
  if (!Number.isInteger(spinCount) || spinCount < 0 || spinCount > mostRounds) {
    throw new Error("This document's password protection can't be checked here.");
  }
  const rounds = new Rounds(utf16(wordPasswordText(password)), salt, algorithm, 'hash-first');
  rounds.run(spinCount);
  return { hash: toBase64(rounds.hash), salt: toBase64(salt), spinCount };
}

/**
 * Whether a password lifts a document's protection. A protection without a hash asks for no password; one without a
 * salt was hashed without.
 */
export function passwordMatches(password: string, stored: StoredWordProtection): boolean {
  if (!stored.hash) return true;
  const algorithm = passwordAlgorithm(stored);
  if (algorithm === undefined) {
    throw new Error("This document's password protection uses a hash the editor can't check.");
  }
  const salt = fromBase64(stored.salt ?? '');
  return wordPasswordHash(password, salt, stored.spinCount, algorithm).hash === stored.hash;
}

const bySid: Readonly<Record<number, string>> = { 4: 'SHA-1', 14: 'SHA-512' };

function passwordAlgorithm({ algorithmName, algorithmSid }: StoredWordProtection): string | undefined {
  if (algorithmName === undefined) return bySid[algorithmSid ?? 14];
  return /^sha-?1$/i.test(algorithmName)
    ? 'SHA-1'
    : /^sha-?512$/i.test(algorithmName)
      ? 'SHA-512'
      : undefined;
}
