// Which state of each document the model of a chat has seen. Its edits name places by numbers, so they are only right for
// the file that it read, or that its last edit left.
import { createHash } from 'node:crypto';
import { relative, sep } from 'node:path';
import { readBytes } from '#main/files/stores/read-bytes.ts';

/** From project path to the digest of the file. */
export type SeenStates = Readonly<Record<string, string>>;

const mostFiles = 50;

const digestOf = (file: Uint8Array) => createHash('sha256').update(file).digest('base64');

export class SeenFiles {
  readonly #root: string;
  /** The file that was seen last stands last. */
  readonly #seen: Map<string, string>;
  /** What the turn first read of documents that it hasn't written since. */
  readonly #firstRead = new Map<string, Uint8Array>();

  constructor(root: string, earlier: SeenStates = {}) {
    this.#root = root;
    this.#seen = new Map(Object.entries(earlier));
  }

  #nameOf(absolute: string): string {
    return relative(this.#root, absolute).split(sep).join('/');
  }

  /** The model knows the file as it is now, as it lies on the disk. */
  note(absolute: string, file: Uint8Array): void {
    const name = this.#nameOf(absolute);
    this.#seen.delete(name);
    this.#seen.set(name, digestOf(file));
  }

  /** The model reads a document, `bytes`, which lies on the disk as `file`. */
  noteRead(absolute: string, file: Uint8Array, bytes: Uint8Array): void {
    this.note(absolute, file);
    if (!this.#firstRead.has(absolute)) this.#firstRead.set(absolute, bytes);
  }

  /** The model's own change is on the disk. */
  noteWritten(absolute: string, file: Uint8Array): void {
    this.note(absolute, file);
    this.#firstRead.delete(absolute);
  }

  /** The document before the person went on with it beside the turn: what the turn finishes counts from there. */
  firstRead(absolute: string): Uint8Array | undefined {
    return this.#firstRead.get(absolute);
  }

  /** Fails when the model knows the file, but another state of it. */
  assertKnown(absolute: string, file: Uint8Array): void {
    const name = this.#nameOf(absolute);
    const seen = this.#seen.get(name);
    if (seen === undefined || seen === digestOf(file)) return;
    throw new Error(
      `${name} was changed since you read it, and its numbers may have moved. Read it again, then edit it. Nothing was changed.`,
    );
  }

  get states(): SeenStates {
    return Object.fromEntries([...this.#seen].slice(-mostFiles));
  }

  /** Says which files are others by now. */
  async changedNote(): Promise<string | undefined> {
    const names = await Promise.all(
      [...this.#seen].map(async ([name, seen]) => {
        const file = await readBytes(`${this.#root}${sep}${name}`).catch(() => undefined);
        return file && digestOf(file) === seen ? [] : [file ? name : `${name} (gone)`];
      }),
    );
    const changed = names.flat().join(', ');
    return changed
      ? `(These files were changed since you saw them last: ${changed}. Read them again before you rely on them.)`
      : undefined;
  }
}
