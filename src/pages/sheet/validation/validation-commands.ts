// Rules for entries: the Data tab's commands.
import { command } from '#pages/shared/commands/command.ts';
import { menu } from '#pages/shared/commands/ribbon-controls.ts';
import type { CommandArea } from '#pages/sheet/view/commands/command-list.ts';
import { tr } from '#types/tr.ts';
import { openValidation } from './validation-dialog.ts';

export const validationCommands: CommandArea = (view, { circled }) => {
  const { client } = view;
  const enabled = !view.readOnly;
  return [
    command('validation.set', tr('Data Validation…'), () => openValidation(view), {
      icon: 'TableCellEdit',
      enabled,
    }),
    command('validation.clear', tr('Clear Validation'), () => client.edit({ op: 'clear_validation' }), {
      enabled,
    }),
    command('validation.circle', tr('Circle Invalid Data'), async () => {
      const count = await client.run('circleInvalid', true);
      if (count === 0) view.host.notify(tr('All entries of this sheet keep to their rules.'));
    }),
    command(
      'validation.uncircle',
      tr('Clear Validation Circles'),
      async () => void (await client.run('circleInvalid', false)),
      {
        enabled: circled,
      },
    ),
  ];
};

export const validationMenu = menu(
  tr('Data Validation'),
  'ClipboardCheckmark',
  ['validation.set', 'validation.circle', 'validation.uncircle', 'validation.clear'],
  true,
);
