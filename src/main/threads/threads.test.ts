/*
 * Runs real worker threads, an idle timer with faked measurements, and a few save sizes against
 * the limits of the modules here. The thread test tells by the exit code who ended a thread, the
 * timer test by counting calls of a fake `collect`. The timer test is one sequence: what was noted
 * and the footprint carry over from step to step.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import { createIdleGc } from './idle-collection.ts';
import { isSmallBudget } from './memory-budget.ts';
import { retireThread } from './retire.ts';
import { shouldReleaseSaveMemory } from './save-memory.ts';

const gib = 1024 ** 3;
const mib = 1024 ** 2;

const exited = async (thread: Worker) => thread.threadId < 0;
const threadOf = async (code: string) => {
  const thread = new Worker(code, { eval: true });
  await new Promise(online => thread.once('message', online));
  return thread;
};

test('a thread ends itself when asked, and is ended when it doesn’t listen', async () => {
  const retire = new URL('./retire.ts', import.meta.url).href;
  const willing = await threadOf(`
    const { parentPort } = require('node:worker_threads');
    import(${JSON.stringify(retire)}).then(({ exitWhenRetired }) => {
      exitWhenRetired(parentPort);
      parentPort.postMessage('ready');
    });`);
  const codes: number[] = [];
  willing.on('exit', code => codes.push(code));
  await retireThread(willing, { timeoutMs: 20_000 });
  // `process.exit(0)` inside the thread gives 0, where `terminate` would give 1.
  assert.deepEqual(codes, [0]);

  const deaf = await threadOf(`
    const { parentPort } = require('node:worker_threads');
    parentPort.on('message', () => {});
    parentPort.postMessage('ready');`);
  await retireThread(deaf, { timeoutMs: 20 });
  assert.ok(await exited(deaf));
  await retireThread(deaf);
});

test('garbage is collected after enough work, in the first quiet moment', async () => {
  let collected = 0;
  let busy = true;
  let footprint = 0;
  const gc = createIdleGc({
    delayMs: 5,
    isBusy: () => busy,
    collect: () => collected++,
    footprint: () => footprint,
  });
  const quiet = () => sleep(40);
  for (let note = 0; note < 3; note++) gc.note(10 * mib);
  // Counts as zero. Were it subtracted, the next 10 MiB would not reach 32.
  gc.note(-50 * mib);
  await quiet();
  assert.equal(collected, 0);
  gc.note(10 * mib);
  await quiet();
  assert.equal(collected, 0, 'not while it works');
  // No new note is needed, as the timer has kept re-arming itself.
  busy = false;
  await quiet();
  assert.equal(collected, 1);
  footprint = 48 * mib;
  gc.note(0);
  await quiet();
  assert.equal(collected, 2, 'the heap grew');
  // The last collection made 48 MiB the new baseline and emptied the count, so 1 MiB reaches
  // neither limit.
  gc.note(mib);
  await quiet();
  assert.equal(collected, 2);
});

test('a large save gives memory back first, on small devices only', () => {
  assert.deepEqual([0, 4 * gib, 4 * gib + 1].map(isSmallBudget), [false, true, false]);
  const picture = { media: [new Uint8Array(3 * mib)] };
  // 30 + 3 makes 33 MiB, past the limit of 32. The picture given twice counts once, so 28 + 3
  // stays at 31. The string's 16 Mi characters count two bytes each, exactly 32.
  for (const [base, operations, memory, expected] of [
    [30 * mib, [picture], 4 * gib, true],
    [30 * mib, [picture], 8 * gib, false],
    [28 * mib, [picture, picture], 4 * gib, false],
    [0, ['x'.repeat(16 * mib)], 4 * gib, true],
  ] as const)
    assert.equal(shouldReleaseSaveMemory(base, operations, memory), expected);
});
