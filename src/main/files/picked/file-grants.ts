// Which files the person has given to the application. Any other path that a page or a document names is read
// only after they agree.
import { realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, sep } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { isOnShare } from '#main/files/on-share.ts';
import { isTextList, readJsonState } from '#main/files/stores/json-state.ts';
import { inTime } from '#shell/desktop/in-time.ts';

const mostGrants = 20_000;

/** A file that isn't there may come back to its place: whoever asked for it is then not asked about it. */
const realPlace = (path: string) =>
  realpath(path)
    .catch(async () => join(await realpath(dirname(path)), basename(path)))
    .catch(() => undefined);
const realOrSame = (path: string) => realpath(path).catch(() => path);

export class FileGrants {
  readonly #file: string | undefined;
  #loading: Promise<Set<string>> | undefined;
  #recording: Promise<void> = Promise.resolve();
  #writing: Promise<void> = Promise.resolve();

  /** Without a file, what is given counts until the application ends. */
  constructor(file?: string) {
    this.#file = file;
  }

  grants(): Promise<Set<string>> {
    return (this.#loading ??= this.#load());
  }

  async holds(path: string): Promise<boolean> {
    await this.#recording;
    // A path on another machine is compared as it stands: asking about it would already reach that machine.
    const real = isOnShare(path) ? path : await inTime(path, realOrSame, path);
    return (await this.grants()).has(real);
  }

  /** Remembers paths that the person has just chosen, dropped or allowed. Never fails. */
  record(paths: readonly string[]): Promise<void> {
    this.#recording = this.#recording.then(async () => {
      const found = await Promise.all(paths.filter(isAbsolute).map(path => inTime(path, realPlace, path)));
      const grants = await this.grants();
      const before = grants.size;
      for (const path of found) if (path !== undefined) grants.add(path);
      if (grants.size > before) await this.#persist(grants);
    });
    return this.#recording;
  }

  /** What the person gave stays given in its new place, also when the folder around it moved. */
  async moved(from: string, to: string): Promise<void> {
    await this.#recording;
    const [old = from, now = to] = await Promise.all([from, to].map(path => inTime(path, realPlace, path)));
    const given = [...(await this.grants())].filter(path => path === old || path.startsWith(old + sep));
    await this.record(given.map(path => now + path.slice(old.length)));
  }

  #persist(grants: ReadonlySet<string>): Promise<void> {
    const file = this.#file;
    if (!file) return Promise.resolve();
    const text = JSON.stringify([...grants].slice(-mostGrants));
    this.#writing = this.#writing.then(() => writeAtomically(file, text, { mode: 0o600 })).catch(() => {});
    return this.#writing;
  }

  async #load(): Promise<Set<string>> {
    return new Set(this.#file ? ((await readJsonState(this.#file, isTextList)) ?? []) : []);
  }
}
