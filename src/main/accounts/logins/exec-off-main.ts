// Runs small programs on a thread of their own, which ends when nobody needs it.
import type { Worker } from 'node:worker_threads';
import { startThread } from '#main/threads/thread-file.ts';

export interface ExecRequest {
  readonly id: number;
  readonly file: string;
  readonly args: readonly string[];
  readonly options: { readonly env?: Readonly<Record<string, string>>; readonly timeout?: number };
}

export interface ExecReply {
  readonly id: number;
  readonly stdout: string;
  /** Why it failed: it ended with a code, took too long, or isn't there. */
  readonly error?: string;
}

type Answer = Omit<ExecReply, 'id'>;

const idleMs = 10_000;
let thread: Worker | undefined;
let idle: NodeJS.Timeout | undefined;
let last = 0;
const pending = new Map<number, (answer: Answer) => void>();

/** Never fails. */
export function execFileOffMain(
  file: string,
  args: readonly string[],
  options: ExecRequest['options'] = {},
): Promise<Answer> {
  // Stops the countdown first, so that the thread isn't ended under the new request.
  clearTimeout(idle);
  thread ??= started();
  // Programs may finish in any order, so replies find their callers by this number.
  const id = ++last;
  return new Promise(answered => {
    pending.set(id, answered);
    thread!.postMessage({ id, file, args, options } satisfies ExecRequest);
  });
}

function started(): Worker {
  const own = startThread(new URL('./exec-file.thread.ts', import.meta.url));
  // A waiting thread must not keep the process alive.
  own.unref();
  own.on('message', ({ id, ...answer }: ExecReply) => {
    pending.get(id)?.(answer);
    pending.delete(id);
    if (pending.size > 0) return;
    clearTimeout(idle);
    idle = setTimeout(() => {
      // Let go before it is terminated, so a call in between starts a new thread and the later
      // exit event finds nothing to do.
      if (pending.size === 0 && thread === own) ended(own, '');
      void own.terminate();
    }, idleMs).unref();
  });
  own.on('error', error => ended(own, error.message));
  own.on('exit', () => ended(own, 'The check thread ended.'));
  return own;
}

function ended(own: Worker, error: string): void {
  // A late event of an old thread must not fail the requests of its successor. It also makes the
  // exit that follows an error harmless. Those still waiting get an empty output and the error,
  // never a rejection.
  if (thread !== own) return;
  thread = undefined;
  for (const answered of pending.values()) answered({ stdout: '', error });
  pending.clear();
}
