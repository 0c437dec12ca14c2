// Finds and reads the data source that a document's saved mail merge names, once the person agrees.
import { stat } from 'node:fs/promises';
import { dirname, isAbsolute, resolve } from 'node:path';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { FileAccessCancelled } from './file-consent.ts';
import { sizeLimits } from './file-types.ts';

const drive = /^[A-Za-z]:[\\/]/;

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** Null for what is no file: other addresses, and a relative name in a document that has no folder yet. */
export function mailMergeSourcePath(target: unknown, documentPath: string | null): string | null {
  if (typeof target !== 'string' || target === '' || target.includes('\0')) return null;
  const path = /^file:/i.test(target) ? filePath(target) : besideDocument(target, documentPath);
  return path?.includes('\0') ? null : path;
}

function filePath(target: string): string {
  const path = decoded(target.slice('file:'.length).replace(/^\/+/, '/'));
  return drive.test(path.slice(1)) ? path.slice(1) : path;
}

function besideDocument(target: string, documentPath: string | null): string | null {
  if (/^[A-Za-z][\w+.-]*:/.test(target) && !drive.test(target)) return null;
  const path = decoded(target);
  if (isAbsolute(path) || drive.test(path)) return path;
  return documentPath === null ? null : resolve(dirname(documentPath), path);
}

/** Null wherever the person needn't be bothered; the document then shows its field codes. */
export async function readMailMergeSource(
  target: unknown,
  documentPath: string | null,
  consent: (path: string) => Promise<void>,
): Promise<Uint8Array | null> {
  const path = mailMergeSourcePath(target, documentPath);
  if (path === null) return null;
  try {
    await consent(path);
    const file = await stat(path);
    return file.isFile() && file.size <= sizeLimits.mailMerge ? await readBytes(path) : null;
  } catch (error) {
    if (error instanceof FileAccessCancelled || (error as NodeJS.ErrnoException).code === 'ENOENT')
      return null;
    throw error;
  }
}
