// Rules of a mail merge: fields that choose what is written, and to whom.
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { tr } from '#types/tr.ts';

const operators = [
  ['=', tr('Equal to')],
  ['<>', tr('Not equal to')],
  ['<', tr('Less than')],
  ['>', tr('Greater than')],
  ['<=', tr('Less than or equal')],
  ['>=', tr('Greater than or equal')],
] as const;

const quoted = (value: unknown) => `"${String(value ?? '').replace(/["\\]/g, '\\$&')}"`;

/** Names with blanks stand in quotes. */
export const mergeField = (name: string): string =>
  `MERGEFIELD ${/[\s"\\]/.test(name) ? quoted(name) : name}`;

export interface MergeRule {
  readonly id: string;
  readonly label: string;
  /** Whether it asks for a comparison, and for texts. */
  readonly compares: boolean;
  readonly texts?: boolean;
  readonly code: (comparison: string, values: FormValues) => string;
}

export const mergeRules: readonly MergeRule[] = [
  {
    id: 'if',
    label: tr('If…Then…Else…'),
    compares: true,
    texts: true,
    code: (comparison, { yes, no }) => `IF ${comparison} ${quoted(yes)} ${quoted(no)}`,
  },
  { id: 'record', label: tr('Merge Record #'), compares: false, code: () => 'MERGEREC' },
  { id: 'sequence', label: tr('Merge Sequence #'), compares: false, code: () => 'MERGESEQ' },
  { id: 'next', label: tr('Next Record'), compares: false, code: () => 'NEXT' },
  { id: 'nextIf', label: tr('Next Record If…'), compares: true, code: comparison => `NEXTIF ${comparison}` },
  { id: 'skipIf', label: tr('Skip Record If…'), compares: true, code: comparison => `SKIPIF ${comparison}` },
];

export const ruleCommands = mergeRules.map(({ id }) => `mailings.rule.${id}`);

export function ruleFields({ texts }: MergeRule, columns: readonly string[]): readonly FormField[] {
  const text = (id: string, label: string): FormField => ({
    id,
    label,
    kind: 'text',
    value: '',
    optional: true,
  });
  return [
    {
      id: 'column',
      label: tr('Field name'),
      kind: 'choice',
      value: columns[0] ?? '',
      choices: columns.map(column => ({ value: column, label: column })),
    },
    {
      id: 'operator',
      label: tr('Comparison'),
      kind: 'choice',
      value: '=',
      choices: operators.map(([value, label]) => ({ value, label })),
    },
    text('compared', tr('Compare to')),
    ...(texts ? [text('yes', tr('Insert this text')), text('no', tr('Otherwise insert this text'))] : []),
  ];
}

/** The column is a field in the rule's own code. */
export const comparisonOf = (
  { column, operator = '=', compared = '' }: FormValues,
  columns: readonly string[],
): string => `{ ${mergeField(String(column ?? columns[0] ?? ''))} } ${operator} ${quoted(compared)}`;
