// Forms: new controls and fields, and what can be said of them.
import { ordered } from '#docx/edit/document/positions.ts';
import { type ControlKind, controlIn } from '#docx/edit/forms/controls.ts';
import { formFieldAt } from '#docx/edit/forms/fill-in.ts';
import type { FormField } from '#docx/edit/forms/form-fields.ts';
import { hasSetting } from '#docx/edit/review/track-setting.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button, large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { openControlProperties } from '#pages/word/dialogs/control-properties.ts';
import { openFormFieldProperties } from '#pages/word/dialogs/form-field-properties.ts';
import { updateStyles } from '#pages/word/styles/follow-template.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { apply } from './command-list.ts';

/**
 * Each kind becomes both an insert command, `control.` plus the kind, and a ribbon button with the
 * same id. A new row here therefore shows up in both places.
 */
const controls: readonly (readonly [control: ControlKind, label: string, icon: string])[] = [
  ['richText', tr('Rich Text'), 'TextFont'],
  ['text', tr('Plain Text'), 'TextT'],
  ['checkbox', tr('Check Box'), 'CheckboxChecked'],
  ['dropDown', tr('Drop-Down List'), 'ChevronDownUp'],
  ['comboBox', tr('Combo Box'), 'TextboxAlignMiddle'],
  ['date', tr('Date Picker'), 'CalendarLtr'],
  ['picture', tr('Picture'), 'Image'],
];

/**
 * These kinds feed the `form.` commands and the ribbon menu for older fields in the same way.
 */
const fields: readonly (readonly [field: FormField['kind'], label: string])[] = [
  ['text', tr('Text Field')],
  ['checkbox', tr('Check Box Field')],
  ['dropdown', tr('Drop-Down Field')],
];

export const formCommands = commandTable(
  (view: WordWriting) => {
    const { document } = view.session;
    // A selection can run backwards, so its ends are put in order before anything is looked up in
    // it.
    const range = ordered(view.selection);
    const field = formFieldAt(document, range);
    // A form field wins over a content control around it: the control isn't even looked for once a
    // field is found. At most one of the two is set, and the rows below count on that.
    const control = field ? undefined : controlIn(document, range);
    return { view, field, control, enabled: view.mayEdit };
  },
  [
    ...controls.map(([control, label, icon]) => ({
      id: `control.${control}`,
      label,
      icon,
      // Only a date control carries a language, taken from the region in the settings. For the
      // other kinds the condition is false, and spreading false adds nothing.
      run: ({ view }: { readonly view: WordWriting }) =>
        view.apply({ op: 'insert_control', control, ...(control === 'date' && { language: region() }) }),
    })),
    ...fields.map(([field, label]) => ({
      id: `form.${field}`,
      label,
      run: apply({ op: 'insert_form_field', field }),
    })),
    {
      id: 'control.properties',
      label: tr('Properties…'),
      icon: 'Options',
      // Either of the two is enough, as `run` opens the dialog that fits the one it finds.
      now: ({ enabled, field, control }) => ({ enabled: enabled && (field ?? control) !== undefined }),
      run: ({ view, field, control }) => {
        if (field) openFormFieldProperties(view, field);
        else if (control) openControlProperties(view, control.info);
      },
    },
    {
      id: 'control.remove',
      label: tr('Remove Content Control'),
      icon: 'Dismiss',
      // Inside an older form field `control` is undefined, so this is off there even if a content
      // control surrounds the field.
      now: ({ enabled, control }) => ({ enabled: enabled && control !== undefined }),
      run: apply({ op: 'remove_control' }),
    },
    {
      id: 'styles.link',
      label: tr('Automatically Update Styles'),
      now: ({ view }) => ({ checked: hasSetting(view.session.document.model, 'linkStyles') }),
      run({ view }) {
        // The new state is worked out before the edit, since the edit changes the setting that is
        // read here.
        const on = !hasSetting(view.session.document.model, 'linkStyles');
        view.apply({ op: 'link_styles', on });
        // Turning the link on also updates the styles at once, and the result is returned to the
        // caller. Turning it off starts no update.
        return on ? updateStyles(view) : undefined;
      },
    },
    {
      id: 'styles.fromTemplate',
      label: tr('Update Styles from Template'),
      icon: 'ArrowSync',
      // A single update, which leaves the `linkStyles` setting to the command above.
      run: ({ view }) => updateStyles(view),
    },
  ],
  {
    ribbon: {
      developer: [
        {
          label: tr('Controls'),
          controls: [
            ...controls.map(([control]) => button(`control.${control}`, true)),
            menu(
              tr('Older Form Fields'),
              'Form',
              fields.map(([field]) => `form.${field}`),
              true,
            ),
            large('control.properties'),
            button('control.remove', true),
          ],
        },
        {
          label: tr('Template'),
          controls: [toggle('styles.link', true), rows, button('styles.fromTemplate', true)],
        },
      ],
    },
    menus: { text: ['control.properties', 'control.remove'] },
  },
);
