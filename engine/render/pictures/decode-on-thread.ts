// Decoders of pictures that take long, each run on a thread of its own: it takes whatever a damaged picture does to them.
import { Worker } from 'node:worker_threads';
import { threadFile } from '#render/threads/thread-file.ts';

const mostMs = 60_000;

/** One at a time, for their memory. */
let last: Promise<unknown> = Promise.resolve();

/** What the `NAME.thread.ts` at that address posts about the picture. Fails for a damaged one. */
export function decodedOnThread<Result>(source: URL, bytes: Uint8Array): Promise<Result> {
  const decoded = last.then(() => decode<Result>(source, bytes));
  last = decoded.catch(() => undefined);
  return decoded;
}

async function decode<Result>(source: URL, bytes: Uint8Array): Promise<Result> {
  const thread = new Worker(threadFile(source), { workerData: bytes });
  const tooLong = setTimeout(() => thread.terminate(), mostMs);
  try {
    return await new Promise<Result>((answered, fail) => {
      thread.once('message', answered);
      thread.once('error', fail);
      thread.once('exit', () => fail(new Error('The picture can’t be decoded')));
    });
  } finally {
    clearTimeout(tooLong);
    void thread.terminate();
  }
}
