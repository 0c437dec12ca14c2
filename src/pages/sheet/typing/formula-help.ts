// What helps while a formula is typed: functions and names that begin as typed, or the arguments of the call at the caret.

import { hangWithin } from '#pages/shared/surface/hang-within.ts';
import { say } from '#pages/shared/surface/say.ts';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
import type { TableNames } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';
import { englishFunctionName, localFunctionName } from '#xlsx/formula/localized/names.ts';
import { formulaSeparators } from '#xlsx/formula/localized/separators.ts';
import type { FormulaField } from './formula-field.ts';
import { callAtCaret, columnAtCaret, wordAtCaret } from './formula-text.ts';
import { argumentsOf, functionNames, purposeOf, shownArgument } from './function-help.ts';

/**
 * Applied after filtering, and for functions and names after sorting too, so the first twelve
 * matches are kept.
 */
const mostOffered = 12;

/** A function, a name of the workbook, a table or a column of one. */
interface Offer {
  readonly name: string;
  /**
   * Without `kind` and `called`, the offer is a name that the workbook defines.
   */
  readonly kind?: 'table' | 'column';
  /** The function's English name. */
  readonly called?: string;
}

/**
 * `show` works out the offers for the text and caret and keeps them, with the chosen index and the
 * start of the typed word. `key` and the pointer handler act on that kept state, so `show` has to
 * run again after each change of the text or caret.
 */
export class FormulaHelp {
  readonly #element = document.createElement('div');
  readonly #complete: (text: string, from: number) => void;
  readonly #names: () => readonly string[];
  readonly #tables: () => readonly TableNames[];
  #offered: readonly Offer[] = [];
  #chosen = 0;
  /**
   * Where the typed part begins in the formula: for `=1+SU` with the caret at 5 it is 3, so a
   * completion begins at the S.
   */
  #from = 0;
  /** The typed word is a name as it stands: Tab goes on to the next cell, unless another one was chosen. */
  #isWhole = false;

  /** `complete` puts a text where the typed word begins; `names` are those that the workbook defines. */
  constructor(
    complete: (text: string, from: number) => void,
    names: () => readonly string[],
    tables: () => readonly TableNames[],
  ) {
    this.#tables = tables;
    this.#complete = complete;
    this.#names = names;
    this.#element.className = 'formula-help';
    this.#element.hidden = true;
    this.#element.addEventListener('pointerdown', event => {
      event.preventDefault();
      // The purpose line below the offers has no `data-name`, so a press on it takes nothing.
      const name = (event.target as HTMLElement).closest<HTMLElement>('[data-name]')?.dataset.name;
      const offer = this.#offered.find(each => each.name === name);
      if (offer) this.#take(offer);
    });
  }

  show(field: FormulaField, text: string, caret: number): void {
    const { locale, formulaLanguage } = sessionWriting();
    // Columns go first. Right behind `Data[` the typed part is empty and still offers all columns
    // up to the limit, while an empty word elsewhere offers nothing.
    const column = columnAtCaret(text, caret);
    const word = column ? column.typed : wordAtCaret(text, caret)?.toUpperCase();
    if (column) this.#offered = this.#columnsFor(column);
    else this.#offered = word ? this.#offersFor(word, formulaLanguage) : [];
    this.#from = caret - (word?.length ?? 0);
    this.#chosen = 0;
    // A function never counts as whole, since Tab still has its opening bracket to add; nor does a
    // column, which needs its closing one.
    this.#isWhole = !column && this.#offered.some(each => !each.called && each.name.toUpperCase() === word);
    // The arguments are shown just where nothing is offered, so a list of offers takes precedence
    // over the call around it.
    const call =
      this.#offered.length === 0 ? callAtCaret(text, caret, formulaSeparators(locale).list) : undefined;
    // The call is written in the formula's language, but arguments and purposes are looked up by
    // the English name.
    const called = call && englishFunctionName(call.name, formulaLanguage);
    const signature = called && argumentsOf(called);
    if (this.#offered.length > 0) this.#list();
    else if (called && signature) this.#signature(call.name, called, signature, call.argument);
    else {
      this.hide();
      return;
    }
    // The element moves into whichever field is passed. This comes before `closest`, which finds
    // the overlay through the element's new parents.
    field.element.append(this.#element);
    this.#element.hidden = false;
    hangWithin(this.#element, this.#element.closest('.grid-overlay'));
  }

  #offersFor(word: string, language: string | undefined): readonly Offer[] {
    const functions = functionNames.map(called => ({ name: localFunctionName(called, language), called }));
    const tables = this.#tables().map(({ name }) => ({ name, kind: 'table' }) as const);
    // `word` arrives in capitals, so just the names need to be turned to capitals for the
    // comparison.
    return [...functions, ...tables, ...this.#names().map(name => ({ name }))]
      .filter(({ name }) => name.toUpperCase().startsWith(word))
      .sort((one, other) => one.name.localeCompare(other.name))
      .slice(0, mostOffered);
  }

  /** In the order of the table. */
  #columnsFor({ table, typed }: { readonly table: string; readonly typed: string }): readonly Offer[] {
    const found = this.#tables().find(({ name, isAround }) =>
      table === '' ? isAround : name.toLowerCase() === table.toLowerCase(),
    );
    return (found?.columns ?? [])
      .filter(name => name.toLowerCase().startsWith(typed.toLowerCase()))
      .map(name => ({ name, kind: 'column' }) as const)
      .slice(0, mostOffered);
  }

  #take({ name, called, kind }: Offer): void {
    // An apostrophe goes before each character that has a meaning inside the brackets: `Signal #1`
    // is completed as `Signal '#1]`, with the bracket closed as well.
    if (kind === 'column') this.#complete(`${name.replace(/['#[\]]/g, "'$&")}]`, this.#from);
    else this.#complete(called ? `${name}(` : name, this.#from);
  }

  /** Whether the typed word begins nothing that is known. */
  isAtUnknownWord(text: string, caret: number): boolean {
    // Relies on the offers that the last `show` left, so it holds for the text and caret that were
    // shown then.
    return this.#offered.length === 0 && wordAtCaret(text, caret) !== undefined;
  }

  hide(): void {
    this.#element.hidden = true;
    // Without offers, `key` leaves arrows and Tab to the caller.
    this.#offered = [];
  }

  /** Arrows choose, Tab takes the chosen function; `true` when the key was used. */
  key({ key }: KeyboardEvent): boolean {
    // While arguments are shown there are no offers, so the keys go unused here too.
    if (this.#element.hidden || this.#offered.length === 0) return false;
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      const { length } = this.#offered;
      // Once an arrow was pressed, Tab takes the chosen offer even if the typed word was whole.
      this.#isWhole = false;
      // Adding `length - 1` steps back without going below 0: with 3 offers, up from 0 gives (0 +
      // 2) % 3 = 2, the last one.
      this.#chosen = (this.#chosen + (key === 'ArrowDown' ? 1 : length - 1)) % length;
      this.#list();
      const offer = this.#offered[this.#chosen]!;
      say(`${offer.name}, ${purposeOfOffer(offer)}`);
      return true;
    }
    if (key !== 'Tab' || this.#isWhole) return false;
    this.#take(this.#offered[this.#chosen]);
    return true;
  }

  #list(): void {
    this.#element.replaceChildren(
      ...this.#offered.map(({ name }, index) => {
        const item = document.createElement('div');
        item.dataset.name = name;
        item.textContent = name;
        item.ariaSelected = String(index === this.#chosen);
        return item;
      }),
      purposeLine(this.#offered[this.#chosen]),
    );
  }

  #signature(name: string, called: string, names: readonly string[], argument: number): void {
    // With two names of which the last contains `…`, argument 4 marks index 1. Without the `…`, an
    // argument beyond the last marks none.
    const last = names.length - 1;
    // A call with any number of arguments repeats its last one.
    const at = argument > last && names[last]?.includes('…') ? last : argument;
    const { list } = formulaSeparators(sessionWriting().locale);
    const line = document.createElement('div');
    line.className = 'signature';
    line.append(`${name}(`);
    for (const [index, each] of names.entries()) {
      const part = document.createElement(index === at ? 'b' : 'span');
      part.textContent = shownArgument(each);
      line.append(index > 0 ? `${list} ` : '', part);
    }
    line.append(')');
    this.#element.replaceChildren(line, purposeLine({ name, called }));
  }
}

/** Names, tables and columns have none. */
function purposeLine(offer: Offer): HTMLElement {
  const line = document.createElement('div');
  line.className = 'purpose';
  line.textContent = purposeOfOffer(offer);
  return line;
}

function purposeOfOffer({ called, kind }: Offer): string {
  const others = {
    table: tr('A table of this workbook'),
    column: tr('A column of the table'),
    name: tr('A name of this workbook'),
  };
  return (called && purposeOf(called)) ?? others[kind ?? 'name'];
}
