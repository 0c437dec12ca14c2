// The pages of a Word document, for as long as it is shown or edited.
//
//   const pages = new WordPages(doc, measurer);
//   pages.layOut();                        // all of them; or in slices: pages.layOut(() => clock() > deadline)
//   pages.scene(0)                         // what painters take
//   pages.update(edited);                  // after an edit: lays out what it reaches, keeps all other pages
//
// `places/` tells where text stands on them.
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { Scene } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { LaidPage } from './page.ts';
import { LayoutJob } from './pages/layout-job.ts';
import { firstPage, type LaidFrom, layoutPage } from './pages/layout-page.ts';
import { pageOverlays } from './pages/overlays.ts';
import { pageScene } from './paint/page-scene.ts';
import { StoryLayout } from './stories/story-layout.ts';
import { ParagraphLines } from './text/paragraph-lines.ts';
import { createWordTextMeasurer, type WordMeasurer } from './text/word-measurer.ts';

/** `measurer` must measure with the fonts that the pages are painted in. */
export class WordPages {
  readonly measure: WordMeasurer;
  #job: LayoutJob;
  #laid: LaidFrom[] = [];
  #shown = new WeakMap<LaidPage, { readonly page: LaidPage; readonly total: number }>();
  readonly #scenes = new WeakMap<LaidPage, Scene>();

  constructor(doc: WordDocumentModel, measurer: TextMeasurer) {
    this.measure = createWordTextMeasurer(measurer);
    this.#job = new LayoutJob(doc, new StoryLayout(new ParagraphLines(this.measure, doc), doc));
  }

  get document(): WordDocumentModel {
    return this.#job.doc;
  }

  /** How many pages are laid out by now. */
  get count(): number {
    return this.#laid.length;
  }

  /** Whether these are all pages of the document. */
  get isComplete(): boolean {
    return this.#laid.length > 0 && this.#laid.at(-1)!.next === undefined;
  }

  /** Lays out further pages until all are there, or `enough` says so, which is asked after each. */
  layOut(enough: () => boolean = () => false): void {
    while (!this.isComplete) {
      const last = this.#laid.at(-1);
      this.#laid.push(layoutPage(this.#job, last?.next ?? firstPage(this.#job)));
      if (enough()) return;
    }
  }

  /** Shows another version of the document; pages that it doesn't change stay the same records. */
  update(doc: WordDocumentModel): void {
    this.#job = new LayoutJob(doc, this.#job.stories);
    this.#laid = [];
    this.layOut();
  }

  /** A page with its header and footer. The same record as long as nothing on it changes. */
  page(index: number): LaidPage {
    const { page: body } = this.#laid[index]!;
    const total = this.count;
    const known = this.#shown.get(body);
    if (known?.total === total) return known.page;
    const overlays = pageOverlays(this.#job, body, { total, ofSection: () => this.#pagesOfSection(body) });
    const page = { ...body, items: [...overlays, ...body.items] };
    this.#shown.set(body, { page, total });
    return page;
  }

  #pagesOfSection({ section }: LaidPage): number {
    return this.#laid.filter(laid => laid.page.section === section).length;
  }

  scene(index: number): Scene {
    const page = this.page(index);
    let scene = this.#scenes.get(page);
    if (!scene) this.#scenes.set(page, (scene = pageScene(page, this.measure)));
    return scene;
  }
}

/** All pages of a document as scenes. */
export function layoutDocument(doc: WordDocumentModel, measurer: TextMeasurer): readonly Scene[] {
  const pages = new WordPages(doc, measurer);
  pages.layOut();
  return Array.from({ length: pages.count }, (_, index) => pages.scene(index));
}
