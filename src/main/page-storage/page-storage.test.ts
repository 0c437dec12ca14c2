import assert from 'node:assert/strict';
import { test } from 'node:test';
import { runInNewContext } from 'node:vm';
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
  // Of four entries, "kept" is already there and 7 is no text, which leaves two. The second run
  // writes none, so the stored empty text counts as present, too.
  assert.equal(runInNewContext(script, { localStorage }), 2);
  assert.equal(runInNewContext(script, { localStorage }), 0);
  assert.deepEqual(Object.fromEntries(stored), { ...old, kept: 'new' });
});

test('only pairs of texts count as entries', () => {
  assert.deepEqual(parseStorageEntries('[["a","b"],["c"],7,["d",1],["e","f","g"]]'), [['a', 'b']]);
  for (const other of ['{}', 'no', undefined, 7]) assert.deepEqual(parseStorageEntries(other), []);
});
