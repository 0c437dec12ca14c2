// The streams of a file of the 97-2003 formats, by their names in any case: some programs write them in capitals.
import { type CompoundEntry, CompoundFile } from '#core/compound-file/read.ts';
import { writeCompoundFile } from '#core/compound-file/write.ts';

export class Streams {
  readonly #file: CompoundFile;
  /** Paths as they are stored, by their names in capitals. */
  readonly #paths: ReadonlyMap<string, string>;
  readonly #folder: string;

  /** Fails when the bytes are no compound file, or its directory is damaged. */
  constructor(file: Uint8Array | CompoundFile, folder = '') {
    this.#file = file instanceof CompoundFile ? file : new CompoundFile(file);
    this.#paths = new Map([...this.#file.entries.keys()].map(path => [path.toUpperCase(), path]));
    this.#folder = folder.toUpperCase();
  }

  /** The bytes of a stream; its path is joined with "/". Fewer than were stored when the file is cut short. */
  read(path: string): Uint8Array | undefined {
    const stored = this.#paths.get(this.#folder + path.toUpperCase());
    return stored === undefined ? undefined : this.#file.stream(stored);
  }

  has(path: string): boolean {
    const stored = this.#paths.get(this.#folder + path.toUpperCase());
    return stored !== undefined && this.#file.has(stored);
  }

  /** What lies in a storage, as if it were a file of its own; nothing when there is no such storage. */
  within(storage: string): Streams | undefined {
    const path = this.#folder + storage.toUpperCase();
    const stored = this.#paths.get(path);
    const isStorage = stored !== undefined && this.#file.entries.get(stored)?.kind === 'storage';
    return isStorage ? new Streams(this.#file, `${path}/`) : undefined;
  }

  /** A storage with all that lies in it as a file of its own, as programs keep the objects that they put into others. */
  fileOf(storage: string): Uint8Array | undefined {
    const path = this.#paths.get(this.#folder + storage.toUpperCase());
    const top = path === undefined ? undefined : this.#file.entries.get(path);
    if (top?.kind !== 'storage') return undefined;
    const inside = [...this.#file.entries.values()].filter(entry => entry.path.startsWith(`${top.path}/`));
    const named = <Value>(kind: 'storage' | 'stream', read: (entry: CompoundEntry) => Value) =>
      inside
        .filter(entry => entry.kind === kind)
        .map(entry => [entry.path.slice(top.path.length + 1), read(entry)] as const);
    return writeCompoundFile(
      Object.fromEntries(named('stream', ({ path }) => this.#file.stream(path)!)),
      Object.fromEntries([['', top.program], ...named('storage', ({ program }) => program)]),
    );
  }

  /** The names of the streams and storages that lie here, as they are stored. */
  names(): readonly string[] {
    return [...this.#paths]
      .filter(([path]) => path.startsWith(this.#folder) && !path.includes('/', this.#folder.length))
      .map(([, stored]) => stored.slice(this.#folder.length));
  }
}
