// The salted hash that Office repeats many thousand times, so that guessing passwords takes long.
import { concatBytes } from '@noble/hashes/utils.js';
import { inSlices } from '#core/bytes/slices.ts';
import { digestFor } from './digests.ts';

/** Whether each round digests the hash and then the counter (protection), or the counter first (encryption). */
export type RoundOrder = 'hash-first' | 'iterator-first';

const stepRounds = 500;

/**
 * The hash of a password as protection stores it, in slices that leave the event loop its turns. Fails for a digest
 * that isn't known.
 */
export async function iteratedPasswordHashAsync(
  password: string,
  salt: Uint8Array,
  spinCount: number,
  algorithm = 'SHA-512',
  order: RoundOrder = 'hash-first',
): Promise<Uint8Array> {
  const rounds = new Rounds(utf16(password), salt, algorithm, order);
  await inSlices(() => {
    rounds.run(Math.min(stepRounds, spinCount - rounds.done));
    return rounds.done < spinCount;
  });
  return rounds.hash;
}

/** The repeated digest of a salt and a secret, as far as it has got. */
export class Rounds {
  readonly #digest: (bytes: Uint8Array) => Uint8Array;
  readonly #input: Uint8Array;
  readonly #hashAt: number;
  readonly #counter: DataView;
  done = 0;

  constructor(secret: Uint8Array, salt: Uint8Array, algorithm: string, order: RoundOrder) {
    const digest = digestFor(algorithm);
    if (digest === undefined) throw new Error(`The hash ${algorithm} is not known`);
    this.#digest = digest;
    const first = digest(concatBytes(salt, secret));
    this.#input = new Uint8Array(first.length + 4);
    this.#hashAt = order === 'hash-first' ? 0 : 4;
    this.#counter = new DataView(this.#input.buffer, order === 'hash-first' ? first.length : 0, 4);
    this.#input.set(first, this.#hashAt);
  }

  run(rounds: number): void {
    for (const end = this.done + rounds; this.done < end; this.done++) {
      this.#counter.setUint32(0, this.done, true);
      this.#input.set(this.#digest(this.#input), this.#hashAt);
    }
  }

  get hash(): Uint8Array {
    return this.#input.slice(this.#hashAt, this.#hashAt + this.#input.length - 4);
  }
}

/** A text's bytes in UTF-16, the lower byte first. */
export function utf16(text: string): Uint8Array {
  const view = new DataView(new ArrayBuffer(text.length * 2));
  for (let at = 0; at < text.length; at++) view.setUint16(at * 2, text.charCodeAt(at), true);
  return new Uint8Array(view.buffer);
}
