// Gives the engines of a thread the deflate, the checksums and the workers that Node.js has natively.
import { Worker } from 'node:worker_threads';
import { constants, crc32, deflateRawSync, inflateRawSync } from 'node:zlib';
import { inflateSync } from 'fflate';
import { type Codecs, chunkLevel, setCodecs } from '#core/bytes/codecs.ts';
import { type StreamWorker, setStreamWorkers } from '#core/stream-workers/pool.ts';

const native: Codecs = {
  inflate(data, size, dictionary) {
    if (size === 0) return new Uint8Array();
    try {
      return viewOf(
        inflateRawSync(data, { maxOutputLength: size, chunkSize: Math.max(size, 64), dictionary }),
      );
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ERR_BUFFER_TOO_LARGE') throw error;
      // Data that holds more than its entry says is cut there.
      return inflateSync(data, { out: new Uint8Array(size), dictionary });
    }
  },
  deflate: bytes => viewOf(deflateRawSync(bytes)),
  deflateChunk(bytes, before) {
    const dictionary = before.length > 0 ? before : undefined;
    const finishFlush = constants.Z_SYNC_FLUSH;
    return viewOf(deflateRawSync(bytes, { level: chunkLevel, dictionary, finishFlush }));
  },
  crc32,
  equal: (a, b) => Buffer.compare(a, b) === 0,
};

function viewOf(buffer: Buffer): Uint8Array {
  return new Uint8Array(buffer.buffer, buffer.byteOffset, buffer.length);
}

/** Every thread that opens or saves documents calls this once, before it does. */
export function registerNativeCodecs(): void {
  setCodecs(native);
  setStreamWorkers(startThread);
}

/** The worker's script is a page's; these lines give it the names that a page's worker has. */
const pageNames = `const { parentPort } = require('node:worker_threads');
globalThis.postMessage = (message, transfer) => parentPort.postMessage(message, transfer);
parentPort.on('message', data => onmessage({ data }));
var onmessage;
`;

function startThread(source: string): StreamWorker {
  const thread = new Worker(`${pageNames}${source.replace("'use strict';", '')}`, { eval: true });
  const worker: StreamWorker = {
    onmessage: null,
    onerror: null,
    postMessage(message, transfer) {
      thread.ref();
      thread.postMessage(message, transfer as ArrayBuffer[]);
    },
    terminate: () => void thread.terminate(),
  };
  thread.on('message', data => {
    // An idle thread doesn't keep the program alive.
    thread.unref();
    worker.onmessage?.({ data });
  });
  thread.on('error', () => worker.onerror?.({}));
  return worker;
}
