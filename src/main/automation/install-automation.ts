// Channels on which an automated check does what only a person could: press menu items and dialog buttons, and
// look at the window. They exist in the automation mode alone.
import { request } from '#shared/channels/channel.ts';
import type { AheadAnswer } from '#shell/dialogs/answered-ahead.ts';
import type { MenuItem, Messages, Shell, WindowId } from '#shell/shell.ts';
import { captureSettled } from './capture.ts';
import { clickMenuPath, type MenuSnapshot, menuSnapshot } from './drive-menu.ts';

export const automationChannels = {
  captureWindow: request<void, string>('test:capture-window'),
  menu: request<void, readonly MenuSnapshot[]>('test:menu'),
  clickMenu: request<{ readonly path: readonly string[] }, string>('test:click-menu'),
  /** The next question with this button, or the next file chooser, is answered so. */
  answerAhead: request<AheadAnswer, void>('test:answer-ahead'),
  quit: request<void, void>('test:quit'),
};

export interface AutomatedRooms {
  readonly shell: Pick<Shell, 'menus' | 'pictures' | 'application'>;
  readonly messages: Messages;
  readonly answers: AheadAnswer[];
  ensureWindow(): Promise<WindowId>;
  clickMenu(item: MenuItem, window: WindowId | undefined): void;
}

export function installAutomation({
  shell,
  messages,
  answers,
  ensureWindow,
  clickMenu,
}: AutomatedRooms): void {
  messages.answer(automationChannels.captureWindow, async () => {
    const picture = await captureSettled(shell.pictures, await ensureWindow());
    return Buffer.from(picture).toString('base64');
  });
  messages.answer(automationChannels.menu, () => menuSnapshot(usableMenu(shell.menus.current())));
  messages.answer(automationChannels.clickMenu, ({ path }, { window }) =>
    clickMenuPath(usableMenu(shell.menus.current()), path, clickMenu, window),
  );
  messages.answer(automationChannels.answerAhead, answer => {
    answers.push(answer);
  });
  // The page takes its answer first: it is gone a moment later.
  messages.answer(automationChannels.quit, () => {
    setTimeout(() => void shell.application.quit(), 200);
  });
}

/** Whether a command of the page can be used is the page's to say, which then does it or not. */
function usableMenu(items: readonly MenuItem[]): readonly MenuItem[] {
  return items.map(item => {
    if (item.submenu) return { ...item, submenu: usableMenu(item.submenu) };
    return item.click ? item : { ...item, enabled: true };
  });
}
