// Asks for the properties of a field of an older form.
import type { FormFieldChange } from '#docx/edit/forms/form-field-properties.ts';
import type { FormField as FilledField } from '#docx/edit/forms/form-fields.ts';
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Asks for the properties of a form field and applies what was changed as one `set_form_field`
 * edit. The fields that depend on its kind come first, followed by those that every kind shares.
 * Some of them carry a condition on the current values, so what the form asks for can depend on
 * the type chosen in it. Items of a dropdown are edited as lines of one text and split again
 * before the edit.
 */
const types = [
  { value: 'regular', label: tr('Regular text') },
  { value: 'number', label: tr('Number') },
  { value: 'date', label: tr('Date') },
  { value: 'currentDate', label: tr('Current date') },
  { value: 'currentTime', label: tr('Current time') },
  { value: 'calculated', label: tr('Calculation') },
];

const isCalculated = ({ textType }: FormValues) => textType === 'calculated';

function ownFields(field: FilledField): readonly FormField[] {
  // A checkbox and a dropdown return early, so what follows deals with the remaining kind, which
  // has a text type, a format and a greatest length.
  if (field.kind === 'checkbox')
    return [{ id: 'checked', label: tr('Checked'), kind: 'switch', value: field.checked }];
  if (field.kind === 'dropdown')
    return [
      {
        id: 'entries',
        label: tr('Items, one in each line'),
        kind: 'text',
        value: field.entries.join('\n'),
        optional: true,
        lines: 6,
      },
    ];
  return [
    { id: 'textType', label: tr('Type'), kind: 'choice', value: field.textType, choices: types },
    {
      id: 'formula',
      label: tr('Expression'),
      kind: 'text',
      value: field.formula ?? '=',
      optional: true,
      when: isCalculated,
    },
    {
      id: 'defaultText',
      label: tr('Default text'),
      kind: 'text',
      value: field.defaultText,
      optional: true,
      // The exact opposite of the condition on the expression, so for any type one of the two
      // holds and never both.
      when: values => !isCalculated(values),
    },
    {
      id: 'maxLength',
      label: tr('Maximum length (0: any)'),
      kind: 'number',
      value: field.maxLength,
      most: 32767,
    },
    { id: 'format', label: tr('Format'), kind: 'text', value: field.format, optional: true },
  ];
}

export function openFormFieldProperties(view: WordEditor, field: FilledField): void {
  const text = (id: string, label: string, value: string): FormField => ({
    id,
    label,
    kind: 'text',
    value,
    optional: true,
  });
  const on = (id: string, label: string, value: boolean): FormField => ({ id, label, kind: 'switch', value });
  const fields: readonly FormField[] = [
    ...ownFields(field),
    text('name', tr('Bookmark'), field.name),
    on('enabled', tr('Fill-in enabled'), field.enabled),
    on('calcOnExit', tr('Calculate on exit'), field.calcOnExit),
    text('statusText', tr('Status bar help'), field.statusText),
    text('helpText', tr('Help key (F1) text'), field.helpText),
  ];
  openForm(view, tr('Form Field Options'), [{ fields }], changed => {
    // An empty object means that nothing was changed, and then no edit is made.
    if (Object.keys(changed).length > 0) view.apply({ op: 'set_form_field', ...changeOf(changed) });
  });
}

/**
 * Only `maxLength` and `entries` need another shape than the form gives; the rest passes through
 * under its own id, so those ids must be names that the edit knows. A length of 12.6 becomes 13.
 * The items `a`, an empty line and `b` give two entries, and an emptied text gives an empty list.
 * A line of blanks is kept, because only empty strings are filtered out.
 */
const changeOf = ({ entries, maxLength, ...others }: FormValues): FormFieldChange => ({
  ...others,
  ...(maxLength !== undefined && { maxLength: Math.round(Number(maxLength)) }),
  ...(entries !== undefined && { entries: String(entries).split('\n').filter(Boolean) }),
});
