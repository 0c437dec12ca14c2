// A list below the active cell from which its value is chosen.
import { hangWithin } from '#pages/shared/surface/hang-within.ts';
import { tr } from '#types/tr.ts';

/**
 * Counts the lists made so far, so that option ids such as choices-1-0 and choices-2-0 differ
 * across the page; aria-activedescendant finds an option by its id.
 */
let lists = 0;

/**
 * A listbox that takes the keyboard while it is open. The marked option is kept only in the DOM,
 * as aria-selected; closing by any way calls closed, and a choice closes the list before it is
 * reported.
 */
export class ChoiceList {
  readonly #id = `choices-${++lists}`;
  readonly element = document.createElement('div');
  readonly #choose: (text: string, at: number) => void;
  readonly #closed: () => void;

  /** `choose` gets the place in the list, too, from 0: some have a text twice. */
  constructor(choose: (text: string, at: number) => void, closed: () => void) {
    this.#choose = choose;
    this.#closed = closed;
    this.element.className = 'choice-list';
    this.element.role = 'listbox';
    this.element.ariaLabel = tr('Choices');
    this.element.tabIndex = -1;
    this.element.hidden = true;
    this.element.addEventListener('pointerdown', event => event.preventDefault());
    this.element.addEventListener('click', event =>
      this.#take((event.target as Element).closest('div[role=option]')),
    );
    this.element.addEventListener('keydown', event => this.#key(event));
    this.element.addEventListener('blur', () => this.close());
  }

  get isOpen(): boolean {
    return !this.element.hidden;
  }

  /** `current` is what stands in the cell, or the place of what is chosen. */
  open(choices: readonly string[], current: string | number): void {
    // The options are built anew at each opening, so an old mark goes away with the old elements.
    const options = choices.map((text, at) => {
      const option = document.createElement('div');
      option.id = `${this.#id}-${at}`;
      option.role = 'option';
      option.textContent = text;
      return option;
    });
    this.element.replaceChildren(...options);
    // Shown before it is marked and focused: an element that isn't rendered can't scroll an option
    // into view or take the focus.
    this.element.hidden = false;
    hangWithin(this.element, this.element.closest('.grid-overlay'));
    // A number is compared with the place, a string with the text. With a text that stands there
    // twice, the string marks the first one, while the number 2 marks the third option.
    const chosen = options.find(
      (each, at) => (typeof current === 'number' ? at : each.textContent) === current,
    );
    this.#mark(chosen ?? options[0]);
    this.element.focus({ preventScroll: true });
  }

  /**
   * hidden is set before #closed runs: if that moves the focus away, the blur handler calls close
   * again and ends at the first line, so #closed runs once for each opening.
   */
  close(): void {
    if (this.element.hidden) return;
    this.element.hidden = true;
    this.#closed();
  }

  #marked(): HTMLElement | null {
    return this.element.querySelector('[aria-selected="true"]');
  }

  /**
   * Without an option the mark stays where it is, which is why the arrow keys stop at both ends
   * and an unmatched letter does nothing.
   */
  #mark(option: Element | null | undefined): void {
    if (!option) return;
    this.#marked()?.removeAttribute('aria-selected');
    option.ariaSelected = 'true';
    // The list has the keyboard itself: this is what a screen reader reads.
    this.element.setAttribute('aria-activedescendant', option.id);
    option.scrollIntoView({ block: 'nearest' });
  }

  #take(option: Element | null): void {
    if (!option) return;
    // The place is looked up among the children as they are now, before closed or choose can open
    // the list with others.
    const at = [...this.element.children].indexOf(option);
    this.close();
    this.#choose(option.textContent ?? '', at);
  }

  /**
   * No key gets past the list, not even Tab, which takes the marked option instead of moving the
   * focus. Alt+Up fails the first ArrowUp test and so reaches the branch that closes.
   */
  #key(event: KeyboardEvent): void {
    const { key } = event;
    const marked = this.#marked();
    event.stopPropagation();
    event.preventDefault();
    if (key === 'ArrowDown') this.#mark(marked?.nextElementSibling);
    else if (key === 'ArrowUp' && !event.altKey) this.#mark(marked?.previousElementSibling);
    else if (key === 'Home') this.#mark(this.element.firstElementChild);
    else if (key === 'End') this.#mark(this.element.lastElementChild);
    else if (key === 'Enter' || key === 'Tab') this.#take(marked);
    else if (key === 'Escape' || key === 'ArrowUp') this.close();
    else if (key.length === 1) {
      // A letter leads to the next choice that begins with it.
      const options = [...this.element.children];
      // The search begins after the marked option and wraps around. With Apple, Avocado, Banana,
      // Apricot and Avocado marked, from is 2 and the letter a finds Apricot; the marked option
      // comes last.
      const from = marked ? options.indexOf(marked) + 1 : 0;
      const next = [...options.slice(from), ...options.slice(0, from)];
      this.#mark(next.find(each => each.textContent?.toLowerCase().startsWith(key.toLowerCase())));
    }
  }
}
