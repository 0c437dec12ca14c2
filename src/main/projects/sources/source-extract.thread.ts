// Reads the text of source files, one at a time: a file that takes for ever or all memory ends this thread alone.
import { readFile } from 'node:fs/promises';
import { parentPort } from 'node:worker_threads';
import { extractSegments } from './segments.ts';

const port = parentPort!;

port.on('message', async ({ id, path }: { readonly id: number; readonly path: string }) => {
  try {
    const bytes = await readFile(path).catch((error: Error) => {
      throw Object.assign(new Error(error.message), { transient: true });
    });
    port.postMessage({ id, segments: await extractSegments(path, bytes) });
  } catch (error) {
    const { message, transient } = error as Error & { readonly transient?: true };
    port.postMessage({ id, error: message, ...(transient && { transient }) });
  }
});
port.postMessage({ ready: true });
