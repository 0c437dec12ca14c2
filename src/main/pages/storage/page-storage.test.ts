/*
 * Two halves of the move are tested: the scripts that read and write a page's storage, run in a
 * bare context with a simple `localStorage`, and `carryPageStorage`, run against a desktop that
 * lists its steps in order. The record file is real, since it is what one launch tells the next.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { runInNewContext } from 'node:vm';
import type { WindowRequest } from '#shell/shell.ts';
import { testFolder } from '#test-support/test-folder.ts';
import { carryPageStorage } from './carry-storage.ts';
import { parseStorageEntries, readStorageScript, writeStorageScript } from './page-storage.ts';

test('entries move to another page once, and what is newer there stays', () => {
  const stored = new Map([['kept', 'new']]);
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  };
  // The text holds characters that could end a string, a script or a line when written into code,
  // and the empty one must not pass for a missing entry.
  const old = { kept: 'old', text: '`</script>\u2028', empty: '' };
  const entries = parseStorageEntries(runInNewContext(readStorageScript, { localStorage: old }));
  const script = writeStorageScript([...entries, ['bad', 7]]);
  // The script counts what it stores: `text` and `empty`. `kept` is there already and 7 is no
  // text, so a second run stores nothing.
  assert.equal(runInNewContext(script, { localStorage }), 2);
  assert.equal(runInNewContext(script, { localStorage }), 0);
  assert.deepEqual(Object.fromEntries(stored), { ...old, kept: 'new' });
});

test('only pairs of texts count as entries', () => {
  // One part, three parts, a number among them or no list at all: only the first entry is left.
  assert.deepEqual(parseStorageEntries('[["a","b"],["c"],7,["d",1],["e","f","g"]]'), [['a', 'b']]);
  for (const other of ['{}', 'no', undefined, 7]) assert.deepEqual(parseStorageEntries(other), []);
});

/** A desktop that notes what the move asks of it. */
function desktop(load: (address: string) => Promise<void> = async () => {}) {
  const steps: string[] = [];
  const windows = {
    open: async ({ address, made }: WindowRequest) => {
      steps.push(`open ${address}`);
      // The window is made known before its page loads, so it can be closed even if the load never
      // ends.
      made?.(7);
      await load(address);
      return 7;
    },
    load: async (_: number, address: string) => void steps.push(`load ${address}`),
    // Reading gives one entry; other code is noted as a step.
    run: async (_: number, code: string) => (code === readStorageScript ? '[["a","b"]]' : steps.push(code)),
    destroy: async (id: number) => void steps.push(`close ${id}`),
  };
  const schemes = { handle: (scheme: string) => void steps.push(`serve ${scheme}`) };
  return { steps, windows, schemes };
}

const folder = testFolder('page-storage');
const now = 'app://pages/blank';
/**
 * The new address has to be loaded before writing, as storage belongs to the page that is shown.
 */
const moved = [`load ${now}`, writeStorageScript([['a', 'b']])];

/**
 * Each record with the steps it leads to. Only another scheme has to be served first.
 */
const addresses: Readonly<Record<string, readonly string[]>> = {
  [now]: [],
  'app://old/blank': ['open app://old/blank', ...moved],
  'former://pages/blank': ['serve former', 'open former://pages/blank', ...moved],
  // Cut short, or never an address.
  'app:': [],
  '': [],
};
for (const [index, [before, expected]] of Object.entries(addresses).entries())
  test(`the application starts after “${before}”, and what that address holds moves along once`, async () => {
    const record = join(folder, `address-${index}`);
    writeFileSync(record, before);
    const shell = desktop();
    const end = await carryPageStorage(shell, now, record);
    // The window stays for now: the browser would end with it.
    assert.deepEqual(shell.steps, expected);
    // With nothing opened there is no window to close.
    await end();
    assert.deepEqual(shell.steps, expected.length ? [...expected, 'close 7'] : []);
    // The record now names the current address, so the next launch opens nothing.
    const again = desktop();
    await carryPageStorage(again, now, record);
    assert.deepEqual(again.steps, []);
  });

test('an old address that never answers holds the start back for a moment only', async () => {
  const record = join(folder, 'silent');
  writeFileSync(record, 'app://old/blank');
  // The load never settles, so only the limit of 1 ms below ends the wait.
  const shell = desktop(() => new Promise(() => {}));
  const end = await carryPageStorage(shell, now, record, 1);
  await end();
  assert.deepEqual(shell.steps, ['open app://old/blank', 'close 7']);
  // Recorded although nothing moved, so the next start doesn't wait for the old address again.
  assert.equal(readFileSync(record, 'utf8'), now);
});
