// Wires the rooms of the main process, and opens the first windows.
import { join } from 'node:path';
import { serverTargetIn } from '#main/accounts/service/backend.ts';
import { installAgent } from '#main/agent/install-agent.ts';
import { installAutomation } from '#main/automation/install-automation.ts';
import { type Decks, installDecks } from '#main/decks/install-decks.ts';
import { installDevice } from '#main/device/install-device.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import { type Documents, installDocuments } from '#main/documents/install-documents.ts';
import { followWorkbookMemory } from '#main/documents/opening/workbook-memory.ts';
import { installExport } from '#main/export/install-export.ts';
import { installSending } from '#main/export/sending/install-sending.ts';
import { sendFile } from '#main/export/sending/send-file.ts';
import { toldApart } from '#main/files/recent/recent-documents.ts';
import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import { installFonts } from '#main/fonts/install.ts';
import { externalLinks } from '#main/guards/external-security.ts';
import { LiveMenu } from '#main/menu/live-menu.ts';
import { CarriedQuestions } from '#main/pages/messages/carried-questions.ts';
import { guardedMessages } from '#main/pages/messages/guard.ts';
import { MenuStates } from '#main/pages/messages/menu-states.ts';
import { installPictures } from '#main/pages/pictures/install-pictures.ts';
import { blankUrl, entryUrl, installAppProtocol } from '#main/pages/scheme/app-scheme.ts';
import { StartPictures } from '#main/pages/scheme/start-picture.ts';
import { carryPageStorage } from '#main/pages/storage/carry-storage.ts';
import { compareDecks } from '#main/previews/draw-slides.ts';
import { installPreviews } from '#main/previews/install-previews.ts';
import { installSpelling } from '#main/spelling/install-spelling.ts';
import type { RenderingPolicy } from '#main/start/rendering-policy.ts';
import { hardware, preparesInBackground } from '#main/start/start-policy.ts';
import { installUpdates } from '#main/updates/install-updates.ts';
import { arrangeWindows } from '#main/windows/arrange.ts';
import { answerAudience } from '#main/windows/audience.ts';
import { sendersOf } from '#main/windows/send.ts';
import { WindowSessionStore } from '#main/windows/sessions.ts';
import { WindowSlots } from '#main/windows/window-slots.ts';
import { Workbench } from '#main/windows/workbench.ts';
import { deckProperties } from '#pptx/properties/deck-properties.ts';
import type { TemplateEntry } from '#shared/channels/templates.ts';
import { IPC } from '#shared/channels.ts';
import type { AheadAnswer } from '#shell/dialogs/answered-ahead.ts';
import type { Launch, Shell, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { type Duty, runDuties } from './duties.ts';
import { launchFiles } from './launch-files.ts';
import { menuActions } from './menu-actions.ts';
import { Quitting } from './quitting.ts';
import { reportStart } from './report-start.ts';
import { userNameOf } from './user-name.ts';
import { answerWindows } from './window-channels.ts';
import { WorkbenchWindows } from './windows.ts';

export interface Start {
  readonly shell: Shell;
  readonly launch: Launch;
  readonly settings: SettingsFile;
  readonly rendering: RenderingPolicy;
  readonly pagesFolder: string;
  /** Answers to questions, which an automated check gives ahead. */
  readonly answers: AheadAnswer[];
  readonly testing: boolean;
}

/** Settles when the first windows can be used. */
export async function startApplication(start: Start): Promise<void> {
  const { shell, settings, rendering } = start;
  const data = shell.application.folder('data');
  const workbench = new Workbench();
  const menuStates = new MenuStates(() => workbench.frontId());
  const pages = { isWorkbench: (window: number) => workbench.has(window), entryUrl };
  const carried = new CarriedQuestions();
  const messages = guardedMessages(shell.messages, pages, menuStates, carried);
  const senders = sendersOf(messages, workbench);
  const sessions = new WindowSessionStore(() => data);
  const pictures = new StartPictures(join(data, 'start-picture.json'), async () => {
    const slots = workbench.slots();
    if (slots.length !== 1 || launchFiles(start.launch).paths.length) return undefined;
    const language = settings.current.uiLocale ?? shell.application.languageTag;
    return { language, appearance: settings.current.appearance, session: await sessions.read(slots[0]) };
  });
  installAppProtocol(shell.schemes, start.pagesFolder, pictures.drawnInto);
  const quitting = new Quitting(shell, settings);
  const slots = new WindowSlots(join(data, 'window-slots.json'), workbench, () => quitting.isConfirmed);

  const device = installDevice({
    memory: shell.memory,
    messages,
    senders,
    windows: () => workbench.ids(),
    softwareRendering: rendering.softwareRendering,
  });
  followWorkbookMemory(device.workbookMemory);
  const decks = installDecks({
    shell,
    messages,
    senders,
    registry: () => documents.registry,
    dataFolder: data,
    userName: () => userNameOf(settings),
    budgets: device.currentBudgets,
    releaseMemory: device.releasePages,
  });
  const previews = installPreviews(shell.schemes, data);
  const templatesFolder = join(shell.application.folder('documents'), 'Templates');
  const documents = installDocuments({
    admission: device.admission,
    tabWindows: { windowFor: (from, point) => windows.forTab(from, point) },
    decks,
    slideSource: { pictures: previews.pictures, slidesOf: decks.slidesOf, compare: compareDecks },
    applyDeckEdits: decks.applyEdits,
    shell,
    messages,
    workbench,
    senders,
    dataFolder: data,
    userName: () => userNameOf(settings),
    templates: {
      folder: templatesFolder,
      firstSlide: path => previews.address(path),
      changed: templates => listTemplates(templates, documents, menu),
    },
    unsavedChanged: () => menu.update({ saveAllEnabled: documents.hasUnsaved() }),
    recentChanged: () => void listRecent(documents, menu),
    fileMoved: (from, to) => agent.fileMoved(from, to),
    projectFolder: path => agent.projectFolder(path),
  });
  const fonts = installFonts({
    schemes: shell.schemes,
    messages,
    dataFolder: data,
    mayFetch: () => settings.current.fetchFonts,
  });
  const mailing = { system: shell.system, folder: join(data, 'sent-copies') };
  const exports = installExport({
    shell,
    messages,
    budgets: device.currentBudgets,
    fonts,
    isOpen: path => documents.registry.byPath(path) !== undefined,
    fileOf: docId => documents.registry.get(docId)?.filePath,
    propertiesOf: docId => {
      const document = documents.registry.get(docId);
      return document && deckProperties(document.bytes);
    },
    mail: file => sendFile(mailing, { ...file, via: 'mail' }),
  });
  installPictures(messages, documents.uploads.parts);
  installSpelling({ messages, senders, dataFolder: data });
  installSending({
    ...mailing,
    messages,
    uploads: documents.uploads,
    applyDeckEdits: decks.applyEdits,
    document: docId => documents.registry.get(docId),
    ownerOf: docId => workbench.ownerOf(docId),
  });
  const agent = installAgent({
    shell,
    messages,
    senders,
    settings,
    dataFolder: data,
    testing: start.testing,
    builtInSkills: join(start.pagesFolder, '../main/skills'),
    harnessLists: join(start.pagesFolder, '../main/harnesses'),
    desk: async () => {
      const { agentDesk } = await import('#main/agent/agent-desk.ts');
      const { UserViews } = await import('#main/agent/tools/window/user-views.ts');
      const { OwnTemplates } = await import('#main/agent/tools/script/own-templates.ts');
      const { officeThreads } = await import('#main/office/office-threads.ts');
      const locale = settings.current.region ?? shell.application.languageTag;
      return agentDesk({
        files: documents.agentFiles,
        system: shell.system,
        dataFolder: data,
        writer: () => ({ by: userNameOf(settings), locale }),
        views: new UserViews(messages, senders, workbench),
        sandbox: shell.sandbox,
        pictures: previews.pictures,
        templates: new OwnTemplates({
          folder: templatesFolder,
          file: join(data, 'template-designs.json'),
          threads: officeThreads,
        }),
        scriptLibrary: join(start.pagesFolder, '../script.js'),
      });
    },
    fileOf: docId => documents.registry.get(docId)?.filePath ?? undefined,
    withoutFile(docId) {
      const doc = documents.registry.get(docId);
      if (!doc || doc.filePath !== null || doc.heldBy) return undefined;
      return { name: doc.name, settle: folder => void (doc.settledFolder = folder) };
    },
    firstSlide: path => previews.address(path),
    openFiles: () => documents.registry.all().flatMap(({ filePath }) => filePath ?? []),
    saveFile: path => documents.agentFiles.save(path),
    openGiven: (paths, window) => documents.openGiven(paths, window),
    fileWith: (work, window) => documents.fileWith(work, window),
    startupWork: documents.startupWork,
    followMoved: (from, to) => documents.followMoved(from, to),
    workEnded() {
      if (windows.areAllClosed) void quitting.lastWindowClosed();
    },
    isWatched: () => isWatched,
    bringUp,
    async focusChat({ workspaceId, chatId }) {
      const window = await bringUp();
      const shown = { command: 'chat.show', value: `${workspaceId}:${chatId}` };
      windows.gate(window).whenReady(() => senders.sendTo(window, IPC.runCommand, shown));
    },
  });
  async function bringUp() {
    const window = await windows.ensure();
    await shell.windows.bringToFront(window);
    return window;
  }
  let isWatched = false;
  shell.windows.focused(() => {
    isWatched = true;
  });
  shell.windows.blurred(() => {
    isWatched = false;
  });
  const menu: LiveMenu = new LiveMenu(
    shell.menus,
    menuActions({
      shell,
      senders,
      documents,
      workbench,
      newWindow: () => void windows.open(),
      arrangeWindows: mode =>
        void arrangeWindows(shell.windows, shell.displays, workbench.ids(), workbench.frontId(), mode),
      checkForUpdates: installUpdates({
        application: shell.application,
        messages,
        senders,
        built: join(start.pagesFolder, '..'),
        dataFolder: data,
      }),
      service: serverTargetIn(settings.current.agent?.accountService),
    }),
  );
  const windows = new WorkbenchWindows(shell, workbench, slots, {
    pageLeft(window) {
      carried.pageLeft(window);
      documents.pageLeft(window);
      exports.pageLeft(window);
      agent.pageLeft(window);
      menuStates.forget(window, IPC.menuSaveEnabled.name);
      if (workbench.frontId() === window) menu.update({ saveEnabled: false });
    },
    pageCrashed: window => documents.pageCrashed(window),
    windowClosed(window, shown) {
      menuStates.forget(window);
      carried.pageLeft(window);
      documents.windowClosed(window, shown);
      exports.pageLeft(window);
      agent.pageLeft(window);
      if (windows.areAllClosed) void quitting.lastWindowClosed();
    },
    frontChanged(window) {
      menu.forgetFront();
      if (window !== undefined) menuStates.applyOf(window);
    },
  });

  answerAudience({ windows: shell.windows, displays: shell.displays, messages, senders });
  answerWindows({
    shell,
    messages,
    senders,
    workbench,
    windows,
    sessions,
    pictures,
    settings,
    rendering,
    menu,
    budgets: device.currentBudgets,
    memoryMb: device.memoryMb,
  });
  quitting.settle = async () => (await agent.mayQuit()) && documents.mayQuit();
  quitting.worksUnseen = () => agent.worksUnseen();
  quitting.keepUnsaved = () => senders.send(IPC.sessionEnds, undefined);
  shell.windows.holdClose(window => quitting.isConfirmed || documents.mayCloseWindow(window));
  shell.windows.focused(() => documents.windowFocused());
  shell.windows.focused(() => agent.windowFocused());
  shell.windows.filesDropped(({ window, paths }) => void documents.openGiven(paths, window));
  const confirmExternal = externalLinks(shell.dialogs, shell.system);
  shell.windows.leaveAsked(({ address }) => void confirmExternal(address));
  shell.application.beforeExit(() => sessions.drain());
  shell.application.beforeExit(() => agent.interruptAll());
  shell.application.beforeExit(() => {
    if (quitting.isConfirmed) documents.ended();
  });

  if (start.testing)
    installAutomation({
      shell,
      messages,
      answers: start.answers,
      ensureWindow: () => windows.ensure(),
      clickMenu: ({ id }, window) => {
        if (!menu.click(id, window)) senders.send(IPC.runCommand, { command: id });
      },
    });

  const openFiles = async (launch: Launch) => {
    const window = await windows.ensure();
    const { paths, unreadable } = launchFiles(launch);
    if (paths.length) windows.gate(window).whenReady(() => void documents.openGiven(paths, window));
    if (unreadable.length)
      void shell.dialogs.message(window, {
        kind: 'error',
        message: tr('No file of this computer has this address.'),
        detail: unreadable.join('\n'),
        buttons: [tr('OK')],
      });
  };
  // Widths of panes and the like are no reason not to start.
  await runDuties([
    ['Keeping small settings', () => carryPageStorage(shell.windows, blankUrl, join(data, 'page-address'))],
  ]);
  for (const slot of await slots.read()) await windows.open(slot);
  if (process.env.KESTRO_MEASURE_START) void reportStart(shell.windows, workbench.ids()[0], windows);
  await openFiles(start.launch);
  afterFirstWindow([
    ['Listing recent files', () => listRecent(documents, menu)],
    ['Reading the graphics', () => followGraphics(shell.graphics, rendering)],
    ['Loading fonts', () => preparesInBackground(hardware()) && fonts.load()],
    // What nobody waits for stays out of the way of documents that open.
    ['Waiting for documents', () => documents.startupWork.whenIdle()],
    ['Warming up for presentations', () => device.currentBudgets().prewarm && warmDecks(decks, shell)],
    ['Sweeping interrupted writes', () => documents.afterStart()],
    ['Dropping old pictures of slides', () => previews.afterStart()],
    ['Looking at projects', () => agent.afterStart()],
  ]);
  shell.application.anotherLaunch(launch => {
    if (!launch.repeated || launch.arguments.length) void openFiles(launch);
  });
}

/** File ▸ Open Recent. */
async function listRecent(documents: Documents, menu: LiveMenu): Promise<void> {
  const files = await documents.recent();
  const names = toldApart(files);
  const recent = files.map(({ path }, at) => ({
    name: names[at]!,
    open: async (window: WindowId | undefined) => {
      if (window !== undefined) await documents.openGiven([path], window);
    },
  }));
  menu.update({ recent });
}

/** File ▸ Personal Templates. */
function listTemplates(templates: readonly TemplateEntry[], documents: Documents, menu: LiveMenu): void {
  const listed = templates.map(({ name, kind, path }) => ({
    name,
    kind,
    open: async (window: WindowId | undefined) => {
      if (window !== undefined) await documents.openGiven([path], window);
    },
  }));
  menu.update({ templates: listed });
}

const warmDecks = (decks: Decks, { application }: Shell): Promise<void> =>
  decks.warm(blankDocumentBytes('pptx', { languageTag: application.languageTag }));

/** One turn later, so that the window is painted first. */
function afterFirstWindow(duties: readonly Duty[]): void {
  setTimeout(() => void runDuties(duties)).unref();
}

async function followGraphics(graphics: Shell['graphics'], rendering: RenderingPolicy): Promise<void> {
  const found = await graphics.information();
  await rendering.update(found.features, async () => found);
  await rendering.settleGlRenderer(found.glRenderer);
}
