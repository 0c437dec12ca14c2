// Finds and reads the data source that a document's saved mail merge names, once the person agrees.
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { linkedFilePath, readLinkedFile } from '#core/linked-files/linked-file.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { FileAccessCancelled } from './file-consent.ts';
import { sizeLimits } from './file-types.ts';

/** Null for what is no file: other addresses, and a relative name in a document that has no folder yet. */
export function mailMergeSourcePath(target: unknown, documentPath: string | null): string | null {
  const link = typeof target === 'string' ? readLinkedFile(target) : undefined;
  return (link && linkedFilePath(link, documentPath)) ?? null;
}

/** Null wherever the person needn't be bothered; the document then shows its field codes. */
export async function readMailMergeSource(
  target: unknown,
  documentPath: string | null,
  consent: (path: string) => Promise<void>,
): Promise<{ readonly name: string; readonly path: string; readonly bytes: Uint8Array } | null> {
  const path = mailMergeSourcePath(target, documentPath);
  if (path === null) return null;
  try {
    await consent(path);
    const file = await stat(path);
    if (!file.isFile() || file.size > sizeLimits.mailMerge) return null;
    return { name: basename(path), path, bytes: await readBytes(path) };
  } catch (error) {
    if (error instanceof FileAccessCancelled || (error as NodeJS.ErrnoException).code === 'ENOENT')
      return null;
    throw error;
  }
}
