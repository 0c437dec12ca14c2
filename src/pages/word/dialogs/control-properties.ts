// Asks for the properties of a content control.
import { type ControlChange, checkChoices } from '#docx/edit/forms/control-properties.ts';
import type { ControlInfo, ListChoice } from '#docx/edit/forms/controls.ts';
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Builds a form from the current properties of a content control and turns the answers into a
 * single `set_control` edit. Dates and lists add fields of their own below the common ones. The
 * choices of a list pass through the form as plain text, one in each line, so the code that writes
 * them and the code that reads them back have to agree on the `name = value` shape.
 */
const appearances = [
  { value: 'boundingBox', label: tr('Bounding Box') },
  { value: 'tags', label: tr('Start/End Tag') },
  { value: 'hidden', label: tr('None') },
];

export function openControlProperties(view: WordEditor, info: ControlInfo): void {
  const text = (id: string, label: string, value: string): FormField => ({
    id,
    label,
    kind: 'text',
    value,
    optional: true,
  });
  const isList = info.kind === 'dropDown' || info.kind === 'comboBox';
  const own: readonly FormField[] = [
    ...(info.kind === 'date'
      ? [
          text('dateFormat', tr('Display the date like this'), info.dateFormat),
          text('language', tr('Language'), info.language),
        ]
      : []),
    ...(isList
      ? [
          {
            id: 'choices',
            label: tr('Choices, one in each line: name = value'),
            kind: 'text',
            value: info.choices.map(choiceLine).join('\n'),
            optional: true,
            lines: 6,
          } as const,
        ]
      : []),
  ];
  const fields: readonly FormField[] = [
    text('title', tr('Title'), info.title),
    text('tag', tr('Tag'), info.tag),
    { id: 'appearance', label: tr('Show as'), kind: 'choice', value: info.appearance, choices: appearances },
    {
      id: 'deleteLocked',
      label: tr('Content control cannot be deleted'),
      kind: 'switch',
      value: info.deleteLocked,
    },
    {
      id: 'contentLocked',
      label: tr('Contents cannot be edited'),
      kind: 'switch',
      value: info.contentLocked,
    },
    ...own,
  ];
  openForm(view, tr('Content Control Properties'), [{ fields }], changed => {
    // Agreeing without a change makes no edit at all.
    if (Object.keys(changed).length === 0) return;
    // The text of the choices has to become a list first, since both the check and the edit work
    // on the list.
    const change = changeOf(changed);
    // What can't be taken is refused here, so that the form opens again with all that was typed.
    checkChoices(change.choices ?? []);
    view.apply({ op: 'set_control', ...change });
  });
}

/**
 * An untouched list stays out of the change, because spreading `false` adds no key. A list that
 * was emptied arrives as '' rather than undefined, and so becomes an empty list.
 */
const changeOf = ({ choices, ...others }: FormValues): ControlChange => ({
  ...others,
  ...(choices !== undefined && { choices: choicesIn(String(choices)) }),
});

/**
 * The value is written only where it differs: a choice named Red with value r gives `Red = r`,
 * while Red with value Red gives just `Red`, which `choicesIn` reads back to the same pair.
 */
const choiceLine = ({ displayText, value }: ListChoice) =>
  displayText === value ? value : `${displayText} = ${value}`;

/** A choice without a value of its own stands for its name. */
const choicesIn = (lines: string): readonly ListChoice[] =>
  lines
    .split('\n')
    .filter(line => line.trim() !== '')
    .map(line => {
      // Only the first `=` parts name from value. `Sum = a=b` splits into three pieces, and
      // joining the last two again gives the value `a=b`.
      const [name = '', ...value] = line.split('=');
      const displayText = name.trim();
      // Both `Red` and `Red =` leave an empty value here, which falls back to `Red`.
      return { displayText, value: value.join('=').trim() || displayText };
    });
