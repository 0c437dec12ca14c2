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

  /**
   * A new id, or a known id with another root, gets a fresh entry, so its first search waits for
   * the walk. Later searches get the kept list at once, even while a newer one is being read.
   */
  async files(id: string, root: string): Promise<PreparedListing> {
    let entry = this.#entries.get(id);
    if (entry?.root !== root) {
      entry = { root, readAt: 0 };
      this.#entries.set(id, entry);
    }
    if (!entry.listing) return this.#read(id, entry);
    // With the default of 60,000 ms, a list read 61 seconds ago is still returned, and the next
    // search gets the new one if it is ready. If the reading fails, `readAt` stays old, so the
    // next search tries again.
    if (this.#options.now() - entry.readAt > this.#options.maxAgeMs(id))
      void this.#read(id, entry).catch(() => {});
    return entry.listing;
  }

  /**
   * A walk still running for the dropped entry answers those who wait for it, but `#list` no
   * longer keeps its result.
   */
  invalidate(id: string): void {
    this.#entries.delete(id);
  }

  /**
   * Searches that come during a walk share its promise; clearing it afterwards, also on failure,
   * lets a later call read again.
   */
  #read(id: string, entry: Entry): Promise<PreparedListing> {
    entry.reading ??= this.#list(id, entry).finally(() => {
      entry.reading = undefined;
    });
    return entry.reading;
  }

  async #list(id: string, entry: Entry): Promise<PreparedListing> {
    // Age counts from the start of the walk, since files may change behind it.
    const began = this.#options.now();
    const { files, truncated } = await listProjectFiles(entry.root, this.#options.limits);
    const listing = { files: files.map(prepared), truncated };
    if (this.#entries.get(id) === entry) {
      entry.listing = listing;
      entry.readAt = began;
    }
    return listing;
  }
}

const prepared = ({ name, path, relPath }: ListedFile): PreparedFile => ({
  name,
  path,
  relPath,
  texts: preparedTexts([name, relPath]),
});

const byName = new Intl.Collator(undefined, { numeric: true }).compare;

interface Match {
  readonly file: PreparedFile;
  readonly score: number;
}

const compared = (one: Match, other: Match) =>
  other.score - one.score || byName(one.file.name, other.file.name);

/** The files that answer a typed search best. */
export function matchingFiles({ files }: PreparedListing, query: string, limit = 30): readonly ListedFile[] {
  const terms = searchTerms(query);
  if (terms.length === 0 || limit <= 0) return [];
  const best: Match[] = [];
  for (const file of files) {
    const match = { file, score: scorePrepared(terms, file.texts) };
    const isFull = best.length === limit;
    // `best` stays sorted and never exceeds `limit`; on a full tie the earlier file keeps its
    // place.
    if (match.score === 0 || (isFull && compared(best.at(-1)!, match) <= 0)) continue;
    // With limit 2 and scores 1 and 0.5, a 0.75 goes in at index 1 and the 0.5 drops out.
    const at = best.findLastIndex(other => compared(other, match) <= 0) + 1;
    best.splice(at, 0, match);
    if (isFull) best.pop();
  }
  return best.map(({ file: { texts: _, ...file } }) => file);
}
