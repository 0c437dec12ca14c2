// Wires the rooms of the main process, and opens the first windows.
import { join } from 'node:path';
import { type Agent, installAgent } from '#main/agent/install-agent.ts';
import { installAutomation } from '#main/automation/install-automation.ts';
import { answerOtherDecks } from '#main/decks/answer-other-decks.ts';
import { type Decks, installDecks } from '#main/decks/install-decks.ts';
import { installDevice } from '#main/device/install-device.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import { type Documents, installDocuments } from '#main/documents/install-documents.ts';
import { followWorkbookMemory } from '#main/documents/opening/workbook-memory.ts';
import { DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import { installExport } from '#main/export/install-export.ts';
import { installSending } from '#main/export/sending/install-sending.ts';
import { sendFile } from '#main/export/sending/send-file.ts';
import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import { userNameOf } from '#main/files/stores/user-name.ts';
import { installFonts } from '#main/fonts/install.ts';
import { externalLinks } from '#main/guards/external-security.ts';
import { officeThreads } from '#main/office/office-threads.ts';
import { installPictures } from '#main/pages/pictures/install-pictures.ts';
import { blankUrl, installAppProtocol } from '#main/pages/scheme/app-scheme.ts';
import { StartPictures } from '#main/pages/scheme/start-picture.ts';
import { carryPageStorage } from '#main/pages/storage/carry-storage.ts';
import { compareDecks } from '#main/previews/draw-slides.ts';
import { installPreviews } from '#main/previews/install-previews.ts';
import { installSpelling } from '#main/spelling/install-spelling.ts';
import type { RenderingPolicy } from '#main/start/rendering-policy.ts';
import { hardware, preparesInBackground } from '#main/start/start-policy.ts';
import { installTemplates } from '#main/templates/install-templates.ts';
import { collectAllGarbage } from '#main/threads/collect-garbage.ts';
import { installUpdates } from '#main/updates/install-updates.ts';
import { answerAudience } from '#main/windows/audience.ts';
import { WindowSessionStore } from '#main/windows/sessions.ts';
import { deckProperties } from '#pptx/properties/deck-properties.ts';
import { IPC } from '#shared/channels.ts';
import type { AheadAnswer } from '#shell/dialogs/answered-ahead.ts';
import type { Launch, Shell } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { type Duty, runDuties } from './duties.ts';
import { type Ground, openGround } from './ground.ts';
import { installMenu } from './install-menu.ts';
import { launchFiles } from './launch-files.ts';
import type { Quitting } from './quitting.ts';
import { reportStart } from './report-start.ts';
import { answerWindows } from './window-channels.ts';

export interface Start {
  readonly shell: Shell;
  readonly launch: Launch;
  readonly settings: SettingsFile;
  readonly rendering: RenderingPolicy;
  /** The folder of the built application. */
  readonly built: string;
  /** Answers to questions, which an automated check gives ahead. */
  readonly answers: AheadAnswer[];
  readonly testing: boolean;
}

/** Settles when the first windows can be used. */
export async function startApplication(start: Start): Promise<void> {
  const { shell, settings, rendering, built } = start;
  const { ground, menuStates, quitting, slots } = openGround(shell, settings);
  const { dataFolder, messages, senders, workbench, windows, happened } = ground;
  const sessions = new WindowSessionStore(() => dataFolder);
  const pictures = new StartPictures(join(dataFolder, 'start-picture.json'), async () => {
    const open = workbench.slots();
    if (open.length !== 1 || launchFiles(start.launch).paths.length) return undefined;
    const language = settings.current.uiLocale ?? shell.application.languageTag;
    return { language, appearance: settings.current.appearance, session: await sessions.read(open[0]) };
  });
  installAppProtocol(shell.schemes, join(built, 'pages'), pictures.drawnInto);

  // From the ground up: a room is given those above it, and tells the others through `happened`.
  const device = installDevice({
    ...ground,
    memory: shell.memory,
    windows: () => workbench.ids(),
    softwareRendering: rendering.softwareRendering,
  });
  const { currentBudgets: budgets } = device;
  followWorkbookMemory(device.workbookMemory);
  const registry = new DocumentRegistry();
  const userName = () => userNameOf(settings);
  const decks = installDecks({ ...ground, registry, userName, budgets, releaseMemory: device.releasePages });
  const applyDeckEdits = decks.applyEdits;
  const documents = installDocuments({
    ...ground,
    registry,
    userName,
    region: () => settings.current.region ?? shell.application.languageTag,
    applyDeckEdits,
    admission: device.admission,
    tabWindows: windows,
  });
  const previews = installPreviews(shell.schemes, dataFolder);
  answerOtherDecks({
    ...ground,
    dialogs: shell.dialogs,
    unlock: documents.unlock,
    pictures: previews.pictures,
    slidesOf: decks.slidesOf,
    compare: compareDecks,
  });
  const templatesFolder = join(shell.application.folder('documents'), 'Templates');
  const firstSlide = (path: string) => previews.address(path);
  const templates = installTemplates({ ...ground, documents, folder: templatesFolder, firstSlide });
  const mayFetch = () => settings.current.fetchFonts;
  const { catalog, threadFonts } = installFonts({ ...ground, schemes: shell.schemes, mayFetch });
  officeThreads.findFonts = families => threadFonts.filesFor(families);
  const mailing = { system: shell.system, folder: join(dataFolder, 'sent-copies') };
  installExport({
    ...ground,
    budgets,
    fonts: catalog,
    isOpen: path => registry.byPath(path) !== undefined,
    fileOf: docId => registry.get(docId)?.filePath,
    given: paths => documents.consent.given(paths),
    propertiesOf: docId => {
      const document = registry.get(docId);
      return document && deckProperties(document.bytes);
    },
    mail: file => sendFile(mailing, { ...file, via: 'mail' }),
  });
  const { uploads } = documents;
  installPictures(messages, uploads.parts);
  installSpelling(ground);
  installSending({
    ...mailing,
    messages,
    uploads,
    applyDeckEdits,
    document: docId => registry.get(docId),
    ownerOf: docId => workbench.ownerOf(docId),
  });
  const agent = installAgent({
    ...ground,
    documents,
    previews,
    templatesFolder,
    built,
    testing: start.testing,
  });
  const checkForUpdates = installUpdates({ ...ground, application: shell.application, built });
  const menu = installMenu(ground, { documents, templates, menuStates, checkForUpdates });
  answerAudience({ ...ground, windows: shell.windows, displays: shell.displays });
  answerWindows({ ...ground, sessions, pictures, rendering, menu, budgets, memoryMb: device.memoryMb });

  shell.application.beforeExit(() => sessions.drain());
  endInOrder(ground, { quitting, documents, agent });
  shell.windows.focused(() => happened.windowFocused.emit());
  shell.windows.filesDropped(({ window, paths }) => void documents.openGiven(paths, window));
  const confirmExternal = externalLinks(shell.dialogs, shell.system);
  shell.windows.leaveAsked(({ address }) => void confirmExternal(address));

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

  // Widths of panes and the like are no reason not to start.
  await runDuties([
    [
      'Keeping small settings',
      () => carryPageStorage(shell.windows, blankUrl, join(dataFolder, 'page-address')),
    ],
  ]);
  for (const slot of await slots.read()) await windows.open(slot);
  if (process.env.KESTRO_MEASURE_START) void reportStart(shell.windows, workbench.ids()[0], windows);
  await openFiles(ground, documents, start.launch);
  afterFirstWindow([
    ['Listing recent files', () => happened.recentChanged.settled()],
    ['Reading the graphics', () => followGraphics(shell.graphics, rendering)],
    ['Loading fonts', () => preparesInBackground(hardware()) && catalog.load()],
    // What nobody waits for stays out of the way of documents that open.
    ['Waiting for documents', () => documents.startupWork.whenIdle()],
    ['Warming up for presentations', () => budgets().prewarm && warmDecks(decks, documents, shell)],
    ['Listing templates', () => templates.refresh()],
    ['Sweeping interrupted writes', () => documents.afterStart()],
    ['Dropping old pictures of slides', () => previews.afterStart()],
    ['Looking at projects', () => agent.afterStart()],
    ['Giving back what the start needed', collectAllGarbage],
  ]);
  shell.application.anotherLaunch(launch => {
    if (!launch.repeated || launch.arguments.length) void openFiles(ground, documents, launch);
  });
}

interface Ending {
  readonly quitting: Quitting;
  readonly documents: Documents;
  readonly agent: Agent;
}

/** Unsaved work and running agents are asked about, and nothing is lost with the last window. */
function endInOrder({ shell, windows, senders, happened }: Ground, ending: Ending): void {
  const { quitting, documents, agent } = ending;
  const quitWithLast = () => {
    if (windows.areAllClosed) void quitting.lastWindowClosed();
  };
  happened.windowClosed.subscribe(quitWithLast);
  happened.workEnded.subscribe(quitWithLast);
  quitting.settle = async () => (await agent.mayQuit()) && documents.mayQuit();
  quitting.worksUnseen = () => agent.worksUnseen();
  quitting.keepUnsaved = () => senders.send(IPC.sessionEnds, undefined);
  shell.windows.holdClose(window => quitting.isConfirmed || documents.mayCloseWindow(window));
  shell.application.beforeExit(() => agent.interruptAll());
  shell.application.beforeExit(() => {
    if (quitting.isConfirmed) documents.ended();
  });
}

/** Opens what a launch names in the window in front. */
async function openFiles({ shell, windows }: Ground, documents: Documents, launch: Launch): Promise<void> {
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
}

/** Who doesn't open presentations needn't pay with the memory. */
async function warmDecks(decks: Decks, documents: Documents, { application }: Shell): Promise<void> {
  const recent = await documents.recent();
  if (recent.some(({ kind }) => kind === 'pptx'))
    await decks.warm(blankDocumentBytes('pptx', { languageTag: application.languageTag }));
}

/** One turn later, so that the window is painted first. */
function afterFirstWindow(duties: readonly Duty[]): void {
  setTimeout(() => void runDuties(duties)).unref();
}

async function followGraphics(graphics: Shell['graphics'], rendering: RenderingPolicy): Promise<void> {
  const found = await graphics.information();
  await rendering.update(found.features, async () => found);
  await rendering.settleGlRenderer(found.glRenderer);
}
