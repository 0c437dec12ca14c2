// Protects and unprotects the sheet and the workbook, and opens ranges that have a password.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/sheet/view/commands/command-list.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import { askPassword } from './password-dialog.tsx';
import { openProtectDialog } from './protect-dialog.tsx';

export const protectionCommands: CommandArea = (view, { protection }) => {
  const { client } = view;
  const unprotectSheet = () =>
    protection.sheetPassword
      ? askPassword(view, {
          title: tr('Unprotect Sheet'),
          label: tr('Password'),
          take: password => client.run('unprotectSheet', password),
        })
      : client.run('unprotectSheet', '');
  const protectWorkbook = () =>
    askPassword(view, {
      title: tr('Protect Workbook'),
      label: tr('Password (optional)'),
      isNew: true,
      take: password => client.run('protectWorkbook', password),
    });
  /** An empty password opens a workbook that has none. */
  const unprotectWorkbook = () =>
    client.run('unprotectWorkbook', '').catch(() =>
      askPassword(view, {
        title: tr('Unprotect Workbook'),
        label: tr('Password'),
        take: password => client.run('unprotectWorkbook', password),
      }),
    );
  return [
    protection.sheet
      ? command('protect.sheet', tr('Unprotect Sheet'), unprotectSheet, { icon: 'LockOpen', checked: true })
      : command('protect.sheet', tr('Protect Sheet…'), () => openProtectDialog(view), {
          icon: 'LockClosed',
          checked: false,
        }),
    command(
      'protect.workbook',
      protection.structure ? tr('Unprotect Workbook') : tr('Protect Workbook…'),
      protection.structure ? unprotectWorkbook : protectWorkbook,
      { icon: 'ShieldLock', checked: protection.structure },
    ),
    command('protect.unlock', tr('Unlock Range…'), () => void unlockRange(view), {
      icon: 'Key',
      enabled: protection.unlockable.length > 0,
    }),
  ];
};

/** Asks for the password of a range that guards the active cell; false when there is none. */
export function unlockRange(view: SheetView): boolean {
  const names = view.sheet?.protection.unlockable ?? [];
  if (names.length === 0) return false;
  askPassword(view, {
    title: tr('Unlock Range'),
    label: tr('Password of {names}', { names: names.join(', ') }),
    async take(password) {
      if (await view.client.run('unlockEditRanges', names, password)) return;
      view.host.notify(tr('The password is not correct.'));
    },
  });
  return true;
}
