// The edits of rules for entries.
import { record } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireString,
} from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { clearChecks } from '#xlsx/edit/clipboard/belongings/paste-checks.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
import type { EditPlace } from '#xlsx/edit/records/record-place.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import {
  sameValidation,
  validationAt,
  validationOperators,
  validationRules,
  validationTypes,
} from '#xlsx/validation/stored-rules.ts';
import { setValidation } from './set-validation.ts';
import type { TypedValidation } from './typed-validation.ts';

/**
 * Only the type is required; `run` fills in whatever else is left out.
 */
export interface ValidationEdit extends Partial<Omit<TypedValidation, 'type'>> {
  readonly type: TypedValidation['type'];
  /** Also for all other cells that have the active cell's rule now. */
  readonly alike?: boolean;
}

/**
 * Both parts must be given, though they may be empty. A prompt has just these, while an alert adds
 * its style.
 */
const texts = { title: requireString, text: requireString };

/** The selected cells, and those elsewhere with the active cell's rule. */
function cellsAlike({ book }: WorkbookEditor, { sheet, ranges, active }: EditPlace): readonly Range[] {
  // Without a rule on the active cell nothing is alike, and the selection alone is returned.
  const rule = validationAt(book, sheet, active.row, active.column);
  const same = validationRules(book, sheet).filter(each => rule && sameValidation(each, rule));
  // The selection and the ranges found may overlap; `setValidation` joins them before it stores
  // the rule.
  return [...ranges, ...same.flatMap(each => each.ranges)];
}

/**
 * The keys are the names by which a record asks for an edit in its `op`.
 */
export const validationKinds = {
  set_validation: kind<ValidationEdit>({
    fields: {
      type: oneOf('any', ...validationTypes),
      operator: optional(oneOf(...validationOperators)),
      first: optionalString,
      second: optionalString,
      allowsBlank: optionalBoolean,
      hasArrow: optionalBoolean,
      prompt: optional(record(texts)),
      alert: optional(record({ ...texts, style: oneOf('stop', 'warning', 'information') })),
      alike: optionalBoolean,
    },
    step: () => tr('Data Validation'),
    // `alike` is taken out here because it chooses the cells and is no part of the rule that gets
    // stored.
    run(editor, place, { alike = false, ...rule }) {
      const areas = alike ? cellsAlike(editor, place) : place.ranges;
      // What was given wins over these. {"type": "list", "first": "yes,no"} therefore allows
      // blanks and has an arrow. For a "whole" rule without an operator, "between" applies, so a
      // missing `second` is refused as empty.
      const usual = {
        operator: 'between',
        first: '',
        second: '',
        allowsBlank: true,
        hasArrow: true,
      } as const;
      // Formulas are taken as written for the active cell, even if the areas start elsewhere.
      // `setValidation` checks the protection itself.
      setValidation(editor, place.sheet, areas, { ...usual, ...rule }, place.active);
    },
    repeats: true,
    help: 'What the cells take: {"type": "list", "first": "yes,no", "alert": {"style": "stop", "title": "", "text": "Yes or no?"}}, or "whole", "decimal", "date" … with “operator”, “first” and “second”.',
  }),
  clear_validation: kind({
    fields: {},
    step: () => tr('Clear Validation'),
    run(editor, { sheet, ranges }) {
      // `clearChecks` is called directly here, not by way of `setValidation`, so the protection
      // has to be checked first.
      assertUnprotected(sheet);
      clearChecks(editor, sheet, ranges);
    },
    repeats: true,
    help: 'The cells take any entry again.',
  }),
};
