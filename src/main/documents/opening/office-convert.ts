// Starts the thread on which damaged workbooks are repaired: the main thread never waits for it.
import { startThread } from '#main/threads/thread-file.ts';
import type { Repaired } from './repair-workbook.ts';

export interface ConvertRequest {
  readonly ask: 'repair';
  readonly bytes: Uint8Array;
}

export interface ConvertReply {
  readonly repair?: Repaired | undefined;
}

/** What can be read of a damaged workbook; nothing when nothing that opens could be. */
export const repairXlsxOffThread = async (bytes: Uint8Array): Promise<Repaired | undefined> =>
  (await onThread({ ask: 'repair', bytes })).repair;

/** Each thread serves one request. Fails when it dies over it. */
async function onThread(request: ConvertRequest): Promise<ConvertReply> {
  const worker = startThread(new URL('./office-convert.thread.ts', import.meta.url));
  try {
    return await new Promise((reply, fail) => {
      worker.once('message', reply);
      worker.once('error', fail);
      worker.once('exit', code => fail(new Error(`The conversion stopped (${code}).`)));
      worker.postMessage(request);
    });
  } finally {
    void worker.terminate();
  }
}
