// Writes the rules for what may be entered into cells.
import { ensureChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { clearChecks, countChecks } from '#xlsx/edit/clipboard/belongings/paste-checks.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { joinedRanges } from '#xlsx/edit/markup/range-lists.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { type Position, type Range, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import type { ValidationRule } from '#xlsx/validation/stored-rules.ts';
import { storedValidation, type TypedValidation } from './typed-validation.ts';

/** The cells get this rule in place of any other; one that asks for nothing just clears them. Call it within a step. */
export function setValidation(
  editor: WorkbookEditor,
  ref: SheetRef,
  areas: readonly Range[],
  typed: TypedValidation,
  from: Position,
): void {
  // This check and `storedValidation` both throw before anything is changed, so a rule that is
  // refused leaves the old ones in place.
  assertUnprotected(editor.sheet(ref));
  const ranges = joinedRanges(areas);
  // Formulas are typed for `from` but stored for the first cell of the joined ranges, so both
  // positions are needed.
  const rule = storedValidation(editor, editor.sheet(ref), typed, from, firstCell(ranges));
  clearChecks(editor, ref, areas);
  const { type, prompt } = rule;
  // By now the old rules are gone, which is all that an "any" rule without a prompt needs. An
  // alert alone doesn't keep it, as no entry can break the rule.
  if (type === 'any' && !prompt?.title && !prompt?.text) return;
  editSheetMarkup(editor, ref, root => {
    const list = ensureChild(root, 'dataValidations');
    list.children.push(markupOf(root, { ...rule, ranges }));
    // Comes after the push, so that the new rule is counted too.
    countChecks(root);
    return true;
  });
}

function markupOf(root: LosslessNode, rule: ValidationRule): LosslessNode {
  const { type, operator, formula1, formula2, allowsBlank, hasArrow, prompt, alert, ranges } = rule;
  const flag = (on: boolean | undefined) => (on ? 1 : undefined);
  // An XML reader turns a raw line break in an attribute into a blank, so it is written as an
  // escape. That is done after `escapedText`, which would otherwise be handed the underscores of
  // the new escape.
  const text = (value: string | undefined) =>
    value ? escapedText(value).replaceAll('\n', '_x000a_') : undefined;
  // An empty formula gets no element at all, so an "any" rule has none and a single limit has just
  // `formula1`.
  const formula = (name: string, stored: string) =>
    stored === '' ? [] : [create(sameNamespace(root, name), {}, [escapeText(stored)])];
  // "any", "list" and "custom" compare with nothing. "between" is what the format assumes when no
  // operator is given, so it is left out, as is the alert style "stop" below.
  const hasOperator = !['any', 'list', 'custom'].includes(type) && operator !== 'between';
  return create(
    sameNamespace(root, 'dataValidation'),
    {
      type: type === 'any' ? undefined : type,
      errorStyle: alert && alert.style !== 'stop' ? alert.style : undefined,
      operator: hasOperator ? operator : undefined,
      allowBlank: flag(allowsBlank),
      // The attribute's name says the contrary of what it does.
      showDropDown: flag(type === 'list' && !hasArrow),
      showInputMessage: flag(prompt !== undefined),
      showErrorMessage: flag(alert !== undefined),
      errorTitle: text(alert?.title),
      error: text(alert?.text),
      promptTitle: text(prompt?.title),
      prompt: text(prompt?.text),
      sqref: ranges.map(rangeText).join(' '),
    },
    [...formula('formula1', formula1), ...formula('formula2', formula2)],
  );
}
