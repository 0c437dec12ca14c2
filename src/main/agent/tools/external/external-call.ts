// Calls the tool of another program for a turn, if the person allows it.
import { fail } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import type { ExternalTool, ToolResult } from '#main/servers/connections/external-tool.ts';

export const DECLINED_MESSAGE =
  'The user did not allow this call. Do the task without it, or say what you would need it for.';

/** Never fails: a refusal, too, is a result that the model reads. */
export async function callExternal(
  context: AgentToolContext,
  { server, name, isOwn }: ExternalTool,
  input: unknown,
): Promise<ToolResult> {
  const { approve, external, signal } = context;
  try {
    const isAllowed = isOwn || (await approve?.(`mcp__${server}__${name}`, input ?? {}));
    if (!isAllowed || !external) return fail(DECLINED_MESSAGE);
    return await external.call(server, name, input ?? {}, signal);
  } catch (error) {
    return fail(error);
  }
}
