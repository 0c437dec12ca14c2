// Forms: new controls and fields, and what can be said of them.
import { ordered } from '#docx/edit/document/positions.ts';
import { type ControlKind, controlIn } from '#docx/edit/forms/controls.ts';
import { formFieldAt } from '#docx/edit/forms/fill-in.ts';
import type { FormField } from '#docx/edit/forms/form-fields.ts';
import { command } from '#pages/shared/commands/command.ts';
import { openControlProperties } from '#pages/word/dialogs/control-properties.ts';
import { openFormFieldProperties } from '#pages/word/dialogs/form-field-properties.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

const controls: readonly (readonly [control: ControlKind, label: string, icon: string])[] = [
  ['richText', tr('Rich Text'), 'TextFont'],
  ['text', tr('Plain Text'), 'TextT'],
  ['picture', tr('Picture'), 'Image'],
  ['checkbox', tr('Check Box'), 'CheckboxChecked'],
  ['dropDown', tr('Drop-Down List'), 'ChevronDownUp'],
  ['comboBox', tr('Combo Box'), 'TextboxAlignMiddle'],
  ['date', tr('Date Picker'), 'CalendarLtr'],
];

const fields: readonly (readonly [field: FormField['kind'], label: string])[] = [
  ['text', tr('Text Field')],
  ['checkbox', tr('Check Box Field')],
  ['dropdown', tr('Drop-Down Field')],
];

export const controlCommands = controls.map(([control]) => `control.${control}`);
export const formFieldCommands = fields.map(([field]) => `form.${field}`);

export const formCommands: CommandArea = view => {
  const enabled = !view.readOnly;
  const { document } = view.session;
  const range = ordered(view.selection);
  const field = formFieldAt(document, range);
  const control = field ? undefined : controlIn(document, range);
  const openProperties = () => {
    if (field) openFormFieldProperties(view, field);
    else if (control) openControlProperties(view, control.info);
  };
  return [
    ...controls.map(([kind, label, icon]) =>
      command(`control.${kind}`, label, () => view.apply({ op: 'insert_control', control: kind }), {
        icon,
        enabled,
      }),
    ),
    ...fields.map(([kind, label]) =>
      command(`form.${kind}`, label, () => view.apply({ op: 'insert_form_field', field: kind }), { enabled }),
    ),
    command('control.properties', tr('Properties…'), openProperties, {
      icon: 'Options',
      enabled: enabled && (field !== undefined || control !== undefined),
    }),
    command('control.remove', tr('Remove Content Control'), () => view.apply({ op: 'remove_control' }), {
      icon: 'Dismiss',
      enabled: enabled && control !== undefined,
    }),
  ];
};
