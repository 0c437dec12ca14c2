// Answers what workbench pages ask about their own window: its start, its session, the menu, the appearance.

import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import type { LiveMenu } from '#main/menu/live-menu.ts';
import type { StartPictures } from '#main/pages/scheme/start-picture.ts';
import type { RenderingPolicy } from '#main/start/rendering-policy.ts';
import type { Senders } from '#main/windows/send.ts';
import type { WindowSessionStore } from '#main/windows/sessions.ts';
import type { Workbench } from '#main/windows/workbench.ts';
import type { WorkbenchWindows } from '#main/windows/workbench-windows.ts';
import type { WindowStart } from '#shared/channels/window.ts';
import { IPC } from '#shared/channels.ts';
import type { DeviceBudgets } from '#shared/device-budgets.ts';
import type { MenuItem as MenuRecord } from '#shared/menu.ts';
import type { MenuItem, Messages, Shell } from '#shell/shell.ts';
import { answerSettings, shownSettings } from './answer-settings.ts';

/**
 * What the answers below draw on. The budgets are a function, asked anew at each start of a page,
 * while the memory is a number fixed when the rooms are put together.
 */
export interface WindowRooms {
  readonly shell: Shell;
  readonly messages: Messages;
  readonly senders: Senders;
  readonly workbench: Workbench;
  readonly windows: WorkbenchWindows;
  readonly sessions: WindowSessionStore;
  readonly pictures: StartPictures;
  readonly settings: SettingsFile;
  readonly rendering: RenderingPolicy;
  readonly menu: LiveMenu;
  readonly budgets: () => DeviceBudgets;
  readonly memoryMb: number;
}

/**
 * Registers the handlers. Each learns its window from the second argument, not from the message,
 * so a page speaks for its own window alone.
 */
export function answerWindows(rooms: WindowRooms): void {
  const { shell, messages, senders, workbench, sessions, settings, rendering, menu } = rooms;

  messages.answer(IPC.windowStart, async (_, { window }): Promise<WindowStart> => {
    // A window that has no slot still gets its start, with null for the session.
    const slot = workbench.slotOf(window);
    return {
      menu: drawn(shell.menus.current()),
      session: slot === undefined ? null : await sessions.read(slot),
      budgets: rooms.budgets(),
      memoryMb: rooms.memoryMb,
      settings: shownSettings(settings),
      softwareRendering: rendering.softwareRendering,
      platform: process.platform as WindowStart['platform'],
      version: shell.application.version,
    };
  });
  // A tab on its way to this window waits for the gate in `forTab`; opened sooner, the tab could
  // arrive before the page listens. The gate closes again when the page leaves or reloads.
  messages.listen(IPC.windowListens, (_, { window }) => rooms.windows.gate(window).open());
  messages.answer(IPC.saveWindowSession, async ({ text }, { window }) => {
    const slot = workbench.slotOf(window);
    // A closed window is no longer in the workbench, so text that comes late from its page is
    // dropped.
    if (slot !== undefined) await sessions.save(slot, text);
  });
  messages.listen(IPC.windowLeft, (_, { window }) => {
    shell.windows.close(window).catch(error => console.error('[kestro] an empty window stays open', error));
  });
  // Nobody waits for the outcome: a picture that can't be kept costs a line in the log and nothing
  // else.
  messages.listen(IPC.keepStartPicture, picture => {
    rooms.pictures
      .keep(picture)
      .catch(error => console.error('[kestro] could not keep the picture of the Start screen', error));
  });
  answerSettings(messages, senders, settings);

  messages.listen(IPC.menuClicked, ({ id }, { window }) => void menu.click(id, window));
  // Whatever a page sends other than true itself counts as not enabled.
  messages.listen(IPC.menuSaveEnabled, enabled => menu.update({ saveEnabled: enabled === true }));
  messages.listen(IPC.menuFront, front => menu.update({ front }));
  messages.listen(IPC.menuGridAndGuides, checks => void menu.setGridAndGuidesChecks(checks));
  messages.listen(IPC.menuReadOnlyRecommended, asked =>
    menu.update({ readOnlyRecommended: asked ?? undefined }),
  );
  // In the same form as the menu in the window's start, so pages handle both alike.
  shell.menus.changed(items => senders.send(IPC.menuChanged, drawn(items)));
}

/** Pages get the record alone; what a click does stays here. */
function drawn(items: readonly MenuItem[]): readonly MenuRecord[] {
  // A function can't travel in a message as data, so `click` is taken out at every depth: File
  // with a click and a submenu of Save becomes File with a submenu of Save, neither with a click.
  // Items without a submenu don't get the key at all.
  return items.map(({ click: _, submenu, ...item }) => ({
    ...item,
    ...(submenu && { submenu: drawn(submenu) }),
  }));
}
