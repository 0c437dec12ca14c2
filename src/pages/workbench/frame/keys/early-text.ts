// Input methods and dead keys write into fields alone: an unseen one has the keyboard while a document is on its way.
import { tr } from '#types/tr.ts';

const name = 'early-text';

export class EarlyText {
  readonly #field = document.createElement('textarea');

  /** `take` is given each text that is finished. */
  constructor(take: (text: string) => void) {
    const field = this.#field;
    field.className = name;
    field.ariaLabel = tr('Text for the document that is opening');
    field.spellcheck = false;
    const done = (text: string | null) => {
      field.value = '';
      if (text) take(text);
    };
    field.addEventListener('compositionstart', () => field.toggleAttribute('data-composing', true));
    field.addEventListener('compositionend', ({ data }) => {
      field.removeAttribute('data-composing');
      done(data);
    });
    field.addEventListener('input', event => {
      const { isComposing, data } = event as InputEvent;
      if (!isComposing) done(data);
    });
    // Another window in front leaves it where it is. Gone any sooner, it would pass for a closed dialog, which gives the keys back.
    field.addEventListener('focusout', () => document.hasFocus() && field.remove());
  }

  focus(): void {
    if (!this.#field.isConnected) document.body.append(this.#field);
    this.#field.focus({ preventScroll: true });
  }

  has(target: EventTarget | null): boolean {
    return target === this.#field;
  }
}

/** An input method is still at work there: the document gets the keyboard with the finished text. */
export const composesEarlyText = (): boolean =>
  document.activeElement?.matches(`.${name}[data-composing]`) === true;
