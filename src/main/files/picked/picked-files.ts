// Reads files that the person picked. What can't be read is told by a word that the page turns into its notice.
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { fileURLToPath } from 'node:url';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import type { PickedFile } from '#shared/channels/media/picked-files.ts';
import { tr } from '#types/tr.ts';
import { lowerExtension, pictureTypes, sizeLimits } from './file-types.ts';

export const pictureExtensions: readonly string[] = [...pictureTypes.keys()];

/** The extensions that a picker's accept list admits; all of them when it names no picture. */
export function pictureExtensionsFor(accept: unknown): readonly string[] {
  if (typeof accept !== 'string' || accept.length > 2000) return pictureExtensions;
  const tokens = new Set(accept.split(',').map(token => token.trim().toLowerCase()));
  if (tokens.has('image/*')) return pictureExtensions;
  const named = pictureExtensions.filter(
    extension => tokens.has(extension) || tokens.has(pictureTypes.get(extension)!),
  );
  return named.length > 0 ? named : pictureExtensions;
}

export function readPickedPictureFile(
  path: string,
  extensions: readonly string[] = pictureExtensions,
): Promise<PickedFile> {
  const type = extensions.includes(lowerExtension(path)) ? pictureTypes.get(lowerExtension(path)) : undefined;
  return readPicked(path, type, sizeLimits.picture);
}

async function readPicked(path: string, type: string | undefined, limit: number): Promise<PickedFile> {
  if (!type) return { error: 'unsupported' };
  try {
    const file = await stat(path);
    if (!file.isFile()) return { error: 'failed' };
    if (file.size > limit) return { error: 'tooLarge' };
    return { name: basename(path), type, bytes: await readBytes(path) };
  } catch {
    return { error: 'failed' };
  }
}

/** The picture file that a copy in the file manager put on the clipboard. Its address never comes from a page. */
export async function clipboardPictureFile(fileUrl: string): Promise<PickedFile | null> {
  try {
    const picked = await readPickedPictureFile(fileURLToPath(fileUrl.trim()));
    return 'error' in picked ? null : picked;
  } catch {
    return null;
  }
}

const megabytes = (bytes: number) => bytes / (1 << 20);

/** A document to be inserted into another, or a sentence that tells why not. */
export async function readInsertFile(
  filePath: string,
  limit: number = sizeLimits.insertFile,
): Promise<{ readonly name: string; readonly bytes: Uint8Array } | { readonly error: string }> {
  const name = basename(filePath);
  try {
    const { size } = await stat(filePath);
    if (size <= limit) return { name, bytes: await readBytes(filePath) };
    return {
      error: tr('“{name}” is too large to insert ({size} MB; the limit is {limit} MB).', {
        name,
        size: Math.ceil(megabytes(size)),
        limit: Math.floor(megabytes(limit)),
      }),
    };
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    return { error: tr("“{name}” couldn't be read: {reason}", { name, reason }) };
  }
}
