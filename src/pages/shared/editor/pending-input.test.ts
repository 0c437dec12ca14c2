import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { PendingInput } from './pending-input.ts';

test('what is typed behind something awaited comes behind it, also where that waited itself', async () => {
  const pending = new PendingInput();
  const done: string[] = [];
  const type = (key: string) => pending.holds(() => done.push(key)) || done.push(key);
  type('a');
  const pasted = pending.bring(sleep(20), () => done.push('paste'));
  // A command behind the paste, which asks for a text when it is its turn.
  void pending.after(() => pending.bring(sleep(20), () => done.push('sum')));
  type('Enter');
  // One that has to hear something first, and asks for a text then.
  void pending.bring(sleep(20), () => void pending.bring(sleep(20), () => done.push('mean')));
  type('Tab');
  type('b');
  await pasted;
  type('c');
  while (pending.settled) await pending.settled;
  type('d');
  assert.deepEqual(done, ['a', 'paste', 'sum', 'Enter', 'mean', 'Tab', 'b', 'c', 'd']);
});
