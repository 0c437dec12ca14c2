// A tool of another program, as a turn offers it to a model.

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
