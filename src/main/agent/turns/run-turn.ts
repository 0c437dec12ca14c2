// One turn from the message to its closing items. Each step after the first can fail or be stopped, and all end in the
// same closing code.
import { randomUUID } from 'node:crypto';
import { basename } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { untilAborted } from '#main/accounts/requests/requests.ts';
import { presentArtifactItem } from '#main/agent/artifacts/artifact-card.ts';
import { SeenFiles } from '#main/agent/history/seen-files.ts';
import { loadSkillTool } from '#main/agent/skills/load-skill-tool.ts';
import { briefInstruction, type OwnInstruction } from '#main/agent/skills/own-instructions.ts';
import type { AgentProject, TurnOnFiles, TurnTalk } from '#main/agent/tools/contract/turn.ts';
import { isGivenAddress } from '#main/agent/tools/links/given-addresses.ts';
import { openTabsNote } from '#main/agent/web-tabs/page-data.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import type { ChatRecord } from '#main/projects/list/records.ts';
import { readBrief } from '#main/projects/manifest/brief.ts';
import type { ConnectedServers } from '#main/servers/connections/server-connections.ts';
import type { TurnOutcome } from '#shared/agent/projects.ts';
import type { SendMessageRequest } from '#shared/chat/events.ts';
import type { ApprovalItem, AssistantItem, Json, UserItem } from '#shared/chat/items.ts';
import { tr } from '#types/tr.ts';
import type { AgentRunner } from './agent-runner.ts';
import { attachedAt, attachedNote } from './attachments.ts';
import type { AttachedFile, EngineTurn, TurnEngine } from './engine.ts';
import { firstWords } from './first-words.ts';
import { instructionsFor } from './instructions.ts';
import type { LiveChat } from './live-chat.ts';
import { closingItems, lastTurnNote, recapOf, seenBefore } from './turn-ends.ts';
import { errorItem } from './turn-failure.ts';
import { leftSomething } from './turn-pages.ts';

/**
 * What a turn starts from. The request gives the model, the effort and the text. The attachments
 * go to the engine, and their names into the shown message.
 */
export interface Message {
  readonly request: SendMessageRequest;
  /** False when a turn goes on by itself: the request stands in the chat already. */
  readonly isShown: boolean;
  readonly attachments: readonly AttachedFile[];
}

/**
 * Handed to the file search as its last argument. Each hit with the attachment's exact name may be
 * read whole for a comparison, so a larger number can mean much more reading.
 */
const mostNamesakes = 20;
/** How long a stopped turn may take to let go of what it is writing. */
const letGoWithinMs = 5000;

/** `begun` fails when the turn could not start, and leaves the chat as it was. `ended` never fails. */
export function runTurn(
  runner: AgentRunner,
  live: LiveChat,
  message: Message,
): { readonly begun: Promise<void>; readonly ended: Promise<TurnOutcome | undefined> } {
  // The constructor reads `live.abort`, so the caller has to set it first; without it this line
  // throws before any promise is returned.
  const turn = new Turn(runner, live, message);
  // Starts at once, while `run` waits until it is through. When it fails, `begun` rejects for the
  // caller, and `ended` settles with undefined as there is no outcome.
  const begun = turn.begin();
  return {
    begun,
    ended: begun.then(
      () => turn.run(),
      () => undefined,
    ),
  };
}

/**
 * Goes through `begin`, then `run`, which takes a slot, works and closes. The slot, the queue flag
 * and the clock live on the `LiveChat`, so that its events to pages show them; this class keeps
 * what closing has to let go of or write down.
 */
class Turn {
  readonly #runner: AgentRunner;
  readonly #live: LiveChat;
  readonly #message: Message;
  /**
   * Taken once at the start, so the turn goes on hearing its own stop even if `live.abort` changes
   * later.
   */
  readonly #signal: AbortSignal;
  /**
   * Undefined until the desk has begun the turn. `#close` goes by that: without it there is
   * nothing to end and no change to report.
   */
  #files: TurnOnFiles | undefined;
  #seen: SeenFiles | undefined;
  /**
   * The promise is kept, not its result: `#approve` looks up tools in it, and `#close` can release
   * the servers even when they connect only after the stop.
   */
  #servers: Promise<ConnectedServers> | undefined;
  /** How many calls wait for the person's answer. */
  #questions = 0;
  /** The slot that the turn takes again after an answer. */
  #goingOn: Promise<boolean> | undefined;

  constructor(runner: AgentRunner, live: LiveChat, message: Message) {
    this.#runner = runner;
    this.#live = live;
    this.#message = message;
    this.#signal = live.abort!.signal;
  }

  get #chats() {
    return this.#runner.host.workspaces.chats;
  }

  /** From here on the message is on the disk, whatever happens. */
  async begin(): Promise<void> {
    const { workspaceId, chatId } = this.#live.place;
    const { request, isShown, attachments } = this.#message;
    const { model, effort, text } = request;
    try {
      await this.#runner.host.workspaces.folders.requireFolder(workspaceId);
      // Has to be read before the new message is added below, or a first message would find itself
      // and the chat would get no title.
      const isFirst = !this.#live.items.some(({ type }) => type === 'user');
      const { automationId } = this.#chats.chat(workspaceId, chatId);
      this.#chats.mark('running', workspaceId, chatId, true);
      await this.#chats.updateChat(workspaceId, chatId, {
        activeTurn: true,
        interrupted: false,
        model,
        effort,
        ...(isFirst && !automationId && { title: firstWords(text) }),
      });
      if (isShown) this.#live.upsert(userItem(text, attachments), true);
      // Writes of a chat are chained, so this also waits for those begun earlier. `begun` settles
      // only after it.
      await this.#live.writeTranscript();
      this.#live.tellRunning();
    } catch (error) {
      await this.#abandonStart();
      throw error;
    }
  }

  /** Undoes the start of a turn that failed before it ran. */
  async #abandonStart(): Promise<void> {
    // Sets neither an outcome nor `unread`: the person learns of the failure from the rejected
    // `begun`.
    await this.#free({ activeTurn: false });
  }

  /**
   * Errors from the slot or the work are passed to `#close` as a value, and an error in closing
   * itself becomes 'failed'. That is how `ended` can promise not to reject.
   */
  async run(): Promise<TurnOutcome> {
    let failure: unknown;
    try {
      // No slot means that there is no work: the clock stays unset, and `#close` takes the turn
      // for one that never started.
      if (await this.#takeSlot()) {
        // Set after the slot is there, so the time in the queue doesn't count as work.
        this.#live.startedAt = Date.now();
        this.#live.tellRunning();
        await this.#work();
      }
    } catch (error) {
      failure = error;
    }
    return this.#close(failure).catch(error => {
      console.error('[agent] a turn could not be closed:', error);
      return 'failed';
    });
  }

  /**
   * Serves both the start of a turn and its return after a question. `first` is handed on to
   * `acquire` and is set only for the return.
   */
  async #takeSlot(first = false): Promise<boolean> {
    const { workspaceId, chatId } = this.#live.place;
    const { slots } = this.#runner;
    // Read once: `full` may change during the wait, and the queued mark has to be taken off
    // exactly when it was put on.
    const waits = slots.full;
    if (waits) {
      this.#live.queued = true;
      this.#chats.mark('queued', workspaceId, chatId, true);
      this.#live.tellRunning();
    }
    this.#live.slot = await slots.acquire(this.#signal, first);
    if (waits) {
      this.#live.queued = false;
      this.#chats.mark('queued', workspaceId, chatId, false);
      // At the start `run` tells the pages itself, once the clock is set. After a question they
      // have to hear here that the turn no longer queues.
      if (first) this.#live.tellRunning();
    }
    return this.#live.slot;
  }

  /**
   * May be called twice: several open questions and `#close` all come here. The flag lets only the
   * first call release, as a second would free a slot that another turn holds.
   */
  #giveSlotBack(): void {
    if (this.#live.slot) this.#runner.slots.release();
    this.#live.slot = false;
  }

  async #work(): Promise<void> {
    const { host } = this.#runner;
    const { workspaceId, chatId } = this.#live.place;
    // Comes before anything else, so that what follows works with a project that holds the
    // person's answers.
    const project = await this.#askAboutInstructions(this.#runner.project(workspaceId));
    this.#seen = new SeenFiles(project.root, seenBefore(this.#live.items));
    // Stored before it is awaited. When a stop ends the wait below, `#close` still finds the
    // promise and releases what connects late.
    this.#servers = host.connectServers(project);
    const [desk, engine, servers] = await Promise.all([
      host.desk(),
      host.engineFor(this.#message.request.model),
      untilAborted(this.#servers, this.#signal),
    ]);
    this.#tellProblems(servers);
    // `#talk` hands over `#seen`, which therefore has to be set by now. From here on `#close` will
    // call `end` on these files.
    this.#files = await desk.beginTurn(project, this.#talk(project, servers));
    // The work neither waits for this record nor fails with it.
    void this.#chats.updateChat(workspaceId, chatId, { turn: this.#files.id }).catch(() => {});
    await untilStopped(engine.run(await this.#forEngine(engine, project, this.#files)), this.#signal);
  }

  #talk(project: AgentProject, servers: ConnectedServers): TurnTalk {
    const { host } = this.#runner;
    return {
      signal: this.#signal,
      seen: this.#seen,
      external: servers,
      approve: (...asked) => this.#approve(...asked),
      // The items are read at each call, so an address that came into the chat during this turn
      // counts too.
      isGivenAddress: (address, fromServers) => isGivenAddress(address, this.#live.items, fromServers),
      mayChangeBrief: text => this.#mayChangeBrief(text),
      showForm: block => this.#live.upsert({ id: `form-${randomUUID()}`, type: 'ui', block }, true),
      skillFile: path => host.skills.scriptFile(path, project),
      attachedFile: path => attachedAt(host.attachmentsRoot, path),
      searchSources: (query, options) => host.searchSources(project.id, query, options),
      research: host.research?.(),
      webTabs: host.webTabs?.(project.id),
    };
  }

  async #forEngine(engine: TurnEngine, project: AgentProject, files: TurnOnFiles): Promise<EngineTurn> {
    const { skills, workspaces, openDocuments, attachmentsRoot } = this.#runner.host;
    const { model, effort, text } = this.#message.request;
    const { attachments } = this.#message;
    const [isKnown, called, place, offered, changed, attached] = await Promise.all([
      engine.hasSession(this.#live.place),
      skills.skillActivations(text, project),
      instructionsFor(workspaces.index.record(project.id), openDocuments(project)),
      skills.skillsPrompt(project),
      this.#seen?.changedNote(),
      attachedNote(attachmentsRoot, attachments, file => this.#sameInProject(project, file)),
    ]);
    // Notes that are missing or empty drop out; the others stand above the request, a blank line
    // between them. With one note “N” and the request “Go”, the engine gets “N”, a blank line and
    // “Go”.
    const beside = [
      lastTurnNote(this.#live.items),
      changed,
      called.note,
      attached,
      openTabsNote(files.context.webTabs),
    ].filter(Boolean);
    const withSkills = (asked: string) => [...beside, asked].join('\n\n');
    // The same text with a recap of the chat. An engine without a session for this chat gets it as
    // `text`, too; one that has a session gets `text` without the recap.
    const textAnew = withSkills(this.#withRecap(text));
    return {
      ...this.#live.place,
      model,
      effort,
      text: isKnown ? withSkills(text) : textAnew,
      textAnew,
      attachments,
      instructions: `${place}\n${offered}`.trimEnd(),
      tools: [...files.tools, loadSkillTool(skills, project)],
      context: files.context,
      signal: this.#signal,
      upsert: (item, immediate) => this.#live.upsert(presentArtifactItem(item), immediate),
    };
  }

  /** What lies in the folder and tells the agent how to work may be somebody else's: each text is asked about once. */
  async #askAboutInstructions(project: AgentProject): Promise<AgentProject> {
    const { skills, workspaces } = this.#runner.host;
    const { path, project: manifest } = workspaces.index.record(project.id);
    const [brief, own] = await Promise.all([readBrief(path, manifest), skills.ownInstructions(project)]);
    // Answers are kept by digest. A refusal is stored as false, which isn't undefined, so it isn't
    // asked again; a changed text has another digest and is.
    const news = [...(brief ? [briefInstruction(brief)] : []), ...own].filter(
      ({ digest }) => project.instructionAnswers?.[digest] === undefined,
    );
    if (news.length === 0) return project;
    const question = tr(
      'The project’s folder brings instructions for the agent: {names}. Shall it follow them? Agree only if you trust where they come from.',
      { names: news.map(({ name }) => name).join(', ') },
    );
    const texts = Object.fromEntries(news.map(({ name, text }) => [name, text]));
    const agreed = await this.#approve('load_skill', texts, question);
    // A stop also makes `#approve` return false. Kept as an answer, it would count as a refusal
    // that the person never gave.
    if (!this.#signal.aborted) await this.#keepAnswer(news, agreed);
    // Read anew, as the `project` at hand was made before the answers were kept.
    return this.#runner.project(project.id);
  }

  #keepAnswer(asked: readonly OwnInstruction[], agreed: boolean): Promise<void> {
    const digests = asked.map(({ digest }) => digest);
    return this.#runner.host.workspaces.answerInstructions(this.#live.place.workspaceId, digests, agreed);
  }

  async #mayChangeBrief(text: string): Promise<boolean> {
    const question = tr(
      'The agent wants to change the project’s brief, which it follows in all later chats.',
    );
    const agreed = await this.#approve('write_text_file', { 'project.md': text }, question);
    // The next turn finds this text in the folder and would ask about it. Its digest is answered
    // here already. A refused text needs no entry.
    if (agreed) await this.#keepAnswer([briefInstruction(text)], true);
    return agreed;
  }

  /** The person may have attached a file that lies in the project already. */
  async #sameInProject({ id, root }: AgentProject, file: string): Promise<string | undefined> {
    const name = basename(file);
    const found = await this.#runner.host.workspaces.files.find(id, root, name, mostNamesakes);
    // Keeps only hits with exactly this name. The attachment is read after this check, so without
    // a namesake no bytes are read.
    const namesakes = found.filter(each => each.name === name);
    if (namesakes.length === 0) return undefined;
    const bytes = await readBytes(file);
    for (const { path, relPath } of namesakes) {
      // A namesake that can't be read is passed over; the next one may still be the same file.
      const other = await readBytes(path).catch(() => undefined);
      if (other && Buffer.compare(other, bytes) === 0) return relPath;
    }
    return undefined;
  }

  /** Once in a chat, until it is another problem. */
  #tellProblems({ problems }: ConnectedServers): void {
    for (const { server, message } of problems) {
      // One id for each server, so a new message takes the place of the old one. The same message
      // in a later turn is skipped below.
      const id = `server-${server}`;
      const text = tr('The tools of “{server}” can’t be used now: {message}', { server, message });
      const told = this.#live.items.find(item => item.id === id);
      if (told?.type === 'error' && told.message === text) continue;
      const notice = { label: tr('Open Servers'), command: 'settings.servers' };
      this.#live.upsert({ id, type: 'error', message: text, notice }, true);
    }
  }

  /** For a model that knows nothing of the chat. */
  #withRecap(text: string): string {
    const { items } = this.#live;
    // Leaves out the last message of the person and what follows it, since `text` is added after
    // the recap. Of message, reply, message, the first two items are recapped.
    const recap = recapOf(
      items.slice(
        0,
        items.findLastIndex(({ type }) => type === 'user'),
      ),
    );
    return recap ? `${recap}\n\n${text}` : text;
  }

  /** While the person decides, others may work, and the clock stands. */
  async #approve(name: string, input: unknown, question?: string): Promise<boolean> {
    const { workspaceId, chatId } = this.#live.place;
    // “mcp__mail__send” gives the server “mail” and the tool “send”. The server ends at the first
    // “__” after it, so “mcp__a__b__c” gives “a” and “b__c”. A name without this form, such as
    // “load_skill”, gives an empty server and itself as the tool.
    const [, server = '', tool = name] = /^mcp__(.+?)__(.+)$/.exec(name) ?? [];
    // The question about instructions comes before `#servers` is set; then nothing is found and
    // the item has no `readOnly`.
    const called = (await this.#servers)?.tools.find(each => each.server === server && each.name === tool);
    const item: ApprovalItem = {
      id: `approval-${randomUUID()}`,
      type: 'approval',
      tool,
      server,
      input: input as Json,
      ...(question && { question }),
      ...(called?.readOnly && { readOnly: true }),
      status: 'pending',
    };
    this.#live.upsert(item, true);
    this.#questions += 1;
    this.#chats.mark('needsApproval', workspaceId, chatId, true);
    this.#runner.host.asksPerson({ workspaceId, chatId });
    this.#giveSlotBack();
    this.#live.pauseClock();
    const allowed = await this.#runner.approvals.ask(item.id, this.#signal);
    this.#questions -= 1;
    // Another call may still wait for its answer, so the mark stays until the count is back at 0.
    this.#chats.mark('needsApproval', workspaceId, chatId, this.#questions > 0);
    const status = allowed === undefined ? 'cancelled' : allowed ? 'allowed' : 'declined';
    // Has the same id as the pending item and so replaces it in the chat.
    this.#live.upsert({ ...item, status }, true);
    // The slot comes before the clock goes on, so waiting for it doesn't count as work.
    const goesOn = await this.#takeSlotBack();
    this.#live.resumeClock();
    // A yes isn't enough: if the turn was stopped meanwhile, the call must not go ahead.
    return goesOn && allowed === true;
  }

  /** Several calls may have waited: they all go on with one slot. */
  #takeSlotBack(): Promise<boolean> {
    // Another call may have taken the slot back already; then this one goes on with it at once.
    // After a stop the answer is false.
    if (this.#live.slot || this.#signal.aborted) return Promise.resolve(!this.#signal.aborted);
    // Calls answered while the slot is awaited share this promise, so only one slot is taken. It
    // is cleared afterwards, because a later question gives the slot back and needs a new one.
    this.#goingOn ??= this.#takeSlot(true).finally(() => {
      this.#goingOn = undefined;
    });
    return this.#goingOn;
  }

  async #close(failure: unknown): Promise<TurnOutcome> {
    // Read once, so a stop during the closing steps doesn't change the outcome. It outranks a
    // failure, as the stop itself may have made the work throw.
    const stopped = this.#signal.aborted;
    const outcome: TurnOutcome = stopped ? 'stopped' : failure === undefined ? 'done' : 'failed';
    // They may still be connecting.
    void this.#servers?.then(({ release }) => release()).catch(() => {});
    const at = Date.now();
    // Measured before the files are ended, so that closing doesn't count as work.
    const durationMs = this.#live.workedMs(at);
    // If ending fails, the turn is closed as one without changes.
    const changes = (await this.#files?.end().catch(error => console.error('[agent]', error))) ?? [];
    if (outcome === 'failed') this.#live.upsert(errorItem(failure), true);
    const end = {
      unstarted: this.#live.startedAt === undefined,
      at,
      durationMs,
      changes,
      ...(this.#seen && { seen: this.#seen.states }),
      stopped,
      ...(this.#files && leftSomething(this.#live.items, changes) && { turn: this.#files.id }),
    };
    for (const item of closingItems(this.#live.items, end)) this.#live.upsert(item, true);
    // Done before the slot and the chat are let go, so the closing items are handed to the disk
    // before another turn can start here.
    await this.#live.writeTranscript();
    this.#giveSlotBack();
    await this.#free({ activeTurn: false, outcome, unread: true });
    // Not awaited: the title may take a model's answer, and `ended` shouldn't wait for it.
    if (outcome === 'done') void this.#nameChat();
    return outcome;
  }

  /** Its record changes before the next turn can begin, which will change it in turn. */
  async #free(change: Partial<ChatRecord>): Promise<void> {
    const { workspaceId, chatId } = this.#live.place;
    this.#chats.mark('running', workspaceId, chatId, false);
    // Started before the release and awaited after it. A failed save is ignored, so it can't turn
    // a finished turn into a failed one.
    const saved = this.#chats.updateChat(workspaceId, chatId, change).catch(() => {});
    this.#runner.release(this.#live);
    await saved;
  }

  /** Whatever became of the first turn, its words are the title only until a turn is done. One that the person gave stays. */
  async #nameChat(): Promise<void> {
    const { workspaceId, chatId } = this.#live.place;
    const { model } = this.#message.request;
    // The first message of the chat, not of this turn, because the provisional title was made from
    // that one.
    const { text = '' } = this.#live.items.find((item): item is UserItem => item.type === 'user') ?? {};
    const firstTitle = firstWords(text);
    const { title: now, automationId } = this.#chats.chat(workspaceId, chatId);
    // Any other title came from the person or an earlier naming, and stays.
    if (automationId || now !== firstTitle) return;
    const answer = this.#live.items.findLast((item): item is AssistantItem => item.type === 'assistant');
    try {
      const title = await this.#runner.host.titleFor(model, chatId, text, answer?.text ?? '');
      // Checked again, as the person may have renamed the chat while the title was being made.
      if (title && this.#chats.chat(workspaceId, chatId).title === firstTitle)
        await this.#chats.updateChat(workspaceId, chatId, { title });
    } catch (error) {
      console.warn('[chat-title] kept the first words:', (error as Error).message);
    }
  }
}

function userItem(text: string, attachments: readonly AttachedFile[]): UserItem {
  // Splits at both kinds of slash, so “C:\docs\a.txt” and “/docs/a.txt” both show as “a.txt”.
  const files = attachments.map(({ file }) => file.split(/[/\\]/).at(-1)!);
  return { id: `user-${randomUUID()}`, type: 'user', text, ...(files.length > 0 && { files }) };
}

/** A stop isn't held up by an engine or a tool that doesn't hear it, but what is being written may finish. */
async function untilStopped(work: Promise<void>, signal: AbortSignal): Promise<void> {
  const stopped = new Promise<void>(resolve => {
    // The delay begins with the stop, not with the work. With `ref: false` the timer doesn't keep
    // the process alive.
    const letGo = () => void sleep(letGoWithinMs, undefined, { ref: false }).then(() => resolve());
    // A signal that is aborted already sends no further event, so a listener alone would wait in
    // vain.
    if (signal.aborted) letGo();
    else signal.addEventListener('abort', letGo, { once: true });
  });
  // When the stop wins the race, the work may still fail later. This handler keeps that from being
  // an unhandled rejection; a failure before that still reaches the caller through the race.
  work.catch(() => {});
  await Promise.race([work, stopped]);
}
