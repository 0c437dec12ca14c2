// Starts the thread on which damaged workbooks are repaired: the main thread never waits for it.
import { dirname, join } from 'node:path';
import { Worker } from 'node:worker_threads';
import type { Repaired } from './repair-workbook.ts';

export interface ConvertRequest {
  readonly ask: 'repair';
  readonly bytes: Uint8Array;
}

export interface ConvertReply {
  readonly repair?: Repaired | undefined;
}

/** The application runs from bundles beside each other, tests and tools from the sources. */
function threadFile(): string | URL {
  const isSource = import.meta.filename.endsWith('.ts');
  return isSource
    ? new URL('./office-convert.thread.ts', import.meta.url)
    : join(dirname(process.argv[1]!), 'office-convert.js');
}

/** What can be read of a damaged workbook; nothing when nothing that opens could be. */
export const repairXlsxOffThread = async (bytes: Uint8Array): Promise<Repaired | undefined> =>
  (await onThread({ ask: 'repair', bytes })).repair;

/** Each thread serves one request. Fails when it dies over it. */
async function onThread(request: ConvertRequest): Promise<ConvertReply> {
  const worker = new Worker(threadFile());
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
