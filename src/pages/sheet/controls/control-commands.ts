// Form controls in the Insert tab, and their settings in the menu of a selected one.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { menu } from '#pages/shared/commands/ribbon-controls.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import { controlOfObject, isEmbeddedObject } from '#xlsx/drawings/controls/control-objects.ts';
import type { ControlType } from '#xlsx/drawings/controls/form-control.ts';
import { openFormatControl } from './format-control.ts';

const kinds: readonly (readonly [type: ControlType, label: string, icon?: string])[] = [
  ['Button', tr('Button')],
  ['Drop', tr('Combo Box')],
  ['CheckBox', tr('Check Box'), 'CheckboxChecked'],
  ['Spin', tr('Spin Button')],
  ['List', tr('List Box')],
  ['Radio', tr('Option Button'), 'RadioButton'],
  ['GBox', tr('Group Box')],
  ['Label', tr('Label')],
  ['Scroll', tr('Scroll Bar')],
];

const idOf = (type: ControlType) => `control.${type.toLowerCase()}`;

interface Facts {
  readonly view: SheetEditor;
  /** A single control is selected. */
  readonly isControl: boolean;
  readonly enabled: boolean;
}

const insertRows = kinds.map(
  ([type, label, icon]): CommandRow<Facts> => ({
    id: idOf(type),
    label,
    ...(icon && { icon }),
    run: async ({ view }) => {
      if (await view.typing.taken()) await view.client.run('insertControl', type);
    },
  }),
);

export const controlCommands = commandTable(
  (view: SheetEditor): Facts => {
    const selected = view.objects.selected();
    const [{ id } = { id: '' }] = selected;
    const isControl = selected.length === 1 && controlOfObject(id) !== undefined && !isEmbeddedObject(id);
    return { view, isControl, enabled: !view.objects.readOnly };
  },
  [
    ...insertRows,
    {
      id: 'control.format',
      label: tr('Format Control…'),
      icon: 'Settings',
      now: ({ isControl, enabled }) => ({ enabled: enabled && isControl, absent: !isControl }),
      run: ({ view }) => openFormatControl(view),
    },
  ],
  {
    ribbon: {
      insert: [
        {
          label: tr('Cell Controls'),
          controls: [
            menu(
              tr('Form Controls'),
              'Form',
              [...kinds.map(([type]) => idOf(type)), '', 'control.format'],
              true,
            ),
          ],
        },
      ],
    },
    menus: { object: ['control.format'] },
  },
);
