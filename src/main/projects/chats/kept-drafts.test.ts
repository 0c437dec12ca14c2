/*
 * Writes drafts to a real file and opens them a second time, as a restart would. `write` is called
 * directly, so the test needn't wait for the timer that `keep` starts.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { KeptDrafts } from './kept-drafts.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-drafts-'));
after(() => rmSync(folder, { recursive: true }));

test('what is being written is there again after the application, but not that of a chat that is gone', async () => {
  const path = join(folder, 'drafts.json');
  const drafts = await KeptDrafts.open(path, () => true);
  drafts.keep('one', { text: 'Dear', files: [] });
  drafts.keep('one', { text: 'Dear Ms', files: ['/a.png'] });
  drafts.keep('two', { text: 'x', files: [] });
  drafts.keep('three', { text: 'sent', files: [] });
  drafts.keep('three', { text: '', files: [] });
  await drafts.write();
  const again = await KeptDrafts.open(path, id => id !== 'two');
  assert.deepEqual(again.of('one'), { text: 'Dear Ms', files: ['/a.png'] });
  assert.deepEqual([again.of('two'), again.of('three')], [undefined, undefined]);
  // `three` was dropped when it became empty. `two` is still in the file: `open` leaves it out in
  // memory only, and nothing has been written since.
  assert.equal(JSON.parse(readFileSync(path, 'utf8')).length, 2);
});
