// Rules for entries: the Data tab's commands.
import { always, commandTable } from '#pages/shared/commands/command-table.ts';
import { menu } from '#pages/shared/commands/ribbon-controls.ts';
import { does, edit, editable, type SheetNow } from '#pages/sheet/view/commands/command-list.ts';
import { tr } from '#types/tr.ts';
import { openValidation } from './validation-dialog.ts';

/**
 * The session marks the cells and returns their count; only a count of 0 needs words, because
 * nothing is seen on the sheet then.
 */
async function circleInvalid({ view, client }: SheetNow): Promise<void> {
  const count = await client.run('circleInvalid', true);
  if (count === 0) view.host.notify(tr('All entries of this sheet keep to their rules.'));
}

/**
 * Ties each command id to its label and action. Circling and its removal run the same session
 * function, with true or false; false counts nothing and clears the mark.
 */
export const validationCommands = commandTable(editable, [
  {
    id: 'validation.set',
    label: tr('Data Validation…'),
    icon: 'TableCellEdit',
    run: ({ view }) => openValidation(view),
  },
  { id: 'validation.clear', label: tr('Clear Validation'), run: edit({ op: 'clear_validation' }) },
  { id: 'validation.circle', label: tr('Circle Invalid Data'), now: always, run: circleInvalid },
  {
    id: 'validation.uncircle',
    label: tr('Clear Validation Circles'),
    // Offered only while the state says that something is circled.
    now: ({ sheet }) => ({ enabled: sheet.circled }),
    run: does('circleInvalid', false),
  },
]);

/**
 * These strings repeat the ids in validationCommands, so an id has to be changed in both places.
 */
export const validationMenu = menu(
  tr('Data Validation'),
  'ClipboardCheckmark',
  ['validation.set', 'validation.circle', 'validation.uncircle', 'validation.clear'],
  true,
);
