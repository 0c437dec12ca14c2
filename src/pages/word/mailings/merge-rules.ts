// Rules of a mail merge: fields that choose what is written, and to whom.
import { checkBookmarkName } from '#docx/edit/references/bookmark-ranges.ts';
import { choicesOf, type FormField, type FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { tr } from '#types/tr.ts';

/**
 * Describes each rule as data: what a form asks for, and how the answers become the text of a
 * field code. The ids of the form fields are the names under which `code` finds the answers, so
 * both sides have to change together. Free text goes through `quoted`, while bookmark names are
 * checked and written bare. The command ids are derived from the same list.
 */
const operators = [
  ['=', tr('Equal to')],
  ['<>', tr('Not equal to')],
  ['<', tr('Less than')],
  ['>', tr('Greater than')],
  ['<=', tr('Less than or equal')],
  ['>=', tr('Greater than or equal')],
] as const;

/**
 * A backslash goes before each quote and backslash, so that typed text can't end the argument
 * early: say "hi" becomes "say \"hi\"". A missing value still gives an empty pair of quotes, which
 * keeps later arguments in their places.
 */
const quoted = (value: unknown) => `"${String(value ?? '').replace(/["\\]/g, '\\$&')}"`;

/** Names with blanks stand in quotes. */
export const mergeField = (name: string): string =>
  `MERGEFIELD ${/[\s"\\]/.test(name) ? quoted(name) : name}`;

export interface MergeRule {
  readonly id: string;
  readonly label: string;
  /** It compares what the list says of a recipient. */
  readonly compares?: true;
  /** What it asks for; nothing for a rule that needs no more. */
  readonly fields?: (columns: readonly string[]) => readonly FormField[];
  /**
   * Gets the columns as well, because a comparison without a chosen column falls back to the
   * first.
   */
  readonly code: (values: FormValues, columns: readonly string[]) => string;
}

const text = (id: string, label: string, optional = true): FormField => ({
  id,
  label,
  kind: 'text',
  value: '',
  optional,
});

/** For text of several lines. */
export const longText = (id: string, label: string): FormField => ({
  id,
  label,
  kind: 'text',
  value: '',
  optional: true,
  lines: 4,
});

const comparison = (columns: readonly string[]): readonly FormField[] => [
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
    choices: choicesOf(operators),
  },
  text('compared', tr('Compare to')),
];

/**
 * Not optional, unlike the other texts, since ASK and SET have to name a bookmark.
 */
const bookmark = text('name', tr('Bookmark'), false);

const question: readonly FormField[] = [
  text('prompt', tr('Prompt')),
  text('usual', tr('Default text')),
  { id: 'once', label: tr('Ask once'), kind: 'switch', value: false },
];

/** The switches of a field that asks. */
const asked = ({ prompt, usual, once }: FormValues) =>
  `${quoted(prompt)}${usual ? ` \\d ${quoted(usual)}` : ''}${once ? ' \\o' : ''}`;

export const mergeRules: readonly MergeRule[] = [
  {
    id: 'ask',
    label: tr('Ask…'),
    fields: () => [bookmark, ...question],
    // Town, “Where?”, the usual text Rome and the switch on give ASK Town "Where?" \d "Rome" \o;
    // without a usual text the \d part is left out.
    code: values => `ASK ${bookmarkOf(values)} ${asked(values)}`,
  },
  { id: 'fillIn', label: tr('Fill-in…'), fields: () => question, code: values => `FILLIN ${asked(values)}` },
  {
    id: 'if',
    compares: true,
    label: tr('If…Then…Else…'),
    fields: columns => [
      ...comparison(columns),
      longText('yes', tr('Insert this text')),
      longText('no', tr('Otherwise insert this text')),
    ],
    // City, =, Rome and “Hi” with nothing otherwise give IF { MERGEFIELD City } = "Rome" "Hi" "".
    code: (values, columns) =>
      `IF ${comparisonOf(values, columns)} ${quoted(values.yes)} ${quoted(values.no)}`,
  },
  { id: 'record', label: tr('Merge Record #'), code: () => 'MERGEREC' },
  { id: 'sequence', label: tr('Merge Sequence #'), code: () => 'MERGESEQ' },
  { id: 'next', label: tr('Next Record'), code: () => 'NEXT' },
  {
    id: 'nextIf',
    compares: true,
    label: tr('Next Record If…'),
    fields: comparison,
    code: (values, columns) => `NEXTIF ${comparisonOf(values, columns)}`,
  },
  {
    id: 'set',
    label: tr('Set Bookmark…'),
    fields: () => [bookmark, text('value', tr('Value'))],
    code: values => `SET ${bookmarkOf(values)} ${quoted(values.value)}`,
  },
  {
    id: 'skipIf',
    compares: true,
    label: tr('Skip Record If…'),
    fields: comparison,
    code: (values, columns) => `SKIPIF ${comparisonOf(values, columns)}`,
  },
];

/**
 * Made from the rules' ids, as in mailings.rule.nextIf, so renaming a rule's id renames its
 * command.
 */
export const ruleCommands = mergeRules.map(({ id }) => `mailings.rule.${id}`);

/** Codes name a bookmark without quotes. */
function bookmarkOf({ name }: FormValues): string {
  // A missing name becomes empty text and is checked like any other before it enters the code.
  const wanted = String(name ?? '');
  checkBookmarkName(wanted);
  return wanted;
}

/** The column is a field in the rule's own code. */
const comparisonOf = (
  { column, operator = '=', compared = '' }: FormValues,
  columns: readonly string[],
): string => `{ ${mergeField(String(column ?? columns[0] ?? ''))} } ${operator} ${quoted(compared)}`;
