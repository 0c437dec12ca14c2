// The person's own pieces of documents, kept for all documents and all windows.
import { kestro } from '#bridge/kestro.ts';
import { Store } from '#pages/shared/store.ts';
import type { AutoTextEntry } from '#shared/channels/documents/word-stores.ts';
import { IPC } from '#shared/channels.ts';

/** Nothing until they were read. */
export const autoTexts = new Store<readonly AutoTextEntry[] | undefined>(undefined);

/** Reads them anew: another window may have changed them. */
export async function readAutoTexts(): Promise<readonly AutoTextEntry[]> {
  const entries = await kestro().request(IPC.autoText, undefined);
  autoTexts.set(entries);
  return entries;
}

async function keep(change: (entries: readonly AutoTextEntry[]) => readonly AutoTextEntry[]): Promise<void> {
  const entries = change(await readAutoTexts());
  await kestro().request(IPC.saveAutoText, { text: JSON.stringify(entries) });
  autoTexts.set(entries);
}

const isSame = (one: AutoTextEntry, other: AutoTextEntry) =>
  one.kind === other.kind && one.name.toLowerCase() === other.name.toLowerCase();

/** Takes the place of one of the same name. */
export const keepAutoText = (entry: AutoTextEntry): Promise<void> =>
  keep(entries =>
    [...entries.filter(each => !isSame(each, entry)), entry].sort((a, b) => a.name.localeCompare(b.name)),
  );

export const dropAutoText = (entry: AutoTextEntry): Promise<void> =>
  keep(entries => entries.filter(each => !isSame(each, entry)));
