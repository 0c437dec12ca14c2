// Everything that chats need, put together when the person first looks at them: nobody else pays for it.
import { join } from 'node:path';
import { type Accounts, openAccounts } from '#main/accounts/open-accounts.ts';
import { prefs } from '#main/accounts/providers/preferences.ts';
import type { AccountSession } from '#main/accounts/service/account-session.ts';
import { researchOf } from '#main/accounts/service/research.ts';
import { Support } from '#main/accounts/service/support.ts';
import { blanksOf } from '#main/documents/blanks/blank-document.ts';
import { userNameOf } from '#main/files/stores/user-name.ts';
import { externalLinks } from '#main/guards/external-security.ts';
import { officeThreads } from '#main/office/office-threads.ts';
import { KeptDrafts } from '#main/projects/chats/kept-drafts.ts';
import { chatKey } from '#main/projects/list/records.ts';
import { WorkspaceManager } from '#main/projects/list/workspace-manager.ts';
import { ProjectSources } from '#main/projects/sources/project-sources.ts';
import { AppTrash } from '#main/projects/tree/app-trash.ts';
import { FileCommands } from '#main/projects/tree/file-commands.ts';
import { AccountConnectors } from '#main/servers/account/account-connectors.ts';
import { accountStateOf } from '#main/servers/account/answer-account.ts';
import { ServerConnections } from '#main/servers/connections/server-connections.ts';
import { externalServers } from '#main/servers/connections/turn-servers.ts';
import { McpServers } from '#main/servers/mcp-servers.ts';
import { modelAccount } from '#shared/agent/models.ts';
import type { McpServerEntry } from '#shared/agent/servers.ts';
import { IPC } from '#shared/channels.ts';
import type { WindowId } from '#shell/shell.ts';
import { Signal } from '#shell/signal.ts';
import { ActionableError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type AgentHost, focusChat } from './agent-host.ts';
import { withdrawArtifact } from './artifacts/artifact-store.ts';
import { Automations } from './automations/automations.ts';
import { trayContent } from './automations/tray-content.ts';
import { TurnNotices } from './automations/turn-notices.ts';
import { claudeBinary } from './harnesses/binaries.ts';
import { Harnesses } from './harnesses/harnesses.ts';
import { titleFor } from './models/chat-title.ts';
import { Engines } from './models/engines.ts';
import type { ModelAccess } from './models/resolve-model.ts';
import { AccountSkills } from './skills/account-skills.ts';
import type { SkillRooms } from './skills/answer-skills.ts';
import { SkillEditing } from './skills/editing/skill-editing.ts';
import { Skills } from './skills/skills.ts';
import type { AgentDesk } from './tools/contract/turn.ts';
import { AgentRunner } from './turns/agent-runner.ts';
import { sweepAttachments } from './turns/attachments.ts';
import type { BrowserTabs } from './web-tabs/browser-tabs.ts';

/** A held message may follow the turn that ended. */
const restMs = 2000;

/**
 * What openAgentRooms hands out. The map of shown chats is the very object that the runner reads
 * as it sends, so an entry set or removed here changes at once which windows hear of a turn.
 */
export interface AgentRooms {
  readonly workspaces: WorkspaceManager;
  readonly runner: AgentRunner;
  readonly accounts: Accounts;
  readonly harnesses: Harnesses;
  readonly access: ModelAccess;
  readonly engines: Engines;
  readonly attachmentsRoot: string;
  readonly drafts: KeptDrafts;
  readonly fileCommands: FileCommands;
  readonly sources: ProjectSources;
  readonly servers: McpServers;
  readonly connectors: AccountConnectors;
  readonly support: Support;
  readonly skills: SkillRooms;
  readonly automations: Automations;
  /** Brings the icon among the running programs up to date. */
  showIcon(): void;
  /** Ends the programs that turns started, and writes what is still to be written. */
  close(): Promise<void>;
  /** By window, the key of the chat that it shows: it hears of no other. */
  readonly shownChats: Map<WindowId, string>;
}

/**
 * Opens the parts in the order in which they need each other: accounts and projects first, then
 * servers and skills, then the runner that uses them all, and last the automations, which send
 * their messages through the runner. The listeners that join the parts, such as the one for ended
 * turns, are set once both sides exist.
 */
export async function openAgentRooms(host: AgentHost, webTabs: BrowserTabs): Promise<AgentRooms> {
  const { shell, senders, dataFolder, documents } = host;
  const models = await openModels(host);
  const { accounts, workspaces } = models;
  // The summaries are gathered when the delay is over, not when the change comes, so one message
  // carries the newest state of all changes before it.
  workspaces.index.onChange(soon(() => senders.send(IPC.projectsChanged, workspaces.listSummaries())));
  workspaces.folders.onFiles(workspaceId => senders.send(IPC.filesChanged, { workspaceId }));
  const tools = openServers(host, accounts);
  const skills = openSkills(host, accounts.session, workspaces);
  const sources = new ProjectSources(workspaces, documents.startupWork);
  const attachmentsRoot = join(dataFolder, 'chat-attachments');
  // Not waited for: a slow or failed sweep doesn't hold up the chats.
  void sweepAttachments(attachmentsRoot).catch(error => console.warn('[agent] old attachments stay:', error));
  // The function tells whether a chat still exists in some project. It relies on the projects
  // being loaded, which openModels has waited for; with an empty index no chat would be found.
  const drafts = await KeptDrafts.open(join(dataFolder, 'chat-drafts.json'), chatId =>
    workspaces.index.records.some(({ chats }) => chats.some(({ id }) => id === chatId)),
  );
  const notices = new TurnNotices(workspaces, {
    notices: shell.notices,
    isWatched: () => host.windows.isWatched,
    focusChat: place => focusChat(host, place),
  });
  const chats = openRunner(host, { ...models, ...tools, skills, sources, webTabs, notices, attachmentsRoot });
  const { runner } = chats;
  const trash = new AppTrash(join(dataFolder, 'removed-files'), path => shell.system.moveToTrash(path));
  // Cleared before the file commands can put anything new into it. A failure is logged and the
  // rooms open all the same.
  await trash.clear().catch(error => console.warn('[workspaces] removed files stay here:', error));
  const fileCommands = new FileCommands({
    workspaces,
    trash,
    blank: blanksOf(shell.application.languageTag, dataFolder),
    followMove: (from, to) => documents.followMoved(from, to),
  });
  // Made before the automations, which emit it on each change of their list, while the icon that
  // listens can only be set up afterwards because it asks them whether one is enabled.
  const automationsChanged = new Signal();
  const automations = openAutomations(host, workspaces, runner, automationsChanged);
  // The question whether anything runs is asked when the delay is over. Changed automations,
  // changed projects and ended turns all lead here.
  const showIcon = soon(() => showTray(host, workspaces, runner.anyRunning() || automations.hasEnabled));
  automationsChanged.subscribe(showIcon);
  workspaces.index.onChange(showIcon);
  // The notice and the automations hear of the end at once; the icon and the listeners of
  // workEnded hear of it later.
  runner.onFinish((workspaceId, chatId, outcome) => {
    notices.ended({ workspaceId, chatId }, outcome);
    // If a held message starts the next turn within these two seconds, anyRunning is true again by
    // the time the icon is decided, and it doesn't flicker. As showIcon has its own delay of 50
    // ms, an end at 0 ms usually reaches the icon at about 2050 ms. The timer doesn't keep the
    // process alive.
    setTimeout(() => {
      showIcon();
      host.happened.workEnded.emit();
    }, restMs).unref();
    void automations.turnEnded({ workspaceId, chatId }, outcome).catch(console.error);
  });
  return {
    ...models,
    ...tools,
    ...chats,
    showIcon,
    sources,
    support: new Support(accounts.session, shell.application.version),
    skills,
    automations,
    attachmentsRoot,
    drafts,
    fileCommands,
    // Automations close first, so that the rest is put away after them. The drafts are written
    // before the connections to servers are closed.
    async close() {
      automations.close();
      shell.tray.show(undefined);
      await drafts.write();
      await tools.connections.closeAll();
    },
  };
}

interface ModelRooms {
  readonly harnesses: Harnesses;
  readonly accounts: Accounts;
  readonly workspaces: WorkspaceManager;
  readonly access: ModelAccess;
  readonly engines: Engines;
  /** The person has other models, or more chats may work at once. */
  readonly modelsChanged: Signal;
}

/** Whom models are reached by, and the projects in which they work. */
async function openModels({
  shell,
  settings,
  senders,
  dataFolder,
  built,
  testing,
}: AgentHost): Promise<ModelRooms> {
  // Counts only in testing, and a missing or unreadable value becomes 0: '40' gives 40, while
  // 'abc' gives NaN and so 0. Anything above 0 marks the accounts as fake.
  const fakeModelDeltas = testing ? Number(process.env.KESTRO_FAKE_MODEL) || 0 : 0;
  // The harnesses need someone to tell before the accounts exist, and the accounts need the
  // harnesses for their status. The first signal stands between them, so that both can be built in
  // turn.
  const [installed, modelsChanged] = [new Signal(), new Signal()];
  const harnesses = new Harnesses({
    lists: join(built, 'main', 'harnesses'),
    folder: join(dataFolder, 'agents'),
    changed: () => installed.emit(),
  });
  const accounts = await openAccounts({
    settings,
    dataFolder,
    keyStore: shell.keyStore,
    system: shell.system,
    loginItem: shell.loginItem,
    testing,
    isFake: fakeModelDeltas > 0,
    harnessStatus: id => harnesses.status(id),
    claudeBinary: () => claudeBinary(harnesses),
    // Goes two ways: to the windows, and through the signal to the runner, which wakes its slots.
    changed(changed) {
      senders.send(IPC.modelSettingsChanged, changed);
      modelsChanged.emit();
    },
  });
  const { logins, providers, secrets, session } = accounts;
  // The providers tell of their state only after the logins have been looked up again, so that
  // they don't tell the old one. A failed lookup is logged and nothing is told.
  installed.subscribe(() => void logins.refreshLogins().then(() => providers.tell(), console.error));
  const workspaces = new WorkspaceManager(dataFolder, providers);
  await workspaces.load();
  // Functions rather than values: keys and tokens are read when a model is reached, so a later
  // sign-in or a changed key counts without opening anything again. Other addresses are taken from
  // the environment only in testing.
  const access: ModelAccess = {
    secrets: () => secrets.readSecrets(),
    addresses: testing
      ? { openai: process.env.KESTRO_OPENAI_ADDRESS, anthropic: process.env.KESTRO_ANTHROPIC_ADDRESS }
      : {},
    fakeModelDeltas,
    chatgpt: () => accounts.chatgpt(),
    // Needs both a token and a target. Without either, the error carries a button that leads to
    // the account settings.
    async account() {
      const token = await session.backendAccessToken();
      if (token && session.target) return { apiUrl: session.target.apiUrl, token };
      throw new ActionableError(tr('Sign in to kestro.'), {
        label: tr('Open Account'),
        command: 'settings.account',
      });
    },
  };
  const engines = new Engines({ accounts, access, harnesses, files: workspaces.chats.files, dataFolder });
  return { harnesses, accounts, workspaces, access, engines, modelsChanged };
}

interface ServerRooms {
  readonly connections: ServerConnections;
  readonly servers: McpServers;
  readonly connectors: AccountConnectors;
}

/** Tools of other programs, and those of the person's account. */
function openServers(
  { shell, senders, dataFolder, testing }: AgentHost,
  { session, secrets }: Accounts,
): ServerRooms {
  // Made before the servers, whose dropped callback hands it the key of the connection to let go.
  const connections = new ServerConnections();
  const servers = new McpServers({
    dropped: key => connections.drop(key),
    secrets,
    keyStore: shell.keyStore,
    dialogs: shell.dialogs,
    dataFolder,
    testing,
    confirmExternal: externalLinks(shell.dialogs, shell.system),
    hasAccount: () => session.sessionToken() !== undefined,
    changed: listed => senders.send(IPC.serversChanged, listed),
  });
  const connectors = new AccountConnectors({
    session,
    servers,
    changed: rows => senders.send(IPC.accountToolsChanged, rows),
  });
  // Sends the state as it is after the change, read from the session anew.
  session.onAuthChange(() => senders.send(IPC.accountChanged, accountStateOf(session)));
  return { connections, servers, connectors };
}

interface RunnerParts extends ModelRooms, ServerRooms {
  readonly skills: SkillRooms;
  readonly sources: ProjectSources;
  readonly webTabs: BrowserTabs;
  readonly notices: TurnNotices;
  readonly attachmentsRoot: string;
}

/** What runs the turns of all chats. */
function openRunner(host: AgentHost, parts: RunnerParts): Pick<AgentRooms, 'runner' | 'shownChats'> {
  const { shell, settings, senders, documents } = host;
  const { accounts, access, engines, workspaces, connections, servers, connectors, webTabs, sources } = parts;
  const { session } = accounts;
  // Filled from outside through AgentRooms; here it is read, and cleared of windows that can't be
  // reached.
  const shownChats = new Map<WindowId, string>();
  let desk: Promise<AgentDesk> | undefined;
  const runner = new AgentRunner({
    workspaces,
    // Turns that begin at the same time share one desk. If opening it fails, the waiting turns get
    // the error, and the next turn tries again because the kept promise is gone.
    desk: () => {
      desk ??= openDesk(host).catch(error => {
        desk = undefined;
        throw error;
      });
      return desk;
    },
    engineFor: model => engines.engineFor(model),
    // A model whose account isn't ready yet may only be waiting for the lookup of logins, so that
    // is awaited before the choice. A ready one goes on without delay.
    async usableModel(model) {
      const { providers, logins } = accounts;
      if (!providers.isReady(modelAccount(model))) await logins.loginsLookedUp();
      return providers.usableModel(model);
    },
    // Only windows that show this very chat get the event. A null answer from sendTo removes the
    // window's entry; a Map allows that while it is being walked through.
    send(event) {
      const key = chatKey(event.workspaceId, event.chatId);
      for (const [window, shown] of shownChats)
        if (shown === key && senders.sendTo(window, IPC.chatEvent, event) === null) shownChats.delete(window);
    },
    attachmentsRoot: parts.attachmentsRoot,
    maxConcurrent: () => prefs(settings).maxConcurrent,
    // Documents without a path, such as ones not saved yet, drop out, and so do those of other
    // projects. What remains is named relative to the project.
    openDocuments: ({ id }) =>
      documents.registry
        .all()
        .flatMap(({ filePath }) => filePath ?? [])
        .filter(path => workspaces.projectOf(path)?.id === id)
        .map(path => workspaces.relPath(id, path)),
    skills: parts.skills.skills,
    // Asks for the person's servers and the account's endpoints anew for each connection. Requests
    // that belong to no listed server go through the plain fetch.
    async connectServers({ root }) {
      const own = await servers.listMcpServers();
      const remote = await connectors.endpoints();
      const fetchFor = (server?: McpServerEntry) => (server ? servers.fetchFor(server) : fetch);
      return connections.connect(externalServers(remote, own, root, fetchFor));
    },
    searchSources: (...asked) => sources.search(...asked),
    // The key with an empty chat serves as the beginning of all keys of that project, so any of
    // its chats will do. This holds only as long as chatKey puts the project first and the chat
    // last. A window without a shown chat gives undefined, hence the comparison with true.
    webTabs: workspaceId =>
      webTabs.beside(window => shownChats.get(window)?.startsWith(chatKey(workspaceId, '')) === true),
    withdrawPage: ({ root }, page) => withdrawArtifact(root, page, path => shell.system.moveToTrash(path)),
    research: () => (session.target ? researchOf(session) : undefined),
    asksPerson: place => parts.notices.asks(place),
    // With fake models no title is asked for, since that would be one more request to a model.
    titleFor: async (...asked) =>
      access.fakeModelDeltas ? undefined : titleFor((...asks) => engines.ask(...asks), ...asked),
  });
  // A chat that waits for a slot gets another look when the models or the limit change;
  // maxConcurrent reads the limit from the settings each time.
  parts.modelsChanged.subscribe(() => runner.slots.wake());
  return { runner, shownChats };
}

/** Guard, history and tools of turns: nothing of it is loaded before the first. */
async function openDesk(host: AgentHost): Promise<AgentDesk> {
  const { shell, messages, senders, workbench, settings, documents, previews, dataFolder } = host;
  const { agentDesk } = await import('./agent-desk.ts');
  const { UserViews } = await import('./tools/window/user-views.ts');
  const { OwnTemplates } = await import('./tools/script/own-templates.ts');
  // The region chosen in the settings goes before the language of the application. It is read
  // once, as the desk opens, whereas the writer's name is read on each call.
  const locale = settings.current.region ?? shell.application.languageTag;
  return agentDesk({
    files: documents.agentFiles,
    system: shell.system,
    dataFolder,
    // Whoever reviews the document tells its changes from the person's.
    writer: () => ({ by: tr('Agent of {name}', { name: userNameOf(settings) }), locale }),
    views: new UserViews(messages, senders, workbench),
    sandbox: shell.sandbox,
    pictures: previews.pictures,
    templates: new OwnTemplates({
      folder: host.templatesFolder,
      file: join(dataFolder, 'template-designs.json'),
      threads: officeThreads,
    }),
    scriptLibrary: join(host.built, 'script.js'),
  });
}

/** The icon among the running programs, while something goes on that needs no window. */
function showTray(host: AgentHost, workspaces: WorkspaceManager, worksUnseen: boolean): void {
  const { shell, settings, windows, testing } = host;
  // Automated checks get no icon, whatever the settings say.
  const isOfUse = settings.current.keepRunningInBackground && !testing;
  const content = () =>
    trayContent(workspaces.listSummaries(), {
      bringUp: () => windows.bringUp(),
      focusChat: place => focusChat(host, place),
      quit: () => shell.application.quit(),
    });
  // Undefined takes the icon away. The content is built only when it is to be shown.
  shell.tray.show(isOfUse && worksUnseen ? content() : undefined);
}

function openSkills(
  { shell, senders, dataFolder, built }: AgentHost,
  session: AccountSession,
  workspaces: WorkspaceManager,
): SkillRooms {
  // Shared by the account's skills and by the editing, so that the windows hear of both in the
  // same way.
  const changed = () => senders.send(IPC.skillsChanged, undefined);
  const skills = new Skills({
    builtInDir: join(built, 'main', 'skills'),
    userSkillsDir: join(dataFolder, 'skills'),
    account: new AccountSkills(session, join(dataFolder, 'account-skills.json'), changed),
    // Office files are read on the office threads, which keeps the work off the main one.
    readOffice: async (kind, bytes) =>
      (await officeThreads.run({ ask: 'read', kind, bytes, whole: true })).lines,
  });
  const { dialogs, system, application } = shell;
  return {
    skills,
    editing: new SkillEditing({ skills, dialogs, system, application, changed }),
    projectOf: id => (id === undefined ? undefined : { root: workspaces.index.record(id).path }),
    // Adding a skill to a project counts as agreeing to it. The yes is kept by digest, not by
    // name, so it covers the content as it is now. Without a project there is nothing to answer.
    async addedToProject(id, name) {
      if (id === undefined) return;
      const own = await skills.ownInstructions({ root: workspaces.index.record(id).path });
      const added = own.filter(skill => skill.name === name).map(({ digest }) => digest);
      await workspaces.answerInstructions(id, added, true);
    },
  };
}

/**
 * Gives the automations a narrow view of projects and runner: they can begin a chat, ask whether
 * it waits for the person, and stop it.
 */
function openAutomations(
  { senders, dataFolder }: AgentHost,
  workspaces: WorkspaceManager,
  runner: AgentRunner,
  changed: Signal,
): Automations {
  return new Automations({
    file: join(dataFolder, 'automations.json'),
    changed(list) {
      senders.send(IPC.automationsChanged, list);
      changed.emit();
    },
    agent: {
      hasProject: id => workspaces.list().some(project => project.id === id),
      async begin({ id: automationId, workspaceId, name, prompt, model, effort }) {
        // The chat comes first, because the message needs its id. Model and effort go to both, to
        // the chat and to this first message.
        const chat = workspaces.chats.createChat(workspaceId, { title: name, automationId, model, effort });
        const place = { workspaceId, chatId: chat.id };
        await runner.send({ ...place, text: prompt, model, effort });
        return place;
      },
      // A chat that is no longer in the summary counts as needing no answer.
      needsAnswer: ({ workspaceId, chatId }) =>
        workspaces.summary(workspaceId).chats.some(({ id, needsApproval }) => id === chatId && needsApproval),
      stop: place => runner.stop(place),
    },
  });
}

/** Many changes at once are told once. */
function soon(tell: () => void, afterMs = 50): () => void {
  let _timer: NodeJS.Timeout | undefined;
  return () => {
    // The first call starts the timer and later ones don't push it back, so a steady stream of
    // changes is still told. With 50 ms, calls at 0, 20 and 45 are told once at 50, and a call at
    // 60 is told at 110.
    _timer ??= setTimeout(() => {
      // Cleared before telling, so that a change caused by the telling itself starts a new timer
      // and isn't lost.
      _timer = undefined;
      tell();
    }, afterMs);
  };
}
