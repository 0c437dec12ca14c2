// The workbench page: asks what the window starts with, then draws it.
import { createRoot } from 'react-dom/client';
import { kestro } from '#bridge/kestro.ts';
import { IPC } from '#shared/channels.ts';
import { WorkbenchWindow } from './frame/window.tsx';
import { Workbench } from './state/workbench.ts';

const start = await kestro().request(IPC.windowStart, undefined);
const workbench = new Workbench(start.appearance);
createRoot(document.body).render(<WorkbenchWindow workbench={workbench} start={start} />);
workbench.start(start.session);
