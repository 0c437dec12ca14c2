// The pages of a Word document, for as long as it is shown or edited.
//
//   const pages = new WordPages(doc, measurer);
//   pages.layOut();                  // all of them; in slices: pages.layOut(() => performance.now() > deadline)
//   pages.scene(0)                   // what painters take
//   pages.update(edited);            // after an edit: the page that it touches is new at once
//   pages.layOut(enough);            // when idle: the pages behind it, until `isComplete`
//
// Documents that break words ask for `readyHyphenation` (text/hyphenation.ts) first, or are updated when it is there.
// `places/` tells where text stands on them.
import { sameContent, sameValues } from '#docx/equality/content-equality.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordSection } from '#docx/model/section.ts';
import { formatPageNumber } from '#docx/read/fields/page-fields.ts';
import { preparedDocument, type ViewOptions } from '#docx/views/prepared-document.ts';
import { withPictures } from '#painting/pictures/named-pictures.ts';
import type { Scene } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { KeptPages } from './edits/kept-pages.ts';
import { type OverlayParts, overlayItems, overlayParts } from './headers/overlays.ts';
import type { PageValues } from './headers/page-fields.ts';
import { StyleFinder } from './headers/style-finder.ts';
import type { LaidPage, PlacedItem } from './page.ts';
import { LayoutJob } from './pages/layout-job.ts';
import { firstPage, type LaidFrom, layoutPage } from './pages/layout-page.ts';
import { changeBars } from './paint/change-bars.ts';
import { holdsStory, pageScene } from './paint/page-scene.ts';
import { rulesBeforeShading } from './paint/rules-before-shading.ts';
import { StoryLayout } from './stories/story-layout.ts';
import { PRINT_GRID } from './tables/print-grid.ts';
import { hyphenationGeneration } from './text/hyphenation.ts';
import { ParagraphLines, sameLineSettings } from './text/paragraph-lines.ts';
import { createWordTextMeasurer, type WordMeasurer } from './text/word-measurer.ts';

/** A page with what surrounds its text, and the version of all pages at which that was last found to be right. */
interface ShownPage {
  readonly page: LaidPage;
  readonly parts: OverlayParts;
  readonly version: object;
}

/** An edit in the middle of a long table leaves it to `layOut` to come to its page. */
const PAGES_AT_ONCE = 3;

/** `measurer` must measure with the fonts that the pages are painted in. */
export class WordPages {
  readonly measure: WordMeasurer;
  #job: LayoutJob;
  #laid: LaidFrom[] = [];
  /** What an edit has left to take up, and the pages that are shown until others replace them. */
  #kept: KeptPages | undefined;
  #stale: readonly LaidFrom[] = [];
  #styles = new StyleFinder(0, index => this.#at(index).page);
  readonly #shown = new WeakMap<LaidPage, ShownPage>();
  #scenes = new WeakMap<LaidPage, Scene>();
  /** The page on which somebody edits bent text. */
  #straight: { readonly of: LaidPage; readonly story: string; readonly scene: Scene } | undefined;
  #document: WordDocumentModel;
  #view: ViewOptions;
  #hyphenation = hyphenationGeneration();

  constructor(doc: WordDocumentModel, measurer: TextMeasurer, view: ViewOptions = {}) {
    this.measure = createWordTextMeasurer(measurer);
    this.#document = doc;
    this.#view = view;
    const shown = preparedDocument(doc, view);
    this.#job = new LayoutJob(
      shown,
      new StoryLayout(new ParagraphLines(this.measure, shown), shown),
      view.locale,
    );
  }

  /** The document that was handed in. Lines hold its paragraphs as the view shows them, with the same sources. */
  get document(): WordDocumentModel {
    return this.#document;
  }

  /** How many pages there are. Until layout is complete, pages behind an edit are still shown as they were. */
  get count(): number {
    return this.isComplete ? this.#laid.length : Math.max(this.#laid.length, this.#stale.length);
  }

  /** Whether every page shows the document as it is now. */
  get isComplete(): boolean {
    return this.#laid.length > 0 && this.#laid.at(-1)!.next === undefined;
  }

  /** Lays out further pages until all are done, or `enough` says so, which is asked after each. */
  layOut(enough: () => boolean = () => false): void {
    if (this.isComplete) return;
    this.#layOutFurther(enough);
    if (this.isComplete) {
      this.#kept = undefined;
      this.#stale = [];
    }
    this.#turn();
  }

  #layOutFurther(enough: () => boolean): void {
    while (!this.isComplete) {
      const start = this.#laid.at(-1)?.next ?? firstPage(this.#job);
      const same = this.#kept?.from(start) ?? [];
      this.#laid.push(...same);
      if (same.length > 0) continue;
      this.#laid.push(layoutPage(this.#job, start));
      if (enough()) return;
    }
  }

  /**
   * Shows another version of the document, or the same one in another view. Pages that the edit doesn't reach stay the
   * same records; the first one that it does is laid out at once, the others by `layOut`.
   */
  update(edited: WordDocumentModel, view: ViewOptions = this.#view): void {
    const isSameView = sameContent(this.#view, view);
    // The bars beside changes belong to a view, not to the page.
    if (!isSameView) this.#scenes = new WeakMap();
    this.#document = edited;
    this.#view = view;
    const doc = preparedDocument(edited, view);
    const old = this.#job;
    const { stories } = old;
    const isSame = sameLineSettings(old.doc, doc) && this.#hyphenation === hyphenationGeneration();
    this.#hyphenation = hyphenationGeneration();
    this.#job = new LayoutJob(
      doc,
      isSame ? stories : new StoryLayout(new ParagraphLines(this.measure, doc), doc),
      view.locale,
    );
    this.#stale = [...this.#laid, ...this.#stale.slice(this.#laid.length)];
    // An edit of a text box also changes the paragraph that holds it; another view doesn't.
    const hasSameBoxes = isSameView || sameValues(old.doc.textBoxes, doc.textBoxes);
    this.#kept =
      isSame && hasSameBoxes
        ? new KeptPages(this.#laid, this.#kept?.further ?? [], old, this.#job)
        : undefined;
    this.#laid = [...(this.#kept?.before ?? [])];
    // The page in front of the edit may have to be done again for it; the edit's own page comes along at once.
    let left = PAGES_AT_ONCE;
    this.layOut(() => {
      const place = this.#laid.at(-1)!.next?.place;
      return --left === 0 || !place || (this.#kept?.holdsEdit(place) ?? place.block > 0);
    });
    this.#turn();
  }

  /** A page's width and height in points; asking doesn't lay out its header. */
  size(index: number): { readonly width: number; readonly height: number } {
    return this.#at(index).page;
  }

  /** A page with its header and footer. The same record as long as nothing on it changes. */
  page(index: number): LaidPage {
    const laid = this.#at(index);
    const known = this.#shown.get(laid.page);
    if (known?.version === this.#styles) return known.page;
    const section = this.#job.sections[laid.section] ?? laid.page.section;
    const body = section === laid.page.section ? laid.page : { ...laid.page, section };
    const values = this.#valuesOf(index, section);
    const parts = overlayParts(this.#job, body, values);
    const isSame = known !== undefined && sameValues(known.parts, parts);
    const page = isSame
      ? known.page
      : { ...body, items: [...overlayItems(this.#job, body, parts, values), ...body.items] };
    this.#shown.set(laid.page, { page, parts, version: this.#styles });
    return page;
  }

  /** The number of a page as its section writes it, with that of the chapter where that stands before it. */
  pageNumber(index: number): string {
    const { number, section } = this.page(index);
    return this.#styles.chapterOn(index, section) + formatPageNumber(number, section.pageNumberFormat);
  }

  /** Which of the document's sections a page began with. The page may still hold that section as it was. */
  sectionIndex(index: number): number {
    return this.#at(index).section;
  }

  /** How many pages the section of a page has. */
  sectionPages(index: number): number {
    const { section } = this.#at(index);
    return this.#laid.filter(laid => laid.section === section).length;
  }

  #at(index: number): LaidFrom {
    return (this.#laid[index] ?? this.#stale[index])!;
  }

  #valuesOf(index: number, section: WordSection): PageValues {
    const { page } = this.#at(index);
    const styles = this.#styles;
    const format = section.pageNumberFormat;
    return {
      number: page.number,
      total: this.count,
      ofSection: this.sectionPages(index),
      chapter: styles.chapterOn(index, section),
      textOf: reference => styles.textOn(index, reference),
      pageOf: bookmark => styles.pageOf(bookmark),
      ...(format && { format }),
    };
  }

  /** A new finder is a new version of the pages: whatever headers show is looked at again. */
  #turn(): void {
    this.#styles = new StyleFinder(this.count, index => this.#at(index).page);
  }

  /** What painters take. */
  scene(index: number): Scene {
    return withPictures(this.shownScene(index));
  }

  /**
   * The same record while nothing on the page changes. It has names for photos (`#painting/pictures/named-pictures.ts`).
   * Bent text shows straight while it is `edited`, the address of its story.
   */
  shownScene(index: number, edited?: string): Scene {
    const page = this.page(index);
    if (edited?.includes('/txbx/') && showsBent(page.items, edited)) {
      if (this.#straight?.of !== page || this.#straight.story !== edited)
        this.#straight = { of: page, story: edited, scene: this.#paint(page, undefined, edited) };
      return this.#straight.scene;
    }
    let scene = this.#scenes.get(page);
    if (!scene) this.#scenes.set(page, (scene = this.#paint(page)));
    return scene;
  }

  /** Nothing but these items of a page, where they stand on it. */
  partOf(index: number, items: readonly PlacedItem[]): Scene {
    const { width, height } = this.page(index);
    const page = { ...this.page(index), width, height, items };
    return withPictures(pageScene(page, this.measure, { diagnostics: [] }));
  }

  /** The page for paper and PDF files. */
  printedScene(index: number): Scene {
    const scene = withPictures(this.#paint(this.page(index), PRINT_GRID));
    const primitives = rulesBeforeShading(scene.primitives);
    return primitives === scene.primitives ? scene : { ...scene, primitives };
  }

  #paint(page: LaidPage, grid?: number, edited?: string): Scene {
    const { markup } = this.#view;
    const own = pageScene(page, this.measure, this.#document, grid, edited);
    const bars = markup ? changeBars(page, markup) : [];
    return bars.length > 0 ? { ...own, primitives: [...own.primitives, ...bars] } : own;
  }
}

/** Whether the story's text is bent where nobody edits it. */
const showsBent = (items: readonly PlacedItem[], story: string): boolean =>
  items.some(
    item => item.kind === 'frame' && ((item.bent && holdsStory(item, story)) || showsBent(item.items, story)),
  );

/** All pages of a document as scenes. */
export function layoutDocument(
  doc: WordDocumentModel,
  measurer: TextMeasurer,
  view?: ViewOptions,
): readonly Scene[] {
  const pages = new WordPages(doc, measurer, view);
  pages.layOut();
  return Array.from({ length: pages.count }, (_, index) => pages.scene(index));
}
