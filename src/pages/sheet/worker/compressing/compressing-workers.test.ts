import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type CompressingWorker, compressingWorkers } from './compressing-workers.ts';

/**
 * New arrays for each job, since their buffers are handed over with the message.
 */
const job = () => ({ content: new Uint8Array(3), before: new Uint8Array() });

test('few workers take turns, and one that failed is not asked again', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  let started = 0;
  let running = 0;
  let fails = false;
  const start = () => {
    started++;
    running++;
    const worker: CompressingWorker = {
      onmessage: null,
      onerror: null,
      terminate: () => void running--,
      // Answers come after `postMessage` has returned, and `fails` is read only then.
      postMessage: () =>
        queueMicrotask(() => {
          if (fails)
            worker.onerror!.call(worker as Worker, new Event('error', { cancelable: true }) as ErrorEvent);
          else
            worker.onmessage!.call(
              worker as Worker,
              { data: { data: new Uint8Array(1), crc: 7 } } as MessageEvent,
            );
        }),
    };
    return worker;
  };
  const helper = compressingWorkers(start);
  const results = await Promise.all(Array.from({ length: 9 }, () => helper.compress(job())));
  // Nine jobs are more than the four lanes there can be at most, so workers must be used again.
  assert.deepEqual([results.length, results[8]!.crc, started], [9, 7, helper.lanes]);
  fails = true;
  await assert.rejects(helper.compress(job()));
  // The failed worker ended itself; the others still wait idle.
  assert.equal(running, helper.lanes - 1);
  fails = false;
  assert.equal((await helper.compress(job())).crc, 7);
  // Well past the ten idle seconds.
  t.mock.timers.tick(60_000);
  assert.equal(running, 0);
});
