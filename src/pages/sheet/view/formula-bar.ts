// The bar over the grid: the name box, the buttons of an entry, and the field that shows what the active cell holds.
import { seenSign } from '#pages/shared/surface/seen-sign.ts';
import type { CellTyping } from '#pages/sheet/typing/cell-typing.ts';
import type { SheetState } from '#pages/sheet/worker/session/sheet-state.ts';
import { tr } from '#types/tr.ts';

export interface BarHandlers {
  /** An address or a name was typed into the name box. */
  goTo(text: string): void;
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

  constructor(typing: CellTyping, handlers: BarHandlers) {
    this.#typing = typing;
    this.element.className = 'formula-bar';
    this.#name.className = 'name-box';
    this.#name.ariaLabel = tr('Name box');
    this.#name.spellcheck = false;
    this.#names.id = `names-${crypto.randomUUID()}`;
    this.#name.setAttribute('list', this.#names.id);
    this.#name.addEventListener('focus', () => this.#name.select());
    this.#name.addEventListener('keydown', event => {
      event.stopPropagation();
      if (event.key !== 'Enter' && event.key !== 'Escape') return;
      // The key must not reach the cell, which has the keyboard from here on.
      event.preventDefault();
      if (event.key === 'Enter') handlers.goTo(this.#name.value);
      typing.focus();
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
    if (document.activeElement !== this.#name) this.#name.value = objects.selected.at(-1)?.name ?? name;
    this.#list(names);
    this.typingChanged();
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
