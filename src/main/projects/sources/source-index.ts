// The text of a project's source files, kept beside the application's data, a file for each source.
import { createHash } from 'node:crypto';
import { lstat, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { folded, searchTerms } from '#main/projects/chats/search-score.ts';
import { type Extraction, TransientReadError } from './extraction.ts';
import type { Segment } from './segments.ts';
import { snippet } from './snippet.ts';

/**
 * What is written to disk for a source: its segments, or the reason why there are none, with the
 * size and time by which a change is noticed.
 */
interface Entry {
  readonly path: string;
  readonly size: number;
  readonly mtimeMs: number;
  readonly segments?: readonly Segment[];
  /** Why it can't be searched. */
  readonly error?: string;
}

type Known = Pick<Entry, 'size' | 'mtimeMs' | 'error'>;

/**
 * `total` counts all matches, also those beyond the limit. `files` counts the files searched,
 * unreadable ones included. `pending` is handed through from the caller.
 */
export interface SourceHits {
  readonly total: number;
  readonly files: number;
  readonly hits: readonly { readonly file: string; readonly location: string; readonly snippet: string }[];
  readonly unreadable: readonly { readonly file: string; readonly error: string }[];
  readonly pending: number;
}

const usualHits = 20;
/** So much text stays in memory from one search to the next, in letters. */
const mostHeld = 30_000_000;
/** Changes with what is kept of a file. */
const version = 2;

/**
 * refresh() must run before search(): it fills #known, and without that a search finds nothing.
 * Segments are read from disk when a search needs them. Calls must not overlap, since refresh()
 * drops and rewrites what search() reads; ProjectSources runs them in turns for each project.
 */
export class SourceIndex {
  readonly #folder: string;
  readonly #extraction: Extraction;
  readonly #held = new Map<string, readonly Segment[]>();
  #heldLetters = 0;
  /** By project path; undefined until the folder was read. */
  #known: Map<string, Known> | undefined;

  constructor(folder: string, extraction: Extraction) {
    // Another version means another folder, so entries of an older form aren't read.
    this.#folder = join(folder, `v${version}`);
    this.#extraction = extraction;
  }

  #fileOf(path: string): string {
    // A hash makes one flat file name of a path with folders in it. It can't be turned back, which
    // is why the entry holds its path.
    return join(this.#folder, `${createHash('sha256').update(path).digest('hex').slice(0, 32)}.json`);
  }

  async #load(): Promise<Map<string, Known>> {
    const known = new Map<string, Known>();
    for (const name of await readdir(this.#folder).catch(() => [])) {
      const entry = await readEntry(join(this.#folder, name));
      if (entry) known.set(entry.path, entry);
    }
    return known;
  }

  /** Reads what changed among the files, until the deadline; answers how many are left. */
  async refresh(
    root: string,
    files: readonly string[],
    deadline: number,
    fileTimeoutMs: number,
    shouldYield: () => boolean = () => false,
  ): Promise<number> {
    this.#known ??= await this.#load();
    const paths = new Map(files.map(file => [relative(root, file).split(sep).join('/'), file]));
    // Comes before the deadline is looked at, so files that are gone leave the index even when no
    // time is left to read others.
    for (const path of this.#known.keys()) if (!paths.has(path)) await this.#forget(path);
    let pending = paths.size;
    for (const [path, file] of paths) {
      // The number left includes files not yet looked at, whether they changed or not.
      if (Date.now() >= deadline || shouldYield()) return pending;
      // With 5000 ms left and 10,000 allowed for a file, it gets 5000. With 300 left it still gets
      // 1000, so the deadline can be passed by the last file.
      await this.#bringUpToDate(path, file, Math.min(fileTimeoutMs, Math.max(1000, deadline - Date.now())));
      pending -= 1;
    }
    return 0;
  }

  async #forget(path: string): Promise<void> {
    this.#held.delete(path);
    this.#known!.delete(path);
    await rm(this.#fileOf(path), { force: true });
  }

  async #bringUpToDate(path: string, file: string, timeoutMs: number): Promise<void> {
    const now = await lstat(file).catch(() => undefined);
    const before = this.#known!.get(path);
    // Unchanged files cost one lstat. The size of -1 set after a transient failure matches no
    // file, so that one is tried at the next refresh; other errors, a timeout among them, stand
    // until size or time changes.
    if (!now || (before?.size === now.size && before.mtimeMs === now.mtimeMs)) return;
    // Taken before the reading: a file that changes meanwhile has another time at the next refresh
    // and is read again.
    const stamp = { path, size: now.size, mtimeMs: now.mtimeMs };
    try {
      await this.#keep({ ...stamp, segments: await this.#extraction.segments(file, timeoutMs) });
    } catch (error) {
      const { message } = error as Error;
      // Of a file that may be read the next time, nothing is kept.
      if (error instanceof TransientReadError)
        this.#known!.set(path, { size: -1, mtimeMs: 0, error: message });
      else await this.#keep({ ...stamp, error: message });
    }
  }

  async #keep(entry: Entry): Promise<void> {
    const { path, size, mtimeMs, error } = entry;
    // Held segments are dropped first, so that the next search reads the new ones from disk.
    this.#held.delete(path);
    await mkdir(this.#folder, { recursive: true });
    await writeFile(this.#fileOf(path), JSON.stringify(entry), { mode: 0o600 });
    this.#known!.set(path, { size, mtimeMs, ...(error !== undefined && { error }) });
  }

  async #segmentsOf(path: string): Promise<readonly Segment[]> {
    const held = this.#held.get(path);
    if (held) return held;
    const segments = (await readEntry(this.#fileOf(path)))?.segments ?? [];
    const letters = segments.reduce((sum, { text }) => sum + text.length, 0);
    // What doesn't fit is still answered, but read from disk again by the next search.
    if (this.#heldLetters + letters <= mostHeld) {
      this.#held.set(path, segments);
      this.#heldLetters += letters;
    }
    return segments;
  }

  /** Finds segments that hold every word; those with whole words first. `within`: a file, or a folder with all in it. */
  async search(
    query: string,
    { limit = usualHits, within = '' }: { readonly limit?: number; readonly within?: string },
    pending: number,
  ): Promise<SourceHits> {
    const terms = searchTerms(query);
    // "./Sources/deep/" becomes "Sources/deep". The slash added in the comparison below keeps
    // "Sources/deeper" out.
    const folder = within.replace(/^\.?\/|\/$/g, '');
    const isWithin = (path: string) => !folder || path === folder || path.startsWith(`${folder}/`);
    const searched = [...(this.#known ?? [])].filter(([path]) => isWithin(path));
    const found: { readonly file: string; readonly segment: Segment; readonly score: number }[] = [];
    for (const [file, { error }] of searched) {
      // A query without terms finds nothing, but the counts and the unreadable files are still
      // told.
      if (error !== undefined || terms.length === 0) continue;
      for (const segment of await this.#segmentsOf(file)) {
        const score = scoreOf(segment.text, terms);
        if (score > 0) found.push({ file, segment, score });
      }
    }
    // The sort is stable: equal scores stay in the order of files and of places in them.
    found.sort((one, other) => other.score - one.score);
    return {
      total: found.length,
      files: searched.length,
      hits: found.slice(0, limit).map(({ file, segment }) => ({
        file,
        location: segment.location,
        snippet: snippet(segment.text, terms[0]!),
      })),
      unreadable: searched.flatMap(([file, { error }]) => (error === undefined ? [] : [{ file, error }])),
      pending,
    };
  }
}

/** 0 unless all terms are there; each that is a word of its own counts. */
function scoreOf(text: string, terms: readonly string[]): number {
  const searched = folded(text);
  if (!terms.every(term => searched.includes(term))) return 0;
  const words = new Set(searched.match(/[\p{L}\p{N}]+/gu));
  // In "revenue twice" the term "revenue" scores 2, while "even", found only inside a word, scores
  // 1.
  return 1 + terms.filter(term => words.has(term)).length;
}

/**
 * A file that is missing or holds broken JSON counts as no entry; #load then leaves it out, and
 * the source is read again.
 */
async function readEntry(file: string): Promise<Entry | undefined> {
  try {
    const entry = JSON.parse(await readFile(file, 'utf8')) as Entry;
    return typeof entry.path === 'string' ? entry : undefined;
  } catch {
    return undefined;
  }
}
