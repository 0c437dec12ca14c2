// Answers pages that read or change the person's settings, which all windows share.

import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import { userNameOf } from '#main/files/stores/user-name.ts';
import type { Senders } from '#main/windows/send.ts';
import { IPC } from '#shared/channels.ts';
import { readChange, readSettings, type Settings } from '#shared/settings.ts';
import type { Messages } from '#shell/shell.ts';

/** As pages know them: who has no name of their own works under that of the system's account. */
export const shownSettings = (file: SettingsFile): Settings => ({
  ...readSettings(file.current),
  userName: userNameOf(file),
});

export function answerSettings(messages: Messages, senders: Senders, file: SettingsFile): void {
  messages.answer(IPC.settings, () => shownSettings(file));
  messages.answer(IPC.changeSettings, async change => {
    await file.change(readChange(change));
    senders.send(IPC.settingsChanged, shownSettings(file));
  });
}
