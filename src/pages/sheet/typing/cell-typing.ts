// Typing into a cell: in the cell itself or in the formula bar, both of which show the same text. A field that isn't in
// use yet waits over the active cell, so that the first key already goes into it, also from an input method.

import { isMac } from '#pages/shared/commands/shortcuts.ts';
import { PendingInput } from '#pages/shared/editor/pending-input.ts';
import { isTypedElsewhere } from '#pages/shared/editor/typed-elsewhere.ts';
import { toldObjects } from '#pages/shared/objects/told-objects.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { correctionInCell, isCorrecting } from '#pages/shared/typing/corrections.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import type { AfterEntry } from '#pages/sheet/worker/actions/typing/typing.ts';
import type { OpenEntry } from '#pages/sheet/worker/session/open-entry.ts';
import type { CellInput } from '#pages/sheet/worker/session/told-to-page/cell-input.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';
import type { TextRun } from '#xlsx/model/cell.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import type { BarText } from './bar-text.ts';
import { CellField } from './cell-field.ts';
import { EntryFonts } from './entry-fonts.ts';
import { FormulaField } from './formula-field.ts';
import { FormulaHelp } from './formula-help.ts';
import { coloredFormula, takesReference } from './formula-text.ts';
import { type KeysInEntry, pressInEntry } from './keys-in-entry.ts';
import { type KeysOnCells, pressOnCells } from './keys-on-cells.ts';
import { pressLate, writeLate } from './late-keys.ts';
import { type EntryForm, type EntryWay, longestWaitMs, sendEntry } from './send-entry.ts';

/** Shortcuts with Ctrl save or undo; they don't wait, but what they save does. On a Mac, Alt types further signs. */
const isTyping = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  ctrlKey || metaKey
    ? /^(?:Enter|Home|End|Page|Arrow)/.test(key)
    : !(altKey && key.length === 1 && !isMac) &&
      (key.length === 1 || /^(?:Enter|Tab|Escape|Backspace|Delete|Home|End|Page|F[24]$|Arrow)/.test(key));

interface Entry {
  /** Arrow keys move on while something new is entered, and move the caret while a text is edited. */
  readonly mode: 'enter' | 'edit';
  readonly field: FormulaField;
  /** The reference that the last click or arrow key put into the formula; the next one replaces it. */
  readonly picked?: { readonly from: number; readonly to: number };
}

export interface TypingHandlers extends Pick<KeysOnCells, 'choose'>, Pick<EntryWay, 'judge' | 'withLinks'> {
  failed(error: unknown): void;
  /** Typing began or ended. */
  changed(): void;
  /** What the formula bar shows in place of the active cell. */
  inBar(): BarText | undefined;
  /** A key was meant for a cell that can't be changed now. */
  locked(): void;
  /** Cells are copied, cut or pasted, not text. */
  clipboard(event: ClipboardEvent): void;
  /** `true` when the key was meant for selected objects. */
  keyOnObjects(event: KeyboardEvent): boolean;
}

/** Keys are for selected objects before they are for cells. */
function toldSelection({ told, objects: { selected, chart, diagram } }: SheetState): string {
  if (selected.length === 0) return told;
  return toldObjects(selected, { chart, diagram: diagram?.facts });
}

export class CellTyping {
  readonly cell = new CellField(tr('Cell'));
  readonly bar = new FormulaField(tr('Formula bar'));
  /** What was pasted or pointed at, and is on its way: keys and commands behind it wait. */
  readonly pending = new PendingInput();
  readonly #client: SessionClient;
  readonly #handlers: TypingHandlers;
  readonly #help: FormulaHelp;
  readonly #onCells: KeysOnCells;
  readonly #inEntry: KeysInEntry;
  readonly #way: EntryWay;
  #entry: Entry | undefined;
  #scale = 1;
  #refused: string | undefined;
  /** The sheet in which somebody types. */
  #home: number | undefined;
  /** What the edited cell seemed to hold, until the worker has told what it does. */
  #guess: { readonly text: string } | undefined;
  /** The text before its last correction, and where the caret stood. */
  #corrected: { readonly text: string; readonly caret: number } | undefined;
  /** The object to which the entry belongs, in place of a cell. */
  #object: BarText | undefined;
  readonly #fonts = new EntryFonts();

  constructor(client: SessionClient, handlers: TypingHandlers) {
    this.#client = client;
    this.#handlers = handlers;
    this.#onCells = {
      client,
      do: done => this.#do(done),
      choose: () => handlers.choose(),
      edit: () => this.#editOnceTold(this.cell),
      empty: () => this.start(''),
    };
    this.#inEntry = {
      client,
      typing: this,
      do: done => this.#do(done),
      leadsOn: () => this.#entry?.mode === 'enter' && this.#entry.field === this.cell,
      turnMode: () => {
        const entry = this.#entry!;
        this.#entry = { ...entry, mode: entry.mode === 'edit' ? 'enter' : 'edit' };
      },
      correct: () => this.#correct(true),
      changed: () => this.#changed(),
    };
    this.#way = {
      client,
      pending: this.pending,
      judge: text => handlers.judge(text),
      withLinks: text => handlers.withLinks(text),
    };
    this.#help = new FormulaHelp(
      (text, from) => this.#complete(text, from),
      () => client.state.state()?.names ?? [],
      () => client.state.state()?.tables ?? [],
    );
    for (const field of [this.cell, this.bar]) this.#listen(field);
  }

  get active(): boolean {
    return this.#entry !== undefined;
  }

  /** What stands in the open cell. */
  get openEntry(): OpenEntry | undefined {
    if (!this.#entry || this.#object) return undefined;
    return { text: this.#entry.field.text, ...(this.#fonts.runs && { runs: this.#fonts.runs }) };
  }

  /** The field that an entry is typed into. */
  get openField(): FormulaField | undefined {
    return this.#entry?.field;
  }

  /** Whether the next key goes into an entry. */
  get hasKeys(): boolean {
    return this.#entry !== undefined && this.#entry.field.area === document.activeElement;
  }

  /** The entry couldn't be taken, which was told, and nobody has changed it since. */
  get isRefused(): boolean {
    return this.#entry !== undefined && this.#entry.field.text === this.#refused;
  }

  /** Whether a click on the grid names cells now. */
  get picks(): boolean {
    const entry = this.#entry;
    if (!entry) return false;
    return entry.picked !== undefined || takesReference(entry.field.text, entry.field.caret);
  }

  /** Whether the next click or key puts another reference in the place of the last one. */
  get goesOn(): boolean {
    return this.#entry?.picked !== undefined;
  }

  focus(): void {
    (this.#entry?.field ?? this.cell).area.focus({ preventScroll: true });
  }

  /** An entry may open, or go on, only when the worker has answered: the person stays where he went meanwhile. */
  #takeKeys(): void {
    const { area } = this.#entry?.field ?? this.cell;
    if (!isTypedElsewhere(area, this.cell.area)) this.focus();
  }

  /** Puts the field over the active cell. */
  show(state: SheetState, scale: number): void {
    this.#scale = scale;
    // A formula that names cells of another sheet mustn't lie on them, and the text of a hidden cell not on the next one:
    // there, the formula bar shows it.
    const isHidden = state.box.width === 0 || state.box.height === 0;
    const isElsewhere = isHidden || (this.#entry !== undefined && state.front !== this.#home);
    this.cell.element.classList.toggle('elsewhere', isElsewhere);
    this.cell.cover(state, scale);
    // What a screen reader tells of the cell that the arrow keys came to.
    if (!this.#entry) this.cell.area.ariaLabel = toldSelection(state);
    const inBar: (BarText & { readonly isForeign?: false }) | undefined = this.#handlers.inBar();
    if (!this.#entry) {
      const { text, isForeign = false } = inBar ??
        state.formulas.array ?? { text: state.input, isForeign: false };
      this.bar.show(text);
      this.bar.color([{ text }]);
      this.bar.element.classList.toggle('foreign', isForeign);
    }
    this.bar.area.readOnly = !state.editable || (!this.#entry && inBar !== undefined && !inBar.take);
    // Nobody sees what would be typed into the cells behind a chart sheet.
    this.cell.area.readOnly = state.showsChart;
  }

  /** Shows in the formula bar what it has to show now. */
  showBar(): void {
    const state = this.#client.state.state();
    if (state) this.show(state, this.#scale);
  }

  /** Whether a key is for the open entry while somebody points at cells of another workbook. */
  takesOutside(event: KeyboardEvent): boolean {
    const isCommand = event.ctrlKey || event.metaKey;
    return isCommand
      ? /^(?:Enter|[acdefiruvxyz])$/i.test(event.key)
      : isTyping(event) && !/^(?:Arrow|Page|Home|End|F2$)/.test(event.key);
  }

  /** Does in the open entry what the key would have done there. Those of the clipboard and the like do nothing. */
  pressOutside(event: KeyboardEvent): void {
    const { field } = this.#entry ?? {};
    const isCommand = (event.ctrlKey || event.metaKey) && event.key !== 'Enter';
    if (field && !isCommand && !this.pending.holds(() => this.#keyAfterwards(event, field)))
      this.#keyAfterwards(event, field);
  }

  /** Opens the cell with what stands in it. */
  edit(field: FormulaField = this.cell): void {
    const state = this.#client.state.state();
    if (!state || this.#entry) return;
    if (!state.editable) {
      // The formula bar of a locked cell may still be read and copied from.
      if (field === this.cell) this.#handlers.locked();
      return;
    }
    const object = field === this.bar ? this.#handlers.inBar() : undefined;
    if (object) {
      if (!object.take) return;
      this.#object = object;
      this.#do(this.#begin({ mode: 'edit', field }));
      field.show(object.text);
      this.#changed();
      this.#takeKeys();
      return;
    }
    const begun = this.#begin({ mode: 'edit', field });
    this.#fonts.runs = state.richText;
    field.show(state.input, field === this.cell ? state.input.length : undefined);
    this.#changed();
    this.#takeKeys();
    const guess = { text: state.input };
    this.#guess = guess;
    begun.then(
      cell => this.#guess === guess && this.#open(guess.text, cell),
      error => this.#handlers.failed(error),
    );
  }

  /** The cell may have become active only now: then it holds something else than what the field began with. */
  #open(shown: string, { input, richText }: CellInput): void {
    const entry = this.#entry;
    this.#guess = undefined;
    if (!entry || input === shown) return;
    const { field } = entry;
    const typed = field.text.startsWith(shown) ? field.text.slice(shown.length) : '';
    this.#fonts.runs = richText;
    field.show(input + typed, input.length + typed.length);
    this.#changed();
  }

  /** Starts a new entry with this text, such as a function chosen from the ribbon. */
  start(text: string, caret = text.length): void {
    if (!this.#entry) {
      if (this.#client.state.state()?.editable === false) {
        this.#refuse(() => this.start(text, caret));
        return;
      }
      this.#do(this.#begin({ mode: 'enter', field: this.cell }));
    }
    this.#entry!.field.show(text, caret);
    this.#changed();
    this.#takeKeys();
  }

  /** What was locked may be the last cell, and the one that was just clicked free: then the entry begins once that is told. */
  #refuse(enter: () => void): void {
    const { told } = this.#client;
    if (told) this.#do(this.pending.bring(told, enter));
    else this.#handlers.locked();
  }

  /** At the caret, or as a new entry where nobody is typing. */
  insert(text: string): void {
    if (this.#entry) this.#insert(text);
    else this.start(text);
  }

  /** Changes the font of what is selected within the entry, or of what is typed next; whether an entry takes it. */
  format({ font }: StylePatch): boolean {
    const { field } = this.#entry ?? {};
    const state = this.#client.state.state();
    if (!field || !state || !font || field.text.startsWith('=')) return false;
    this.#fonts.change(field, state, font);
    this.#changed();
    this.focus();
    return true;
  }

  /** An entry whose text the worker has to tell first: what is typed meanwhile comes behind it. */
  async answered(text: Promise<string | undefined>, put: (text: string) => void): Promise<void> {
    await this.pending.bring(text, answer => answer && put(answer), longestWaitMs);
  }

  /** Cells were named by a click or by keys. What is typed behind it comes behind their reference. */
  picked(reference: Promise<string | undefined>): void {
    this.#do(this.pending.bring(reference, text => text && this.#pick(text), longestWaitMs));
  }

  #pick(reference: string): void {
    const entry = this.#entry;
    if (!entry) return;
    const { field } = entry;
    const { from, to } = entry.picked ?? { from: field.caret, to: field.caret };
    const text = field.text.slice(0, from) + reference + field.text.slice(to);
    field.show(text, from + reference.length);
    this.#entry = { ...entry, picked: { from, to: from + reference.length } };
    this.#changed();
    this.#takeKeys();
  }

  /** Settles when the entry is in its cell; a text that can't be taken stays open, and `failed` hears why. */
  async commit(
    after: AfterEntry = 'stay',
    form: EntryForm = 'one',
    failed = (error: unknown) => this.#handlers.failed(error),
  ): Promise<boolean> {
    return this.pending.after(() => this.#commit(after, form, failed));
  }

  /**
   * Before something is put on the sheet, which then has the keys. False where the open entry can't be taken: it stays, and
   * so does the sheet.
   */
  async taken(): Promise<boolean> {
    return !this.active || this.commit();
  }

  /**
   * Takes what is being typed first; an entry that can't be taken stays open. Keys behind it are for the cells to which this
   * leads, also where it has to wait.
   */
  async leave(go: () => Promise<unknown>): Promise<void> {
    const goOn = (isTaken: boolean) => (isTaken ? go() : undefined);
    await this.pending.after(() => this.pending.bring(this.commit(), goOn, longestWaitMs));
  }

  async #commit(after: AfterEntry, form: EntryForm, failed: (error: unknown) => void): Promise<boolean> {
    const entry = this.#entry;
    if (!entry) return true;
    const { text } = entry.field;
    const object = this.#object;
    const [runs, guessed] = [this.#fonts.runs, this.#guess?.text];
    this.#refused = undefined;
    this.#end();
    try {
      if (object) {
        await object.take?.(text);
        await this.#client.run('stopTyping');
        return true;
      }
      const entered = await sendEntry(text, form, after, { runs, guessed }, this.#way);
      if (entered === true) return true;
      if (entered === 'drop') {
        await this.#client.run('stopTyping');
        return false;
      }
      this.#reopen(entry, text, runs);
      // What a rule refused is mostly typed anew.
      if (entered === 'change' && !text.startsWith('=')) this.openField?.area.select();
      // Who stopped its calculation may go on; a refused entry has to be finished first.
      return entered === false;
    } catch (error) {
      this.#reopen(entry, text, runs, object);
      failed(error);
      return false;
    }
  }

  /** Takes a text as if it were typed into the active cell. */
  async enter(text: string): Promise<void> {
    this.start(text);
    await this.commit();
  }

  /** The entry wasn't taken: it stands in its cell again, where keys lead to what is wrong in it. */
  #reopen(entry: Entry, text: string, runs: readonly TextRun[] | undefined, object?: BarText): void {
    if (this.#entry) return;
    this.#object = object;
    this.#do(this.#begin({ mode: 'edit', field: entry.field }));
    this.#fonts.runs = runs;
    entry.field.show(text, text.length);
    this.#refused = text;
    this.#changed();
  }

  cancel(): void {
    if (!this.#entry) return;
    this.#end();
    this.#do(this.#client.run('stopTyping'));
    this.showBar();
  }

  /** The person goes on meanwhile, and is told what fails. */
  #do(done: Promise<unknown>): void {
    done.catch(error => this.#handlers.failed(error));
  }

  #begin(entry: Entry): Promise<CellInput> {
    this.#entry = entry;
    this.#home = this.#client.state.state()?.front;
    this.bar.element.classList.remove('foreign');
    // What goes into an object isn't shown in the cell behind it.
    if (!this.#object) this.cell.element.classList.add('open');
    const begun = this.#client.run('beginTyping');
    this.#handlers.changed();
    return begun;
  }

  #end(): void {
    const isInBar = this.#entry?.field === this.bar;
    this.#entry = undefined;
    this.#object = undefined;
    this.#guess = undefined;
    this.#fonts.clear();
    this.#help.hide();
    this.cell.close();
    if (isInBar && document.activeElement === this.bar.area) this.focus();
    this.#handlers.changed();
  }

  #listen(field: FormulaField): void {
    const { area } = field;
    area.addEventListener('input', event => {
      const entry = this.#entry ?? { mode: 'enter' as const, field };
      if (!this.#entry) {
        if (!this.#client.state.state()?.editable) {
          const text = area.value;
          area.value = '';
          this.#refuse(() => this.#letter(text));
          return;
        }
        this.#do(this.#begin(entry));
      }
      this.#entry = { mode: entry.mode, field };
      this.#changed();
      const { inputType } = event as InputEvent;
      const corrected = this.#corrected;
      if (inputType === 'insertText') this.#correct();
      // The browser selects what came back, and the next letter would replace it.
      else if (inputType === 'historyUndo' && corrected?.text === field.text)
        field.show(field.text, corrected.caret);
    });
    area.addEventListener('focus', () => {
      // What was typed before belongs to the entry that it ends.
      if (!this.pending.holds(() => this.#entered(field))) this.#entered(field);
    });
    area.addEventListener('keydown', event => {
      if (event.isComposing) return;
      const waits = isTyping(event) && this.pending.holds(() => this.#keyAfterwards(event, field));
      if (!waits && !this.#key(event, field)) return;
      event.preventDefault();
      event.stopPropagation();
    });
    // Letters with accents, from dead keys or lists of signs, come without a key that could wait for those before it.
    area.addEventListener('beforeinput', event => {
      const { inputType, data, isComposing } = event;
      if (inputType !== 'insertText' || !data || isComposing) return;
      if (this.pending.holds(() => this.#letter(data))) event.preventDefault();
    });
    area.addEventListener('pointerup', () => this.#caretMoved());
    for (const type of ['copy', 'cut', 'paste'] as const) {
      area.addEventListener(type, event => {
        // An entry that waits for a reference is about to end.
        if (field === this.bar || (this.#entry && !this.pending.settled)) return;
        event.preventDefault();
        this.#handlers.clipboard(event);
      });
    }
  }

  #entered(field: FormulaField): void {
    if (document.activeElement !== field.area) return;
    if (field === this.bar && !this.#entry) this.#editOnceTold(this.bar);
    else if (this.#entry && this.#entry.field !== field) this.#entry = { mode: 'edit', field };
  }

  #key(event: KeyboardEvent, field: FormulaField): boolean {
    return this.#entry ? this.#keyWhileTyping(event) : field === this.cell && this.#keyOnGrid(event);
  }

  /** What the browser would have done with the key is done here. */
  #keyAfterwards(event: KeyboardEvent, field: FormulaField): void {
    if (this.#key(event, field)) return;
    if (event.key.length === 1) this.#letter(event.key);
    // On cells, these are the window's: F4 repeats, and Shift+F2 writes a note.
    else if (/^F\d/.test(event.key)) field.area.dispatchEvent(new KeyboardEvent(event.type, event));
    else if (this.#entry) {
      pressLate(this.#entry.field.area, event);
      this.#caretMoved();
    }
  }

  #letter(text: string): void {
    this.insert(text);
    this.#correct();
    this.#caretMoved();
  }

  #keyOnGrid(event: KeyboardEvent): boolean {
    // With an object selected, who pressed a cell just now types for that.
    const { pressed, state } = this.#client;
    if (pressed && isTyping(event) && state.state()?.objects.selected.length) {
      this.#do(this.pending.bring(pressed, () => this.#keyAfterwards(event, this.cell)));
      return true;
    }
    return this.#handlers.keyOnObjects(event) || pressOnCells(event, this.#onCells);
  }

  /** What stands in the cell is known once the last move is told of; the keys behind this one wait for that. */
  #editOnceTold(field: FormulaField): void {
    const { told } = this.#client;
    if (told) this.#do(this.pending.bring(told, () => this.edit(field)));
    else this.edit(field);
  }

  #keyWhileTyping(event: KeyboardEvent): boolean {
    const { key, ctrlKey, metaKey } = event;
    if (key === 'Tab' && this.#waitsForNames(event, this.#entry!.field)) return true;
    if (this.#help.key(event) || pressInEntry(event, this.#inEntry)) return true;
    setTimeout(() => this.#caretMoved());
    // Undo, copy, select all and the like belong to the text now, not to the sheet. Files are still saved and closed.
    if ((ctrlKey || metaKey) && /^[a-z]$/i.test(key) && !/^[nopsw]$/i.test(key)) event.stopPropagation();
    return false;
  }

  /** Behind a word that nothing begins with yet, the key waits until the workbook has told of a name that it just got. */
  #waitsForNames(event: KeyboardEvent, field: FormulaField): boolean {
    const { told } = this.#client;
    if (!told || this.pending.settled || !this.#help.isAtUnknownWord(field.text, field.caret)) return false;
    this.#do(this.pending.bring(told, () => this.#caretMoved()));
    void this.pending.after(() => this.#keyAfterwards(event, field));
    return true;
  }

  /** Puts right what stands before the caret. The field's own undo takes that back alone. */
  #correct(isEntered = false): void {
    const { field } = this.#entry ?? {};
    if (!field || this.#object || !isCorrecting()) return;
    const { area, caret } = field;
    const found = correctionInCell(field.text.slice(0, caret), region(), isEntered);
    if (found?.text === undefined) return;
    this.#corrected = { text: field.text, caret };
    area.setSelectionRange(found.from, found.to);
    writeLate(area, found.text);
    const moved = caret + found.text.length - (found.to - found.from);
    area.setSelectionRange(moved, moved);
  }

  #insert(text: string): void {
    const { area } = this.#entry!.field;
    area.setRangeText(text, area.selectionStart, area.selectionEnd, 'end');
    this.#changed();
  }

  #complete(word: string, from: number): void {
    const entry = this.#entry;
    if (!entry) return;
    const { field } = entry;
    field.show(field.text.slice(0, from) + word + field.text.slice(field.caret), from + word.length);
    this.#changed();
    this.#takeKeys();
  }

  #caretMoved(): void {
    const entry = this.#entry;
    if (!entry) return;
    const { picked, field } = entry;
    if (picked && field.caret !== picked.to) this.#entry = { mode: entry.mode, field };
    this.#fonts.caretMoved(field.caret);
    this.#help.show(field, field.text, field.caret);
  }

  /** The other field, the colors and the marks on the sheet follow the text. */
  #changed(): void {
    const entry = this.#entry;
    if (!entry) return;
    const { field } = entry;
    const other = field === this.cell ? this.bar : this.cell;
    other.show(field.text);
    this.#fonts.follow(field, this.#client.state.state());
    const { parts: plain, ranges } = coloredFormula(field.text);
    const parts = this.#fonts.runs ?? plain;
    for (const each of [this.cell, this.bar]) each.color(parts);
    this.cell.fit();
    this.#help.show(field, field.text, field.caret);
    this.#do(this.#client.run('showTyping', ranges));
  }
}
