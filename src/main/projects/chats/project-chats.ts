// The chats of all projects: made, changed, pinned, archived, deleted, and listed.
import { randomUUID } from 'node:crypto';
import type { ProjectIndex } from '#main/projects/list/project-index.ts';
import { type ChatRecord, chatKey, SAFE_ID, type WorkspaceRecord } from '#main/projects/list/records.ts';
import type { ChatSummary, ListedChat } from '#shared/agent/projects.ts';
import type { ChatPlace } from '#shared/chat/events.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { ChatFiles } from './chat-files.ts';
import { searchScore } from './search-score.ts';

/**
 * Counts over all projects together, not for each.
 */
const PIN_LIMIT = 10;

/** The model and effort with which new work starts. */
export interface ModelChoice {
  readonly model: string;
  readonly effort: string;
}

/** What chats ask of the models that the person has connected. */
export interface ChatModels {
  defaultModel(): ModelChoice;
  /** The model itself while it can run, else one that can. */
  usableModel(model: string): string;
}

export interface NewChat extends Partial<ModelChoice> {
  readonly title?: string;
  readonly automationId?: string;
}

type Mark = 'running' | 'queued' | 'needsApproval';

/**
 * Counters that only go up while the application runs. A list made at a lower number is out of
 * date.
 */
interface Revisions {
  readonly chats: number;
  readonly archived: number;
}

/**
 * The records themselves belong to the index; this class holds only marks and counters. A change
 * replaces the record in the index, then raises the revisions, then saves. Since lists are told
 * before the save ends, they show the state in memory, even when the save fails later;
 * `deleteChat` alone saves first.
 */
export class ProjectChats {
  readonly files: ChatFiles;
  readonly #index: ProjectIndex;
  readonly #models: ChatModels;
  /**
   * Each set holds keys from `chatKey`, as chats of all projects share it.
   */
  readonly #marks: Readonly<Record<Mark, Set<string>>> = {
    running: new Set(),
    queued: new Set(),
    needsApproval: new Set(),
  };
  readonly #revisions = new Map<string, Revisions>();
  /**
   * One counter for lists across projects, which any project's change puts out of date.
   */
  #searchRevision = 0;

  constructor(index: ProjectIndex, models: ChatModels) {
    this.#index = index;
    this.#models = models;
    // Shares the index, so a write for a chat is refused as soon as its record is gone.
    this.files = new ChatFiles(index);
  }

  chat(workspaceId: string, chatId: string): ChatRecord {
    return this.#index.chat(workspaceId, chatId);
  }

  /**
   * Joins the saved record with the marks, which aren't part of it. `pin` and `archivedAt` are
   * missing from the result, not undefined, when the chat has none.
   */
  chatSummary(workspaceId: string, chat: ChatRecord): ChatSummary {
    const key = chatKey(workspaceId, chat.id);
    const { id, title, createdAt, updatedAt, interrupted = false, unread = false } = chat;
    return {
      id,
      title,
      createdAt,
      updatedAt,
      running: this.#marks.running.has(key),
      needsApproval: this.#marks.needsApproval.has(key),
      queued: this.#marks.queued.has(key),
      interrupted,
      unread,
      outcome: chat.outcome,
      model: chat.model,
      automationId: chat.automationId,
      ...(chat.pin !== undefined && { pin: chat.pin }),
      ...(chat.archivedAt !== undefined && { archivedAt: chat.archivedAt }),
    };
  }

  revisions(workspaceId: string): Revisions {
    return this.#revisions.get(workspaceId) ?? { chats: 0, archived: 0 };
  }

  /** Marks live as long as the application. */
  mark(mark: Mark, workspaceId: string, chatId: string, on: boolean): void {
    const marked = this.#marks[mark];
    const key = chatKey(workspaceId, chatId);
    // Setting a mark twice raises no revision and wakes no listener.
    if (marked.has(key) === on) return;
    if (on) marked.add(key);
    else marked.delete(key);
    this.chatsChanged(workspaceId);
  }

  /** What every list shows of a project: what is recent, and whatever asks for the person. */
  recentChats({ id, chats }: WorkspaceRecord): readonly ChatSummary[] {
    const open = chats.filter(({ archivedAt }) => archivedAt === undefined);
    const latest = (some: readonly ChatRecord[]) =>
      some.toSorted((one, other) => other.updatedAt - one.updatedAt).slice(0, 5);
    // A chat counts as used once it has an outcome or was changed after it was made. Without this
    // second list, five new empty chats would push out the ones with work in them. With both, up
    // to ten chats are recent.
    const used = open.filter(chat => chat.outcome !== undefined || chat.updatedAt > chat.createdAt);
    // Holds the record objects themselves; `has` below works because both lists come from the same
    // `open`.
    const recent = new Set([...latest(open), ...latest(used)]);
    // Keeps the order of the project's record, not the order of dates.
    return open
      .map(chat => ({ chat, summary: this.chatSummary(id, chat) }))
      .filter(
        ({ chat, summary }) =>
          recent.has(chat) ||
          summary.pin !== undefined ||
          summary.running ||
          summary.queued ||
          summary.needsApproval ||
          summary.unread,
      )
      .map(({ summary }) => summary);
  }

  listArchivedChats(limit = 500): readonly ListedChat[] {
    // `#listed` builds a new array, so sorting in place leaves the index alone. Equal times are
    // settled by id, which keeps the order the same from call to call.
    return this.#listed(this.#index.records)
      .filter(({ chat }) => chat.archivedAt !== undefined)
      .sort(
        (one, other) =>
          other.chat.archivedAt! - one.chat.archivedAt! || (one.chat.id < other.chat.id ? -1 : 1),
      )
      .slice(0, limit);
  }

  /**
   * One page of the chats that aren't archived; `null` searches all projects. Each call filters
   * and sorts anew, so pages fit together only while `revision` stays the same.
   */
  listChats(
    workspaceId: string | null,
    offset = 0,
    limit = 100,
    query = '',
  ): {
    readonly entries: readonly ListedChat[];
    readonly nextOffset: number | null;
    readonly revision: number;
  } {
    const records = workspaceId === null ? this.#index.records : [this.#index.record(workspaceId)];
    const isPage = Number.isInteger(offset) && offset >= 0 && Number.isInteger(limit);
    if (!isPage || limit < 1 || limit > 100) throw new Error('Invalid chat page.');
    // A query can match the project's name as well as the chat's title.
    const names = new Map(records.map(({ id, name }) => [id, name]));
    // Best score first, then the latest change, then the id, so that equal chats don't swap places
    // between two pages.
    const found = this.#listed(records)
      .filter(({ chat }) => chat.archivedAt === undefined)
      .map(entry => ({
        entry,
        score: searchScore(query, [entry.chat.title, names.get(entry.workspaceId)!]),
      }))
      .filter(({ score }) => score > 0)
      .sort(
        (one, other) =>
          other.score - one.score ||
          other.entry.chat.updatedAt - one.entry.chat.updatedAt ||
          (one.entry.chat.id < other.entry.chat.id ? -1 : 1),
      );
    // With 200 found and a limit of 100, offset 0 gives 100 as the next and offset 100 gives
    // `null`, as 200 isn't below 200: no empty page follows.
    return {
      entries: found.slice(offset, offset + limit).map(({ entry }) => entry),
      nextOffset: offset + limit < found.length ? offset + limit : null,
      revision: workspaceId === null ? this.#searchRevision : this.revisions(workspaceId).chats,
    };
  }

  #listed(records: readonly WorkspaceRecord[]): ListedChat[] {
    return records.flatMap(({ id, chats }) =>
      chats.map(chat => ({ workspaceId: id, chat: this.chatSummary(id, chat) })),
    );
  }

  createChat(workspaceId: string, options: NewChat = {}): ChatRecord {
    // New chats are put in front, so this is the one made last, not the one used last. Chats of
    // automations don't count; archived ones do.
    const last = this.#index.record(workspaceId).chats.find(({ automationId }) => !automationId);
    const usual = this.#models.defaultModel();
    const now = Date.now();
    // The model comes from the options, else from the last chat if it can still run, else from the
    // default. An empty effort in the last chat falls through to the usual one.
    const chat: ChatRecord = {
      id: randomUUID(),
      title: options.title ?? tr('New chat'),
      createdAt: now,
      updatedAt: now,
      model: options.model ?? (last ? this.#models.usableModel(last.model) : usual.model),
      effort: options.effort ?? (last?.effort || usual.effort),
      ...(options.automationId && { automationId: options.automationId }),
    };
    this.#index.change(workspaceId, record => ({ ...record, chats: [chat, ...record.chats] }));
    this.chatsChanged(workspaceId);
    // Not awaited, so callers get the chat at once. If saving fails, the chat still stands in
    // memory.
    void this.#index.persist().catch(() => {});
    return chat;
  }

  /** The last chat when nobody has written in it yet, else a new one. */
  newChat(workspaceId: string): ChatRecord {
    const last = this.#index.record(workspaceId).chats.find(({ automationId }) => !automationId);
    // A chat with another title counts as used, even when nothing was written in it.
    const isUnused = last && last.title === tr('New chat') && !last.outcome && !last.activeTurn;
    return isUnused && last.archivedAt === undefined ? last : this.createChat(workspaceId);
  }

  /** A turn that begins brings an archived chat back. */
  async updateChat(workspaceId: string, chatId: string, patch: Partial<ChatRecord>): Promise<void> {
    this.#index.chat(workspaceId, chatId);
    // `archivedAt` is taken out and put back unless the patch starts a turn. `updatedAt` comes
    // last, so a patch can't set it.
    this.#change(workspaceId, chatId, ({ archivedAt, ...chat }) => ({
      ...chat,
      ...(archivedAt !== undefined && !patch.activeTurn && { archivedAt }),
      ...patch,
      updatedAt: Date.now(),
    }));
    this.#index.change(workspaceId, record => ({ ...record, updatedAt: Date.now() }));
    this.chatsChanged(workspaceId, true);
    await this.#index.persist();
  }

  /** The person has seen the chat's news. Looking is no activity. */
  async markRead(workspaceId: string, chatId: string): Promise<void> {
    if (!this.#index.chat(workspaceId, chatId).unread) return;
    // Leaves `updatedAt` as it is, so the chat keeps its place in lists sorted by it.
    this.#change(workspaceId, chatId, ({ unread: _, ...chat }) => chat);
    this.chatsChanged(workspaceId);
    await this.#index.persist();
  }

  async pinChat(workspaceId: string, chatId: string, pinned: boolean): Promise<void> {
    const chat = this.#index.chat(workspaceId, chatId);
    if ((chat.pin !== undefined) === pinned) return this.#index.persistIfUnsaved();
    if (pinned) this.#assertPinnable(chat);
    // The new pin goes after the highest of all projects: 0 and 2 give 3, and gaps do no harm.
    // Chats without one count as -1, so the first pin is 0.
    const pins = this.#index.records.flatMap(({ chats }) => chats.map(({ pin = -1 }) => pin));
    this.#change(workspaceId, chatId, ({ pin: _, ...rest }) =>
      pinned ? { ...rest, pin: Math.max(-1, ...pins) + 1 } : rest,
    );
    this.chatsChanged(workspaceId);
    await this.#index.persist();
  }

  /** Those that aren't pinned any more are passed over. */
  async reorderPins(order: readonly ChatPlace[]): Promise<void> {
    // The place in `order` becomes the pin. With A at 0, C at 1 and B at 2, the order A, B, C
    // changes only B to 1 and C to 2.
    const moved = [...order.entries()].filter(([place, { workspaceId, chatId }]) => {
      const pin = this.#index.find(workspaceId)?.chats.find(({ id }) => id === chatId)?.pin;
      return pin !== undefined && pin !== place;
    });
    if (moved.length === 0) return this.#index.persistIfUnsaved();
    for (const [pin, { workspaceId, chatId }] of moved)
      this.#change(workspaceId, chatId, chat => ({ ...chat, pin }));
    // Once for each project, however many of its chats moved.
    for (const id of new Set(moved.map(([, { workspaceId }]) => workspaceId))) this.chatsChanged(id);
    await this.#index.persist();
  }

  #assertPinnable({ archivedAt }: ChatRecord): void {
    if (archivedAt !== undefined) throw new UserFacingError(tr('Unarchive the chat to pin it.'));
    // An archived chat keeps its pin but takes none of the places.
    const pinned = this.#index.records
      .flatMap(({ chats }) => chats)
      .filter(chat => chat.pin !== undefined && chat.archivedAt === undefined).length;
    if (pinned >= PIN_LIMIT)
      throw new UserFacingError(
        tr('You can pin up to {count} chats. Unpin one first.', { count: PIN_LIMIT }),
      );
  }

  async archiveChat(workspaceId: string, chatId: string): Promise<void> {
    const chat = this.#index.chat(workspaceId, chatId);
    if (chat.archivedAt !== undefined) return this.#index.persistIfUnsaved();
    // Asks the summary, because the record doesn't know what runs or waits.
    const { running, queued } = this.chatSummary(workspaceId, chat);
    if (running || queued)
      throw new UserFacingError(tr('This chat is still working. Stop it first, then archive it.'));
    this.#change(workspaceId, chatId, now => ({ ...now, archivedAt: Date.now() }));
    this.#keepOneOpen(workspaceId);
    this.chatsChanged(workspaceId, true);
    await this.#index.persist();
  }

  async unarchiveChat(workspaceId: string, chatId: string): Promise<void> {
    if (this.#index.chat(workspaceId, chatId).archivedAt === undefined) return this.#index.persistIfUnsaved();
    // A pin from before is still there, and `updatedAt` stays, so the chat returns with its old
    // date.
    this.#change(workspaceId, chatId, ({ archivedAt: _, ...chat }) => chat);
    this.chatsChanged(workspaceId, true);
    await this.#index.persist();
  }

  async deleteChat(workspaceId: string, chatId: string): Promise<void> {
    // Checked before anything changes: `files.remove` builds paths from the id and would throw
    // only after the record was gone.
    if (!SAFE_ID.test(chatId)) throw new Error('Invalid chat id.');
    const { chats } = this.#index.record(workspaceId);
    if (!chats.some(({ id }) => id === chatId)) return;
    // The record goes before the files. From here on `ChatFiles` refuses new writes, and `remove`
    // waits for those under way, so none can bring a file back. If saving fails, the method ends
    // with the files untouched.
    this.#index.change(workspaceId, record => ({
      ...record,
      chats: record.chats.filter(({ id }) => id !== chatId),
    }));
    this.#keepOneOpen(workspaceId);
    await this.#index.persist();
    this.chatsChanged(workspaceId, true);
    await this.files.remove(workspaceId, chatId);
  }

  /** Each project has a chat that isn't archived. */
  #keepOneOpen(workspaceId: string): void {
    const { chats } = this.#index.record(workspaceId);
    // Also true for an empty list, so deleting the only chat makes a new one.
    if (chats.every(({ archivedAt }) => archivedAt !== undefined)) this.createChat(workspaceId);
  }

  /**
   * Puts a changed copy in the chat's place and leaves the other records as they are. An id that
   * isn't there changes nothing and raises no error.
   */
  #change(workspaceId: string, chatId: string, change: (chat: ChatRecord) => ChatRecord): void {
    this.#index.change(workspaceId, record => ({
      ...record,
      chats: record.chats.map(chat => (chat.id === chatId ? change(chat) : chat)),
    }));
  }

  /** Lists made before are out of date. `archived`: those of archived chats as well. */
  chatsChanged(workspaceId: string, archived = false): void {
    // From 4 and 1, a plain change gives 5 and 1; one that concerns archived chats gives 5 and 2.
    const now = this.revisions(workspaceId);
    this.#revisions.set(workspaceId, {
      chats: now.chats + 1,
      archived: now.archived + Number(archived),
    });
    this.searchesChanged();
    // Comes last, so that listeners who ask for a revision get the new one.
    this.#index.emit();
  }

  /**
   * Can be called alone, as a search also depends on project names, which may change without any
   * chat changing.
   */
  searchesChanged(): void {
    this.#searchRevision += 1;
  }
}
