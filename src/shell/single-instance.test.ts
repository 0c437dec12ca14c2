/*
 * Checks how starts of the application compete for one folder: a claim answers either an object
 * that holds the folder, or undefined once the launch was handed to the holder. The tests share
 * the folder and run in turn, so each has to release its claim before the next begins.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Launch } from './shell.ts';
import { claimInstance } from './single-instance.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-claim-'));
const launchOf = (name: string): Launch => ({ arguments: [name], folder });

test('one start claims the folder, and what later ones are asked reaches it', async () => {
  const first = await claimInstance(folder, launchOf('a'));
  assert.ok(first);
  const taken: string[] = [];
  // Nobody has subscribed yet, so this launch must be kept until the handler below arrives.
  assert.equal(await claimInstance(folder, launchOf('early')), undefined);
  first.anotherLaunch(launch => taken.push(launch.arguments[0]));
  assert.equal(await claimInstance(folder, launchOf('later')), undefined);
  assert.deepEqual(taken, ['early', 'later']);
  first.release();
});

test('a start that comes while the application ends waits for that, and claims the folder itself', async () => {
  const ending = await claimInstance(folder, launchOf('a'));
  assert.ok(ending);
  ending.anotherLaunch(() => assert.fail('Nobody is there to take it.'));
  ending.leave();
  // Left unawaited: it can settle only after the release below, and the pause lets it meet the
  // claim while that is still held.
  const next = claimInstance(folder, launchOf('b'));
  await sleep(50);
  ending.release();
  (await next)!.release();
});

test('a start that was killed leaves the folder free', async () => {
  // Claims in a process of its own and kills it with a signal that can't be caught, so no cleanup
  // runs. `execFileSync` throws for a child that ends this way.
  const killed = `const { claimInstance } = await import(${JSON.stringify(join(import.meta.dirname, 'single-instance.ts'))});
    await claimInstance(${JSON.stringify(folder)}, { arguments: [], folder: '/' });
    process.kill(process.pid, 'SIGKILL');`;
  assert.throws(() =>
    execFileSync(process.execPath, ['--input-type=module', '-e', killed], { stdio: 'ignore' }),
  );
  const next = await claimInstance(folder, launchOf('b'));
  assert.ok(next);
  next.release();
});
