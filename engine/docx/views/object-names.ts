// What a change says that took out, or put in, something other than letters.
import { noteReferenceOf } from '#docx/model/addresses.ts';
import type { WordNote } from '#docx/model/notes.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import { linearText } from '#math/input/linear-text.ts';
import { tr } from '#types/tr.ts';

/** Nothing for a run of letters. */
export function objectName(run: WordTextRun): string | undefined {
  if (run.text === '\t') return tr('Tab ¦sign in a text');
  if (run.break) return run.break === 'page' ? tr('Page Break') : tr('Column Break');
  if (run.math) return linearText(run.math.node);
  if (run.inlineImage) return run.inlineImage.dataUri ? tr('Picture') : tr('Drawing');
  return undefined;
}

/** The text of the note that a mark with this address refers to. */
export function noteText(address: string, notes: readonly WordNote[]): string | undefined {
  const reference = noteReferenceOf(address);
  const note = reference && notes.find(({ kind, id }) => kind === reference.kind && id === reference.id);
  return note?.paragraphs
    .map(({ runs }) => runs.map(run => (run.numberingMarker ? '' : run.text)).join(''))
    .join(' ')
    .replaceAll('\uFFFC', '')
    .trim();
}
