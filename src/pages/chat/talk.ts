// The chat that a window shows: which one, what was said, and what the person does in it.
import { kestro } from '#bridge/kestro.ts';
import { openAddress } from '#pages/shared/links/open-address.ts';
import { Store } from '#pages/shared/store.ts';
import type { WorkspaceSummary } from '#shared/agent/projects.ts';
import type { ModelSettings } from '#shared/channels/agent/models.ts';
import { IPC } from '#shared/channels.ts';
import { unsavedDocument, withDocument, withoutDocument } from '#shared/chat/document-line.ts';
import type { ChatEvent, ChatPlace, ChatSnapshot, HeldMessage } from '#shared/chat/events.ts';
import type { ChatItem, Json, Notice } from '#shared/chat/items.ts';
import { fileKindOf } from '#shared/documents/file-kind.ts';
import { isOffice } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';
import { applyEvent } from './apply-event.ts';
import type { ChatWindow, FrontDocument } from './chat-window.ts';
import { type Draft, joined } from './draft.ts';
import { listedProjects } from './listed-projects.ts';
import { projectNameFor } from './project-name.ts';
import { ReplyPace } from './reply-pace.ts';

/** With what the person is writing. */
export interface TalkState extends Draft {
  /** Nothing until the main process has answered. */
  readonly projects: readonly WorkspaceSummary[] | undefined;
  readonly models: ModelSettings | undefined;
  readonly chat: ChatSnapshot | undefined;
  /** Why the last message stayed in the box. */
  readonly problem: string | undefined;
  /** The message is on its way. */
  readonly sending: boolean;
}

const kept = 'chat-place';

const noDraft: Draft = { draft: '', files: [] };

const draftOf = ({ text, files }: HeldMessage): Draft => ({ draft: withoutDocument(text), files });

/** Models write blanks as %20, and a path as one from here. */
function pathOfLink(address: string): string {
  const path = address.replace(/^\.\//, '');
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}

const samePlace = (one: ChatPlace, chat: ChatSnapshot | undefined) =>
  chat !== undefined && one.workspaceId === chat.workspaceId && one.chatId === chat.id;

export class Talk extends Store<TalkState> {
  readonly window: ChatWindow;
  /** The copy that was just made of the document in front, for the first message about it. */
  #copied: string | undefined;
  /** Chats whose turn began while no document was open. */
  readonly #fromNothing = new Set<string>();
  /** By chat, what was being written when this window left it. */
  readonly #drafts = new Map<string, Draft>();
  /** Projects of which that was told. */
  readonly #recovered = new Set<string>();
  readonly #pace = new ReplyPace(pieces => this.#follow(pieces));

  constructor(window: ChatWindow) {
    super({
      projects: undefined,
      models: undefined,
      chat: undefined,
      draft: '',
      files: [],
      problem: undefined,
      sending: false,
    });
    this.window = window;
    let kept = this.state();
    this.subscribe(() => {
      const now = this.state();
      if (now.chat && (now.draft !== kept.draft || now.files !== kept.files))
        this.#keepDraft(now.chat.id, now);
      kept = now;
    });
  }

  #keepDraft(chatId: string, { draft, files }: Draft): void {
    this.#drafts.set(chatId, { draft, files });
    kestro().message(IPC.keepDraft, { chatId, draft: { text: draft, files } });
  }

  /** Answers the call that ends it. */
  start(): () => void {
    const bridge = kestro();
    const ends = [
      bridge.on(IPC.chatEvent, event => this.#heard(event)),
      bridge.on(IPC.projectsChanged, projects => this.#listed(projects)),
      bridge.on(IPC.modelSettingsChanged, models => this.#connected(models)),
      this.window.wanted.subscribe(() => this.#showWanted()),
      this.#pace.start(),
    ];
    void this.#load().catch(this.window.showError);
    return () => {
      for (const end of ends) end();
    };
  }

  /** A chat in which nothing was said gets a model that can run now. */
  #connected(models: ModelSettings): void {
    this.update({ models });
    const { chat } = this.state();
    if (chat?.items.length === 0 && !chat.running) this.#ask(place => this.open(place));
  }

  async #load(): Promise<void> {
    const bridge = kestro();
    const [projects, models] = await Promise.all([
      bridge.request(IPC.listProjects, undefined),
      bridge.request(IPC.modelSettings, undefined),
    ]);
    this.update({ projects, models });
    if (this.window.wanted.state()) return this.#showWanted();
    if (await this.#showAgain()) return;
    // Beside a document of no project, the first message asks what the agent may do with it.
    const place = this.window.front() ? await this.#placeInFront() : this.#lastPlace();
    if (place && !this.state().chat) await this.open(place);
  }

  /** Who closed the pane for a while finds the chat that stood there, with what was said since. */
  async #showAgain(): Promise<boolean> {
    const { place } = this;
    if (!place) return false;
    try {
      await this.open(place);
      return true;
    } catch {
      // It was deleted.
      this.update({ chat: undefined });
      return false;
    }
  }

  #showWanted(): void {
    const wanted = this.window.wanted.state();
    if (!wanted) return;
    this.window.wanted.set(undefined);
    void this.open(wanted).catch(this.window.showError);
  }

  /** The newest chat of the project in which the document in front lies. */
  async #placeInFront(): Promise<ChatPlace | undefined> {
    const front = this.window.front();
    if (!front?.filePath) return undefined;
    const found = await kestro().request(IPC.projectOfDocument, { docId: front.docId });
    return found && 'workspaceId' in found ? this.#newestChat(found.workspaceId) : undefined;
  }

  #newestChat(workspaceId: string): ChatPlace | undefined {
    const chats = this.project(workspaceId)?.chats ?? [];
    const newest = chats.toSorted((one, other) => other.updatedAt - one.updatedAt)[0];
    return newest && { workspaceId, chatId: newest.id };
  }

  #lastPlace(): ChatPlace | undefined {
    try {
      const place = JSON.parse(localStorage.getItem(kept) ?? 'null') as ChatPlace | null;
      return place && this.project(place.workspaceId) ? place : undefined;
    } catch {
      return undefined;
    }
  }

  /** Where the person talked last, or the project that was used last. */
  #lastProject(): string | undefined {
    const { projects = [] } = this.state();
    const [newest] = listedProjects(projects, '', false);
    return this.#lastPlace()?.workspaceId ?? newest?.id;
  }

  project(workspaceId: string | undefined): WorkspaceSummary | undefined {
    return this.state().projects?.find(({ id }) => id === workspaceId);
  }

  #listed(projects: readonly WorkspaceSummary[]): void {
    const { chat } = this.state();
    this.window.files.follow(projects);
    const listed = projects.find(({ id }) => id === chat?.workspaceId);
    if (listed) this.#tellRecovered(listed);
    const summary = listed?.chats.find(({ id }) => id === chat?.id);
    this.update({
      projects,
      ...(chat && !listed && { chat: undefined }),
      ...(chat && summary && summary.title !== chat.title && { chat: { ...chat, title: summary.title } }),
    });
  }

  /** Somebody edited the project's description by hand, and it couldn't be read. */
  #tellRecovered({ id, name, manifestRecovered: path }: WorkspaceSummary): void {
    if (path === undefined || this.#recovered.has(id)) return;
    this.#recovered.add(id);
    this.window.notify(
      tr('The description of “{name}” couldn’t be read. A new one was made, and yours is kept as {path}.', {
        name,
        path,
      }),
    );
  }

  #heard(event: ChatEvent): void {
    const { chat } = this.state();
    if (!chat || !samePlace(event, chat)) return;
    if (event.op === 'append') {
      this.#pace.add(event);
      return;
    }
    this.#pace.drawNow();
    // The person sees it end: it is no news any more.
    if (event.op === 'running' && !event.running)
      void this.open(event)
        .then(() => this.#showMade(event))
        .catch(this.window.showError);
    this.#follow([event]);
  }

  /** Who asked for a document without having one open wants to see it. */
  async #showMade({ workspaceId, chatId }: ChatPlace): Promise<void> {
    if (!this.#fromNothing.delete(chatId)) return;
    const result = this.state().chat?.items.findLast(item => item.type === 'result');
    const made = (result?.changes ?? []).filter(
      ({ path, kind }) => kind === 'created' && isOffice(fileKindOf(path)),
    );
    const [document, ...others] = made;
    if (!document || others.length > 0) return;
    const { path } = document;
    await this.window.openBeside(() => kestro().request(IPC.openProjectFile, { workspaceId, path }));
  }

  /** A chat of which a piece is missing is read anew. */
  #follow(events: readonly ChatEvent[]): void {
    const { chat } = this.state();
    let next = chat;
    for (const event of events) next = next && applyEvent(next, event);
    if (next) this.update({ chat: next });
    else if (chat) void this.open(events[0]!).catch(this.window.showError);
  }

  async open({ workspaceId, chatId }: ChatPlace): Promise<void> {
    const { draft: written, ...chat } = await kestro().request(IPC.openChat, { workspaceId, chatId });
    this.#pace.drop();
    localStorage.setItem(kept, JSON.stringify({ workspaceId, chatId }));
    const { returned } = chat;
    const draft = this.#draftIn(chat, written ? { draft: written.text, files: written.files } : noDraft);
    this.update({
      chat,
      ...(returned ? joined(draftOf(returned), draft) : draft),
      problem: returned?.problem,
    });
  }

  /** Each chat has its own; what was written before there was one goes along. */
  #draftIn({ id }: ChatSnapshot, written: Draft): Draft {
    const { chat, draft, files } = this.state();
    if (chat?.id === id) return { draft, files };
    return chat ? written : joined(written, { draft, files });
  }

  get place(): ChatPlace | undefined {
    const { chat } = this.state();
    return chat && { workspaceId: chat.workspaceId, chatId: chat.id };
  }

  /** In the project of the document in front; nothing when the person doesn't want that. */
  async newChat(workspaceId?: string): Promise<ChatPlace | undefined> {
    const project = workspaceId ?? (await this.#projectForWork());
    if (!project) return undefined;
    const place = await kestro().request(IPC.newChat, { workspaceId: project });
    // A project that was only just made isn't listed yet, and its documents are named by their paths in it.
    if (!this.project(project)) this.#listed(await kestro().request(IPC.listProjects, undefined));
    await this.open(place);
    return place;
  }

  /** Of a document that lies in no project, the person says first what the agent may do with it. */
  async #projectForWork(): Promise<string | undefined> {
    const bridge = kestro();
    const front = this.window.front();
    if (!front)
      return this.place?.workspaceId ?? this.#lastProject() ?? this.#createProject(this.state().draft);
    const { docId } = front;
    const found = await bridge.request(IPC.projectOfDocument, { docId });
    if (!found) return undefined;
    if ('workspaceId' in found) return found.workspaceId;
    if (found.ask === 'place') return this.#projectForNew(front);
    const { folder, copyOnly } = found.ask;
    const copy = tr('Copy to a New Project');
    const chosen = await this.window.ask({
      message: copyOnly
        ? tr('The agent needs a folder of its own for “{name}”.', { name: front.name })
        : tr('The agent may read and change the files in “{folder}”.', { folder }),
      detail: copyOnly
        ? tr('“{folder}” holds much more than this work. The document itself stays as it is.', { folder })
        : tr('You see each change, and can undo it.'),
      buttons: [...(copyOnly ? [] : [tr('Use This Folder')]), copy, tr('Cancel')],
      isExpected: true,
    });
    const isCopy = copyOnly ? chosen === 0 : chosen === 1;
    if (!isCopy && (copyOnly || chosen !== 0)) return undefined;
    const work = isCopy ? await this.window.unsavedCopy() : undefined;
    const adopted = await bridge.request(IPC.adoptDocument, { docId, copy: isCopy, ...(work && { work }) });
    this.#copied = adopted.copied;
    return adopted.workspaceId;
  }

  /** A document without a file gets one in a project of its own. */
  async #projectForNew({ docId, name }: FrontDocument): Promise<string | undefined> {
    const chosen = await this.window.ask({
      message: tr('The agent needs a folder of its own for “{name}”.', { name }),
      detail: tr('The document is saved there, in a new project. You see each change, and can undo it.'),
      buttons: [tr('Make a Project'), tr('Cancel')],
      isExpected: true,
    });
    if (chosen !== 0) return undefined;
    const { workspaceId } = await kestro().request(IPC.adoptDocument, { docId, copy: false });
    return (await this.window.save(docId)) ? workspaceId : undefined;
  }

  /** `proposed` is what it may be about. */
  async #createProject(proposed = ''): Promise<string | undefined> {
    const folder = await kestro().request(IPC.projectsFolder, undefined);
    const name = await this.window.askText({
      message: tr('What is the new project called?'),
      detail: tr('The agent keeps its files in a folder of that name, in “{folder}”.', { folder }),
      text: projectNameFor(proposed),
      buttons: [tr('Create'), tr('Cancel')],
    });
    return name === undefined ? undefined : (await kestro().request(IPC.createProject, { name })).id;
  }

  async createProject(): Promise<void> {
    const id = await this.#createProject();
    if (id) await this.newChat(id);
  }

  async addFolder(): Promise<void> {
    const added = await kestro().request(IPC.addProjectFolder, undefined);
    if (added) await this.newChat(added.id);
  }

  write(draft: string): void {
    this.update({ draft, problem: undefined });
  }

  /** What can't go stays in the box, with the reason. */
  async send(): Promise<void> {
    const { draft, files, sending } = this.state();
    if (!draft.trim() || sending) return;
    this.update({ sending: true, problem: undefined });
    try {
      const place = this.place ?? (await this.newChat());
      if (!place) return;
      if (this.window.front()) this.#fromNothing.delete(place.chatId);
      else this.#fromNothing.add(place.chatId);
      await this.#send(place, this.#besideDocument(draft), files);
      this.#sent(place, { draft, files });
    } catch (error) {
      this.update({ problem: error instanceof Error ? error.message : String(error) });
    } finally {
      this.update({ sending: false });
    }
  }

  /** What was written meanwhile stays, also where another chat is shown by now. */
  #sent({ chatId }: ChatPlace, { draft, files }: Draft): void {
    const isShown = this.state().chat?.id === chatId;
    const now = isShown ? this.state() : (this.#drafts.get(chatId) ?? noDraft);
    const rest = {
      draft: now.draft === draft ? '' : now.draft.replace(draft, ''),
      files: now.files.filter(file => !files.includes(file)),
    };
    if (isShown) this.update(rest);
    else this.#keepDraft(chatId, rest);
  }

  async #send(place: ChatPlace, text: string, attachmentPaths: readonly string[] = []): Promise<void> {
    const { model, effort } = this.state().chat!;
    await kestro().request(IPC.sendMessage, {
      ...place,
      text,
      model,
      effort,
      ...(attachmentPaths.length > 0 && { attachmentPaths }),
    });
  }

  /**
   * The document in front is named, so that "shorten the summary" is understood: by its path in the chat's project, or by a
   * whole one where it lies elsewhere and something of the same name may be in the project.
   */
  #besideDocument(text: string): string {
    const copied = this.#copied;
    this.#copied = undefined;
    // Its tab is only just opening.
    if (copied !== undefined) return withDocument(text, copied);
    const front = this.window.front();
    if (!front) return text;
    const { filePath, name } = front;
    return withDocument(text, filePath ? (this.#inProject(filePath) ?? filePath) : unsavedDocument(name));
  }

  /** From an absolute path to that in the chat's project; nothing for what lies elsewhere. */
  #inProject(path: string | null | undefined): string | undefined {
    const root = this.project(this.place?.workspaceId)?.path;
    if (!root || !path?.startsWith(root) || !/[\\/]/.test(path[root.length] ?? '')) return undefined;
    return path.slice(root.length + 1).replaceAll('\\', '/');
  }

  #ask(work: (place: ChatPlace) => Promise<unknown>): void {
    const { place } = this;
    if (place) void work(place).catch(this.window.showError);
  }

  /** The box is free at once, however long the turn takes to end. */
  stop(): void {
    this.#ask(place => kestro().request(IPC.stopTurn, place));
  }

  goOn(): void {
    this.#ask(place => kestro().request(IPC.continueChat, place));
  }

  /** The held message comes back into the box. */
  takeBack(): void {
    this.#ask(async place => {
      const message = await kestro().request(IPC.takeBackMessage, place);
      if (message) this.update(joined(draftOf(message), this.state()));
    });
  }

  undo(turn: string): void {
    this.#ask(async place => {
      const { kept: stayed } = await kestro().request(IPC.undoTurn, { ...place, turn });
      if (stayed.length === 0) return;
      const told = stayed.map(({ path, reason }) => `${path}: ${reason}`);
      const document = stayed.find(({ path }) => isOffice(fileKindOf(path)));
      const way = tr('Version History has the documents as they were before the agent changed them.');
      const chosen = await this.window.ask({
        message: tr('Some files stayed as they are.'),
        detail: [...told, ...(document ? ['', way] : [])].join('\n'),
        buttons: [tr('OK'), ...(document ? [tr('Browse Version History…')] : [])],
        isExpected: true,
        atEscape: 0,
      });
      if (!document || chosen !== 1) return;
      const { workspaceId } = place;
      await kestro().request(IPC.openProjectFile, { workspaceId, path: document.path });
      this.window.run('file.versions');
    });
  }

  answer(itemId: string, allowed: boolean): void {
    this.#ask(() => kestro().request(IPC.answerApproval, { itemId, allowed }));
  }

  /** The form's answer goes as the person's message. */
  submitForm(itemId: string, submission: Json, text: string): void {
    this.#ask(async place => {
      await kestro().request(IPC.submitForm, { ...place, itemId, submission, text });
      try {
        await this.#send(place, text);
      } catch (error) {
        // The form is answered once: its answer can go later, as a message.
        this.update(joined({ draft: text, files: [] }, this.state()));
        throw error;
      }
    });
  }

  choose(model: string, effort: string): void {
    const { chat } = this.state();
    if (!chat) return;
    this.update({ chat: { ...chat, model, effort } });
    this.#ask(place => kestro().request(IPC.chooseModel, { ...place, model, effort }));
  }

  /** Saves the document that kept the agent from its work, then tells it to go on. */
  act({ command, value }: Notice): void {
    if (command !== 'agent.saveAndContinue' || value === undefined) this.window.run(command, value);
    else this.#ask(place => this.#saveAndContinue(place, value));
  }

  async #saveAndContinue(place: ChatPlace, path: string): Promise<void> {
    if (!(await kestro().request(IPC.saveForAgent, { path }))) return;
    // The name stands where none of the person's own words do: the agent may have chosen it.
    await this.#send(place, withDocument(tr('It is saved. Go on.'), this.#inProject(path) ?? path));
  }

  wholeItem(itemId: string): Promise<ChatItem | undefined> {
    return kestro().request(IPC.wholeItem, { ...this.place!, itemId });
  }

  /** A file of the project, by its path there. */
  openFile(path: string): void {
    this.#ask(({ workspaceId }) => kestro().request(IPC.openProjectFile, { workspaceId, path }));
  }

  /** Replies link files of the project by their paths, and pages of the web. */
  openLink(address: string): void {
    if (/^[a-z][a-z\d+.-]+:/i.test(address)) openAddress(address, this.window);
    else this.openFile(pathOfLink(address));
  }

  /** The address of a picture of the project's file; null where it has none. */
  picture(path: string): Promise<string | null> {
    return kestro().request(IPC.projectPicture, { workspaceId: this.place!.workspaceId, path });
  }

  /** The same for a file that goes along with the next message. */
  attachedPicture(path: string): Promise<string | null> {
    return kestro().request(IPC.attachedPicture, path);
  }

  async attach(): Promise<void> {
    const added = await kestro().request(IPC.attachFiles, undefined);
    this.update({ files: [...this.state().files, ...added] });
  }

  async attachDropped(files: readonly File[]): Promise<void> {
    for (const file of files) {
      const bytes = new Uint8Array(await file.arrayBuffer());
      const copy = await kestro().request(IPC.attachBytes, { name: file.name || 'picture.png', bytes });
      this.update({ files: [...this.state().files, copy] });
    }
  }

  detach(file: string): void {
    this.update({ files: this.state().files.filter(other => other !== file) });
  }
}
