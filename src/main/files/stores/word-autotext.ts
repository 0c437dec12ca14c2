// The person's AutoText entries, kept as the page sent them once they are what they should be.
import { join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { AutoTextEntry } from '#shared/channels/documents/word-stores.ts';
import { Turns } from '#shared/turns.ts';
import { readJsonState } from './json-state.ts';

const mostBytes = 16 * 1024 * 1024;
const pathIn = (folder: string) => join(folder, 'word-autotext.json');
const turns = new Turns();

function isEntryList(value: unknown): value is readonly AutoTextEntry[] {
  return Array.isArray(value) && value.every(isEntry);
}

function isEntry(value: unknown): value is AutoTextEntry {
  const { name, kind = '', document, preview } = (value ?? {}) as Partial<AutoTextEntry>;
  return (
    typeof name === 'string' &&
    ['text', 'cover', 'header', 'footer'].includes(kind) &&
    typeof document === 'string' &&
    ['string', 'undefined'].includes(typeof preview)
  );
}

export async function readWordAutoText(folder: string): Promise<readonly AutoTextEntry[]> {
  return (await readJsonState(pathIn(folder), isEntryList)) ?? [];
}

/** Writes follow each other in the order asked. Anything but an entry list is refused before it is written. */
export async function saveWordAutoText(text: unknown, folder: string): Promise<void> {
  if (typeof text !== 'string') throw new Error('Not an AutoText entry list');
  const bytes = new TextEncoder().encode(text);
  if (bytes.length > mostBytes) throw new Error('The AutoText entries are too large to keep');
  if (!isEntryList(parsed(text))) throw new Error('Not an AutoText entry list');
  const path = pathIn(folder);
  await turns.run(path, () => writeAtomically(path, bytes));
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
