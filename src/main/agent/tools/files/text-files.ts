// The tools with which an agent writes plain text files, and moves files of any kind to the Trash.
import { mkdir } from 'node:fs/promises';
import { dirname, relative, sep } from 'node:path';
import { z } from 'zod';
import { assertWritable } from '#main/agent/guard/assert-writable.ts';
import { type FileWork, presentBytes } from '#main/agent/guard/checked-write.ts';
import { insideWorkspace } from '#main/agent/guard/project-paths.ts';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { askAboutFetched } from '#main/agent/tools/links/ask-about-fetched.ts';
import { textInFile } from '#main/files/stores/file-text.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { fetchedByText } from '#main/office/fetched-content.ts';
import { isDocumentFile } from '#shared/documents/file-kind.ts';
import { type DecodedText, encodeText } from '#xlsx/text-files/encoding.ts';

export interface TextFileHost extends FileWork {
  readonly moveToTrash: (path: string) => Promise<void>;
}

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
          await askAboutFetched(
            context,
            'write_text_file',
            input.path,
            fetchedByText(input.path, input.content),
          );
          await mkdir(dirname(absolute), { recursive: true });
          await host.write(absolute, inPlaceOf(read, input.content), { read, display: input.path });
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
          const stored = textOf(read);
          const { old_string: old, new_string: now, replace_all: all } = input;
          const text = replacedText(stored.text, old, now, all);
          const known = fetchedByText(input.path, stored.text);
          const fetched = fetchedByText(input.path, text).filter(each => !known.includes(each));
          await askAboutFetched(context, 'edit_text_file', input.path, fetched);
          const bytes = inFormOf(stored, text);
          await host.write(absolute, bytes, { read, display: input.path });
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
  if (kind === 'write' && isDocumentFile(path))
    throw new Error(`${path} is an Office file or PDF: use the office tools to change it.`);
  const absolute = await insideWorkspace(context.root, path);
  if (relative(context.root, absolute) === '') throw new Error('Not the project folder itself.');
  await assertWritable(context, absolute, { recursive: kind === 'trash', display: path });
  return absolute;
}

function textOf(bytes: Uint8Array): DecodedText {
  const stored = textInFile(bytes);
  if (!stored) throw new Error('The file holds no text.');
  return stored;
}

/** What the old encoding lacks makes the file UTF-8. */
function inFormOf(stored: DecodedText, text: string): Uint8Array {
  const { bytes, lossy } = encodeText(text, stored);
  return lossy ? encodeText(text, { encoding: 'utf-8', bom: true }).bytes : bytes;
}

/** UTF-8. Programs that would take the file for something else know it by the mark at its beginning. */
function inPlaceOf(present: Uint8Array | null, text: string): Uint8Array {
  const stored = present ? textInFile(present) : undefined;
  const bom = stored !== undefined && (stored.bom || stored.encoding !== 'utf-8');
  return encodeText(text, { encoding: 'utf-8', bom }).bytes;
}

/** Matches are counted without overlap, from the start. */
function replacedText(text: string, old: string, now: string, all = false): string {
  // Models write plain line feeds, whatever the file has.
  const hasReturns = text.includes('\r\n') && !/(?<!\r)\n/.test(text);
  const asThere = (given: string) => (hasReturns ? given.replace(/\r?\n/g, '\r\n') : given);
  const pieces = text.split(asThere(old));
  const count = pieces.length - 1;
  if (count === 0) throw new Error('old_string was not found. Read the file again.');
  if (count > 1 && !all)
    throw new Error(`old_string matches ${count} times: add context or set replace_all.`);
  return pieces.join(asThere(now));
}
