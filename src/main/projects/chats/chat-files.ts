// The files of a chat: its transcript, the journal of the turn that runs, and the conversation as the model knows it.
import { mkdir, readFile, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readKeptState } from '#main/files/stores/json-state.ts';
import type { ProjectIndex } from '#main/projects/list/project-index.ts';
import { chatKey, SAFE_ID } from '#main/projects/list/records.ts';
import type { ChatItem } from '#shared/chat/items.ts';

const isItemList = (value: unknown): value is ChatItem[] =>
  Array.isArray(value) && value.every(item => typeof item?.id === 'string' && typeof item.type === 'string');

export class ChatFiles {
  readonly #index: ProjectIndex;
  /** The writes under way, by chat. */
  readonly #writes = new Map<string, Set<Promise<void>>>();

  constructor(index: ProjectIndex) {
    this.#index = index;
  }

  /** With what a turn wrote last, when the application ended before its transcript was written. */
  async readTranscript(workspaceId: string, chatId: string): Promise<readonly ChatItem[]> {
    const transcript = this.#transcriptPath(workspaceId, chatId);
    const items = (await readKeptState(transcript, isItemList)) ?? [];
    return mergeJournal(items, (await readKeptState(journalOf(transcript), isItemList)) ?? []);
  }

  /** The whole transcript; the journal has nothing more to tell then. */
  writeTranscript(workspaceId: string, chatId: string, items: readonly ChatItem[]): Promise<void> {
    const path = this.#transcriptPath(workspaceId, chatId);
    return this.#write(workspaceId, chatId, async () => {
      await writeJson(path, items);
      await rm(journalOf(path), { force: true });
    });
  }

  writeTranscriptJournal(workspaceId: string, chatId: string, items: readonly ChatItem[]): Promise<void> {
    const path = journalOf(this.#transcriptPath(workspaceId, chatId));
    return this.#write(workspaceId, chatId, () => writeJson(path, items));
  }

  /** The model conversation, as its engine wrote it; nothing when there is none that can be read. */
  async readHistory(workspaceId: string, chatId: string): Promise<unknown> {
    try {
      return JSON.parse(await readFile(this.#historyPath(workspaceId, chatId), 'utf8'));
    } catch {
      return undefined;
    }
  }

  writeHistory(workspaceId: string, chatId: string, history: unknown): Promise<void> {
    const path = this.#historyPath(workspaceId, chatId);
    return this.#write(workspaceId, chatId, () => writeJson(path, history));
  }

  /** For a chat that is no longer listed: waits for what is being written, and leaves nothing behind. */
  async remove(workspaceId: string, chatId: string): Promise<void> {
    await Promise.allSettled(this.#writes.get(chatKey(workspaceId, chatId)) ?? []);
    const transcript = this.#transcriptPath(workspaceId, chatId);
    for (const path of [transcript, journalOf(transcript), this.#historyPath(workspaceId, chatId)])
      await rm(path, { force: true }).catch(error =>
        console.warn('[workspaces] Could not remove deleted chat file', path, error),
      );
  }

  /** Writes for a chat that was deleted do nothing. */
  async #write(workspaceId: string, chatId: string, write: () => Promise<void>): Promise<void> {
    if (!this.#index.find(workspaceId)?.chats.some(({ id }) => id === chatId)) return;
    const key = chatKey(workspaceId, chatId);
    const writes = this.#writes.get(key) ?? new Set();
    this.#writes.set(key, writes);
    const writing = write();
    writes.add(writing);
    try {
      await writing;
    } finally {
      writes.delete(writing);
      if (writes.size === 0) this.#writes.delete(key);
    }
  }

  #transcriptPath(workspaceId: string, chatId: string): string {
    if (!SAFE_ID.test(chatId)) throw new Error('Invalid chat id.');
    return join(this.#index.storeDir(workspaceId), 'chats', `${chatId}.json`);
  }

  #historyPath(workspaceId: string, chatId: string): string {
    return this.#transcriptPath(workspaceId, chatId).replace(/\.json$/, '.model.json');
  }
}

const journalOf = (transcript: string) => transcript.replace(/\.json$/, '.live.json');

async function writeJson(path: string, value: unknown): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await writeAtomically(path, JSON.stringify(value), { mode: 0o600 });
}

/** Each item of the journal in the place of the one with its id, new ones at the end. */
export function mergeJournal(items: readonly ChatItem[], journal: readonly ChatItem[]): readonly ChatItem[] {
  const merged = new Map(items.map(item => [item.id, item]));
  for (const item of journal) merged.set(item.id, item);
  return [...merged.values()];
}
