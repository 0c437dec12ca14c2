// The files that come with a message. They were copied into a folder of the application, and are read from nowhere else.
import { copyFile, lstat, mkdir, readdir, rm, stat } from 'node:fs/promises';
import { basename, isAbsolute, join, relative, sep } from 'node:path';
import { confinedPath } from '#main/guards/path-security.ts';
import type { AttachedFile } from './engine.ts';

const mostFiles = 100;

/** Longest mention first: replacing one in the text never replaces the start of another. */
export async function attachedPaths(
  attachmentsRoot: string,
  value: unknown,
): Promise<readonly AttachedFile[]> {
  if (value === undefined || value === null) return [];
  if (!Array.isArray(value) || value.length > mostFiles) throw new Error('Invalid attachments.');
  const attached = await Promise.all([...new Set(value)].map(path => attachedFile(attachmentsRoot, path)));
  return attached.sort((one, other) => other.mention.length - one.mention.length);
}

async function attachedFile(root: string, path: unknown): Promise<AttachedFile> {
  const file = confinedPath(root, path);
  const mention = path as string;
  if (!isAbsolute(mention) || relative(root, file) === '') throw new Error('Invalid attachment path.');
  if (!(await stat(file)).isFile()) throw new Error('Attachment must be a regular file.');
  return { mention, file };
}

/** Where tools and scripts find an attached file. No project has such a path. */
const attachedStart = '/attached/';

export const isAttachedPath = (path: unknown): path is string =>
  typeof path === 'string' && path.startsWith(attachedStart);

/** The absolute path of a file that came with this or an earlier message. */
export async function attachedAt(attachmentsRoot: string, path: string): Promise<string> {
  const file = confinedPath(attachmentsRoot, path.slice(attachedStart.length));
  const isThere = await stat(file).then(
    found => found.isFile(),
    () => false,
  );
  if (!isThere) throw new Error(`There is no attached file ${path}. Ask the person to attach it again.`);
  return file;
}

/** Tells the model where its tools find the files of a message. `sameInProject` answers a project path that holds the same. */
export async function attachedNote(
  attachmentsRoot: string,
  files: readonly AttachedFile[],
  sameInProject: (file: string) => Promise<string | undefined>,
): Promise<string | undefined> {
  if (files.length === 0) return undefined;
  const paths = await Promise.all(
    files.map(async ({ file }) => {
      const inProject = await sameInProject(file);
      return inProject ?? `${attachedStart}${relative(attachmentsRoot, file).split(sep).join('/')}`;
    }),
  );
  const isCopied = paths.some(isAttachedPath);
  return [
    `(The files that came with this message, as tools and scripts read them: ${paths.join(', ')}.`,
    ...(isCopied
      ? [`Edit tools change a copy of those in ${attachedStart}, which they put into the project.`]
      : []),
  ]
    .join(' ')
    .concat(')');
}

/** Copies files that the person gave, each into a folder of its own, so that they keep their names. */
export async function saveChatFiles(
  attachmentsRoot: string,
  paths: readonly string[],
): Promise<readonly string[]> {
  return Promise.all(
    paths.map(async path => {
      const folder = join(attachmentsRoot, crypto.randomUUID());
      await mkdir(folder, { recursive: true });
      const copy = join(folder, basename(path));
      await copyFile(path, copy);
      return copy;
    }),
  );
}

const keptMs = 30 * 24 * 60 * 60_000;

/** Models have read them long ago: copies of a person's files don't stay for ever. */
export async function sweepAttachments(attachmentsRoot: string, now = Date.now()): Promise<void> {
  for (const name of await readdir(attachmentsRoot).catch((): string[] => [])) {
    const folder = join(attachmentsRoot, name);
    const { mtimeMs = now } = (await lstat(folder).catch(() => undefined)) ?? {};
    if (now - mtimeMs > keptMs) await rm(folder, { recursive: true, force: true });
  }
}
