// Headers, footers, notes and text boxes are opened where they stand on the page, and left for the text again.
import { caretAt } from '#docx/edit/document/positions.ts';
import { type StoryName, sameStory, storyOf } from '#docx/edit/document/story-name.ts';
import { addHeader, type HeaderOrFooter, headerStory } from '#docx/edit/sections/headers/edit-header.ts';
import type { HeaderPlace } from '#docx/edit/sections/headers/header-setup.ts';
import { type PageSetup, setUpPages } from '#docx/edit/sections/page-setup.ts';
import { sectionCount } from '#docx/edit/sections/section-properties.ts';
import { setUpPart } from '#docx/edit/sections/set-up-part.ts';
import { storyKind } from '#docx/layout/pages/page-box.ts';
import { pageLines, type StoryPlace } from '#docx/layout/places/page-lines.ts';
import { storyAt } from '#docx/layout/places/pointed-text.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { PagePoint } from '#pages/word/pages/page-stack.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/** The section, the selected text, all that follows the caret, or everything. */
export type SetupExtent = 'section' | 'selection' | 'following' | 'document';

export class WordStories {
  readonly #view: WordEditor;

  constructor(view: WordEditor) {
    this.#view = view;
  }

  get isBody(): boolean {
    return this.#view.session.document.story.address === BODY;
  }

  /** How pages name the open story; nothing for the body. */
  get place(): StoryPlace | undefined {
    const { address } = this.#view.session.document.story;
    if (address === BODY) return undefined;
    if (address === 'hdr') return { kind: 'header' };
    if (address === 'ftr') return { kind: 'footer' };
    return { kind: /\/txbx\/\d+$/.test(address) ? 'textBox' : 'note', address };
  }

  /** Opens what lies at a point: a story there, a header's or footer's place, or the text again. */
  openAt({ page, x, y }: PagePoint): boolean {
    const { pages } = this.#view.pages;
    const place = storyAt(pages, page, { x, y });
    const line = place && pageLines(pages.page(page)).find(each => isAt(each.story, place));
    if (line) return this.#open(storyOf(line.placed.paragraph.source), page);
    const side = this.sideAt({ page, x, y });
    if (side && this.#view.readOnly) return false;
    if (side) return this.#openHeaderOf(page, side);
    return !this.isBody && this.leave();
  }

  /** Whether a note is open, or a text box that belongs to the body and no header. */
  get isBesideBody(): boolean {
    const { story, model } = this.#view.session.document;
    return this.place?.kind === 'note' || (!this.isBody && story.part === model.part);
  }

  /** Whose place the point is in, above or below the text. */
  sideAt({ page, y }: PagePoint): HeaderOrFooter | undefined {
    const { section, height } = this.#view.pages.pages.page(page);
    return y < section.page.top ? 'header' : y > height - section.page.bottom ? 'footer' : undefined;
  }

  /** A click leads into the text: the view stays where it was made, and doesn't go to the place that was left. */
  leave(): boolean {
    let hasLeft = false;
    this.#view.pages.keepingSight(() => {
      hasLeft = this.close();
    });
    return hasLeft;
  }

  /** The header or footer that is open, by the page on which it is seen. */
  get header(): HeaderPlace | undefined {
    const { address } = this.#view.session.document.story;
    const side = address === 'hdr' ? 'header' : address === 'ftr' ? 'footer' : undefined;
    return side && this.headerOf(side);
  }

  /** What the page with the caret shows there, or would show. */
  headerOf(side: HeaderOrFooter): HeaderPlace {
    return { side, ...this.#turnOf(this.#view.caretPage) };
  }

  /** Changes pages: those of the selected sections, or of the open header, footer or note, unless more are meant. */
  setUpPages(name: string, setup: PageSetup, extent: SetupExtent = 'section'): void {
    const view = this.#view;
    const all = Array.from({ length: sectionCount(view.session.document) }, (_, index) => index);
    if (extent === 'document') view.editOnce(name, setUpPages(setup, all));
    else if (!this.isBody) view.editOnce(name, setUpPages(setup, [this.#turnOf(view.caretPage).section]));
    else if (extent === 'section') view.edit(name, setUpPages(setup));
    else view.editOnce(name, setUpPart(setup, extent === 'following'));
  }

  /** Opens the same header of the section before or after; `false` where there is none. */
  openBeside(by: 1 | -1): boolean {
    const { pages } = this.#view.pages;
    const open = this.header;
    if (!open) return false;
    this.#view.pages.layOutUntil(() => false);
    for (let page = this.#view.caretPage + by; page >= 0 && page < pages.count; page += by)
      if (this.#turnOf(page).section !== open.section) return this.#openHeaderOf(page, open.side);
    return false;
  }

  openHeader(side: HeaderOrFooter): void {
    this.#openHeaderOf(this.#view.caretPage, side);
  }

  close(): boolean {
    const { model } = this.#view.session.document;
    return this.#open({ part: model.part, address: BODY });
  }

  /** Opens a story with the caret behind its text, as for a note that was just made. */
  write(story: StoryName): void {
    this.#open(story);
    const { paragraphs } = this.#view.session.document;
    this.#view.select(caretAt(paragraphs.length - 1, paragraphs.at(-1)!.text.length));
  }

  #openHeaderOf(page: number, side: HeaderOrFooter): boolean {
    const view = this.#view;
    const { model } = view.session.document;
    const { section, kind } = this.#turnOf(page);
    if (!headerStory(model, section, side, kind)) {
      if (view.readOnly) return false;
      this.close();
      // No section before has one, or this one would show it: they all share the new one.
      view.editOnce(side === 'header' ? tr('Header') : tr('Footer'), addHeader(0, side, kind));
    }
    const story = headerStory(view.session.document.model, section, side, kind);
    return story !== undefined && this.#open(story, page);
  }

  #turnOf(page: number): Pick<HeaderPlace, 'section' | 'kind'> {
    const { pages } = this.#view.pages;
    const { model } = this.#view.session.document;
    return { section: pages.sectionIndex(page), kind: storyKind(model, pages.page(page)) };
  }

  #open(story: StoryName, page = this.#view.caretPage): boolean {
    const view = this.#view;
    // The same header is on many pages, and open on one of them.
    const isSeen = page === view.caretPage || story.address === BODY;
    if (sameStory(view.session.document.story, story) && isSeen) return false;
    view.session.openStory(story);
    view.lookAt(page);
    view.select(story.address === BODY ? view.selection : caretAt(0, 0));
    view.focus();
    // A note takes no comments, say, and the text does: the next key is for what is open now.
    view.tellFrame();
    return true;
  }
}

const isAt = (a: StoryPlace | undefined, b: StoryPlace) => a?.kind === b.kind && a.address === b.address;
