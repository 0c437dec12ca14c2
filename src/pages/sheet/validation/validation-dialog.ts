// Asks what cells take, what is shown beside them, and what happens to other entries.
import { choicesOf, type FormTab, type FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import { hasTwoLimits, type TypedValidation } from '#xlsx/edit/data/validation/typed-validation.ts';
import type { ValidationOperator, ValidationType } from '#xlsx/validation/stored-rules.ts';

/**
 * Each pair holds the value stored in the rule and the label shown for it. typeOf and agreed cast
 * the form's value back without a check, so only valid types may stand here.
 */
const types: readonly (readonly [ValidationType, string])[] = [
  ['any', tr('Any value')],
  ['whole', tr('Whole number')],
  ['decimal', tr('Decimal')],
  ['list', tr('List')],
  ['date', tr('Date')],
  ['time', tr('Time')],
  ['textLength', tr('Text length')],
  ['custom', tr('Custom')],
];

/**
 * Pairs as in types. Whether an operator needs one limit or two isn't told here: hasTwoLimits
 * decides it, for the fields shown as well as for the value that is read.
 */
const operators: readonly (readonly [ValidationOperator, string])[] = [
  ['between', tr('between')],
  ['notBetween', tr('not between')],
  ['equal', tr('equal to')],
  ['notEqual', tr('not equal to')],
  ['greaterThan', tr('greater than')],
  ['lessThan', tr('less than')],
  ['greaterThanOrEqual', tr('greater than or equal to')],
  ['lessThanOrEqual', tr('less than or equal to')],
];

/**
 * The values are the styles by which judgeEntry picks its buttons, so a new one needs answers
 * there too.
 */
const alertStyles = [
  { value: 'stop', label: tr('Stop ¦kind of message') },
  { value: 'warning', label: tr('Warning') },
  { value: 'information', label: tr('Information') },
];

/**
 * What the form begins with where there is no rule to show. prompt and alert are present though
 * blank, and so both of their switches start switched on.
 */
const usual: TypedValidation = {
  type: 'any',
  operator: 'between',
  first: '',
  second: '',
  allowsBlank: true,
  hasArrow: true,
  prompt: { title: '', text: '' },
  alert: { style: 'stop', title: '', text: '' },
};

/**
 * Asks the session which rule the selection has, and opens the form with it. Cells with differing
 * rules come back as isMixed and without a rule, so after the person agrees the form begins with
 * the usual values.
 */
export async function openValidation(view: SheetEditor): Promise<void> {
  const { client, host } = view;
  const { rule, isMixed } = await client.run('validationHere');
  if (isMixed) {
    const chosen = await host.ask({
      message: tr('The selected cells have different rules. Do you want to give all of them one new rule?'),
      buttons: [tr('Continue'), tr('Cancel')],
      isExpected: true,
    });
    // ask answers with the place of the button: 0 is Continue.
    if (chosen !== 0) return;
  }
  askFor(view, rule);
}

/**
 * Opens the form and sends what is agreed. Clear All opens it again with the usual values and
 * isCleared set, without touching the cells. If that second form is confirmed unchanged, the rule
 * is removed; if anything was changed in it, the change is laid over the usual values and set as a
 * new rule.
 */
function askFor(view: SheetEditor, rule?: TypedValidation, isCleared = false): void {
  const { client } = view;
  // Both the fields and agreed start from this same rule; changed holds only what differs from it.
  const before = rule ?? usual;
  openForm(
    view,
    tr('Data Validation'),
    tabsOf(before, rule !== undefined),
    changed =>
      isCleared && Object.keys(changed).length === 0
        ? client.edit({ op: 'clear_validation' })
        : client.edit({ op: 'set_validation', ...agreed(before, changed) }),
    // The cells keep their rule until the empty fields are agreed to.
    { label: tr('Clear All'), run: () => askFor(view, undefined, true) },
  );
}

/**
 * Form values are loosely typed; this narrows the two that hasTwoLimits needs.
 */
const typeOf = ({ type, operator }: FormValues) => ({
  type: type as ValidationType,
  operator: operator as ValidationOperator,
});
/**
 * True for the types whose entries are compared with limits: numbers, dates, times and text
 * lengths. The other three have no operator to choose.
 */
const isCompared = ({ type }: FormValues) => !['any', 'list', 'custom'].includes(String(type));

/** Cells that are pointed at stay the same ones for all cells with the rule. */
const fixed = (reference: string): string => {
  // Only the part after the last exclamation mark is changed, so that capitals and digits in a
  // sheet's name stay as they are. Without a mark, lastIndexOf gives -1, start is 0 and the whole
  // reference is treated.
  const start = reference.lastIndexOf('!') + 1;
  // In the replacement, $$ writes a dollar sign and $& the match: Sheet1!A1:B2 becomes
  // =Sheet1!$A$1:$B$2.
  return `=${reference.slice(0, start)}${reference.slice(start).replace(/[A-Z]+|\d+/g, '$$$&')}`;
};

/**
 * Builds the three tabs from the rule. Source, Formula, Minimum and Value are four fields for the
 * one stored value first, each with its own condition, and agreed must read the same one that was
 * shown. The switch for other cells with the same settings appears only if the selection already
 * has a rule.
 */
function tabsOf(before: TypedValidation, hasRule: boolean): readonly FormTab[] {
  const { type, operator, first, second, allowsBlank, hasArrow, prompt, alert } = before;
  // Such a field may stay blank, and a range pointed at on the sheet is written into it through
  // fixed.
  const limit = (id: string, label: string, value: string, when: (values: FormValues) => boolean) =>
    ({ id, label, kind: 'range', value, optional: true, isWide: true, written: fixed, when }) as const;
  // A field that begins with the rule's first value, whichever label it has.
  const one = (id: string, label: string, when: (values: FormValues) => boolean) =>
    limit(id, label, first, when);
  return [
    {
      label: tr('Settings'),
      groups: [
        {
          fields: [
            { id: 'type', label: tr('Allow'), kind: 'choice', value: type, choices: choicesOf(types) },
            {
              id: 'operator',
              label: tr('Data'),
              kind: 'choice',
              value: operator,
              choices: choicesOf(operators),
              when: isCompared,
            },
            one('source', tr('Source'), values => values.type === 'list'),
            one('formula', tr('Formula'), values => values.type === 'custom'),
            one('least', tr('Minimum'), values => isCompared(values) && hasTwoLimits(typeOf(values))),
            one('value', tr('Value'), values => isCompared(values) && !hasTwoLimits(typeOf(values))),
            limit('second', tr('Maximum'), second, values => hasTwoLimits(typeOf(values))),
            {
              id: 'allowsBlank',
              label: tr('Ignore blank'),
              kind: 'switch',
              value: allowsBlank,
              // A rule that takes any value has no use for this.
              when: values => values.type !== 'any',
            },
            {
              id: 'hasArrow',
              label: tr('In-cell dropdown'),
              kind: 'switch',
              value: hasArrow,
              // The arrow belongs to lists alone; activeRule also looks at it only for them.
              when: values => values.type === 'list',
            },
            ...(hasRule
              ? [
                  {
                    id: 'alike',
                    label: tr('Apply these changes to all other cells with the same settings'),
                    kind: 'switch',
                    value: false,
                    isWide: true,
                  } as const,
                ]
              : []),
          ],
        },
      ],
    },
    {
      label: tr('Input Message'),
      groups: [
        {
          fields: [
            {
              id: 'prompts',
              label: tr('Show input message when cell is selected'),
              kind: 'switch',
              value: prompt !== undefined,
              isWide: true,
            },
            {
              id: 'promptTitle',
              label: tr('Title'),
              kind: 'text',
              value: prompt?.title ?? '',
              optional: true,
              isWide: true,
            },
            {
              id: 'promptText',
              label: tr('Input message'),
              kind: 'text',
              value: prompt?.text ?? '',
              optional: true,
              lines: 4,
              isWide: true,
            },
          ],
        },
      ],
    },
    {
      label: tr('Error Alert'),
      groups: [
        {
          fields: [
            {
              id: 'alerts',
              label: tr('Show error alert after invalid data is entered'),
              kind: 'switch',
              value: alert !== undefined,
              isWide: true,
            },
            {
              id: 'alertStyle',
              label: tr('Style ¦of a message'),
              kind: 'choice',
              value: alert?.style ?? 'stop',
              choices: alertStyles,
            },
            {
              id: 'alertTitle',
              label: tr('Title'),
              kind: 'text',
              value: alert?.title ?? '',
              optional: true,
              isWide: true,
            },
            {
              id: 'alertText',
              label: tr('Error message'),
              kind: 'text',
              value: alert?.text ?? '',
              optional: true,
              lines: 4,
              isWide: true,
            },
          ],
        },
      ],
    },
  ];
}

/** The whole rule, with what the person changed. */
function agreed(before: TypedValidation, changed: FormValues): TypedValidation & { readonly alike: boolean } {
  // Lays the changes over the old rule, because set_validation gets a whole rule and not a
  // difference. A field missing from changed keeps its old value.
  const { prompt, alert } = before;
  // ?? falls back only on null and undefined, so a field that the person emptied stays empty and
  // doesn't get its old text back.
  const text = (id: string, old: string | undefined) => String(changed[id] ?? old ?? '');
  // Likewise, a switch turned off stays off: false isn't replaced by the old value.
  const flag = (id: string, old: boolean) => (changed[id] ?? old) === true;
  const type = text('type', before.type) as ValidationType;
  const operator = text('operator', before.operator) as ValidationOperator;
  // Finds which of the four fields for first was in use, by the conditions that tabsOf shows them
  // with. For a list whose alert alone was changed, id is source, changed has no source, and
  // before.first is kept.
  const id =
    type === 'list'
      ? 'source'
      : type === 'custom'
        ? 'formula'
        : hasTwoLimits({ type, operator })
          ? 'least'
          : 'value';
  // A switch that is off leaves prompt or alert out altogether, since absence is what turns them
  // off: without an alert, checksEntry doesn't have entries checked at all. Spreading false adds
  // nothing.
  return {
    type,
    operator,
    first: text(id, before.first),
    second: text('second', before.second),
    allowsBlank: flag('allowsBlank', before.allowsBlank),
    hasArrow: flag('hasArrow', before.hasArrow),
    ...(flag('prompts', prompt !== undefined) && {
      prompt: { title: text('promptTitle', prompt?.title), text: text('promptText', prompt?.text) },
    }),
    ...(flag('alerts', alert !== undefined) && {
      alert: {
        style: text('alertStyle', alert?.style ?? 'stop') as 'stop',
        title: text('alertTitle', alert?.title),
        text: text('alertText', alert?.text),
      },
    }),
    alike: flag('alike', false),
  };
}
