// Pictures of the project in forms of an agent.
import { readFile, realpath, stat } from 'node:fs/promises';
import { resolve, sep } from 'node:path';
import { toBase64 } from '#core/bytes/base64.ts';
import { extensionOf } from '#shared/file-kind.ts';

const IMAGE_TYPES: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
};
const MAX_IMAGE_BYTES = 10 * 1024 * 1024;

/** As an address for an image; null for what isn't a picture in the project, also behind a link. */
export async function readWorkspaceImage(root: string, relPath: string): Promise<string | null> {
  const extension = extensionOf(relPath).toLowerCase();
  const type = Object.hasOwn(IMAGE_TYPES, extension) ? IMAGE_TYPES[extension] : undefined;
  if (!type) return null;
  try {
    const [folder, path] = await Promise.all([realpath(root), realpath(resolve(root, relPath))]);
    const file = await stat(path);
    if (!path.startsWith(folder + sep) || !file.isFile() || file.size > MAX_IMAGE_BYTES) return null;
    return `data:${type};base64,${toBase64(await readFile(path))}`;
  } catch {
    return null;
  }
}
