// Pictures of a project's files, and of those that go along with a message.
import { readFile, realpath, stat } from 'node:fs/promises';
import { resolve, sep } from 'node:path';
import { toBase64 } from '#core/bytes/base64.ts';
import { extensionOf, fileKindOf } from '#shared/documents/file-kind.ts';

const IMAGE_TYPES: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
};
const MAX_IMAGE_BYTES = 10 * 1024 * 1024;

/**
 * As an address for an image: a picture itself, of a presentation its first slide. Null for all else, and for what isn't
 * in the folder, also behind a link.
 */
export async function readWorkspaceImage(
  root: string,
  relPath: string,
  firstSlide: (path: string) => Promise<string | null> = async () => null,
): Promise<string | null> {
  const extension = extensionOf(relPath).toLowerCase();
  const type = Object.hasOwn(IMAGE_TYPES, extension) ? IMAGE_TYPES[extension] : undefined;
  const isDeck = fileKindOf(relPath, { original: true }) === 'pptx';
  if (!type && !isDeck) return null;
  try {
    const [folder, path] = await Promise.all([realpath(root), realpath(resolve(root, relPath))]);
    const file = await stat(path);
    if (!path.startsWith(folder + sep) || !file.isFile()) return null;
    if (isDeck) return await firstSlide(path);
    if (file.size > MAX_IMAGE_BYTES) return null;
    return `data:${type};base64,${toBase64(await readFile(path))}`;
  } catch {
    return null;
  }
}
