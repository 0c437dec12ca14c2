// What helps while a formula is typed: functions whose name begins as typed, or the arguments of the call at the caret.
import type { FormulaField } from './formula-field.ts';
import { callAtCaret, wordAtCaret } from './formula-text.ts';
import { argumentsOf, functionNames } from './function-arguments.ts';
import { purposeOf } from './function-purposes.ts';

const mostOffered = 12;

export class FormulaHelp {
  readonly #element = document.createElement('div');
  readonly #complete: (name: string, from: number) => void;
  #offered: readonly string[] = [];
  #chosen = 0;
  #from = 0;

  /** `complete` puts a function's name where the typed word begins. */
  constructor(complete: (name: string, from: number) => void) {
    this.#complete = complete;
    this.#element.className = 'formula-help';
    this.#element.hidden = true;
    this.#element.addEventListener('pointerdown', event => {
      event.preventDefault();
      const name = (event.target as HTMLElement).closest<HTMLElement>('[data-name]')?.dataset.name;
      if (name) this.#complete(name, this.#from);
    });
  }

  show(field: FormulaField, text: string, caret: number): void {
    const word = wordAtCaret(text, caret)?.toUpperCase();
    this.#offered = word ? functionNames.filter(name => name.startsWith(word)).slice(0, mostOffered) : [];
    this.#from = caret - (word?.length ?? 0);
    this.#chosen = 0;
    const call = this.#offered.length === 0 ? callAtCaret(text, caret) : undefined;
    const signature = call && argumentsOf(call.name);
    if (this.#offered.length > 0) this.#list();
    else if (call && signature) this.#signature(call.name, signature, call.argument);
    else {
      this.hide();
      return;
    }
    field.element.append(this.#element);
    this.#element.hidden = false;
  }

  hide(): void {
    this.#element.hidden = true;
    this.#offered = [];
  }

  /** Arrows choose, Tab takes the chosen function; `true` when the key was used. */
  key({ key }: KeyboardEvent): boolean {
    if (this.#element.hidden || this.#offered.length === 0) return false;
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      const { length } = this.#offered;
      this.#chosen = (this.#chosen + (key === 'ArrowDown' ? 1 : length - 1)) % length;
      this.#list();
      return true;
    }
    if (key !== 'Tab') return false;
    this.#complete(this.#offered[this.#chosen], this.#from);
    return true;
  }

  #list(): void {
    this.#element.replaceChildren(
      ...this.#offered.map((name, index) => {
        const item = document.createElement('div');
        item.dataset.name = name;
        item.textContent = name;
        item.ariaSelected = String(index === this.#chosen);
        return item;
      }),
      purposeLine(this.#offered[this.#chosen]),
    );
  }

  #signature(name: string, names: readonly string[], argument: number): void {
    const last = names.length - 1;
    // A call with any number of arguments repeats its last one.
    const at = argument > last && names[last]?.includes('…') ? last : argument;
    const line = document.createElement('div');
    line.className = 'signature';
    line.append(`${name}(`);
    for (const [index, each] of names.entries()) {
      const part = document.createElement(index === at ? 'b' : 'span');
      part.textContent = each;
      line.append(index > 0 ? ', ' : '', part);
    }
    line.append(')');
    this.#element.replaceChildren(line, purposeLine(name));
  }
}

function purposeLine(name: string): HTMLElement {
  const line = document.createElement('div');
  line.className = 'purpose';
  line.textContent = purposeOf(name) ?? '';
  return line;
}
