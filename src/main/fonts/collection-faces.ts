// Faces cut out of collections, kept for the next window that asks: one can take megabytes to read.
import { stat } from 'node:fs/promises';
import { readCollectionFace } from './font-files.ts';

const mostBytes = 64 * 1024 * 1024;

interface KeptFace {
  readonly bytes: Promise<Uint8Array>;
  size: number;
}

export class CollectionFaces {
  /** The one that was asked for last stands last. */
  readonly #kept = new Map<string, KeptFace>();
  readonly #read: typeof readCollectionFace;
  #total = 0;
  /** One file is read after the other, however many windows ask. */
  #turn: Promise<unknown> = Promise.resolve();

  constructor(read = readCollectionFace) {
    this.#read = read;
  }

  /** A failed read isn't kept, so that the next request tries again. */
  async read(path: string, index: number): Promise<Uint8Array> {
    const { mtimeMs } = await stat(path);
    const key = `${path}#${index}:${mtimeMs}`;
    const known = this.#kept.get(key);
    const face = known ?? { bytes: this.#inTurn(() => this.#read(path, index)), size: 0 };
    this.#kept.delete(key);
    this.#kept.set(key, face);
    if (!known)
      void face.bytes.then(
        ({ length }) => this.#weigh(key, length),
        () => this.#kept.delete(key),
      );
    return face.bytes;
  }

  #inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = this.#turn.then(work, work);
    this.#turn = result.catch(() => undefined);
    return result;
  }

  #weigh(key: string, length: number): void {
    const face = this.#kept.get(key);
    if (!face) return;
    face.size = length;
    this.#total += length;
    for (const [other, { size }] of this.#kept) {
      if (this.#total <= mostBytes || other === key) return;
      this.#kept.delete(other);
      this.#total -= size;
    }
  }
}
