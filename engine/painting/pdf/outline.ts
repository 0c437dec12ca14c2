// The bookmarks of a PDF: a document's headings and where they stand on the printed pages.
import type { Scene } from '#types/scene.ts';

export interface Bookmark {
  readonly title: string;
  /** From 1 to 9. */
  readonly level: number;
  /** Counted from 0. */
  readonly page: number;
  /** Scene units from the page's top edge. */
  readonly top: number;
}

export interface Heading {
  /** The address that the heading's text primitives carry, or one above theirs. */
  readonly address: string;
  readonly text: string;
  readonly level: number;
}

const mostBookmarks = 10_000;
const longestText = 4096;

/** A bookmark for each heading that is painted, at its first visible text. Pages are shown to it in their order. */
export class HeadingSearch {
  readonly #headings: readonly Heading[];
  readonly #wanted: ReadonlyMap<string, Heading>;
  readonly #found = new Map<Heading, Bookmark>();

  constructor(headings: readonly Heading[]) {
    this.#headings = headings;
    this.#wanted = new Map(headings.map(heading => [heading.address, heading]));
  }

  look(scene: Pick<Scene, 'primitives'>, page: number): void {
    if (this.#wanted.size === 0) return;
    for (const item of scene.primitives) {
      const heading = item.kind === 'text' && this.#around(item.source?.address ?? '');
      if (!heading || this.#found.has(heading) || !item.text.trim() || !Number.isFinite(item.y)) continue;
      const top = Math.max(0, item.y - (item.font.size || 12));
      this.#found.set(heading, { title: heading.text, level: heading.level, page, top });
    }
  }

  #around(address: string): Heading | undefined {
    for (let at = address; at !== ''; at = at.slice(0, Math.max(0, at.lastIndexOf('/')))) {
      const heading = this.#wanted.get(at);
      if (heading) return heading;
    }
    return undefined;
  }

  /** In the headings' order; those that no page shows are left out. */
  bookmarks(): Bookmark[] {
    return this.#headings.flatMap(heading => this.#found.get(heading) ?? []);
  }
}

/** The bookmarks on the pages that are printed: scene numbers from 1, in their order. */
export function outlineOnPages(bookmarks: readonly Bookmark[], pages?: readonly number[]): Bookmark[] {
  if (!pages) return [...bookmarks];
  return bookmarks.flatMap(bookmark => {
    const page = pages.indexOf(bookmark.page + 1);
    return page < 0 ? [] : [{ ...bookmark, page }];
  });
}

const isWhole = (value: unknown, least: number, most = Number.MAX_SAFE_INTEGER) =>
  Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most;

/** Whether a page sent bookmarks that a PDF can hold. */
export function isPdfOutline(value: unknown): value is readonly Bookmark[] {
  return (
    Array.isArray(value) &&
    value.length <= mostBookmarks &&
    value.every(
      entry =>
        typeof entry?.title === 'string' &&
        entry.title.length <= longestText &&
        isWhole(entry.level, 1, 9) &&
        isWhole(entry.page, 0) &&
        Number.isFinite(entry.top),
    )
  );
}
