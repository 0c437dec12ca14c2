// The damaged documents that took most time beyond what their originals take.
import { copyFileSync, mkdirSync, writeFileSync } from 'node:fs';
import { basename, extname, join } from 'node:path';

interface Slow {
  readonly original: string;
  readonly bytes: Uint8Array;
  readonly beyond: number;
}

export class SlowestDamages {
  readonly #most: number;
  readonly #timeOf: (file: string) => Promise<number>;
  readonly #known = new Map<string, Promise<number>>();
  readonly #slow = new Map<string, Slow[]>();

  /** Keeps so many of each kind; `timeOf` tells what an undamaged document takes. */
  constructor(most: number, timeOf: (file: string) => Promise<number>) {
    this.#most = most;
    this.#timeOf = timeOf;
  }

  async note(original: string, bytes: Uint8Array, seconds: number): Promise<void> {
    if (this.#most === 0) return;
    const known = this.#known.get(original) ?? this.#timeOf(original);
    this.#known.set(original, known);
    const beyond = seconds - (await known);
    const kind = extname(original).toLowerCase();
    const all = [...(this.#slow.get(kind) ?? []), { original, bytes, beyond }];
    this.#slow.set(kind, all.sort((one, other) => other.beyond - one.beyond).slice(0, this.#most));
  }

  /** Writes them into a folder, and their originals under the same names into `originals` there. */
  keepIn(folder: string): void {
    mkdirSync(join(folder, 'originals'), { recursive: true });
    for (const [at, { original, bytes, beyond }] of [...this.#slow.values()].flat().entries()) {
      const name = `${at + 1}-${basename(original)}`;
      writeFileSync(join(folder, name), bytes);
      copyFileSync(original, join(folder, 'originals', name));
      console.log(`${name}: ${beyond.toFixed(1)} s more than the original`);
    }
  }
}
