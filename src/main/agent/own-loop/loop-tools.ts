// The application's tools in the form that the model client takes.
import type { Tool, ToolSet } from 'ai';
import type { ToolDefinition } from '#main/agent/tools/contract/tool.ts';
import type { ToolResult } from '#main/servers/connections/external-tool.ts';
import type { Notice } from '#shared/chat/items.ts';

export interface Picture {
  /** Base64. */
  readonly data: string;
  readonly mediaType: string;
}

/**
 * A plain string stands for a result without pictures. The object form comes from outputOf only
 * when there is at least one, so modelOutput and resultText can tell the two apart by type alone.
 */
export type ToolOutput = string | { readonly text: string; readonly images: readonly Picture[] };

/** A call that failed: the model reads the message, the person may have a way out. */
export class ToolFailure extends Error {
  override name = 'ToolFailure';
  readonly notice: Notice | undefined;

  constructor(message: string, notice?: Notice) {
    super(message);
    this.notice = notice;
  }
}

/** Models know the tools on text files by short names. */
const loopNames: Readonly<Record<string, string>> = {
  write_text_file: 'write_file',
  edit_text_file: 'edit_file',
  move_to_trash: 'trash_file',
};

/**
 * The keys of the returned set are the names that the model calls, short where loopNames has one.
 * Should two definitions end up with the same name, the later one replaces the earlier, since
 * Object.fromEntries keeps the last.
 */
export async function loopTools(definitions: readonly ToolDefinition[]): Promise<ToolSet> {
  const { z } = await import('zod');
  return Object.fromEntries(
    definitions.map(definition => [
      loopNames[definition.name] ?? definition.name,
      {
        description: definition.description,
        inputSchema: z.object(definition.inputSchema),
        // A failed result leaves here as a thrown ToolFailure, which the client streams as a tool
        // error and the chat shows with its notice.
        execute: async (input: never) => outputOf(await definition.handler(input, {})),
        toModelOutput: ({ output }: { readonly output: ToolOutput }) => modelOutput(output),
      } as unknown as Tool,
    ]),
  );
}

export function outputOf({ content, isError, notice }: ToolResult): ToolOutput {
  const text = content.flatMap(part => (part.type === 'text' ? [part.text ?? ''] : [])).join('\n');
  // Thrown before pictures are gathered, so a failed call passes on its text and notice only.
  if (isError) throw new ToolFailure(text, notice);
  // An image part without data is dropped, and one without a type counts as PNG.
  const images = content.flatMap(part =>
    part.type === 'image' && part.data ? [{ data: part.data, mediaType: part.mimeType ?? 'image/png' }] : [],
  );
  return images.length > 0 ? { text, images } : text;
}

export function modelOutput(output: ToolOutput) {
  if (typeof output === 'string') return { type: 'text', value: output };
  const pictures = output.images.map(({ data, mediaType }) => ({
    type: 'file',
    data: { type: 'data', data },
    mediaType,
  }));
  return { type: 'content', value: [{ type: 'text', text: output.text }, ...pictures] };
}

/** The output as the chat tells it. */
export function resultText(output: unknown): string {
  if (typeof output === 'string') return output;
  // Null and undefined become an empty object here, so that taking them apart can't throw. They
  // then fall through to JSON, where undefined gives an empty string.
  const { text, images } = (output ?? {}) as { readonly text?: unknown; readonly images?: unknown };
  if (typeof text !== 'string' || !Array.isArray(images)) return JSON.stringify(output, null, 2) ?? '';
  return `${text}\n(${images.length} picture${images.length === 1 ? '' : 's'})`;
}
