// A chat whose turn is in memory: its items reach the pages a few times a second, and the disk every other second.
import type { ChatFiles } from '#main/projects/chats/chat-files.ts';
import type { ChatEvent, ChatPlace } from '#shared/chat/events.ts';
import type { ChatItem } from '#shared/chat/items.ts';
import { itemEvent } from '#shared/chat/view-item.ts';

const emitAfterMs = 50;
const saveAfterMs = 1500;
/** What is new is kept sooner than what grows: a slow disk may need a while for it. */
const saveNewAfterMs = 300;

export class LiveChat {
  readonly place: ChatPlace;
  /** The items added or changed since the turn began. */
  readonly changed = new Set<string>();
  /** There exactly while a turn is under way, queued or running. */
  abort: AbortController | undefined;
  queued = false;
  /** Whether the turn holds a slot. */
  slot = false;
  /** The start of the turn's clock; each wait for the person moves it forward. */
  startedAt: number | undefined;
  pausedAt: number | undefined;
  #items: readonly ChatItem[];
  /** The text that pages have of each reply that streams. */
  readonly #sent = new Map<string, string>();
  readonly #emits = new Map<string, NodeJS.Timeout>();
  readonly #files: ChatFiles;
  readonly #send: (event: ChatEvent) => void;
  #save: NodeJS.Timeout | undefined;
  #saving: Promise<void> = Promise.resolve();

  constructor(
    place: ChatPlace,
    items: readonly ChatItem[],
    files: ChatFiles,
    send: (event: ChatEvent) => void,
  ) {
    this.place = place;
    this.#items = items;
    this.#files = files;
    this.#send = send;
  }

  get items(): readonly ChatItem[] {
    return this.#items;
  }

  /** In the place of the item with its id, or at the end. `immediate`: pages get it now. */
  upsert(item: ChatItem, immediate = false): void {
    const at = this.#items.findIndex(({ id }) => id === item.id);
    this.#items = at < 0 ? [...this.#items, item] : this.#items.with(at, item);
    this.changed.add(item.id);
    this.#saveSoon(at < 0);
    // What waits to be sent came before it, and has to stand above it.
    if (immediate) for (const itemId of new Set([...this.#emits.keys(), item.id])) this.#emit(itemId);
    else if (!this.#emits.has(item.id))
      this.#emits.set(
        item.id,
        setTimeout(() => this.#emit(item.id), emitAfterMs),
      );
  }

  /** Takes an item back, as if it had never been. */
  remove(itemId: string): void {
    this.#items = this.#items.filter(({ id }) => id !== itemId);
    this.changed.delete(itemId);
    clearTimeout(this.#emits.get(itemId));
    this.#emits.delete(itemId);
    this.#send({ ...this.place, op: 'remove', itemId });
  }

  #emit(itemId: string): void {
    clearTimeout(this.#emits.get(itemId));
    this.#emits.delete(itemId);
    const item = this.#items.find(({ id }) => id === itemId);
    if (item) this.#send(itemEvent(this.place, item, this.#sent));
  }

  #saveSoon(isNew: boolean): void {
    if (isNew) clearTimeout(this.#save);
    else if (this.#save) return;
    const save = () => {
      this.#save = undefined;
      void this.#write(() =>
        this.#files.writeTranscriptJournal(
          this.place.workspaceId,
          this.place.chatId,
          this.#items.filter(({ id }) => this.changed.has(id)),
        ),
      );
    };
    this.#save = setTimeout(save, isNew ? saveNewAfterMs : saveAfterMs);
  }

  /** Writes the whole transcript as it is when all earlier writes are done. */
  writeTranscript(): Promise<void> {
    clearTimeout(this.#save);
    this.#save = undefined;
    for (const itemId of [...this.#emits.keys()]) this.#emit(itemId);
    return this.#write(() =>
      this.#files.writeTranscript(this.place.workspaceId, this.place.chatId, this.#items),
    );
  }

  /** A failed write doesn't stop the next one. */
  #write(write: () => Promise<void>): Promise<void> {
    this.#saving = this.#saving.then(write).catch(error => console.warn('[chat] not saved:', error));
    return this.#saving;
  }

  /** Tells pages whether the turn waits, runs or is over. */
  tellRunning(): void {
    const running = this.abort !== undefined;
    this.#send({
      ...this.place,
      op: 'running',
      running,
      ...(running && this.queued && { queued: true }),
      ...(running && !this.queued && this.startedAt !== undefined && { startedAt: this.startedAt }),
    });
  }

  /** The turn waits for the person. */
  pauseClock(): void {
    this.pausedAt ??= Date.now();
  }

  resumeClock(): void {
    if (this.pausedAt === undefined) return;
    const pause = Date.now() - this.pausedAt;
    this.pausedAt = undefined;
    if (this.startedAt === undefined) return;
    this.startedAt += pause;
    this.tellRunning();
  }

  /** How long the agent has worked, without its waits. */
  workedMs(now = Date.now()): number {
    return this.startedAt === undefined ? 0 : (this.pausedAt ?? now) - this.startedAt;
  }
}
