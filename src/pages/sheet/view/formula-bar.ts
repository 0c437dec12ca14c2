// The bar over the grid: the name box, the buttons of an entry, and the field that shows what the active cell holds.
import { seenSign } from '#pages/shared/surface/seen-sign.ts';
import type { CellTyping } from '#pages/sheet/typing/cell-typing.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';

export interface BarHandlers {
  /** An address or a name was typed into the name box. Settles when the state tells what became of it. */
  goTo(text: string): Promise<unknown>;
  insertFunction(): void;
}

export class FormulaBar {
  readonly element = document.createElement('div');
  readonly #name = document.createElement('input');
  readonly #names = document.createElement('datalist');
  readonly #cancel: HTMLButtonElement;
  readonly #enter: HTMLButtonElement;
  readonly #typing: CellTyping;
  #listed = '';
  /** What the name box shows while nobody types there. */
  #shown = '';
  /** What was typed there stays until it is found. */
  #goes = false;
  #isTyped = false;

  constructor(typing: CellTyping, handlers: BarHandlers) {
    this.#typing = typing;
    this.element.className = 'formula-bar';
    this.#name.className = 'name-box';
    this.#name.ariaLabel = tr('Name box');
    this.#name.spellcheck = false;
    this.#names.id = `names-${crypto.randomUUID()}`;
    this.#name.setAttribute('list', this.#names.id);
    this.#name.addEventListener('focus', () => this.#name.select());
    this.#name.addEventListener('keydown', event => this.#nameKey(event, handlers));
    this.#name.addEventListener('blur', () => {
      // Another window in front leaves it as it is.
      if (document.activeElement === this.#name) return;
      this.#isTyped = false;
      this.#showName();
    });
    this.#name.addEventListener('input', event => {
      this.#isTyped = true;
      // Chosen from the list of names.
      if ((event as InputEvent).inputType === 'insertReplacementText') this.#go(handlers);
    });
    const button = (label: string, sign: string, run: () => void) => {
      const made = document.createElement('button');
      made.type = 'button';
      made.append(seenSign(sign));
      made.title = label;
      made.addEventListener('pointerdown', event => event.preventDefault());
      made.addEventListener('click', run);
      return made;
    };
    this.#cancel = button(tr('Cancel'), '✕', () => typing.cancel());
    this.#enter = button(tr('Enter'), '✓', () => void typing.commit());
    const insert = button(tr('Insert Function'), 'ƒx', handlers.insertFunction);
    this.element.append(this.#name, this.#names, this.#cancel, this.#enter, insert, typing.bar.element);
    typing.bar.element.classList.add('bar-field');
  }

  show({ name, names, objects }: SheetState): void {
    this.#shown = objects.selected.at(-1)?.name ?? name;
    this.#showName();
    this.#list(names);
    this.typingChanged();
  }

  #showName(): void {
    if (this.#isTyped || this.#goes || this.#name.value === this.#shown) return;
    this.#name.value = this.#shown;
    // The next letter replaces it, as it does when the keyboard comes.
    if (document.activeElement === this.#name) this.#name.select();
  }

  #nameKey(event: KeyboardEvent, handlers: BarHandlers): void {
    const { key, ctrlKey, metaKey } = event;
    // Files are saved and closed from here, too; other shortcuts belong to the text.
    if ((ctrlKey || metaKey) && /^[nopsw]$/i.test(key)) return;
    event.stopPropagation();
    if (key !== 'Enter' && key !== 'Escape' && !(key === 'Tab' && this.#isTyped)) return;
    // The key must not reach the cell, which has the keyboard from here on.
    event.preventDefault();
    if (key === 'Escape') this.#typing.focus();
    else this.#go(handlers);
  }

  #go({ goTo }: BarHandlers): void {
    this.#goes = true;
    void goTo(this.#name.value).then(() => {
      this.#goes = false;
      this.#showName();
    });
    this.#typing.focus();
  }

  #list(names: readonly string[]): void {
    const listed = names.join();
    if (listed === this.#listed) return;
    this.#listed = listed;
    this.#names.replaceChildren(
      ...names.map(each => Object.assign(document.createElement('option'), { value: each })),
    );
  }

  typingChanged(): void {
    const { active } = this.#typing;
    this.#cancel.disabled = this.#enter.disabled = !active;
  }
}
