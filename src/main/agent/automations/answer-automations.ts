// Answers Settings ▸ Automations.
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import type { Automations } from './automations.ts';

/**
 * Each answer calls `automations` when its message comes, so the list needn't exist yet while the
 * four are registered. Input that `saveAutomation` refuses makes that answer reject, with nothing
 * saved.
 */
export function answerAutomations(
  messages: Pick<Messages, 'answer'>,
  automations: () => Promise<Automations>,
): void {
  messages.answer(IPC.listAutomations, async () => (await automations()).load());
  messages.answer(IPC.saveAutomation, async input => (await automations()).saveAutomation(input));
  messages.answer(IPC.deleteAutomation, async ({ id }) => (await automations()).deleteAutomation(id));
  messages.answer(IPC.runAutomation, async ({ id }) => (await automations()).runNow(id));
}
