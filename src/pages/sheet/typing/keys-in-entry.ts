// What keys do while a cell is open: they end the entry, name cells for its formula, or change its text.
import type { PendingInput } from '#pages/shared/editor/pending-input.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import type { AfterEntry } from '#pages/sheet/worker/actions/typing/typing.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import type { FormulaField } from './formula-field.ts';
import { turnedReference } from './formula-text.ts';
import { type EntryForm, longestWaitMs } from './send-entry.ts';

interface OpenCell {
  readonly pending: PendingInput;
  readonly openField: FormulaField | undefined;
  /** Whether keys name cells now. */
  readonly picks: boolean;
  /** Whether the next one puts another reference in the place of the last one. */
  readonly goesOn: boolean;
  commit(after?: AfterEntry, form?: EntryForm): Promise<boolean>;
  leave(go: () => Promise<unknown>): Promise<void>;
  picked(reference: Promise<string | undefined>): void;
  format(look: StylePatch): boolean;
  insert(text: string): void;
  cancel(): void;
}

export interface KeysInEntry {
  readonly client: SessionClient;
  readonly typing: OpenCell;
  /** The person goes on meanwhile, and is told what fails. */
  do(done: Promise<unknown>): void;
  /** Whether arrow keys lead on to other cells; else they move the caret. */
  leadsOn(): boolean;
  /** Has arrow keys do the other of the two. */
  turnMode(): void;
  /** Puts right what was typed last. */
  correct(): void;
  /** The text was changed. */
  changed(): void;
}

const fontKeys: Readonly<Record<string, StylePatch['font']>> = {
  b: { bold: true },
  i: { italic: true },
  u: { underline: 'single' },
  5: { strike: true },
};

/** `false` for a key that the text field does itself, or that is for others. */
export function pressInEntry(event: KeyboardEvent, on: KeysInEntry): boolean {
  const { key, shiftKey: shift, altKey: alt } = event;
  const { typing } = on;
  const control = event.ctrlKey || event.metaKey;
  const field = typing.openField!;
  switch (key) {
    case 'Enter':
      on.correct();
      if (alt) typing.insert('\n');
      else if (control) void typing.commit('stay', shift ? 'array' : 'all');
      else void typing.commit(shift ? 'up' : 'down');
      return true;
    case 'Tab':
      on.correct();
      void typing.commit(shift ? 'left' : 'right');
      return true;
    case 'Escape':
      typing.cancel();
      return true;
    case 'F2':
      on.turnMode();
      return true;
    case 'F4': {
      const turned = turnedReference(field.text, field.caret);
      if (turned) field.show(turned.text, turned.caret);
      on.changed();
      return true;
    }
    case 'F9':
      if (shift || control || alt || !field.text.startsWith('=')) break;
      calculate(field, on);
      return true;
  }
  if (leadsToCells(event, on)) return true;
  const look = control && !shift && !alt ? fontKeys[key.toLowerCase()] : undefined;
  return look !== undefined && typing.format({ font: look });
}

/** Keys that name other cells for the formula, or end the entry and go there. */
function leadsToCells(event: KeyboardEvent, on: KeysInEntry): boolean {
  const { key, shiftKey: shift, altKey: alt } = event;
  const { client, typing } = on;
  const control = event.ctrlKey || event.metaKey;
  const isMove = key.startsWith('Arrow') || (key.startsWith('Page') && !control);
  const isPointing = typing.picks && (isMove || key === 'Home' || (key === 'End' && control));
  if ((isMove || isPointing) && on.leadsOn() && !alt) {
    const pressed = { key, shift, control, alt };
    if (isPointing) typing.picked(client.run('pickByKey', pressed, typing.goesOn));
    else {
      on.correct();
      on.do(typing.leave(() => client.run('moveByKey', pressed)));
    }
    return true;
  }
  if (!control || alt || (key !== 'PageUp' && key !== 'PageDown')) return false;
  const by = key === 'PageUp' ? -1 : 1;
  if (shift && typing.picks) {
    typing.picked(client.run('reachSheetBeside', by, typing.goesOn));
    return true;
  }
  // A formula goes on with cells of the other sheet.
  const turn = () => client.run('showSheetBeside', by);
  on.do(typing.picks ? turn() : typing.leave(turn));
  return true;
}

/** Puts its value in the place of the selected part of a formula; without one, in that of the whole. */
function calculate({ text, area }: FormulaField, { client, typing, ...on }: KeysInEntry): void {
  const { selectionStart, selectionEnd } = area;
  const isWhole = selectionStart === selectionEnd;
  const [from, to] = isWhole ? [0, text.length] : [selectionStart, selectionEnd];
  const put = (value: string | undefined) => {
    if (value === undefined || typing.openField?.text !== text) return;
    // In a cell of percents, a plain number would mean these.
    const isFormula = /^["{]/.test(value) || client.state.state()?.style.numberFormat.includes('%');
    area.setRangeText(isWhole && isFormula ? `=${value}` : value, from, to, isWhole ? 'end' : 'select');
    on.changed();
  };
  on.do(typing.pending.bring(client.run('calculatedPart', text.slice(from, to)), put, longestWaitMs));
}
