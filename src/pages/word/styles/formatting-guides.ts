// Marks on the pages that tell what was formatted how: a bar beside each paragraph in the color of its style, and a
// shade under text that was formatted by hand.

import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { formattingGuide } from '#docx/edit/format/own-format.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { selectionBoxes } from '#docx/layout/places/text-places.ts';
import type { PageMark } from '#pages/word/pages/page-view.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';

const byHand = '#e9dcf5';
const bar = { width: 3, away: 8 };

export class FormattingGuides {
  readonly #view: WordEditor;
  #isShown = false;

  constructor(view: WordEditor) {
    this.#view = view;
  }

  get isShown(): boolean {
    return this.#isShown;
  }

  show(on: boolean): void {
    this.#isShown = on;
    this.#view.pages.surface.repaint();
    this.#view.tellFrameSoon();
  }

  marks(page: number): readonly PageMark[] {
    if (!this.#isShown) return [];
    const { session, pages } = this.#view;
    const { document } = session;
    const usual = stylesOf(document.model).defaultParagraphStyle;
    const texts = new Set<object>();
    return pageLines(pages.pages.page(page)).flatMap(({ placed, x, y }) => {
      const { source } = placed.paragraph;
      const index = source.part === document.story.part ? document.indexOf(source.address) : undefined;
      if (index === undefined) return [];
      const guide = formattingGuide(document.paragraph(index)!.node);
      const beside: PageMark = {
        x: x - bar.away,
        y,
        width: bar.width,
        height: placed.line.shown,
        color: styleColor(guide.style ?? usual ?? ''),
      };
      if (texts.has(source)) return [beside];
      texts.add(source);
      const formatted = guide.texts.flatMap(({ from, to }) =>
        selectionBoxes(pages.pages, page, source, from, to).map(box => ({ ...box, color: byHand })),
      );
      return [beside, ...formatted];
    });
  }
}

/** The same color for the same style; neighbors in a list of styles differ well. */
export function styleColor(id: string): string {
  let hash = 7;
  for (const letter of id) hash = (hash * 31 + letter.codePointAt(0)!) % 360;
  return `hsl(${(hash * 137) % 360} 65% 55%)`;
}
