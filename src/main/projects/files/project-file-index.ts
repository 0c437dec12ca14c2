// The files of each project, kept for search: a list that grew old is given at once and read again meanwhile.
import {
  type PreparedTexts,
  preparedTexts,
  scorePrepared,
  searchTerms,
} from '#main/projects/chats/search-score.ts';
import { type ListedFile, listProjectFiles, WALK_LIMITS, type WalkLimits } from './list-files.ts';

export interface PreparedFile extends ListedFile {
  readonly texts: PreparedTexts;
}

export interface PreparedListing {
  readonly files: readonly PreparedFile[];
  readonly truncated: boolean;
}

interface Entry {
  readonly root: string;
  listing?: PreparedListing;
  readAt: number;
  reading?: Promise<PreparedListing>;
}

export interface FileIndexOptions {
  readonly now?: () => number;
  readonly maxAgeMs?: (id: string) => number;
  readonly limits?: WalkLimits;
}

export class ProjectFileIndex {
  readonly #entries = new Map<string, Entry>();
  readonly #options: Required<FileIndexOptions>;

  constructor({ now = Date.now, maxAgeMs = () => 60_000, limits = WALK_LIMITS }: FileIndexOptions = {}) {
    this.#options = { now, maxAgeMs, limits };
  }

  async files(id: string, root: string): Promise<PreparedListing> {
    let entry = this.#entries.get(id);
    if (entry?.root !== root) {
      entry = { root, readAt: 0 };
      this.#entries.set(id, entry);
    }
    if (!entry.listing) return this.#read(id, entry);
    if (this.#options.now() - entry.readAt > this.#options.maxAgeMs(id))
      void this.#read(id, entry).catch(() => {});
    return entry.listing;
  }

  invalidate(id: string): void {
    this.#entries.delete(id);
  }

  #read(id: string, entry: Entry): Promise<PreparedListing> {
    entry.reading ??= this.#list(id, entry).finally(() => {
      entry.reading = undefined;
    });
    return entry.reading;
  }

  async #list(id: string, entry: Entry): Promise<PreparedListing> {
    const began = this.#options.now();
    const { files, truncated } = await listProjectFiles(entry.root, this.#options.limits);
    const listing = { files: await prepared(files), truncated };
    if (this.#entries.get(id) === entry) {
      entry.listing = listing;
      entry.readAt = began;
    }
    return listing;
  }
}

const preparedAtOnce = 1000;

/** With a pause now and then, in which windows are answered. */
async function prepared(files: readonly ListedFile[]): Promise<readonly PreparedFile[]> {
  const ready: PreparedFile[] = [];
  for (const file of files) {
    if (ready.length % preparedAtOnce === 0) await new Promise(turn => setImmediate(turn));
    ready.push({ ...file, texts: preparedTexts([file.name, file.relPath]) });
  }
  return ready;
}

const byName = new Intl.Collator(undefined, { numeric: true }).compare;

/** The files that answer a typed search best. */
export function matchingFiles({ files }: PreparedListing, query: string, limit = 30): readonly ListedFile[] {
  const terms = searchTerms(query);
  if (terms.length === 0 || limit <= 0) return [];
  return files
    .map(file => ({ file, score: scorePrepared(terms, file.texts) }))
    .filter(({ score }) => score > 0)
    .sort((one, other) => other.score - one.score || byName(one.file.name, other.file.name))
    .slice(0, limit)
    .map(({ file: { texts: _, ...file } }) => file);
}
