// What the rooms of the agent work with.
import type { Documents } from '#main/documents/install-documents.ts';
import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import type { Previews } from '#main/previews/install-previews.ts';
import type { Happened } from '#main/windows/happened.ts';
import type { Senders } from '#main/windows/send.ts';
import type { Workbench } from '#main/windows/workbench.ts';
import type { WorkbenchWindows } from '#main/windows/workbench-windows.ts';
import { IPC } from '#shared/channels.ts';
import type { ChatPlace } from '#shared/chat/events.ts';
import type { Messages, Shell } from '#shell/shell.ts';

export interface AgentHost {
  readonly shell: Pick<
    Shell,
    | 'application'
    | 'dialogs'
    | 'keyStore'
    | 'loginItem'
    | 'foreignPages'
    | 'notices'
    | 'schemes'
    | 'system'
    | 'tray'
    | 'sandbox'
  >;
  readonly messages: Pick<Messages, 'answer' | 'listen'>;
  readonly senders: Senders;
  readonly workbench: Workbench;
  readonly windows: WorkbenchWindows;
  readonly happened: Happened;
  readonly documents: Documents;
  /** Pictures of slides of presentations that aren't open. */
  readonly previews: Previews;
  readonly settings: SettingsFile;
  readonly dataFolder: string;
  /** The person's folder for templates. */
  readonly templatesFolder: string;
  /** Where the built application lies: its skills, its lists of agents, what scripts use. */
  readonly built: string;
  /** Automated checks may put a model of their own in the place of all others. */
  readonly testing: boolean;
}

/** Brings up a window with that chat. */
export async function focusChat(
  { windows, senders }: Pick<AgentHost, 'windows' | 'senders'>,
  { workspaceId, chatId }: ChatPlace,
): Promise<void> {
  const window = await windows.bringUp();
  const shown = { command: 'chat.show', value: `${workspaceId}:${chatId}` };
  windows.gate(window).whenReady(() => senders.sendTo(window, IPC.runCommand, shown));
}
