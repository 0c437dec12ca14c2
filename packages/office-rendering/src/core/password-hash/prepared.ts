// Hashes computed ahead, for editing commands that must not wait while they run.
import { toBase64 } from '#core/bytes/base64.ts';
import type { ProtectionHash } from './protection.ts';

export interface HashRequest {
  readonly password: string;
  readonly salt: Uint8Array;
  readonly spinCount: number;
  readonly algorithm: string;
}

/** What is ready while a command runs. */
export interface PreparedHashes {
  readonly hashes: ReadonlyMap<string, Uint8Array>;
  /** For each password the new protections made for it, to be taken one by one. */
  readonly fresh: ReadonlyMap<string, ProtectionHash[]>;
}

let current: PreparedHashes | undefined;

/** Runs a command with these hashes ready; they are gone once it returns. */
export function runPrepared<T>(prepared: PreparedHashes, run: () => T): T {
  const outer = current;
  current = prepared;
  try {
    return run();
  } finally {
    current = outer;
  }
}

/** The same text for equal requests. */
export function hashKey({ password, salt, spinCount, algorithm }: HashRequest): string {
  return JSON.stringify([password, toBase64(salt), spinCount, algorithm.toUpperCase().replaceAll('-', '')]);
}

/** The hash that was prepared for a request. */
export function preparedHash(request: HashRequest): Uint8Array | undefined {
  return current?.hashes.get(hashKey(request));
}

/** Takes a new protection that was prepared for a password. */
export function takeFresh(password: string): ProtectionHash | undefined {
  return current?.fresh.get(password)?.shift();
}
