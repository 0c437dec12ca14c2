// Starts the application: opens its rooms, then the first windows.
import { join } from 'node:path';
import type { Agent } from '#main/agent/install-agent.ts';
import { installAutomation } from '#main/automation/install-automation.ts';
import type { Decks } from '#main/decks/install-decks.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import type { Documents } from '#main/documents/install-documents.ts';
import { externalLinks } from '#main/guards/external-security.ts';
import type { LiveMenu } from '#main/menu/live-menu.ts';
import { blankUrl, installAppProtocol } from '#main/pages/scheme/app-scheme.ts';
import { StartPictures } from '#main/pages/scheme/start-picture.ts';
import { carryPageStorage } from '#main/pages/storage/carry-storage.ts';
import type { RenderingPolicy } from '#main/start/rendering-policy.ts';
import { hardware, preparesInBackground } from '#main/start/start-policy.ts';
import { collectAllGarbage } from '#main/threads/collect-garbage.ts';
import { answerAudience } from '#main/windows/audience.ts';
import { WindowSessionStore } from '#main/windows/sessions.ts';
import { IPC } from '#shared/channels.ts';
import type { Launch, Shell } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { type Duty, runDuties } from './duties.ts';
import { type Ground, openGround, type Start } from './ground.ts';
import { launchFiles } from './launch-files.ts';
import type { Quitting } from './quitting.ts';
import { reportStart } from './report-start.ts';
import { openRooms, type Rooms } from './rooms.ts';
import { answerWindows } from './window-channels.ts';

/** Settles when the first windows can be used. */
export async function startApplication(start: Start): Promise<void> {
  const { shell, settings, rendering, built } = start;
  // From here on Quit and the signals go through `quitting`, whose `settle` answers true until
  // `endInOrder` puts the questions of agents and documents in its place.
  const grounds = openGround(shell, settings);
  const { ground, quitting, slots } = grounds;
  const { windows, workbench } = ground;
  const sessions = new WindowSessionStore(() => ground.dataFolder);
  const pictures = startPictures(start, ground, sessions);
  installAppProtocol(shell.schemes, join(built, 'pages'), pictures.drawnInto);
  const rooms = openRooms(start, grounds);
  // `windows` stands after the spread because `ground` has a field of that name: the shell's
  // windows replace the workbench's here.
  answerAudience({ ...ground, windows: shell.windows, displays: shell.displays });
  answerWindows({ ...ground, ...rooms, sessions, pictures, rendering });

  shell.application.beforeExit(() => sessions.drain());
  endInOrder(ground, { quitting, ...rooms });
  followWindows(ground, rooms.documents);
  if (start.testing) automate(start, ground, rooms.menu);

  // Awaited before the first window opens. What it answers is itself a function, which runs as a
  // duty once the windows are open, so that its failure is logged and the start goes on.
  const carried = await carryPageStorage(shell, blankUrl, join(ground.dataFolder, 'page-address'));
  await windows.openAgain(await slots.read());
  await runDuties([['Ending the move of small settings', carried]]);
  // Not awaited: the report waits for the window's gate and may poll for a tab, which would hold
  // back the files of the launch.
  if (process.env.KESTRO_MEASURE_START) void reportStart(shell.windows, workbench.ids()[0], windows);
  await openFiles(ground, rooms.documents, start.launch);
  afterFirstWindow(dutiesAfterStart(start, ground, rooms));
  // A repeated launch without arguments does nothing here. One that isn't repeated reaches
  // `openFiles` even with an empty list, which then just makes sure of a window.
  shell.application.anotherLaunch(launch => {
    if (!launch.repeated || launch.arguments.length) void openFiles(ground, rooms.documents, launch);
  });
}

/** A window that will show its Start screen opens with the picture that the last one left. */
function startPictures(
  { shell, settings, launch }: Start,
  { dataFolder, workbench }: Ground,
  sessions: WindowSessionStore,
): StartPictures {
  // Answers undefined when no picture fits the next opening: with two slots, or with one slot and
  // a launch that names `a.docx`. A launch with nothing but `--flag` has no paths, so one slot
  // then gets its language, appearance and session.
  return new StartPictures(join(dataFolder, 'start-picture.json'), async () => {
    const open = workbench.slots();
    if (open.length !== 1 || launchFiles(launch).paths.length) return undefined;
    // Read at the time of the call, whereas `runApplication` fixes the language for the whole run.
    // A language chosen meanwhile therefore counts here already.
    const language = settings.current.uiLocale ?? shell.application.languageTag;
    return { language, appearance: settings.current.appearance, session: await sessions.read(open[0]) };
  });
}

function followWindows({ shell, happened }: Ground, documents: Documents): void {
  shell.windows.focused(() => happened.windowFocused.emit());
  shell.windows.filesDropped(({ window, paths }) => void documents.openGiven(paths, window));
  const confirmExternal = externalLinks(shell.dialogs, shell.system);
  shell.windows.leaveAsked(({ address }) => void confirmExternal(address));
}

/** Lets a check press menu items and answer questions. */
function automate({ shell, answers }: Start, { messages, senders, windows }: Ground, menu: LiveMenu): void {
  installAutomation({
    shell,
    messages,
    answers,
    ensureWindow: () => windows.ensure(),
    clickMenu: ({ id }, window) => {
      // An id that the menu doesn't take goes out as a command instead, so a check can name either
      // kind in the same way.
      if (!menu.click(id, window)) senders.send(IPC.runCommand, { command: id });
    },
  });
}

/** Otherwise nobody would know why everything looks as on the first day. */
async function tellLostSettings({ shell, settings }: Start): Promise<void> {
  // `damaged` serves twice: as the sign that something was lost, and below as the path that the
  // message shows.
  if (!settings.damaged) return;
  await shell.dialogs.message(undefined, {
    kind: 'warning',
    message: tr('Your settings couldn’t be read, so that the usual ones are in place.'),
    detail: tr('The damaged file is kept: {path}', { path: settings.damaged }),
    buttons: [tr('OK')],
  });
}

/**
 * `runDuties` awaits these in turn, so a slow one delays those after it. The message about lost
 * settings is started with `void`, since it may stand until somebody answers. Where a condition
 * before `&&` is false, the duty ends at once without its work.
 */
const dutiesAfterStart = (
  start: Start,
  { happened }: Ground,
  { budgets, decks, documents, previews, templates, catalog, exports, agent }: Rooms,
): readonly Duty[] => [
  ['Telling of lost settings', () => void tellLostSettings(start)],
  ['Listing recent files', () => happened.recentChanged.settled()],
  ['Reading the graphics', () => followGraphics(start.shell.graphics, start.rendering)],
  ['Loading fonts', () => preparesInBackground(hardware()) && catalog.load()],
  // What nobody waits for stays out of the way of documents that open.
  ['Waiting for documents', () => documents.startupWork.whenIdle()],
  ['Warming up for presentations', () => budgets().prewarm && warmDecks(decks, documents, start.shell)],
  ['Listing templates', () => templates.refresh()],
  ['Sweeping interrupted writes', () => documents.afterStart()],
  ['Sweeping interrupted exports', () => exports.afterStart()],
  ['Dropping old pictures of slides', () => previews.afterStart()],
  ['Looking at projects', () => agent.afterStart()],
  ['Giving back what the start needed', collectAllGarbage],
];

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
  // Both events ask the same question. If the last window closes while an agent works and the
  // setting lets it go on, the application stays; when the work ends, it is asked again and quits,
  // except on macOS.
  happened.windowClosed.subscribe(quitWithLast);
  happened.workEnded.subscribe(quitWithLast);
  // Agents come first, and their refusal leaves the documents unasked. A false isn't remembered,
  // so the next Quit asks again; a true is kept by `Quitting`.
  quitting.settle = async () => (await agent.mayQuit()) && documents.mayQuit();
  quitting.worksUnseen = () => agent.worksUnseen();
  quitting.keepUnsaved = () => senders.send(IPC.sessionEnds, undefined);
  // After a confirmed quit the documents have been settled already, so that their windows close
  // without a second question.
  shell.windows.holdClose(window => quitting.isConfirmed || documents.mayCloseWindow(window));
  shell.application.beforeExit(() => agent.interruptAll());
  // An exit without a confirmed quit hasn't settled the documents, so they aren't told that they
  // ended.
  shell.application.beforeExit(() => {
    if (quitting.isConfirmed) documents.ended();
  });
}

/** Opens what a launch names in the window in front. */
async function openFiles({ shell, windows }: Ground, documents: Documents, launch: Launch): Promise<void> {
  // Comes before the look at the paths, so that a launch that names no file still has its window.
  const window = await windows.ensure();
  const { paths, unreadable } = launchFiles(launch);
  // The files wait for the window's gate, but this function doesn't wait for them: it settles
  // before the documents are open.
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
  // One presentation among the recent files is enough. The warming uses a blank one made in
  // memory, so that no file of the person's is touched.
  const recent = await documents.recent();
  if (recent.some(({ kind }) => kind === 'pptx'))
    await decks.warm(blankDocumentBytes('pptx', { languageTag: application.languageTag }));
}

/** One turn later, so that the window is painted first. */
function afterFirstWindow(duties: readonly Duty[]): void {
  // `unref` keeps the timer from holding a process that is otherwise done. No rejection of a duty
  // comes out of `runDuties`, which logs it.
  setTimeout(() => void runDuties(duties)).unref();
}

async function followGraphics(graphics: Shell['graphics'], rendering: RenderingPolicy): Promise<void> {
  const found = await graphics.information();
  // The policy gets a function that answers what was just found, so the graphics are asked once.
  // The renderer is settled after the update is through.
  await rendering.update(found.features, async () => found);
  await rendering.settleGlRenderer(found.glRenderer);
}
