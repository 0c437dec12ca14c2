// The switch for AutoSave, which all windows share.
import type { Senders } from '#main/windows/send.ts';
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import type { SettingsFile } from './settings.ts';

export function installAutoSave(messages: Messages, senders: Senders, settings: SettingsFile): void {
  messages.answer(IPC.autoSave, () => settings.current.autoSave);
  messages.answer(IPC.setAutoSave, async isOn => {
    // Just the value `true` turns it on; `1` or `'true'` from a page counts as off. The windows
    // are told after the change is through, with the value that the settings then hold.
    await settings.change({ autoSave: isOn === true });
    senders.send(IPC.autoSaveChanged, settings.current.autoSave);
  });
}
