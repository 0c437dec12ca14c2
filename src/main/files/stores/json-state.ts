// Reads the JSON files in which the application keeps its own state. A damaged one is set aside, never written over.
import { readFile, rename } from 'node:fs/promises';
import { extname } from 'node:path';

/** The value when `valid` accepts it; else null, and the reader starts fresh. */
export const readJsonState = <Value>(
  path: string,
  valid: (value: unknown) => value is Value,
  now = Date.now(),
): Promise<Value | null> => readKeptState(path, valid, now).catch(() => null);

/**
 * The same for state that nobody could replace. A file that is there but can't be read now, such as one that is locked
 * or not downloaded, is a failure: taken for a missing one, it would be written over.
 */
export async function readKeptState<Value>(
  path: string,
  valid: (value: unknown) => value is Value,
  now = Date.now(),
): Promise<Value | null> {
  let text: string;
  try {
    text = await readFile(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
  try {
    const value: unknown = JSON.parse(text);
    if (valid(value)) return value;
  } catch {
    // Not JSON: the same as a value of the wrong shape.
  }
  const extension = extname(path);
  const aside = `${path.slice(0, path.length - extension.length)}.invalid-${now}${extension}`;
  await rename(path, aside).catch(() => {});
  console.error(`[kestro] ${path} was not valid; kept it as ${aside} and started fresh.`);
  return null;
}

export const isTextList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(entry => typeof entry === 'string');
