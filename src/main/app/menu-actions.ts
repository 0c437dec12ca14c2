// What the main process does for the items of the menu.
import type { ServerTarget } from '#main/accounts/service/backend.ts';
import type { Documents } from '#main/documents/install-documents.ts';
import type { MenuActions } from '#main/menu/application-menu.ts';
import type { Templates } from '#main/templates/install-templates.ts';
import { type Arrangement, arrangements } from '#main/windows/arrange.ts';
import type { Senders } from '#main/windows/send.ts';
import type { Workbench } from '#main/windows/workbench.ts';
import { IPC } from '#shared/channels.ts';
import type { Shell, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';

export interface MenuServices {
  readonly shell: Shell;
  readonly senders: Senders;
  /**
   * Narrowed to the one method that the menu calls, so that little is needed to stand in for the
   * room.
   */
  readonly documents: Pick<Documents, 'saveAll'>;
  readonly templates: Pick<Templates, 'openFolder'>;
  readonly workbench: Workbench;
  /**
   * Taken off the services and called on its own, as is `checkForUpdates`, so neither may rely on
   * `this`.
   */
  newWindow(): void;
  arrangeWindows(mode: Arrangement): void;
  checkForUpdates(): Promise<void>;
  /** With which the person can have an account. */
  readonly service: ServerTarget | undefined;
}

/**
 * Maps the ids of menu items to what they do. Each arrangement gives one id, made from its name.
 * Without a `service`, the ids for the website and for support are absent from the result
 * altogether, instead of leading nowhere.
 */
export function menuActions(services: MenuServices): MenuActions {
  const { shell, senders, documents, templates, workbench, newWindow, service, checkForUpdates } = services;
  // Answers the handler rather than running it: `save(false)` and `save(true)` differ just in what
  // they send. The saving itself is left to the page that gets the message.
  const save = (saveAs: boolean) => () => senders.send(IPC.menuSave, { saveAs });
  return {
    'file.newWindow': newWindow,
    ...Object.fromEntries(
      arrangements.map(mode => [`window.arrange.${mode}`, () => services.arrangeWindows(mode)]),
    ),
    'file.quit': () => shell.application.quit(),
    'file.templatesFolder': () => templates.openFolder(),
    'document-save': save(false),
    'document-save-as': save(true),
    'document-save-all': () => documents.saveAll(),
    // The check follows when the workbook reports it.
    'always-open-read-only': () => senders.send(IPC.runCommand, { command: 'always-open-read-only' }),
    ...(service && {
      'help.website': () => shell.system.open(service.webUrl),
      'help.support': () => senders.send(IPC.runCommand, { command: 'settings.support' }),
    }),
    'help.updates': checkForUpdates,
    'help.about': window => showAbout(shell, window ?? workbench.frontId()),
  };
}

/**
 * The window may be undefined when none was handed over and none is in front; the message then
 * belongs to no window.
 */
async function showAbout({ dialogs, application }: Shell, window: WindowId | undefined): Promise<void> {
  await dialogs.message(window, {
    kind: 'info',
    message: 'kestro',
    detail: tr('Version {version}', { version: application.version }),
    buttons: [tr('OK')],
  });
}
