// A person may see newer content than a tool reads from the file.
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';

/** What a tool has read of a file; where a window holds unsaved work on it, the text says so first. */
export async function asLastSaved(
  { hasUnsavedEdits }: Pick<AgentToolContext, 'hasUnsavedEdits'>,
  { absolute, path }: { readonly absolute: string; readonly path: string },
  text: string,
): Promise<string> {
  if (!(await hasUnsavedEdits(absolute))) return text;
  return `${path} has unsaved changes in an open window. This is the file as it was last saved:\n\n${text}`;
}
