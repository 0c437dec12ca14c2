// The edits of letters to a list: rules among the fields, labels and envelopes.
import { numberRange, requireString } from '#core/checks/value-checks.ts';
import { kind } from '#docx/edit/records/edit-kind.ts';
import { tr } from '#types/tr.ts';
import { insertEnvelope, insertLabels, repeatLabel } from './labels.ts';
import { insertMergeRule } from './merge-rule.ts';

const some = numberRange(1, 20);

export const mergeKinds = {
  /** `code` has the fields in it in braces. */
  insert_merge_rule: kind<{ readonly code: string }>({
    fields: { code: requireString },
    step: () => tr('Insert Rule'),
    command: ({ code }) => insertMergeRule(code),
    before: true,
    repeats: true,
  }),
  insert_labels: kind<{ readonly columns: number; readonly rows: number }>({
    fields: { columns: some, rows: some },
    step: () => tr('Labels'),
    command: ({ columns, rows }) => insertLabels(columns, rows),
    before: true,
  }),
  update_labels: kind({
    fields: {},
    step: () => tr('Update Labels'),
    command: () => repeatLabel,
  }),
  insert_envelope: kind<{ readonly to: string; readonly from: string }>({
    fields: { to: requireString, from: requireString },
    step: () => tr('Envelope'),
    command: ({ to, from }) => insertEnvelope(to, from),
    before: true,
  }),
};
