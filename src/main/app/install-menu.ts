// The application's menu: made of what the rooms can do, and kept true to what they tell.
import { serverTargetIn } from '#main/accounts/service/backend.ts';
import type { Documents } from '#main/documents/install-documents.ts';
import { LiveMenu } from '#main/menu/live-menu.ts';
import type { MenuStates } from '#main/pages/messages/menu-states.ts';
import type { Templates } from '#main/templates/install-templates.ts';
import { arrangeWindows } from '#main/windows/arrange.ts';
import { IPC } from '#shared/channels.ts';
import { toldApart } from '#shared/documents/told-apart.ts';
import type { WindowId } from '#shell/shell.ts';
import type { Ground } from './ground.ts';
import { menuActions } from './menu-actions.ts';

export interface MenuRooms {
  readonly documents: Documents;
  readonly templates: Templates;
  readonly menuStates: MenuStates;
  checkForUpdates(): Promise<void>;
}

export function installMenu(ground: Ground, rooms: MenuRooms): LiveMenu {
  const { shell, settings, workbench, windows, happened } = ground;
  const { documents, menuStates } = rooms;
  // The account service is read from the settings once, here; the arrows below look up windows
  // when an item is chosen.
  const menu = new LiveMenu(
    shell.menus,
    menuActions({
      ...ground,
      ...rooms,
      newWindow: () => void windows.open(),
      arrangeWindows: mode =>
        void arrangeWindows(shell.windows, shell.displays, workbench.ids(), workbench.frontId(), mode),
      service: serverTargetIn(settings.current.agent?.accountService),
    }),
  );
  // Makes the action of one menu entry. Without a window to open in, it does nothing.
  const opens = (path: string) => async (window: WindowId | undefined) => {
    if (window !== undefined) await documents.openGiven([path], window);
  };
  happened.unsavedChanged.subscribe(() => menu.update({ saveAllEnabled: documents.hasUnsaved() }));
  happened.recentChanged.subscribe(async () => {
    const recent = await documents.recent();
    // The names are matched to the files by position, so `toldApart` has to answer one for each
    // file in the same order.
    const names = toldApart(recent);
    menu.update({ recent: recent.map(({ path }, at) => ({ name: names[at]!, open: opens(path) })) });
  });
  happened.templatesChanged.subscribe(templates =>
    menu.update({ templates: templates.map(({ name, kind, path }) => ({ name, kind, open: opens(path) })) }),
  );
  // A page that left can't say any more whether it has something to save. Its remembered state
  // goes in either case, but the menu changes just for the window in front.
  happened.pageLeft.subscribe(window => {
    menuStates.forget(window, IPC.menuSaveEnabled.name);
    if (workbench.frontId() === window) menu.update({ saveEnabled: false });
  });
  // Without a channel's name, unlike above: the window won't come back.
  happened.windowClosed.subscribe(({ window }) => menuStates.forget(window));
  happened.frontChanged.subscribe(window => {
    // What the former window told is cleared before the new one's states are applied; the other
    // way round, they would be lost again. With no window in front, the menu stays cleared.
    menu.forgetFront();
    if (window !== undefined) menuStates.applyOf(window);
  });
  return menu;
}
