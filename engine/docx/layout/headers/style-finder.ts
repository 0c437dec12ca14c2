// Finds what headers refer to: the text that stands nearest in a style, and the page of a bookmark.
import type { LaidPage } from '#docx/layout/page.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { StyleReference } from '#docx/model/run.ts';
import type { WordSection } from '#docx/model/section.ts';
import type { PageOf } from '#docx/read/fields/page-fields.ts';
import {
  matchesStyleReference,
  type ReferenceText,
  styleReferenceResult,
} from '#docx/read/fields/style-references.ts';

/** Good for one version of the pages; `body` gives a page without its header and footer. */
export class StyleFinder {
  readonly #count: number;
  readonly #body: (index: number) => LaidPage;
  readonly #matches = new Map<string, readonly WordParagraph[][]>();
  #marked: ReadonlyMap<string, LaidPage> | undefined;

  constructor(count: number, body: (index: number) => LaidPage) {
    this.#count = count;
    this.#body = body;
  }

  /** The first one on the page, or else the last before it, or else the first behind it. */
  textOn(page: number, reference: StyleReference): ReferenceText {
    const { fromBottom, notAfter } = reference;
    const pages = this.#paragraphs(reference);
    const own = fromBottom ? pages[page]?.at(-1) : pages[page]?.[0];
    const before =
      own ??
      pages
        .slice(0, page)
        .findLast(list => list.length > 0)
        ?.at(-1);
    const found = before ?? (notAfter ? undefined : pages.slice(page + 1).find(list => list.length > 0)?.[0]);
    return found && styleReferenceResult(found, reference, fromBottom);
  }

  /** The number of the chapter that the page stands in, and what divides it from the page's own. */
  chapterOn(page: number, { pageNumberChapter: chapter }: WordSection): string {
    if (!chapter?.styleIds.length) return '';
    const reference: StyleReference = {
      styleIds: chapter.styleIds,
      character: false,
      number: 'own',
      numberOnly: true,
      notAfter: true,
    };
    const number = this.textOn(page, reference);
    return number ? number + chapter.separator : '';
  }

  /** Where the bookmark's paragraph ends: "Page 2 of 5" counts up to a mark at the end of a text. */
  pageOf(bookmark: string): ReturnType<PageOf> {
    this.#marked ??= this.#findBookmarks();
    const page = this.#marked.get(bookmark.toLowerCase());
    return page && { number: page.number, format: page.section.pageNumberFormat };
  }

  #findBookmarks(): ReadonlyMap<string, LaidPage> {
    const found = new Map<string, LaidPage>();
    for (let at = 0; at < this.#count; at++) {
      const page = this.#body(at);
      for (const { placed, story } of pageLines(page))
        if (!story) for (const name of placed.paragraph.bookmarks ?? []) found.set(name.toLowerCase(), page);
    }
    return found;
  }

  /** The matching paragraphs that begin on each page. */
  #paragraphs(reference: StyleReference): readonly WordParagraph[][] {
    const key = JSON.stringify([reference.styleIds, reference.character]);
    let found = this.#matches.get(key);
    if (!found) {
      found = Array.from({ length: this.#count }, (_, page) =>
        pageLines(this.#body(page))
          .filter(
            ({ placed, story }) =>
              placed.first && !story && matchesStyleReference(placed.paragraph, reference),
          )
          .map(({ placed }) => placed.paragraph),
      );
      this.#matches.set(key, found);
    }
    return found;
  }
}
