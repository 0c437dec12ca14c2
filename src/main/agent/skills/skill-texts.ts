// What an agent reads of a skill: its instructions with the list of its files, and a file's text in parts.
import { readFile, stat } from 'node:fs/promises';
import { fileKindOf } from '#shared/documents/file-kind.ts';
import { fileSize } from '#shared/documents/file-size.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { bodyOf } from './front-matter.ts';
import { type LocalSkill, MANIFEST, MAX_FILE_BYTES, realFileInSkill } from './local-skills.ts';

export const PART_CHARS = 40_000;

/** The folder in which scripts of the agent find a skill's files; no project has such a path. */
export const scriptDir = (name: string): string => `/skills/${name}`;

/** Reads the text of a document or PDF file beside the main thread. */
export type ReadOffice = (kind: OfficeKind | 'pdf', bytes: Uint8Array) => Promise<readonly string[]>;

export async function instructionsOf({ name, dir, files }: LocalSkill): Promise<string> {
  const body = bodyOf(await readFile(await realFileInSkill(dir, MANIFEST), 'utf8')).trim();
  if (files.length === 0) return body;
  return [
    body,
    '',
    '---',
    `Files in this skill (load one with load_skill({ name: "${name}", file })): ${files.join(', ')}`,
    `Scripts (run_script) can read them in the folder "${scriptDir(name)}".`,
  ].join('\n');
}

/** A file that can't be shown as text is answered with how to use it all the same. */
export async function localFileText(
  absolute: string,
  file: string,
  scriptPath: string,
  readOffice: ReadOffice,
): Promise<string> {
  const { size } = await stat(absolute);
  const byScript = `run_script can read it at ${scriptPath}.`;
  if (size > MAX_FILE_BYTES) return `${file} is ${fileSize(size)} — too large to read as text. ${byScript}`;
  const bytes = await readFile(absolute);
  const kind = fileKindOf(file, { asText: true, original: true });
  if (kind === 'pdf' || kind === 'docx' || kind === 'xlsx' || kind === 'pptx')
    try {
      return (await readOffice(kind, bytes)).join('\n');
    } catch {
      return `The text of ${file} could not be read. run_script can read the file at ${scriptPath}.`;
    }
  return bytes.subarray(0, 8192).includes(0)
    ? `${file} is a binary file (${fileSize(size)}); it can't be read as text. ${byScript}`
    : bytes.toString('utf8');
}

/** A text that fits is answered as it is; parts count from 1. */
export function textPart(text: string, name: string, file: string, part = 1): string {
  const count = Math.max(1, Math.ceil(text.length / PART_CHARS));
  if (count === 1) return text;
  const at = Math.min(count, Math.max(1, Math.floor(part)));
  const next =
    at < count
      ? ` Load the next with load_skill({ name: "${name}", file: "${file}", part: ${at + 1} }).`
      : '';
  return `${text.slice((at - 1) * PART_CHARS, at * PART_CHARS)}\n\n[Part ${at} of ${count} of ${file}.${next}]`;
}
