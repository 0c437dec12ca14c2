// A page may ask to keep a server that is a program of this computer. The person agrees to that very program first.
import * as v from 'valibot';
import type { McpServerEntry, ServerInput } from '#shared/agent/servers.ts';
import type { Dialogs, WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { connectionKey } from './entries.ts';

const texts = v.record(v.string(), v.string());
const named = { id: v.optional(v.string()), name: v.string(), enabled: v.boolean() };
const local = v.object({
  ...named,
  type: v.literal('stdio'),
  command: v.string(),
  args: v.array(v.string()),
  env: texts,
  startsInProject: v.optional(v.boolean()),
});
const remote = v.object({
  ...named,
  type: v.picklist(['sse', 'http']),
  url: v.string(),
  headers: texts,
  oauth: v.optional(
    v.object({
      clientId: v.optional(v.string()),
      clientSecret: v.optional(v.string()),
      scopes: v.optional(v.string()),
    }),
  ),
});

/** What a page sent as a server, without anything else that came along. */
export function serverInput(value: unknown): ServerInput {
  if (typeof value !== 'object' || value === null || !('type' in value))
    throw new Error('Invalid MCP configuration.');
  if (value.type === 'stdio') return v.parse(local, value) as ServerInput;
  if (value.type !== 'sse' && value.type !== 'http') throw new Error('Invalid MCP transport.');
  return v.parse(remote, value) as ServerInput;
}

/**
 * Settles when the server may be kept as it is. A program is asked about again unless command, arguments and all
 * variables are those that the person agreed to: a variable can make it load other code.
 */
export async function confirmMcpCommand(
  server: McpServerEntry,
  earlier: McpServerEntry | undefined,
  dialogs: Pick<Dialogs, 'message'>,
  window?: WindowId,
): Promise<void> {
  if (server.type !== 'stdio' || (earlier && connectionKey(earlier) === connectionKey(server))) return;
  const { command, args, env, startsInProject } = server;
  const run = JSON.stringify({ command, args, environmentVariables: Object.keys(env) }, null, 2);
  const pressed = await dialogs.message(window, {
    kind: 'warning',
    message: tr('Allow this MCP server to run a local command?'),
    detail: startsInProject
      ? `${run}\n\n${tr('It starts in the folder of each project, and may run code that lies there: files that an agent wrote, or that came from somebody else.')}`
      : run,
    buttons: [tr('Cancel'), tr('Allow command')],
    default: 0,
    cancel: 0,
  });
  if (pressed !== 1) throw new UserFacingError(tr('MCP command cancelled.'));
}
