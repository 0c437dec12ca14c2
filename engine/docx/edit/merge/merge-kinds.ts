// The edits of letters to a list: rules among the fields, labels and envelopes.

import {
  oneOf,
  optional,
  optionalString,
  requirePositive,
  requireString,
} from '#core/checks/value-checks.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import { together } from '#docx/edit/session/together.ts';
import { tr } from '#types/tr.ts';
import { insertEnvelope } from './envelope.ts';
import { envelopeSizes, labelSheets } from './label-sheets.ts';
import { insertLabels, repeatLabel } from './labels.ts';
import { insertMergeRule } from './merge-rule.ts';
import { noteSheet } from './merge-settings.ts';

/**
 * Each key is the `op` of an edit record; its entry holds the checks of the record's fields, the
 * name of the step and the command made from the checked fields. The ids of sheets and envelope
 * sizes come from the tables in label-sheets.ts, so an entry added there is accepted here as well.
 */
export const mergeKinds = {
  /** `code` has the fields in it in braces. */
  insert_merge_rule: kind<{ readonly code: string }>({
    fields: { code: requireString },
    step: () => tr('Insert Rule'),
    command: ({ code }) => insertMergeRule(code),
    before: true,
    repeats: true,
    help: 'Puts a rule for mail merge before the text, such as IF { MERGEFIELD City } = "Bonn" "here" "there".',
  }),
  /** `row` and `column` name the one label that says the text; without them, all do. */
  insert_labels: kind<{
    readonly sheet: string;
    readonly text?: string;
    readonly row?: number;
    readonly column?: number;
  }>({
    fields: {
      sheet: oneOf(...labelSheets.map(({ id }) => id)),
      text: optionalString,
      row: optional(requirePositive),
      column: optional(requirePositive),
    },
    step: () => tr('Labels ¦for letters'),
    // noteSheet stands first because it notes the kind only while the document is one empty
    // paragraph, which it no longer is once the labels are in. One of `row` and `column` is
    // enough, as the other becomes 1: row 2 alone means the label in row 2, column 1. With
    // neither, `undefined` goes on and the text is for all labels.
    command: ({ sheet, text, row, column }) =>
      together(
        noteSheet('mailingLabels'),
        insertLabels(sheet, text, row || column ? { row: row ?? 1, column: column ?? 1 } : undefined),
      ),
    anywhere: always,
    help: 'Puts a sheet of labels before the text; “text” goes onto all of them, or onto the one in “row” and “column”.',
  }),
  update_labels: kind({
    fields: {},
    step: () => tr('Update Labels'),
    command: () => repeatLabel,
    help: 'Repeats the first label on all others of its sheet.',
  }),
  insert_envelope: kind<{ readonly to: string; readonly from: string; readonly size?: string }>({
    fields: {
      to: requireString,
      from: requireString,
      size: optional(oneOf(...envelopeSizes.map(({ id }) => id))),
    },
    step: () => tr('Envelope'),
    // The kind is noted before the envelope fills the empty document, as with labels.
    command: ({ to, from, size }) => together(noteSheet('envelopes'), insertEnvelope(to, from, size)),
    anywhere: always,
    help: 'Puts an envelope before the letter; a line break begins a line of an address.',
  }),
};
