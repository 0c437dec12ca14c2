// With which the own loop looks through the project's folder. Documents are read by the office tools.
import { relative, sep } from 'node:path';
import { z } from 'zod';
import { asLastSaved } from '#main/agent/guard/as-last-saved.ts';
import { readablePath } from '#main/agent/guard/readable-path.ts';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { readText } from '#main/files/stores/file-text.ts';
import { startThread } from '#main/threads/thread-file.ts';
import { isDocumentFile } from '#shared/documents/file-kind.ts';
import type { FileSearch } from './file-search.thread.ts';
import { globMatcher } from './globs.ts';
import { walk } from './walk.ts';

const MAX_LIST = 500;
const MAX_MATCHES = 200;
export const MAX_READ_CHARS = 100_000;
const usualLines = 2000;
const searchWithinMs = 20_000;

const readOnly = { annotations: { readOnlyHint: true } };

export function fileTools(context: AgentToolContext): readonly ToolDefinition[] {
  const answered = (work: () => Promise<string>) => work().then(ok, fail);
  return [
    tool(
      'list_files',
      'Lists the files and folders of the project.',
      {
        path: z.string().optional().describe('A folder in the project; else all of it'),
        pattern: z.string().optional().describe('Such as *.docx or reports/**'),
      },
      input => answered(() => listed(context, input)),
      readOnly,
    ),
    tool(
      'read_file',
      'Reads a text file, with line numbers.',
      {
        path: z.string(),
        offset: z.int().min(1).optional().describe('The first line'),
        limit: z.int().min(1).optional().describe('How many lines'),
      },
      input => answered(() => readLines(context, input)),
      readOnly,
    ),
    tool(
      'search_files',
      'Searches the text files of the project for a regular expression, in letters of any case.',
      {
        pattern: z.string().min(1),
        path: z.string().optional().describe('A folder in the project'),
        glob: z.string().optional().describe('Which files, such as *.md'),
      },
      input => answered(() => searched(context, input)),
      readOnly,
    ),
  ] as unknown as readonly ToolDefinition[];
}

interface ListInput {
  readonly path?: string | undefined;
  readonly pattern?: string | undefined;
}

async function listed(context: AgentToolContext, { path = '.', pattern }: ListInput): Promise<string> {
  const { root } = context;
  const folder = await readablePath(context, path);
  const wanted = pattern ? globMatcher(pattern, folder) : () => true;
  const names: string[] = [];
  for await (const entry of walk(folder)) {
    if (!wanted(entry)) continue;
    if (names.length === MAX_LIST) {
      names.push(`… (more than ${MAX_LIST} entries; narrow the path or pattern)`);
      break;
    }
    names.push(relative(root, entry).split(sep).join('/') + (entry.endsWith(sep) ? '/' : ''));
  }
  return names.join('\n') || '(empty)';
}

interface ReadInput {
  readonly path: string;
  readonly offset?: number | undefined;
  readonly limit?: number | undefined;
}

async function readLines(
  context: AgentToolContext,
  { path, offset = 1, limit = usualLines }: ReadInput,
): Promise<string> {
  const absolute = await readablePath(context, path);
  if (isDocumentFile(path)) throw new Error(`${path} is a document: read it with read_office_file.`);
  const stored = await readText(absolute);
  if (!stored) throw new Error(`${path} holds no text, or more than can be read.`);
  const lines = stored.text.split(/\r?\n/);
  const wanted = lines.slice(offset - 1, offset - 1 + limit).map((line, at) => `${offset + at}\t${line}`);
  const shown = thatFit(wanted);
  const [first = ''] = shown;
  const text = [
    ...(first.length > MAX_READ_CHARS
      ? [`${first.slice(0, MAX_READ_CHARS)}\n… (the line goes on: read it in pieces with run_script)`]
      : shown),
    ...(offset - 1 + shown.length < lines.length ? [`… (${lines.length} lines in total)`] : []),
  ].join('\n');
  return asLastSaved(context, { absolute, path }, text);
}

/** Whole lines, since a model takes a half one for all that there is; at least one. */
function thatFit(lines: readonly string[]): readonly string[] {
  let length = -1;
  const tooMuch = lines.findIndex(line => (length += line.length + 1) > MAX_READ_CHARS);
  return tooMuch < 0 ? lines : lines.slice(0, Math.max(1, tooMuch));
}

interface SearchInput extends ListInput {
  readonly pattern: string;
  readonly glob?: string | undefined;
}

async function searched(
  context: AgentToolContext,
  { pattern, path = '.', glob }: SearchInput,
): Promise<string> {
  // Told here, a mistake in it reads as what it is.
  new RegExp(pattern, 'i');
  const { root, signal } = context;
  const folder = await readablePath(context, path);
  const search: FileSearch = { root, folder, pattern, maxMatches: MAX_MATCHES, ...(glob && { glob }) };
  const thread = startThread(new URL('./file-search.thread.ts', import.meta.url), { workerData: search });
  const late = AbortSignal.timeout(searchWithinMs);
  const stop = AbortSignal.any([signal, late]);
  try {
    const lines = await new Promise<readonly string[]>((found, failed) => {
      thread.on('message', ({ lines: matches, error }) =>
        error === undefined ? found(matches) : failed(new Error(error)),
      );
      thread.on('error', failed);
      stop.addEventListener('abort', () =>
        failed(new Error(late.aborted ? 'The search took too long. Use a simpler pattern.' : 'Stopped.')),
      );
    });
    return lines.join('\n') || 'No matches.';
  } finally {
    void thread.terminate();
  }
}
