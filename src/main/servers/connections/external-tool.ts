// A tool of another program, as a turn offers it to a model.
import type { CallToolResult } from '@modelcontextprotocol/sdk/types.js';
import type { Notice } from '#shared/chat/items.ts';

export interface ExternalTool {
  readonly server: string;
  readonly name: string;
  readonly description: string;
  /** A JSON schema, as the server gives it. */
  readonly inputSchema: { readonly [key: string]: unknown };
  /** What the server says of it: nobody vouches for that. */
  readonly readOnly: boolean;
  /** It belongs to the application's own service, and nobody is asked before it is called. */
  readonly isOwn?: true;
  /** The files behind its links come into the project at once. */
  readonly savesLinks?: true;
}

/** What a tool answers, in the form of an MCP result. */
export interface ToolResult {
  readonly content: CallToolResult['content'];
  /** A failure that the model reads and acts on. */
  readonly isError?: true;
  /** What the person can do about it: the chat shows it beside the call. */
  readonly notice?: Notice;
}

/** Tools of other programs, which are called by the name of their server and their own. */
export interface ExternalTools {
  readonly tools: readonly ExternalTool[];
  /** Of the servers' own addresses: what they link to there was theirs to give. */
  readonly origins: ReadonlySet<string>;
  call(server: string, tool: string, input: unknown, signal: AbortSignal): Promise<ToolResult>;
}

/** Services take 64 letters, and agents of others put the name of a server ahead. */
const longestName = 50;

/** How the model calls the tool. Names that are too long or hold other signs stay apart by a number. */
export function modelNames(tools: readonly ExternalTool[]): ReadonlyMap<ExternalTool, string> {
  const names = new Map<ExternalTool, string>();
  const taken = new Set<string>();
  for (const tool of tools) {
    const whole = `mcp__${tool.server}__${tool.name}`.replace(/[^\w-]/g, '_');
    let name = whole.slice(0, longestName);
    for (let count = 2; taken.has(name); count++) name = `${whole.slice(0, longestName - 4)}_${count}`;
    taken.add(name);
    names.set(tool, name);
  }
  return names;
}
