// Typing into a document that is drawn on a canvas: an unseen text field at the caret takes keys, input methods
// and the clipboard, and tells the editor what they mean.
import { AfterPainting } from './after-painting.ts';

export interface TextInputHandlers {
  /** Finished text: typed, dictated or put together by an input method. A line break comes as a key. */
  insert(text: string): void;
  /** What an input method holds at the moment, to be shown at the caret; an empty text takes it away. */
  compose(text: string): void;
  /** A key that isn't text, and no command's shortcut; `true` when the editor used it. */
  key(event: KeyboardEvent): boolean;
  /** Fill or read `event.clipboardData`, and call `preventDefault`. */
  clipboard(event: ClipboardEvent): void;
  /** The document gained or lost the keyboard. */
  focused(has: boolean): void;
}

interface TextEnd {
  readonly paragraph: number;
  readonly offset: number;
}

/** Where a selection begins in the paragraph with its `focus`: one that comes from another paragraph, at its edge. */
export const anchorWithin = (text: string, anchor: TextEnd, focus: TextEnd): number =>
  anchor.paragraph === focus.paragraph ? anchor.offset : anchor.paragraph < focus.paragraph ? 0 : text.length;

const nothing = (): readonly string[] => [];

export class TextInput {
  /** Put this into the surface's overlay, so that the input method's window opens at the caret. */
  readonly element = document.createElement('textarea');
  readonly #handlers: TextInputHandlers;
  readonly #telling = new AfterPainting(() => this.#tell());
  #told = { text: '', anchor: 0, focus: 0, place: nothing };
  #place: readonly string[] = [];
  #composing = false;

  constructor(label: string, handlers: TextInputHandlers) {
    this.#handlers = handlers;
    const { element } = this;
    element.className = 'text-input';
    element.ariaLabel = label;
    element.autocapitalize = 'off';
    element.autocomplete = 'off';
    element.spellcheck = false;
    // Dialogs give the keyboard back by themselves: the browser would scroll to where the field stood before.
    element.focus = () => HTMLElement.prototype.focus.call(element, { preventScroll: true });
    element.addEventListener('keydown', event => this.#key(event));
    element.addEventListener('beforeinput', event => this.#input(event));
    element.addEventListener('compositionstart', () => this.#begin());
    element.addEventListener('compositionupdate', ({ data }) => handlers.compose(data));
    element.addEventListener('compositionend', ({ data }) => this.#end(data));
    element.addEventListener('focus', () => {
      element.ariaDescription = this.#place.join(', ');
      handlers.focused(true);
    });
    element.addEventListener('blur', () => handlers.focused(false));
    for (const type of ['copy', 'cut', 'paste'] as const)
      element.addEventListener(type, event => handlers.clipboard(event));
  }

  get composing(): boolean {
    return this.#composing;
  }

  focus(): void {
    this.element.focus();
  }

  /** Takes in what an input method holds: before a save, a click elsewhere or a command. */
  finish(): void {
    if (!this.#composing) return;
    const text = this.element.value;
    this.#end(text);
    // Leaving the field ends the input method's own work too; what it reports then is already in.
    this.element.blur();
    this.focus();
  }

  /**
   * A screen reader reads this as the text at the caret, and follows what is selected in it. It hears of it when the
   * document is painted: a field with another text has the browser lay out the page. `place` says where that is, such as
   * in a heading or a cell; what is new of it is read along.
   */
  describe(text: string, anchor = 0, focus = anchor, place = nothing): void {
    this.#told = { text, anchor, focus, place };
    this.#telling.soon();
  }

  #tell(): void {
    if (this.#composing) return;
    const { element } = this;
    const { text, anchor, focus, place } = this.#told;
    this.#tellPlace(place());
    if (element.value !== text) element.value = text;
    const [from, to] = [Math.min(anchor, focus), Math.max(anchor, focus)];
    if (element.selectionStart === from && element.selectionEnd === to) return;
    element.setSelectionRange(from, to, focus < anchor ? 'backward' : 'forward');
  }

  #tellPlace(place: readonly string[]): void {
    const before = this.#place;
    if (place.join('\n') === before.join('\n')) return;
    this.#place = place;
    this.element.ariaDescription = place.filter(part => !before.includes(part)).join(', ');
  }

  #key(event: KeyboardEvent): void {
    if (event.isComposing || this.#composing) return;
    if (this.#handlers.key(event)) {
      event.preventDefault();
      event.stopPropagation();
    }
  }

  /** Nothing but a composition gets into the field: text goes to the editor, and other edits are its own keys. */
  #input(event: InputEvent): void {
    if (event.inputType === 'insertCompositionText') return;
    event.preventDefault();
    const text = event.data ?? event.dataTransfer?.getData('text/plain');
    if (text && event.inputType !== 'insertFromPaste') this.#handlers.insert(text);
  }

  #begin(): void {
    this.#composing = true;
    this.element.value = '';
  }

  #end(text: string): void {
    if (!this.#composing) return;
    this.#composing = false;
    this.element.value = '';
    this.#handlers.compose('');
    if (text) this.#handlers.insert(text);
  }
}
