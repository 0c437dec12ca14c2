// Web pages with a folder beside them that holds what they show.
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { ExportAnswer, WebPageFiles } from '#shared/channels/export.ts';
import { tr } from '#types/tr.ts';
import { refused } from './targets.ts';

/** The folder's files have plain names: none of them leads out of it. */
const plainName = /^[\w-]+\.(?:htm|xml|css|png)$/;

/** The page comes last, so that it never shows a folder that isn't there yet. */
export async function writeWebPage(path: string, { main, files }: WebPageFiles): Promise<ExportAnswer> {
  const all = Object.entries(files ?? {});
  const isSound = ([name, content]: [string, unknown]) =>
    plainName.test(name) && (typeof content === 'string' || content instanceof Uint8Array);
  if (typeof main !== 'string' || !all.every(isSound))
    return refused(tr('The export is empty or too large.'));
  const folder = `${path.replace(/\.[^./\\]*$/, '')}_files`;
  await mkdir(folder, { recursive: true });
  for (const [name, content] of all) await writeAtomically(join(folder, name), bytesOf(content));
  await writeAtomically(path, bytesOf(main));
  return { ok: true, filePath: path };
}

const bytesOf = (content: string | Uint8Array) =>
  typeof content === 'string' ? new TextEncoder().encode(content) : content;
