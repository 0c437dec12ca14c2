// The format painter: the look of one text goes to the text that is selected next.
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { CharacterLook } from '#pptx/deck-model/text.ts';
import { tr } from '#types/tr.ts';
import { changeCharacters, textLookOf } from './text-format.ts';
import { isCaret } from './text-range.ts';

export class FormatPainter {
  readonly #view: SlidesView;
  #copied: CharacterLook | undefined;

  constructor(view: SlidesView) {
    this.#view = view;
  }

  get isOn(): boolean {
    return this.#copied !== undefined;
  }

  /** Takes the look of what is selected, or forgets it. */
  toggle(): void {
    this.#copied = this.#copied ? undefined : textLookOf(this.#view)?.characters;
    this.#view.changed();
    this.#view.focusSlide();
  }

  /** The mouse has selected something else. */
  finish(): void {
    const copied = this.#copied;
    const open = this.#view.typing.open;
    if (!copied || (open && isCaret(open.range) && open.lines[open.range.focus.paragraph]!.text === ''))
      return;
    this.#copied = undefined;
    changeCharacters(this.#view, tr('Format Painter'), () => copied);
  }
}
