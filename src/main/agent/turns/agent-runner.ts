// The one owner of chats while they go on: messages, held messages, stops, and the items that pages see.
import type { Research } from '#main/accounts/service/research.ts';
import type { Skills } from '#main/agent/skills/skills.ts';
import type { AgentDesk, AgentProject, SourceSearch } from '#main/agent/tools/contract/turn.ts';
import type { WebTabs } from '#main/agent/web-tabs/browser-tabs.ts';
import { mergeJournal } from '#main/projects/chats/chat-files.ts';
import { chatKey, type HeldRequest } from '#main/projects/list/records.ts';
import type { WorkspaceManager } from '#main/projects/list/workspace-manager.ts';
import type { SourceHits } from '#main/projects/sources/source-index.ts';
import type { ConnectedServers } from '#main/servers/connections/server-connections.ts';
import type { TurnOutcome } from '#shared/agent/projects.ts';
import { withoutDocument } from '#shared/chat/document-line.ts';
import type {
  ChatEvent,
  ChatPlace,
  ChatSnapshot,
  HeldMessage,
  SendMessageRequest,
} from '#shared/chat/events.ts';
import type { ChatItem, FormItem } from '#shared/chat/items.ts';
import { viewItem } from '#shared/chat/view-item.ts';
import { AgentSlots } from './agent-slots.ts';
import { Approvals } from './approvals.ts';
import { attachedPaths } from './attachments.ts';
import type { TurnEngine } from './engine.ts';
import { LiveChat } from './live-chat.ts';
import { runTurn } from './run-turn.ts';
import { closingItems, continuation } from './turn-ends.ts';
import { errorItem } from './turn-failure.ts';
import { leftSomething, pagesOfTurn } from './turn-pages.ts';

export interface RunnerHost {
  readonly workspaces: WorkspaceManager;
  /** Guard, history and tools, loaded with the first turn. */
  readonly desk: () => Promise<AgentDesk>;
  readonly engineFor: (model: string) => Promise<TurnEngine>;
  /** The model itself while it can run, else one that can. */
  readonly usableModel: (model: string) => Promise<string>;
  readonly send: (event: ChatEvent) => void;
  readonly attachmentsRoot: string;
  readonly maxConcurrent: () => number;
  /** Project paths of the documents that windows show. */
  readonly openDocuments: (project: AgentProject) => readonly string[];
  /** The servers whose tools the turn may use; those that can't be reached are named. */
  readonly connectServers: (project: AgentProject) => Promise<ConnectedServers>;
  readonly skills: Pick<
    Skills,
    'ownInstructions' | 'skillsPrompt' | 'skillActivations' | 'loadSkill' | 'scriptFile'
  >;
  readonly searchSources: (workspaceId: string, query: string, options: SourceSearch) => Promise<SourceHits>;
  /** The web pages that are open beside chats of the project. */
  readonly webTabs?: (workspaceId: string) => WebTabs;
  /** Takes a version of a page back that a turn published. */
  readonly withdrawPage: (
    project: AgentProject,
    page: { readonly id: string; readonly version: number },
  ) => Promise<void>;
  /** Nothing where no service is set. */
  readonly research?: () => Research | undefined;
  /** A turn waits for the person's answer. */
  readonly asksPerson: (place: ChatPlace) => void;
  /** A short title for what was asked and answered; nothing when there is none. */
  readonly titleFor: (
    model: string,
    chatId: string,
    request: string,
    answer: string,
  ) => Promise<string | undefined>;
}

type FinishListener = (workspaceId: string, chatId: string, outcome: TurnOutcome) => void;

export class AgentRunner {
  readonly host: RunnerHost;
  readonly slots: AgentSlots;
  readonly approvals = new Approvals();
  readonly #live = new Map<string, LiveChat>();
  readonly #finished = new Set<FinishListener>();
  /** Each settles when the turn is closed. */
  readonly #turns = new Map<Promise<void>, ChatPlace>();
  #quitting = false;

  constructor(host: RunnerHost) {
    this.host = host;
    this.slots = new AgentSlots(host.maxConcurrent);
  }

  async chat(place: ChatPlace): Promise<ChatSnapshot> {
    const { workspaceId, chatId } = place;
    const { chats } = this.host.workspaces;
    const items = await this.#items(place);
    const { id, title, archivedAt, model, effort, automationId } = chats.chat(workspaceId, chatId);
    const isUnused = items.length === 0 && !automationId && !this.#isUnderway(place);
    // It may have been made before the person connected a model.
    const offered = isUnused ? await this.host.usableModel(model) : model;
    const live = this.#liveOf(place);
    // Nothing will send it any more: the person gets it back.
    const returned = this.#isUnderway(place) ? undefined : this.takeBack(place);
    const nextMessage = this.#heldIn(place)?.text;
    void chats.markRead(workspaceId, chatId).catch(() => {});
    return {
      id,
      workspaceId,
      title,
      ...(archivedAt !== undefined && { archived: true }),
      items: items.map(viewItem),
      running: live?.abort !== undefined,
      queued: live?.queued ?? false,
      ...(nextMessage !== undefined && { nextMessage }),
      ...(returned && { returned }),
      ...(live?.abort && live.startedAt !== undefined && { startedAt: live.startedAt }),
      model: offered,
      effort,
    };
  }

  async wholeItem(place: ChatPlace, itemId: string): Promise<ChatItem | undefined> {
    return (await this.#items(place)).find(({ id }) => id === itemId);
  }

  #liveOf({ workspaceId, chatId }: ChatPlace): LiveChat | undefined {
    return this.#live.get(chatKey(workspaceId, chatId));
  }

  /** As the chat stands; a turn that was cut off when the application ended is closed first. */
  async #items(place: ChatPlace): Promise<readonly ChatItem[]> {
    const live = this.#liveOf(place);
    if (live) return live.items;
    const { workspaces } = this.host;
    const { chats } = workspaces;
    const items = await chats.files.readTranscript(place.workspaceId, place.chatId);
    const { interrupted, turn, updatedAt } = chats.chat(place.workspaceId, place.chatId);
    if (!interrupted || items.at(-1)?.type === 'result' || !items.some(({ type }) => type === 'user'))
      return items;
    const changes = turn
      ? await this.host
          .desk()
          .then(desk => desk.changesOf(this.project(place.workspaceId), turn))
          .catch(() => [])
      : [];
    const undo = turn && leftSomething(items, changes) ? { turn } : {};
    const end = { at: updatedAt, durationMs: 0, changes, interrupted: true, ...undo };
    const closed = mergeJournal(items, closingItems(items, end));
    await chats.files.writeTranscript(place.workspaceId, place.chatId, closed);
    return closed;
  }

  #makeLive(place: ChatPlace, items: readonly ChatItem[]): LiveChat {
    const { workspaceId, chatId } = place;
    const live = new LiveChat(
      { workspaceId, chatId },
      items,
      this.host.workspaces.chats.files,
      this.host.send,
    );
    this.#live.set(chatKey(workspaceId, chatId), live);
    return live;
  }

  project(workspaceId: string): AgentProject {
    const { index } = this.host.workspaces;
    const { id, path, project, instructionAnswers } = index.record(workspaceId);
    const { roleOverrides } = project;
    return { id, root: path, dataFolder: index.storeDir(id), roleOverrides, instructionAnswers };
  }

  /** Starts a turn, or holds the message while one runs. A failure to start is the caller's to show. */
  async sendOrHold(request: SendMessageRequest): Promise<{ readonly held: boolean }> {
    if (this.queueMessage(request)) return { held: true };
    await this.send(request);
    return { held: false };
  }

  /** True when the message waits for the end of the turn that runs. Later ones join it. */
  queueMessage(request: SendMessageRequest): boolean {
    if (!this.isRunning(request)) return false;
    const text = request.text.trim();
    if (!text) return true;
    const held = this.#heldIn(request);
    const files = [...(held?.attachmentPaths ?? []), ...(request.attachmentPaths ?? [])];
    // The document that was in front last is the one that counts.
    const joined = held ? `${withoutDocument(held.text)}\n${text}` : text;
    const { model, effort } = request;
    this.#hold(request, {
      text: joined,
      model,
      effort,
      ...(files.length > 0 && { attachmentPaths: files }),
    });
    this.#tellNext(request, joined);
    return true;
  }

  #heldIn({ workspaceId, chatId }: ChatPlace): HeldRequest | undefined {
    const { index } = this.host.workspaces;
    return index.find(workspaceId)?.chats.find(({ id }) => id === chatId)?.next ?? undefined;
  }

  #hold({ workspaceId, chatId }: ChatPlace, next: HeldRequest | null): void {
    this.host.workspaces.chats
      .updateChat(workspaceId, chatId, { next })
      .catch(error => console.warn('[agent] the next message was not kept:', error.message));
  }

  #takeHeld(place: ChatPlace): HeldRequest | undefined {
    const held = this.#heldIn(place);
    if (!held) return undefined;
    this.#hold(place, null);
    this.#tellNext(place, null);
    return held;
  }

  /** Gives the held message back, so that the person can go on writing it. */
  takeBack(place: ChatPlace): HeldMessage | undefined {
    const held = this.#takeHeld(place);
    if (!held) return undefined;
    const { text, attachmentPaths: files = [], problem } = held;
    return { text, files, ...(problem !== undefined && { problem }) };
  }

  #tellNext({ workspaceId, chatId }: ChatPlace, text: string | null): void {
    this.host.send({ workspaceId, chatId, op: 'next-message', text });
  }

  /** Settles when the turn has begun: its end is told by events. `isShown`: as a message of the person. */
  async send(request: SendMessageRequest, { isShown = true } = {}): Promise<void> {
    const { workspaceId, chatId } = request;
    const { workspaces, attachmentsRoot } = this.host;
    const attachments = await attachedPaths(attachmentsRoot, request.attachmentPaths);
    workspaces.chats.chat(workspaceId, chatId);
    const items = await this.#items(request);
    // Another window may have sent meanwhile.
    if (this.queueMessage(request)) return;
    const live = this.#liveOf(request) ?? this.#makeLive(request, items);
    live.abort = new AbortController();
    const turn = runTurn(this, live, { request, isShown, attachments });
    const closed = turn.ended.then(outcome => this.#ended(live, outcome));
    this.#turns.set(closed, live.place);
    void closed.finally(() => this.#turns.delete(closed));
    await turn.begun;
  }

  /** The chat is free: from here on it stands in its transcript alone. */
  release(live: LiveChat): void {
    live.abort = undefined;
    this.#live.delete(chatKey(live.place.workspaceId, live.place.chatId));
    live.tellRunning();
  }

  async #ended({ place }: LiveChat, outcome: TurnOutcome | undefined): Promise<void> {
    const { workspaceId, chatId } = place;
    if (outcome) for (const listener of this.#finished) listener(workspaceId, chatId, outcome);
    await this.sendNextMessage(place);
  }

  /** A message whose start fails goes back to the box, so that nothing typed is lost. */
  async sendNextMessage({ workspaceId, chatId }: ChatPlace): Promise<void> {
    if (this.#quitting) return;
    const place = { workspaceId, chatId };
    const held = this.#takeHeld(place);
    if (!held) return;
    try {
      await this.send({ ...place, ...held });
    } catch (error) {
      this.#hold(place, { ...held, problem: errorItem(error).message });
      // Who shows the chat reads it anew, and gets the message; everybody else does when they open it.
      setImmediate(() => this.host.send({ ...place, op: 'running', running: false }));
    }
  }

  /** Goes on with a chat whose turn was cut off, or sends a request again that failed. */
  async continueChat(place: ChatPlace): Promise<void> {
    const { model, effort } = this.host.workspaces.chats.chat(place.workspaceId, place.chatId);
    const engine = await this.host.engineFor(model);
    const next = continuation(await this.#items(place), await engine.hasSession(place));
    if (!next || this.isRunning(place)) return;
    await this.send({ ...place, model, effort, text: next.text }, { isShown: false });
  }

  stop(place: ChatPlace): void {
    this.#liveOf(place)?.abort?.abort(new Error('Stopped.'));
  }

  /** Records what the person answered to a form, once. */
  async submitUi(
    place: ChatPlace,
    itemId: string,
    answer: Required<Pick<FormItem, 'submitted' | 'message'>>,
  ): Promise<void> {
    const live = this.#liveOf(place);
    const items = live?.items ?? (await this.#items(place));
    const item = items.find(({ id }) => id === itemId);
    if (item?.type !== 'ui' || item.submitted !== undefined) return;
    const answered = { ...item, ...answer };
    if (live) {
      live.upsert(answered, true);
      if (!live.abort) await live.writeTranscript();
      return;
    }
    const { chats } = this.host.workspaces;
    const written = items.map(other => (other.id === itemId ? answered : other));
    await chats.files.writeTranscript(place.workspaceId, place.chatId, written);
    this.host.send({ ...place, op: 'upsert', item: answered });
  }

  async undoTurn(place: ChatPlace, turn: string) {
    const items = await this.#items(place);
    const end = items.findIndex(item => item.type === 'result' && item.turn === turn);
    const result = items[end];
    if (result?.type !== 'result') return { kept: [] };
    const project = this.project(place.workspaceId);
    const { restored, kept } =
      result.changes.length > 0
        ? await (await this.host.desk()).undoTurn(project, turn)
        : { restored: [], kept: [] };
    // Where nothing was taken back, or more can be later, the way stays open.
    const isUndone = kept.length === 0 || (restored.length > 0 && !kept.some(({ later }) => later));
    const pages = pagesOfTurn(items, end).filter(({ undone }) => !undone);
    for (const { artifactId, version } of pages)
      await this.host.withdrawPage(project, { id: artifactId, version });
    await this.#replace(
      place,
      [...pages, ...(isUndone ? [result] : [])].map(item => ({ ...item, undone: true })),
    );
    return { kept };
  }

  /** Items of a chat that may be at rest. */
  async #replace({ workspaceId, chatId }: ChatPlace, changed: readonly ChatItem[]): Promise<void> {
    const live = this.#liveOf({ workspaceId, chatId });
    if (live) {
      for (const item of changed) live.upsert(item, true);
      return;
    }
    const { files } = this.host.workspaces.chats;
    const items = await this.#items({ workspaceId, chatId });
    await files.writeTranscript(workspaceId, chatId, mergeJournal(items, changed));
    for (const item of changed) this.host.send({ workspaceId, chatId, op: 'upsert', item });
  }

  isRunning(place: ChatPlace): boolean {
    return this.#liveOf(place)?.abort !== undefined;
  }

  /** Also while its end is being noted, after which a held message goes. */
  #isUnderway(place: ChatPlace): boolean {
    const key = chatKey(place.workspaceId, place.chatId);
    const isThere = (other: ChatPlace) => chatKey(other.workspaceId, other.chatId) === key;
    return this.isRunning(place) || this.#turns.values().some(isThere);
  }

  anyRunning(): boolean {
    return this.#turns.size > 0;
  }

  /** The application ends: no further turn starts, and those that run are stopped and closed. */
  async interruptAll(): Promise<void> {
    this.#quitting = true;
    for (const { place } of [...this.#live.values()]) this.stop(place);
    await Promise.allSettled(this.#turns.keys());
  }

  /** Settles when no turn of the project runs any more, nor will. */
  async leaveProject(workspaceId: string): Promise<void> {
    const turns = [...this.#turns].filter(([, place]) => place.workspaceId === workspaceId);
    for (const [, place] of turns) {
      this.takeBack(place);
      this.stop(place);
    }
    await Promise.allSettled(turns.map(([closed]) => closed));
  }

  onFinish(listener: FinishListener): () => void {
    this.#finished.add(listener);
    return () => this.#finished.delete(listener);
  }
}
