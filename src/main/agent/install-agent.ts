// Answers pages about chats, projects and models. Until the first question nothing of it is loaded or read.
import { existsSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { basename, extname, join } from 'node:path';
import { serverTargetIn } from '#main/accounts/service/backend.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { removeLegacySnapshots } from '#main/projects/list/legacy-snapshots.ts';
import { chatKey } from '#main/projects/list/records.ts';
import { answerAccount } from '#main/servers/account/answer-account.ts';
import { answerServers } from '#main/servers/answer-servers.ts';
import { IPC } from '#shared/channels.ts';
import type { ChatPlace } from '#shared/chat/events.ts';
import type { WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type AgentHost, focusChat } from './agent-host.ts';
import type { AgentRooms } from './agent-rooms.ts';
import { answerArtifacts } from './artifacts/answer-artifacts.ts';
import { answerAutomations } from './automations/answer-automations.ts';
import { liesInside } from './guard/project-paths.ts';
import { answerModels } from './models/answer-models.ts';
import { answerSkills } from './skills/answer-skills.ts';
import { BrowserTabs } from './web-tabs/browser-tabs.ts';

/**
 * Only afterStart may open the rooms. The other three look at rooms that are already open and
 * otherwise answer at once, so quitting or closing windows never loads the agent.
 */
export interface Agent {
  /** For who has used it before: finds out what the last run left. */
  afterStart(): Promise<void>;
  /** Asks about turns that still run; false when the person wants to stay. */
  mayQuit(): Promise<boolean>;
  /** Whether something goes on that needs no window: a turn, or an automation that is switched on. */
  worksUnseen(): boolean;
  /** Stops and closes every turn. */
  interruptAll(): Promise<void>;
}

/**
 * The shortest time between two looks at the project folders when windows get the focus, so that
 * switching to and fro doesn't check them each time.
 */
const foldersAgainMs = 30_000;

/**
 * Registers every handler at once but hands each group the function `rooms` instead of the rooms
 * themselves. The first handler that calls it pays for loading. Code that must not cause loading
 * has to read `opened`, as the focus listener and most of the returned methods do.
 */
export function installAgent(host: AgentHost): Agent {
  const { happened, documents } = host;
  const webTabs = new BrowserTabs(host.shell.foreignPages, host.senders);
  webTabs.answer(host.messages);
  happened.pageLeft.subscribe(window => webTabs.pageLeft(window));
  happened.windowClosed.subscribe(({ window }) => webTabs.pageLeft(window));
  // `opening` is the shared promise for whoever can wait. `opened` is its result, for code that
  // must know synchronously whether there is anything yet.
  let opening: Promise<AgentRooms> | undefined;
  let opened: AgentRooms | undefined;
  const rooms = (): Promise<AgentRooms> => {
    // Questions that arrive while the rooms are still opening get the same promise, so they are
    // opened once and share their state.
    opening ??= import('./agent-rooms.ts')
      .then(({ openAgentRooms }) => openAgentRooms(host, webTabs))
      .then(ready => {
        opened = ready;
        return ready;
      })
      .catch(error => {
        // A rejected promise left here would answer every later question with the same old error.
        // Cleared, the next question tries again, while those already waiting still get this
        // failure.
        opening = undefined;
        throw error;
      });
    return opening;
  };
  answerChats(host, rooms);
  answerProjects(host, rooms);
  answerFiles(host, rooms);
  // Hands over a lookup that needs no waiting once the rooms are open. An unknown id gives
  // undefined instead of failing.
  answerArtifacts(host, async () => {
    const { index } = (await rooms()).workspaces;
    return id => index.find(id)?.path;
  });
  answerModels(host.messages, rooms);
  answerAutomations(host.messages, async () => (await rooms()).automations);
  answerSkills(host.messages, async () => (await rooms()).skills);
  // Reads the setting at each call, so a changed account service counts from the next question on.
  const service = () => serverTargetIn(host.settings.current.agent?.accountService);
  // Answered from the settings alone, so a page can ask this without opening the rooms.
  host.messages.answer(IPC.hasAccountService, () => service() !== undefined);
  answerAccount(host.messages, async () => {
    const { accounts, connectors, support } = await rooms();
    return { session: accounts.session, connectors, support };
  });
  answerServers(host.messages, async () => (await rooms()).servers);
  // Tells whether projects were ever stored here, without loading anything. It looks at the disk
  // each time, so a file that appears while the app runs is noticed. Whatever may run for people
  // who never used projects has to ask this before it calls `rooms`.
  const hasProjects = () => existsSync(join(host.dataFolder, 'projects.json'));
  documents.findMovedIn(async path =>
    hasProjects() ? (await rooms()).workspaces.projectOf(path)?.path : undefined,
  );
  // What its project says of a file goes along.
  happened.fileMoved.subscribe(async ({ from, to, byAgent }) => {
    // Without projects there are no marks to take along, and moving a file must not load the
    // agent.
    if (!hasProjects()) return;
    try {
      const { workspaces, fileCommands } = await rooms();
      const project = workspaces.projectOf(from);
      // Marks follow a file only within one project. A target outside of any project gives
      // undefined here, which equals no id. Whichever of the two functions is chosen, it is called
      // detached from `fileCommands`, so neither may rely on `this`.
      if (project && workspaces.projectOf(to)?.id === project.id)
        await (byAgent ? fileCommands.movedMarks : fileCommands.movedEntry)(project.id, from, to);
    } catch (error) {
      // The move has already happened when this runs, so a failure is only logged and doesn't
      // reach whoever moved the file.
      console.warn('[workspaces] the marks of a moved file stayed behind:', error);
    }
  });
  // Zero lets the first focus after the rooms have opened pass the time check.
  let foldersSeen = 0;
  happened.windowFocused.subscribe(() => {
    // While nothing is opened this returns before the time is noted, so that focus doesn't use up
    // the interval. After that, with a look at second 0, a focus at second 10 is ignored and one
    // at second 31 looks again.
    if (!opened || Date.now() - foldersSeen < foldersAgainMs) return;
    // Noted before the work begins, so a second focus during a slow check doesn't start another
    // one beside it.
    foldersSeen = Date.now();
    opened.accounts.logins.lookAgain();
    // Nobody waits for this chain. Folders are checked before they are activated, and the catch at
    // its end covers both steps.
    void opened.workspaces.folders
      .checkFolders()
      .then(() => opened!.workspaces.folders.activateAll(() => documents.startupWork.whenIdle()))
      .catch(console.error);
  });
  return {
    // The early return keeps the start cheap for those without projects. For the others, the
    // automations and the icon come before the folders, whose activation is given a way to wait
    // until the documents have finished their startup work.
    async afterStart() {
      if (!hasProjects()) return;
      const { workspaces, automations, showIcon } = await rooms();
      // Has to be finished before `hasEnabled` is asked in the next line, which decides whether
      // the automations start at all.
      await automations.load();
      if (automations.hasEnabled) automations.start();
      showIcon();
      await removeLegacySnapshots(host.dataFolder);
      await workspaces.folders.activateAll(() => documents.startupWork.whenIdle());
    },
    async mayQuit() {
      // Rooms that were never opened can't have a running turn, so there is nothing to ask.
      if (!opened?.runner.anyRunning()) return true;
      // Both `default` and `cancel` name button 1, so confirming without a choice or dismissing
      // the dialog means staying. Only an explicit click on button 0 stops the work. Whoever
      // reorders the buttons must change these two numbers and the comparisons with 0 below.
      const answer = await host.shell.dialogs.message(undefined, {
        kind: 'question',
        message: tr('An agent is still working. Stop it and quit?'),
        detail: tr('What it has done so far is kept, and can be undone in its chat.'),
        buttons: [tr('Stop and Quit'), tr('Cancel')],
        default: 1,
        cancel: 1,
      });
      // Awaited before the answer is given, so the caller goes on quitting only once the turns
      // have been interrupted.
      if (answer === 0) await opened.runner.interruptAll();
      return answer === 0;
    },
    worksUnseen: () => opened !== undefined && (opened.runner.anyRunning() || opened.automations.hasEnabled),
    // Interrupts the turns first and closes the rooms afterwards. Without opened rooms both steps
    // do nothing.
    async interruptAll() {
      await opened?.runner.interruptAll();
      await opened?.close();
    },
  };
}

type Rooms = () => Promise<AgentRooms>;

/** It was never saved: the folder that it settles in is where its first save goes. */
const isUnsaved = (document: DocumentRecord | undefined): document is DocumentRecord & { filePath: null } =>
  document !== undefined && document.filePath === null && !document.heldBy;

/** What a page sent, without anything else that came along. */
const placeOf = ({ workspaceId, chatId }: ChatPlace): ChatPlace => ({ workspaceId, chatId });

function answerChats(host: AgentHost, rooms: Rooms): void {
  const { messages, shell, documents, previews } = host;
  // Both picture handlers below pass this on to `readWorkspaceImage`.
  const firstSlide = (path: string) => previews.address(path);
  messages.answer(IPC.openChat, async (place, { window }) => {
    const { runner, sources, shownChats, drafts } = await rooms();
    // Remembers per window which chat it shows. Deleting a chat searches these entries by the same
    // key, so both places must build it with `chatKey`.
    shownChats.set(window, chatKey(place.workspaceId, place.chatId));
    // Not awaited: the chat is shown without waiting for the sources.
    sources.readAhead(place.workspaceId);
    const chat = await runner.chat(placeOf(place));
    const draft = drafts.of(place.chatId);
    // Without a draft the property is left out altogether, so the page doesn't get one that is
    // undefined.
    return { ...chat, ...(draft && { draft }) };
  });
  // A page that sends a draft expects no answer, so a failure to open the rooms can only go to the
  // console.
  messages.listen(IPC.keepDraft, ({ chatId, draft }) => {
    void rooms().then(({ drafts }) => drafts.keep(String(chatId), draft), console.error);
  });
  messages.answer(IPC.showChat, place => focusChat(host, placeOf(place)));
  messages.answer(IPC.sendMessage, async request => (await rooms()).runner.sendOrHold(request));
  messages.answer(IPC.stopTurn, async place => (await rooms()).runner.stop(place));
  messages.answer(IPC.continueChat, async place => (await rooms()).runner.continueChat(placeOf(place)));
  // When there is nothing to take back, the page gets null instead of undefined.
  messages.answer(IPC.takeBackMessage, async place => (await rooms()).runner.takeBack(place) ?? null);
  // Only the literal `true` allows something. A missing value, 1 or 'yes' from the page counts as
  // a refusal.
  messages.answer(IPC.answerApproval, async ({ itemId, allowed }) =>
    (await rooms()).runner.approvals.answer(itemId, allowed === true),
  );
  // The rest of the request still holds more than the place, so `placeOf` picks the two ids out of
  // it. The text is turned into a string whatever the page sent.
  messages.answer(IPC.submitForm, async ({ itemId, submission, text, ...place }) =>
    (await rooms()).runner.submitUi(placeOf(place), itemId, { submitted: submission, message: String(text) }),
  );
  messages.answer(IPC.saveForAgent, ({ path }) => documents.agentFiles.save(String(path)));
  messages.answer(IPC.projectPicture, async ({ workspaceId, path }) => {
    const { readWorkspaceImage } = await import('./turns/workspace-image.ts');
    // The path from the page is read against the root of this project, so the project has to be
    // looked up first.
    const root = (await rooms()).workspaces.index.record(workspaceId).path;
    return readWorkspaceImage(root, String(path), firstSlide);
  });
  // Works like the project picture, but against the folder of attachments, which belongs to no
  // single project.
  messages.answer(IPC.attachedPicture, async path => {
    const { readWorkspaceImage } = await import('./turns/workspace-image.ts');
    return readWorkspaceImage((await rooms()).attachmentsRoot, String(path), firstSlide);
  });
  messages.answer(IPC.wholeItem, async ({ itemId, ...place }) =>
    (await rooms()).runner.wholeItem(place, itemId),
  );
  messages.answer(IPC.undoTurn, async ({ turn, ...place }) => (await rooms()).runner.undoTurn(place, turn));
  messages.answer(IPC.attachFiles, async (_, { window }) => {
    const paths = await shell.dialogs.open(window, { several: true });
    const { saveChatFiles } = await import('./turns/attachments.ts');
    return saveChatFiles((await rooms()).attachmentsRoot, paths);
  });
  messages.answer(IPC.attachBytes, async ({ name, bytes }) => {
    // Each attachment gets a folder of its own, so two files called 'image.png' don't collide and
    // both keep their name.
    const folder = join((await rooms()).attachmentsRoot, crypto.randomUUID());
    await mkdir(folder, { recursive: true });
    // Keeps only the last part of the name, whichever slashes it came with: 'C:\pics\cat.png'
    // becomes 'C:/pics/cat.png' and then 'cat.png'. If nothing is left, as with an empty name, the
    // file is called 'file'.
    const file = join(folder, basename(name.replaceAll('\\', '/')) || 'file');
    // The flag makes writing fail when the path already exists, instead of replacing what is
    // there.
    await writeFile(file, bytes, { flag: 'wx' });
    return file;
  });
}

function answerProjects(host: AgentHost, rooms: Rooms): void {
  const { messages, shell, documents } = host;
  const workspaces = async () => (await rooms()).workspaces;
  const chats = async () => (await workspaces()).chats;
  // Gives undefined when no folder was chosen, which callers must tell from a real one. It throws
  // for a folder that is too broad for one project, and for one inside the app's own data folder.
  const chooseFolder = async (window: WindowId) => {
    const [folder] = await shell.dialogs.open(window, { folders: true });
    if (folder === undefined) return undefined;
    const { isBroadFolder } = await import('#main/projects/document-project.ts');
    if (!isBroadFolder(folder) && !liesInside(folder, host.dataFolder)) return folder;
    // The root of a disk has an empty base name, so the message falls back to the whole path
    // there.
    throw new UserFacingError(
      tr('An agent could read everything in “{name}”. Choose a folder that holds the work of one project.', {
        name: basename(folder) || folder,
      }),
    );
  };

  messages.answer(IPC.listProjects, async () => (await workspaces()).listSummaries());
  // Has four outcomes: null for an unknown document or one that has no path but is held elsewhere,
  // a question about the place for one never saved, the id of the project that holds the file, or
  // else a question about its folder.
  messages.answer(IPC.projectOfDocument, async ({ docId }) => {
    const document = documents.registry.get(docId);
    const path = document?.filePath;
    if (!path) return isUnsaved(document) ? ({ ask: 'place' } as const) : null;
    const project = (await workspaces()).projectOf(path);
    if (project) return { workspaceId: project.id };
    const { folderQuestion } = await import('#main/projects/document-project.ts');
    return { ask: folderQuestion(path) };
  });
  // Takes one of three ways: an unsaved document gets a new project, a file in a suitable folder
  // makes that folder a project, and any other file is copied into a project. Only the last way
  // reports `copied`.
  messages.answer(IPC.adoptDocument, async ({ docId, copy, work }, { window }) => {
    const document = documents.registry.get(docId);
    if (isUnsaved(document)) {
      // The project is named after the document without its extension: 'Report.docx' gives
      // 'Report'.
      const project = await (await workspaces()).create(basename(document.name, extname(document.name)));
      document.settledFolder = project.path;
      return { workspaceId: project.id };
    }
    const path = document?.filePath;
    if (!path) throw new Error('The document has no file.');
    const { isBroadFolder, projectWithCopy } = await import('#main/projects/document-project.ts');
    const folder = join(path, '..');
    // A broad folder leads to a copy even if the page didn't ask for one, because the folder
    // itself may not become a project.
    if (!copy && !isBroadFolder(folder))
      return { workspaceId: (await (await workspaces()).addFolder(folder)).id };
    // With `work`, the documents first supply a file that includes it. Without, the falsy value is
    // passed on as it is.
    const made = await projectWithCopy(
      await workspaces(),
      path,
      work && (await documents.fileWith(work, window)),
    );
    // The window that asked goes on with the copy, so later edits land in the project and not in
    // the file outside of it.
    await documents.openGiven([made.copy], window);
    return { workspaceId: made.workspaceId, copied: basename(made.copy) };
  });
  messages.answer(IPC.projectsFolder, async () => {
    const { projectsFolder } = await import('#main/projects/list/workspace-manager.ts');
    return projectsFolder();
  });
  messages.answer(IPC.createProject, async ({ name }) => (await workspaces()).create(name));
  messages.answer(IPC.addProjectFolder, async (_, { window }) => {
    // The dialog comes first: if nothing is chosen, the page gets null and no project is added.
    const folder = await chooseFolder(window);
    return folder === undefined ? null : (await workspaces()).addFolder(folder);
  });
  messages.answer(IPC.locateProject, async ({ workspaceId }, { window }) => {
    const folder = await chooseFolder(window);
    if (folder !== undefined) await (await workspaces()).relocate(workspaceId, folder);
  });
  messages.answer(IPC.changeProject, async ({ workspaceId, ...details }) =>
    (await workspaces()).update(workspaceId, details),
  );
  messages.answer(IPC.removeProject, async ({ workspaceId }) => {
    const { runner, sources } = await rooms();
    // The order matters: turns leave the project and its sources are forgotten while its record
    // still exists, and the record goes last.
    await runner.leaveProject(workspaceId);
    await sources.forget(workspaceId);
    await (await workspaces()).remove(workspaceId);
  });

  messages.answer(IPC.newChat, async ({ workspaceId }) => ({
    workspaceId,
    chatId: (await chats()).newChat(workspaceId).id,
  }));
  messages.answer(IPC.findChats, async ({ query, offset }) =>
    (await chats()).listChats(null, offset, 100, query),
  );
  messages.answer(IPC.archivedChats, async () => (await chats()).listArchivedChats());
  // Trimmed before it is cut, so blanks at the start don't use up the 200 characters. A title of
  // blanks alone arrives as an empty string.
  messages.answer(IPC.renameChat, async ({ workspaceId, chatId, title }) =>
    (await chats()).updateChat(workspaceId, chatId, { title: String(title).trim().slice(0, 200) }),
  );
  messages.answer(IPC.chooseModel, async ({ workspaceId, chatId, model, effort }) =>
    (await chats()).updateChat(workspaceId, chatId, { model, effort }),
  );
  messages.answer(IPC.pinChat, async ({ workspaceId, chatId, pinned }) =>
    (await chats()).pinChat(workspaceId, chatId, pinned),
  );
  messages.answer(IPC.orderPins, async order => (await chats()).reorderPins(order));
  messages.answer(IPC.archiveChat, async ({ workspaceId, chatId, archived }) =>
    archived
      ? (await chats()).archiveChat(workspaceId, chatId)
      : (await chats()).unarchiveChat(workspaceId, chatId),
  );
  messages.answer(IPC.deleteChat, async ({ workspaceId, chatId }) => {
    const { runner, drafts, shownChats } = await rooms();
    // Its last events would have a window look for it.
    const key = chatKey(workspaceId, chatId);
    // Several windows may show the same chat, so the loop doesn't stop at the first. Removing an
    // entry of a map while walking through it is allowed.
    for (const [window, shown] of shownChats) if (shown === key) shownChats.delete(window);
    // An empty draft takes the place of the old one. This and the two calls after it come before
    // the deletion, so nothing goes on working for a chat whose record is gone.
    drafts.keep(chatId, { text: '', files: [] });
    runner.takeBack({ workspaceId, chatId });
    runner.stop({ workspaceId, chatId });
    await (await chats()).deleteChat(workspaceId, chatId);
  });
}

function answerFiles({ messages, shell, documents }: AgentHost, rooms: Rooms): void {
  // Asks for the rooms at each request instead of keeping them, so after a failed opening the next
  // request can succeed.
  const commands = async () => (await rooms()).fileCommands;
  // The person gave the whole folder: nobody is asked again for what lies in it.
  messages.answer(IPC.openProjectFile, async ({ workspaceId, path }, { window }) =>
    documents.openGiven([await (await commands()).fileToOpen(workspaceId, String(path))], window),
  );
  messages.answer(IPC.listFolder, async ({ workspaceId, path }) =>
    (await commands()).folder(workspaceId, path),
  );
  messages.answer(IPC.findFiles, async ({ workspaceId, query }) =>
    (await commands()).find(workspaceId, query),
  );
  messages.answer(IPC.createEntry, async ({ workspaceId, folder, kind, name }) =>
    (await commands()).createEntry(workspaceId, folder, kind, name),
  );
  messages.answer(IPC.renameEntry, async ({ workspaceId, path, name }) =>
    (await commands()).renameEntry(workspaceId, path, name),
  );
  messages.answer(IPC.moveEntry, async ({ workspaceId, path, folder }) =>
    (await commands()).moveEntry(workspaceId, path, folder),
  );
  messages.answer(IPC.trashEntry, async ({ workspaceId, path }) =>
    (await commands()).trashEntry(workspaceId, path),
  );
  // Needs no project id, unlike its neighbours: the token alone says what to bring back.
  messages.answer(IPC.restoreEntry, async ({ token }) => (await commands()).restoreEntry(token));
  // The commands are awaited before the dialog opens, since the call's target is evaluated before
  // its arguments. If the rooms can't open, the person isn't asked for files in vain.
  messages.answer(IPC.importFiles, async ({ workspaceId, folder }, { window }) =>
    (await commands()).importFiles(workspaceId, folder, await shell.dialogs.open(window, { several: true })),
  );
  messages.answer(IPC.importBytes, async ({ workspaceId, folder, name, bytes }) =>
    (await commands()).addFile(workspaceId, folder, String(name), bytes),
  );
  messages.answer(IPC.setFileRole, async ({ workspaceId, path, role }) =>
    (await rooms()).workspaces.setRole(workspaceId, path, role),
  );
  // Only the literal `true` switches it on; whatever else the page sends switches it off.
  messages.answer(IPC.setClientFacing, async ({ workspaceId, path, on }) =>
    (await rooms()).workspaces.setClientFacing(workspaceId, path, on === true),
  );
}
