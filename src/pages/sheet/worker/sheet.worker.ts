// The worker of one open workbook.
import type { ToWorker } from '#pages/sheet/link/messages.ts';
import { SessionHost } from './session/session-host.ts';

// The page's types describe a window; a worker posts without naming an origin.
const scope = globalThis as unknown as {
  postMessage(message: unknown, moved?: Transferable[]): void;
  onmessage: (event: MessageEvent<ToWorker>) => void;
};
const host = new SessionHost((message, moved = []) => scope.postMessage(message, moved));
scope.onmessage = ({ data }) => host.take(data);
