// A document in which letters are typed and timed: from the key to the page on which the letter stands, painted.
import { type Canvas, createCanvas } from '@napi-rs/canvas';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { isTextBox } from '#docx/edit/document/story-name.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { lineOffsets } from '#docx/layout/places/line-offsets.ts';
import { lineOf } from '#docx/layout/places/text-places.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';

/** What is typed: one endless word would stretch its table. */
const text = 'letter ';
/** So many letters go into a paragraph before another one gets some: pages differ in what stands on them. */
const IN_PARAGRAPH = 15;
const PARAGRAPHS = 8;
/** From one to the next, so that they are spread over the 73 paragraphs after which a long report has its next table. */
const STEP = 9;

export interface LetterTimes {
  /** Milliseconds until the letter is painted. */
  readonly typed: number;
  /** The painting of the same page alone. */
  readonly painted: number;
  /** Until all other pages are right again. */
  readonly followed: number;
}

export class TypedDocument {
  readonly session: WordEditorSession;
  readonly pages: WordPages;
  readonly #canvas: Canvas = createCanvas(1600, 2200);
  readonly #first: number;
  readonly #step: number;
  #letters = 0;

  /** Letters go into the middle of the text, or into the document's text box, of which only the beginning shows. */
  constructor(file: Uint8Array) {
    this.session = new WordEditorSession(parseDocx(file));
    this.pages = new WordPages(this.session.document.model, nodeMeasurer());
    this.pages.layOut();
    const box = storiesOf(this.session.document.model).find(isTextBox);
    if (box) this.session.openStory(box);
    this.#first = box ? 3 : this.session.document.paragraphCount >> 1;
    this.#step = box ? 2 : STEP;
  }

  type(): LetterTimes {
    const { session, pages } = this;
    const turn = Math.floor(this.#letters / IN_PARAGRAPH) % PARAGRAPHS;
    const at = this.#first + turn * this.#step;
    if (this.#letters % IN_PARAGRAPH === 0) session.select(caretAt(at, 0));
    const offset = session.selection.focus.offset + 1;
    const paragraph = { part: session.document.story.part, address: session.document.paragraph(at)!.id };
    const letter = text[this.#letters++ % text.length]!;

    const pressed = performance.now();
    session.run('Typing', replaceSelection(letter), { joins: 'typing' });
    pages.update(session.document.model);
    const page = this.#pageWith({ paragraph, offset });
    this.#paint(page);
    const typed = performance.now();
    this.#paint(page);
    const painted = performance.now();
    pages.layOut();
    const followed = performance.now();
    return { typed: typed - pressed, painted: painted - typed, followed: followed - painted };
  }

  /** Pages that an edit hasn't come to yet still show the text without the letter. */
  #pageWith(position: Parameters<typeof lineOf>[1]): number {
    const { pages } = this;
    for (;;) {
      const line = lineOf(pages, position, pages.count >> 1);
      if (line && lineOffsets(line.line.placed).to >= position.offset) return line.page;
      if (pages.isComplete)
        throw new Error(`no page shows the letter typed into ${position.paragraph.address}`);
      pages.layOut(() => true);
    }
  }

  #paint(page: number): void {
    const context = this.#canvas.getContext('2d');
    paintScene(context as unknown as PaintContext, this.pages.scene(page), 1.5);
    // The canvas draws once somebody looks.
    context.getImageData(0, 0, 1, 1);
  }
}

export const median = (times: readonly number[]): number =>
  times.toSorted((one, other) => one - other)[times.length >> 1]!;
