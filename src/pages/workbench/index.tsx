// The workbench page: asks what the window starts with, then draws it.

import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { kestro } from '#bridge/kestro.ts';
import { IPC } from '#shared/channels.ts';
import { loadLaterParts } from './frame/loaded-later.ts';
import { WorkbenchWindow } from './frame/window.tsx';
import { Workbench } from './state/workbench.ts';

const start = await kestro().request(IPC.windowStart, undefined);
const workbench = new Workbench(start.appearance);
const window = createRoot(document.body);
// The main process hears that the window can be used only when all is there that can be chosen.
flushSync(() => window.render(<WorkbenchWindow workbench={workbench} start={start} />));
workbench.start(start.session);
requestAnimationFrame(() => setTimeout(() => void loadLaterParts()));
