// The tools with which an agent writes plain text files, and moves files of any kind to the Trash.
import { mkdir } from 'node:fs/promises';
import { dirname, relative, sep } from 'node:path';
import { z } from 'zod';
import { assertWritable } from '#main/agent/guard/assert-writable.ts';
import { type FileWork, presentBytes } from '#main/agent/guard/checked-write.ts';
import { insideWorkspace } from '#main/agent/guard/project-paths.ts';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { extensionOf } from '#shared/file-kind.ts';

export interface TextFileHost extends FileWork {
  readonly moveToTrash: (path: string) => Promise<void>;
}

const officeFiles = /^(?:doc|xls|ppt|pps|dot|xlt|pot)[xmb]?$|^pdf$/;

export function textFileTools(context: AgentToolContext, host: TextFileHost): readonly ToolDefinition[] {
  const path = z.string().describe('The path in the project');
  const answered = (work: () => Promise<string>) => work().then(ok, fail);
  const named = (absolute: string) => relative(context.root, absolute).split(sep).join('/');
  return [
    tool(
      'write_text_file',
      'Create a text file (Markdown, text, CSV, JSON, …) or replace its whole content; folders are created. Use this instead of apply_patch or shell redirection: the project folder is read-only for those. Never for .docx/.xlsx/.pptx/.pdf.',
      { path, content: z.string() },
      input =>
        answered(async () => {
          const absolute = await writable(context, input.path, 'write');
          const read = await presentBytes(absolute);
          await mkdir(dirname(absolute), { recursive: true });
          await host.write(absolute, new TextEncoder().encode(input.content), { read, display: input.path });
          return `Wrote ${named(absolute)} (${input.content.length} characters).`;
        }),
    ),
    tool(
      'edit_text_file',
      'Replace exact text in a text file. `old_string` must match exactly once unless replace_all is true.',
      { path, old_string: z.string().min(1), new_string: z.string(), replace_all: z.boolean().optional() },
      input =>
        answered(async () => {
          const absolute = await writable(context, input.path, 'write');
          const read = await readBytes(absolute);
          const { text } = replacedText(textOf(read), input.old_string, input.new_string, input.replace_all);
          await host.write(absolute, new TextEncoder().encode(text), { read, display: input.path });
          return `Edited ${named(absolute)}.`;
        }),
    ),
    tool(
      'move_to_trash',
      'Move a file or folder of the project to the Trash (recoverable).',
      { path },
      input =>
        answered(async () => {
          const absolute = await writable(context, input.path, 'trash');
          await host.remove(absolute, host.moveToTrash, { display: input.path });
          return `Moved ${named(absolute)} to the Trash.`;
        }),
    ),
  ] as unknown as readonly ToolDefinition[];
}

/** The absolute path, which the turn holds from now on. */
async function writable(context: AgentToolContext, path: string, kind: 'write' | 'trash'): Promise<string> {
  if (kind === 'write' && officeFiles.test(extensionOf(path)))
    throw new Error(`${path} is an Office file or PDF: use the office tools to change it.`);
  const absolute = await insideWorkspace(context.root, path);
  if (relative(context.root, absolute) === '') throw new Error('Not the project folder itself.');
  await assertWritable(context, absolute, { recursive: kind === 'trash', display: path });
  return absolute;
}

/** A mark at the file's beginning stays: other programs tell the encoding by it. */
function textOf(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    throw new Error('The file isn’t UTF-8 text. Write it anew with write_text_file.');
  }
}

/** Matches are counted without overlap, from the start. */
function replacedText(
  text: string,
  old: string,
  now: string,
  all = false,
): { readonly text: string; readonly count: number } {
  const pieces = text.split(old);
  const count = pieces.length - 1;
  if (count === 0) throw new Error('old_string was not found. Read the file again.');
  if (count > 1 && !all)
    throw new Error(`old_string matches ${count} times: add context or set replace_all.`);
  return { text: pieces.join(now), count };
}
