import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { runInNewContext } from 'node:vm';
import { carryPageStorage } from './carry-storage.ts';
import { parseStorageEntries, readStorageScript, writeStorageScript } from './page-storage.ts';

test('entries move to another page once, and what is newer there stays', () => {
  const stored = new Map([['kept', 'new']]);
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  };
  const old = { kept: 'old', text: '`</script>\u2028', empty: '' };
  const entries = parseStorageEntries(runInNewContext(readStorageScript, { localStorage: old }));
  const script = writeStorageScript([...entries, ['bad', 7]]);
  assert.equal(runInNewContext(script, { localStorage }), 2);
  assert.equal(runInNewContext(script, { localStorage }), 0);
  assert.deepEqual(Object.fromEntries(stored), { ...old, kept: 'new' });
});

test('only pairs of texts count as entries', () => {
  assert.deepEqual(parseStorageEntries('[["a","b"],["c"],7,["d",1],["e","f","g"]]'), [['a', 'b']]);
  for (const other of ['{}', 'no', undefined, 7]) assert.deepEqual(parseStorageEntries(other), []);
});

test('a new address of the pages takes over once what the old one holds', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kestro-storage-'));
  const steps: string[] = [];
  const windows = {
    open: async ({ address }: { address: string }) => steps.push(`open ${address}`),
    load: async (_: number, address: string) => void steps.push(`load ${address}`),
    run: async (_: number, code: string) => (code === readStorageScript ? '[["a","b"]]' : steps.push(code)),
    destroy: async () => void steps.push('close'),
  };
  const start = (address: string) => carryPageStorage(windows, address, join(folder, 'address'));
  await start('old');
  await start('old');
  assert.deepEqual(steps, []);
  await start('new');
  await start('new');
  assert.deepEqual(steps, ['open old', 'load new', writeStorageScript([['a', 'b']]), 'close']);
  rmSync(folder, { recursive: true });
});
