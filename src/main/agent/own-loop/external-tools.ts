// The tools of other programs in the form that the model client takes.
import type { Tool, ToolSet } from 'ai';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { callExternal } from '#main/agent/tools/external/external-call.ts';
import { isFileNote } from '#main/agent/tools/external/result-files.ts';
import type { ToolResult } from '#main/servers/connections/external-tool.ts';
import { modelNames } from '#main/servers/connections/external-tool.ts';
import { MAX_READ_CHARS } from './files/file-tools.ts';
import { modelOutput, type Picture, ToolFailure, type ToolOutput } from './loop-tools.ts';

const longestFailure = 100_000;

export async function externalTools(context: AgentToolContext): Promise<ToolSet> {
  const tools = context.external?.tools ?? [];
  if (tools.length === 0) return {};
  const { jsonSchema } = await import('ai');
  const entries = [...modelNames(tools)].map(([tool, name]) => [
    name,
    {
      description: tool.description,
      inputSchema: jsonSchema(tool.inputSchema),
      execute: async (input: unknown) => externalOutput(await callExternal(context, tool, input)),
      toModelOutput: ({ output }: { readonly output: ToolOutput }) => modelOutput(output),
    } as unknown as Tool,
  ]);
  return Object.fromEntries(entries);
}

type Part = ToolResult['content'][number];

/** Whatever a server answers, the model gets a bounded text. */
export function externalOutput({ content, isError }: ToolResult): ToolOutput {
  const told = content.filter(part => part.type !== 'image' && !isFileNote(part)).map(partText);
  const text = told.join('\n');
  if (isError) throw new ToolFailure(text.slice(0, longestFailure) || 'The tool failed.');
  const notes = content.filter(isFileNote).map(partText);
  const whole = [text.slice(0, MAX_READ_CHARS), ...notes].filter(Boolean).join('\n');
  const images = content.flatMap((part): Picture[] =>
    part.type === 'image' ? [{ data: part.data, mediaType: part.mimeType }] : [],
  );
  return images.length > 0 ? { text: whole, images } : whole;
}

function partText(part: Part): string {
  if (part.type === 'text') return part.text;
  if (part.type === 'resource_link') return `[${part.name || 'link'}](${part.uri})`;
  return part.type === 'resource' && 'text' in part.resource ? part.resource.text : `[${part.type}]`;
}
