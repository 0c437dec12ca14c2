// Ends a thread in good order: it collects its garbage and exits by itself, so that its memory goes back.
import { flushCompileCache } from 'node:module';
import type { MessagePort, Worker } from 'node:worker_threads';
import { collectAllGarbage } from './collect-garbage.ts';

const RETIRE_TIMEOUT_MS = 2000;
const RETIRE_THREAD = { kestro: 'retire-thread' } as const;

/** A thread's own handler passes this message over. */
export const isRetireRequest = (message: unknown): boolean =>
  (message as Partial<typeof RETIRE_THREAD> | null)?.kestro === RETIRE_THREAD.kestro;

/** For the thread: ends it when the main process asks for that. */
export function exitWhenRetired(port: MessagePort): void {
  port.on('message', message => {
    if (!isRetireRequest(message)) return;
    collectAllGarbage();
    flushCompileCache();
    process.exit(0);
  });
}

type Retired = Pick<Worker, 'threadId' | 'postMessage' | 'terminate' | 'once' | 'off'>;

/** Settles once the thread has stopped, and never fails. */
export async function retireThread(
  thread: Retired,
  { timeoutMs = RETIRE_TIMEOUT_MS, enabled = true } = {},
): Promise<void> {
  if (thread.threadId < 0) return;
  if (enabled && (await exitsWithin(thread, timeoutMs))) return;
  await thread.terminate().catch(() => undefined);
}

function exitsWithin(thread: Retired, timeoutMs: number): Promise<boolean> {
  return new Promise(settled => {
    const settle = (exited: boolean) => {
      clearTimeout(tooLate);
      thread.off('exit', exits);
      settled(exited);
    };
    const exits = () => settle(true);
    const tooLate = setTimeout(() => settle(false), timeoutMs).unref();
    thread.once('exit', exits);
    try {
      thread.postMessage(RETIRE_THREAD);
    } catch {
      settle(false);
    }
  });
}
