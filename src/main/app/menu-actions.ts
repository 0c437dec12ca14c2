// What the main process does for the items of the menu.
import type { MenuActions } from '#main/menu/application-menu.ts';
import type { Senders } from '#main/windows/send.ts';
import { IPC } from '#shared/channels.ts';
import type { Shell, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';

export interface MenuServices {
  readonly shell: Shell;
  readonly senders: Senders;
  newWindow(): void;
  front(): WindowId | undefined;
}

export function menuActions({ shell, senders, newWindow, front }: MenuServices): MenuActions {
  const save = (saveAs: boolean) => () => senders.send(IPC.menuSave, { saveAs });
  return {
    'file.newWindow': newWindow,
    'file.quit': () => shell.application.quit(),
    'document-save': save(false),
    'document-save-as': save(true),
    'help.about': window => showAbout(shell, window ?? front()),
  };
}

async function showAbout({ dialogs, application }: Shell, window: WindowId | undefined): Promise<void> {
  await dialogs.message(window, {
    kind: 'info',
    message: 'kestro',
    detail: tr('Version {version}', { version: application.version }),
    buttons: [tr('OK')],
  });
}
