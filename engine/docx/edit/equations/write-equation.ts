// Writes into an equation of the text, tracked where changes are.

import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, parentOf, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { formatRun } from '#docx/edit/format/format-text.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';
import { revisionElement } from '#docx/edit/text/mark-revisions.ts';
import { applyMathEdit, type MathEditResult, type MathInput } from '#math/edit/apply-edit.ts';
import type { BuildOptions } from '#math/edit/build-up.ts';
import type { MathTrack } from '#math/edit/change-items.ts';
import type { MathSelection } from '#math/edit/places.ts';
import { type MathLetters, wordLetters } from '#math/model/letters.ts';
import { formatRuns } from './format-letters.ts';
import { equationAt, promptAround, type StoredEquation } from './stored-equations.ts';

/** Where an equation stands. */
export interface EquationPlace {
  readonly paragraph: number;
  /**
   * Must be exactly where the equation starts in the paragraph's text; any other offset finds
   * none, and nothing is written.
   */
  readonly offset: number;
}

/**
 * What is given here wins over what `writingIn` finds, as it is spread last.
 */
interface Writing extends Pick<BuildOptions, 'syntax' | 'decimalComma'> {
  /** Hears where the caret stands then. */
  readonly done?: (result: MathEditResult | undefined) => void;
}

/** Does one thing in an equation. The selection of the text stays. */
export const writeInEquation =
  (
    place: EquationPlace,
    selection: MathSelection,
    input: MathInput,
    { done, ...typing }: Writing = {},
  ): WordCommand =>
  edit => {
    const options = { ...writingIn(edit, place), ...typing };
    // Keys that may only move the caret are tried first: what writes nothing is no step.
    const isSure = !('delete' in input || 'finish' in input);
    const tried = isSure ? undefined : tryOut(edit, place, selection, input, options);
    // No equation there counts as no change. The caller still hears the result, so a key that only
    // moved the caret does so without touching the paragraph.
    if (!isSure && !tried?.isChanged) {
      done?.(tried);
      return undefined;
    }
    // The trial wrote into a copy, so the same input runs again here on the stored equation, now
    // with tracking if that is on.
    const result = changeEquation(edit, place, equation =>
      applyMathEdit(equation, selection, input, options),
    );
    done?.(result);
    return undefined;
  };

/** Changes how selected letters of an equation look; without a selection, all of them. */
export const formatInEquation =
  (
    place: EquationPlace,
    selection: MathSelection,
    change: RunChange,
    done: (result: MathEditResult | undefined) => void,
  ): WordCommand =>
  edit => {
    const { node: paragraph } = edit.document.paragraph(place.paragraph)!;
    // Runs with the document's own prefix are formatted as text, the others as letters of a
    // formula; `inherits` passes on that the latter slant by themselves.
    const look = (part: LosslessNode) =>
      formatRuns(part, edit.prefix, (owner, inherits) => formatRun(edit, paragraph, owner, change, inherits));
    const result = changeEquation(edit, place, equation =>
      applyMathEdit(equation, selection, { look }, writingIn(edit, place)),
    );
    done(result);
    return undefined;
  };

/**
 * Works on a clone and leaves `track` out, so a mere trial neither alters the document nor makes
 * marks of tracked changes. An equation that was deleted with tracking gives undefined.
 */
function tryOut(
  edit: WordEdit,
  { paragraph, offset }: EquationPlace,
  selection: MathSelection,
  input: MathInput,
  { track: _, ...options }: BuildOptions,
): MathEditResult | undefined {
  const equation = equationAt(edit.document.paragraph(paragraph)!.node, offset);
  return equation && applyMathEdit(cloneTree(equation.node), selection, input, options);
}

/** Has an equation written anew by `change`. What asked for one goes with that. */
export function changeEquation<Result>(
  edit: WordEdit,
  { paragraph, offset }: EquationPlace,
  change: (equation: LosslessNode) => Result,
): Result | undefined {
  const node = edit.paragraph(paragraph);
  const equation = equationAt(node, offset);
  if (!equation) return undefined;
  const result = change(equation.node);
  // Comes after the change, since whether the prompt goes depends on the runs that the change
  // left.
  removePrompt(node, equation);
  return result;
}

/**
 * Puts what the control holds in the control's own place, so the equation stays and only the `sdt`
 * around it goes. Without such a control nothing happens.
 */
function removePrompt(paragraph: LosslessNode, equation: StoredEquation): void {
  const control = promptAround(equation);
  const holder = control && parentOf(paragraph, control);
  // As long as a run directly in the equation is still the prompt, nobody has written there and
  // the control must stay.
  if (!control || !holder || elements(equation.node, 'r').some(isPrompt)) return;
  const inner = elements(first(control, 'sdtContent')!);
  holder.children.splice(holder.children.indexOf(control), 1, ...inner);
}

/**
 * The name of the style doesn't matter: `lettersIn` hands on no `rStyle`, while the prompt is made
 * with one.
 */
const isPrompt = (run: LosslessNode): boolean => walk(run, 'rStyle').length > 0;

export const writingIn = (edit: WordEdit, { paragraph }: EquationPlace) => ({
  letters: lettersIn(edit, paragraph),
  ...(edit.track && { track: trackOf(edit) }),
});

/** New letters are as large and colored as the text around the equation. */
export function lettersIn(edit: WordEdit, paragraph: number): MathLetters {
  const { node } = edit.document.paragraph(paragraph)!;
  // Atomic items are passed over even if they have text, so the look comes from real letters
  // around the equation.
  const run = flattenInline(node).find(each => each.text !== '' && !each.atomic)?.node;
  // If that run says nothing of its look, or the paragraph has no such run, the look of the
  // paragraph mark is taken.
  const look = first(run, 'rPr') ?? first(first(node, 'pPr'), 'rPr');
  // Fonts, weight and slant stay behind, as formulas have their own: of `<w:b/><w:sz w:val="40"/>`
  // only the size is kept.
  const kept = look
    ? elements(look).filter(each => /^(?:color|sz|szCs|highlight|lang)$/.test(localName(each)))
    : [];
  return wordLetters(edit.prefix, kept);
}

/**
 * Needs `edit.track` to be set, which `writingIn` checks before it calls this.
 */
function trackOf(edit: WordEdit): MathTrack {
  const track = edit.track!;
  return {
    // Functions rather than elements, so that a mark is made only when an edit asks for one.
    insertion: () => revisionElement(edit, 'ins', track),
    deletion: () => revisionElement(edit, 'del', track),
    // Goes by the author's name alone: an insertion or deletion under the same name counts as own,
    // whenever it was made.
    isOwn: record =>
      (hasLocalName(record, 'ins') || hasLocalName(record, 'del')) &&
      attribute(record, 'author') === track.author,
  };
}
