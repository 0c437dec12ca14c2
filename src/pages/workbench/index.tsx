// The workbench page: asks what the window starts with, then draws it.
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { kestro } from '#bridge/kestro.ts';
import { followPictureShare } from '#pages/shared/pictures/picture-share.ts';
import { followSettings } from '#pages/shared/settings/settings.ts';
import { keepWorkerReady } from '#pages/sheet/link/ready-worker.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tellMemory } from '#types/memory.ts';
import { holdBackCrowdedPaste } from './frame/keys/crowded-clipboard.ts';
import { loadLaterParts } from './frame/loaded-later.ts';
import { WorkbenchWindow } from './frame/window.tsx';
import { carryOutEarlyChoices } from './start/early-choices.ts';
import { keepStartPicture } from './start/start-picture.ts';
import { Workbench } from './state/workbench.ts';

/** One of them may lie on a drive that doesn't answer. */
const longestWaitMs = 200;
/** After a start, the machine has other things to do first. */
const restMs = 3000;

// The recent files are there from the first frame on: the picture that it replaces shows them too.
const recentFiles = kestro()
  .request(IPC.recentDocuments, undefined)
  .catch(() => undefined);
const start = await kestro().request(IPC.windowStart, undefined);
const recent = await Promise.race([
  recentFiles,
  new Promise<undefined>(tooLate => setTimeout(tooLate, longestWaitMs)),
]);
tellMemory(start.memoryMb / 1024);
followPictureShare(start.budgets);
followSettings(start.settings);
const workbench = new Workbench();
// Work for which nobody waits still tells why it couldn't be done.
addEventListener('unhandledrejection', event => {
  if (!(event.reason instanceof UserFacingError)) return;
  event.preventDefault();
  void workbench.questions.showError(event.reason);
});
const window = createRoot(document.body);
// The main process hears that the window can be used only when all is there that can be chosen.
flushSync(() => window.render(<WorkbenchWindow workbench={workbench} start={start} recent={recent} />));
document.getElementById('start-picture')?.remove();
document.body.ariaBusy = null;
workbench.start(start.session);
carryOutEarlyChoices();
requestAnimationFrame(() =>
  setTimeout(async () => {
    await loadLaterParts();
    keepStartPicture(workbench);
    holdBackCrowdedPaste(message => workbench.questions.notify(message));
    setTimeout(keepWorkerReady, restMs);
  }),
);
