// Protects and unprotects the sheet and the workbook, and opens ranges that have a password.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { sheetNow } from '#pages/sheet/view/commands/command-list.ts';
import { tr } from '#types/tr.ts';
import { askPassword } from './password-dialog.tsx';
import { openProtectDialog } from './protect-dialog.tsx';

/**
 * Only a sheet whose protection has a password brings up the dialog. Otherwise the command runs at
 * once with an empty password, so one click is enough.
 */
const unprotectSheet = ({ view, client, protection }: Facts) =>
  protection.sheetPassword
    ? askPassword(view, {
        title: tr('Unprotect Sheet'),
        label: tr('Password'),
        take: password => client.run('unprotectSheet', password),
      })
    : client.run('unprotectSheet', '');

/**
 * The password may be left empty, and it reaches the client just as it was typed. An empty one
 * matters later: unprotectWorkbook tries that first and asks only if it fails.
 */
const protectWorkbook = ({ view, client }: Facts) =>
  askPassword(view, {
    title: tr('Protect Workbook'),
    label: tr('Password (optional)'),
    isNew: true,
    take: password => client.run('protectWorkbook', password),
  });

/** An empty password opens a workbook that has none. */
const unprotectWorkbook = ({ view, client }: Facts) =>
  client.run('unprotectWorkbook', '').catch(() =>
    askPassword(view, {
      title: tr('Unprotect Workbook'),
      label: tr('Password'),
      // Runs only after the attempt with the empty password was rejected.
      take: password => client.run('unprotectWorkbook', password),
    }),
  );

/**
 * Gives every command below the same snapshot, with the protection state lifted out of the sheet.
 * Without a current sheet it passes on the empty result of sheetNow, which is why Facts is
 * NonNullable.
 */
function protectionFacts(view: SheetRooms) {
  const now = sheetNow(view);
  return now && { ...now, protection: now.sheet.protection };
}

type Facts = NonNullable<ReturnType<typeof protectionFacts>>;

export const protectionCommands = commandTable(
  protectionFacts,
  [
    {
      id: 'protect.sheet',
      label: tr('Protect Sheet…'),
      icon: 'LockClosed',
      // Spreading `false` adds nothing, so the label and icon of the table stand until the sheet
      // is protected.
      now: ({ protection }) => ({
        checked: protection.sheet,
        ...(protection.sheet && { label: tr('Unprotect Sheet'), icon: 'LockOpen' }),
      }),
      run: facts => (facts.protection.sheet ? unprotectSheet(facts) : openProtectDialog(facts.view)),
    },
    {
      id: 'protect.workbook',
      label: tr('Protect Workbook…'),
      icon: 'ShieldLock',
      now: ({ protection }) => ({
        checked: protection.structure,
        ...(protection.structure && { label: tr('Unprotect Workbook') }),
      }),
      run: facts => (facts.protection.structure ? unprotectWorkbook(facts) : protectWorkbook(facts)),
    },
    {
      // The File menu has it, too.
      id: 'always-open-read-only',
      label: tr('Always Open Read-Only'),
      icon: 'EyeTracking',
      now: ({ protection }) => ({ checked: protection.recommendsReadOnly }),
      // Turns over the state held in the facts, so a recommendation that is on is sent as `on:
      // false`.
      run: ({ client, protection }) =>
        client.edit({ op: 'recommend_read_only', on: !protection.recommendsReadOnly }),
    },
    {
      id: 'protect.unlock',
      label: tr('Unlock Range…'),
      icon: 'Key',
      // Tests the same list that unlockRange reads, so the button is enabled only where a dialog
      // would open.
      now: ({ protection }) => ({ enabled: protection.unlockable.length > 0 }),
      run: ({ view }) => void unlockRange(view),
    },
  ],
  {
    ribbon: {
      review: [
        {
          label: tr('Protect'),
          controls: [
            { kind: 'toggle', command: 'protect.sheet', large: true },
            toggle('protect.workbook', true),
            rows,
            button('protect.unlock', true),
            rows,
            toggle('always-open-read-only', true),
          ],
        },
      ],
    },
  },
);

/** Asks for the password of a range that guards the active cell; false when there is none. */
export function unlockRange(view: SheetRooms): boolean {
  // The names are taken once, before the dialog opens: the password is tried on these ranges even
  // if the active cell changes meanwhile.
  const names = view.sheet?.protection.unlockable ?? [];
  if (names.length === 0) return false;
  askPassword(view, {
    title: tr('Unlock Range'),
    label: tr('Password of {names}', { names: names.join(', ') }),
    // A result of false means that nothing was opened, and the user is told so.
    async take(password) {
      if (await view.client.run('unlockEditRanges', names, password)) return;
      view.host.notify(tr('The password is not correct.'));
    },
  });
  // Says that the dialog was asked for, not that a range was unlocked: the password is still to
  // come.
  return true;
}
