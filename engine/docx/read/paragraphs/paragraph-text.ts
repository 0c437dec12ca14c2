// Gathers the runs of one paragraph: text piles up until its look changes or an object follows.
import { type DrawingImage, inLinePlacement } from '#docx/model/drawing.ts';
import { OBJECT_CHARACTER, type WordTextRun } from '#docx/model/run.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import type { RunLook } from '#docx/read/runs/run-look.ts';

type RunFields = Partial<Omit<WordTextRun, 'text' | 'font' | 'source'>>;

export class ParagraphText {
  readonly runs: WordTextRun[] = [];
  readonly paragraph: SourceRef;
  /** The run element that is being read. */
  address: string;
  look: RunLook;
  /** What all runs of the element carry besides their look. */
  fields: RunFields = {};
  #pending = '';
  #length = 0;

  constructor(paragraph: SourceRef, look: RunLook) {
    this.paragraph = paragraph;
    this.address = paragraph.address;
    this.look = look;
  }

  /** How many characters the paragraph has so far; its list label doesn't count. */
  get length(): number {
    return this.#length + this.#pending.length;
  }

  add(text: string): void {
    this.#pending += text;
  }

  /** Makes runs of the text so far. */
  flush(): void {
    const text = this.#pending;
    if (text === '') return;
    this.#pending = '';
    for (const { text: piece, display, font, language } of this.look.pieces(text)) {
      this.#push({
        text: piece,
        font,
        source: this.source(),
        ...this.look.fields,
        ...(display !== undefined && { display }),
        ...(language && { language }),
        ...this.fields,
      });
    }
  }

  source(address = this.address): SourceRef {
    return { part: this.paragraph.part, address, offset: this.#length };
  }

  #push(run: WordTextRun): void {
    this.runs.push(run);
    this.#length += run.text.length;
  }

  /** A run of its own with fields of its own; one U+FFFC unless `text` says otherwise. */
  object(fields: RunFields & { readonly text?: string }, address = this.address): WordTextRun {
    this.flush();
    const run: WordTextRun = {
      text: OBJECT_CHARACTER,
      font: this.look.font,
      source: this.source(address),
      ...this.look.fields,
      ...this.fields,
      ...fields,
    };
    this.#push(run);
    return run;
  }

  /** The character of an object in the line. The image it shows keeps its place even where it draws nothing. */
  objectCharacter(width = 0, height = 0, textBoxId?: string, dataUri = ''): DrawingImage {
    this.flush();
    const image: DrawingImage = {
      dataUri,
      width,
      height,
      source: this.source(),
      anchorParagraph: this.paragraph,
      inline: true,
      behindText: false,
      ...inLinePlacement,
      ...(textBoxId !== undefined && { textBoxId }),
    };
    this.object({ advance: width, inlineImage: image });
    return image;
  }
}
