import assert from 'node:assert/strict';
import { mkdir, mkdtemp, readdir, readFile, rm, truncate, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { exists } from '#main/files/recent/same-file.ts';
import { MAX_TRACKED_BYTES, UNAVAILABLE } from './file-states.ts';
import { pruneHistory } from './prune-history.ts';
import { newTurnId, TurnHistory } from './turn-history.ts';
import { undoTurn } from './undo-turn.ts';

let folder: string;
let root: string;
let history: TurnHistory;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'history-'));
  root = join(folder, 'project');
  await mkdir(join(root, 'sub'), { recursive: true });
  history = new TurnHistory(root, join(folder, 'turns'));
});

afterEach(() => rm(folder, { recursive: true, force: true }));

const write = (path: string, text: string) => writeFile(join(root, path), text);
const read = (path: string) => readFile(join(root, path), 'utf8');

const undo = (turn: string, unsaved: readonly string[] = []) =>
  undoTurn(turn, {
    history,
    hasUnsavedEdits: async path => unsaved.some(name => path.endsWith(name)),
    moveToTrash: path => rm(path),
    written: async () => {},
  });

test('Undo gives files back as they were, and leaves and names what it can’t or mustn’t touch', async () => {
  const before = { edited: 'old', removed: 'gone', since: 'old', unsaved: 'old', same: 'same' };
  for (const [path, text] of Object.entries(before)) await write(path, text);
  const turn = newTurnId();
  const claimed = [...Object.keys(before), 'made', 'sub/'];
  for (const path of claimed) {
    if (path === 'made') await history.record(turn, { made: await history.original('made') });
    else await history.record(turn, await history.originalsIn(path.replace('/', '')));
  }
  await history.record(turn, { large: UNAVAILABLE });
  for (const path of ['edited', 'since', 'unsaved', 'made', 'large']) await write(path, 'new');
  await rm(join(root, 'removed'));
  // A second claim after the first write changes nothing.
  await history.record(turn, await history.originalsIn('edited'));
  await history.end(turn, [...claimed, 'large']);
  await write('since', 'newer');

  const { restored, kept } = await undo(turn, ['unsaved']);
  assert.deepEqual(restored, ['edited', 'made', 'removed']);
  assert.deepEqual(
    kept.map(({ path, reason }) => [path, reason]),
    [
      ['large', 'It was too large to be kept.'],
      ['since', 'It was changed since.'],
      ['unsaved', 'It has unsaved changes.'],
    ],
  );
  assert.deepEqual(
    [await read('edited'), await read('removed'), await read('since')],
    ['old', 'gone', 'newer'],
  );
  assert.equal(await exists(join(root, 'made')), false);
});

test('what a turn did before the application crashed can be taken back', async () => {
  await write('a', 'old');
  const turn = newTurnId();
  await history.record(turn, { a: await history.original('a') });
  await write('a', 'half');
  await history.recordLeft(turn, 'a', await history.current('a'));
  assert.deepEqual((await undo(turn)).restored, ['a']);
  assert.equal(await read('a'), 'old');
});

test('a turn owns what was and what is in a folder that it took', async () => {
  await write('sub/was', '1');
  await write('sub/.hidden', '1');
  const turn = newTurnId();
  await history.record(turn, await history.originalsIn('sub'));
  await rm(join(root, 'sub/was'));
  await write('sub/is', '2');
  const first = await history.firstStates(turn);
  assert.deepEqual(await history.ownedPaths(first, ['sub/', 'sub', 'b']), ['b', 'sub', 'sub/is', 'sub/was']);
});

test('later turns on the files of an undone one are told', async () => {
  const turn = newTurnId(Date.now() - 10);
  await history.record(turn, { a: null });
  assert.equal((await history.claimedSince(turn)).size, 0);
  await history.markUndone(turn);
  await sleep(5);
  const ended = newTurnId();
  await write('a', 'later');
  await history.record(ended, { a: null, b: null });
  const states = await history.end(ended, ['a', 'b']);
  assert.deepEqual(
    await history.claimedSince(turn),
    new Map([
      ['a', [states.a]],
      ['b', [null]],
    ]),
  );
  await history.record(newTurnId(), { a: null });
  assert.equal((await history.claimedSince(turn)).get('a'), 'running');
});

test('a file that is too large is neither read nor kept', async () => {
  await write('large', '');
  await truncate(join(root, 'large'), MAX_TRACKED_BYTES + 1);
  assert.equal(await history.original('large'), UNAVAILABLE);
});

test('old turns and what they kept go; a turn that is gone says so instead of seeming undone', async () => {
  const day = 24 * 60 * 60_000;
  const ages = [1, 10, 70];
  const turns = ages.map(days => newTurnId(Date.now() - days * day));
  for (const [index, turn] of turns.entries()) {
    await write('a', `version ${index}`);
    await history.record(turn, { a: await history.original('a') });
  }
  const { folder: files } = history.kept;
  for (const name of await readdir(files)) await utimes(join(files, name), 1, 1);
  await pruneHistory(history);
  assert.equal((await readdir(files)).length, 2);
  await pruneHistory(history, { days: 60, bytes: 10 });
  assert.deepEqual(await history.turnsSince(0), [turns[0]]);
  await assert.rejects(undo(turns[2]!), /can’t be undone any more/);
});
