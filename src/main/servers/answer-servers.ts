// Answers Settings ▸ Servers.
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import type { McpServers } from './mcp-servers.ts';

/**
 * The servers are asked for with each request, not while registering, so they may still be
 * starting when the handlers are set.
 */
export function answerServers(messages: Pick<Messages, 'answer'>, servers: () => Promise<McpServers>): void {
  messages.answer(IPC.listServers, async () => {
    const all = await servers();
    // The checks get the servers as they are stored now. Nothing waits for the outcome, so the
    // list is answered without delay.
    all.checks.checkMcpServers(await all.listMcpServers());
    return all.listed();
  });
  messages.answer(IPC.saveServer, async (input, { window }) => {
    await (await servers()).saveMcpServer(input, window);
  });
  messages.answer(IPC.deleteServer, async ({ id }) => (await servers()).deleteMcpServer(id));
  // The page gets no result here, only word that the test has ended or thrown.
  messages.answer(IPC.checkServer, async ({ id }) => {
    await (await servers()).testMcpServer(id);
  });
  messages.answer(IPC.signInToServer, async ({ id }) => (await servers()).signIn(id));
  messages.answer(IPC.cancelServerSignIn, async () => (await servers()).cancelMcpSignIn());
  messages.answer(IPC.signOutOfServer, async ({ id }) => {
    await (await servers()).signOutMcpServer(id);
  });
}
