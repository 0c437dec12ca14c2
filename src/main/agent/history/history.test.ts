/*
 * Checks on real files what undoing a turn restores, what it leaves alone and how long turns are
 * kept. Each test plays the tools with `TurnRecord`, mostly through `change`, and the person with
 * plain `write`; then `undo` compares what the turn left with what is there now. Some tests speak
 * to `TurnHistory` directly, to set a turn's time or states. Every test gets its own project
 * folder and history.
 */
import assert from 'node:assert/strict';
import { mkdir, mkdtemp, readdir, readFile, rename, rm, truncate, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { exists } from '#main/files/recent/same-file.ts';
import { type FileStamp, MAX_TRACKED_BYTES, UNAVAILABLE } from '#main/projects/history/file-states.ts';
import { newTurnId, TurnHistory } from '#main/projects/history/turn-history.ts';
import { pruneHistory } from './prune-history.ts';
import { TurnRecord } from './turn-record.ts';
import { undoTurn } from './undo-turn.ts';

/**
 * Set anew before each test: `root` is the project, and `folder` holds it together with the
 * history.
 */
let folder: string;
let root: string;
let history: TurnHistory;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'history-'));
  root = join(folder, 'project');
  await mkdir(join(root, 'sub'), { recursive: true });
  // Kept beside the project, so that listings of `root` show only the project's files.
  history = new TurnHistory(root, join(folder, 'turns'));
});

afterEach(() => rm(folder, { recursive: true, force: true }));

/**
 * Writes past the record, as a person's editor would.
 */
const write = (path: string, text: string) => writeFile(join(root, path), text);
const read = (path: string) => readFile(join(root, path), 'utf8');

const undo = (turn: string, unsaved: readonly string[] = []) =>
  undoTurn(turn, {
    history,
    // Compared by its ending, so the short names used here match a full path too.
    hasUnsavedEdits: async path => unsaved.some(name => path.endsWith(name)),
    moveToTrash: path => rm(path),
    written: async () => {},
  });

/** As the tools do it: null throws the file or folder away. */
async function change(turn: TurnRecord, path: string, text: string | null): Promise<void> {
  // The order matters. `take` keeps the state before, `changing` says that the change is about to
  // come, and only after it is the outcome recorded. A `take` alone doesn't make the file the
  // turn's.
  await turn.take(path);
  await turn.changing(path);
  if (text === null) {
    await rm(join(root, path), { recursive: true });
    await turn.removed(path);
  } else {
    await write(path, text);
    // The stamp is read after writing: it is the state that undo must still find there to give the
    // old one back.
    await turn.wrote(path, (await history.current(path)) as FileStamp);
  }
}

test('Undo gives files back as they were, and leaves and names what it can’t or mustn’t touch', async () => {
  for (const path of ['edited', 'removed', 'sub/was', 'since', 'unsaved', 'refused'])
    await write(path, 'old');
  await write('large', '');
  // Makes the file one byte larger than is kept, without writing its contents.
  await truncate(join(root, 'large'), MAX_TRACKED_BYTES + 1);
  const turn = new TurnRecord(history);
  // `made` doesn't exist yet, so undoing it means removing it.
  for (const path of ['edited', 'since', 'unsaved', 'large', 'made']) await change(turn, path, 'new');
  // A second change must not replace what was kept at the first: `edited` goes back to `old`, not
  // to `new`.
  await change(turn, 'edited', 'newest');
  // `sub` is thrown away as a folder, yet its file is expected back under its own path, `sub/was`.
  for (const path of ['removed', 'sub']) await change(turn, path, null);
  // Tools that failed: what the person does there is theirs alone.
  for (const path of ['refused', 'never']) await turn.take(path);
  // They were taken but never changed by the turn, so they must appear neither among the restored
  // nor among the kept.
  for (const path of ['refused', 'never']) await write(path, 'typed');
  await turn.end();
  // Comes after the turn's end, so the file no longer is what the turn left.
  await write('since', 'newer');

  const { restored, kept } = await undo(turn.id, ['unsaved']);
  assert.deepEqual(restored, ['edited', 'made', 'removed', 'sub/was']);
  assert.deepEqual(
    kept.map(({ path, reason }) => [path, reason]),
    [
      ['large', 'It was too large to be kept.'],
      ['since', 'It was changed since.'],
      ['unsaved', 'It has unsaved changes.'],
    ],
  );
  const left = {
    edited: 'old',
    removed: 'old',
    'sub/was': 'old',
    since: 'newer',
    refused: 'typed',
    never: 'typed',
  };
  for (const [path, text] of Object.entries(left)) assert.equal(await read(path), text);
  assert.equal(await exists(join(root, 'made')), false);
});

test('what a person saves while the turn goes on is never taken back with it', async () => {
  for (const path of ['before', 'between', 'after']) await write(path, 'old');
  const turn = new TurnRecord(history);
  // A first try changed nothing; then the person saved.
  await turn.take('before');
  // Saved between a `take` without a change and the next `take`. The later one counts, so undo
  // brings back `typed` and not `old`.
  await write('before', 'typed');
  await change(turn, 'before', 'typed and edited');
  await change(turn, 'between', 'edited');
  // Falls between two changes by the turn. Going back to `old` would lose these words, so the file
  // is left with all that was added.
  await write('between', 'edited and typed');
  await change(turn, 'between', 'edited, typed and edited');
  await change(turn, 'after', 'edited');
  // Saved before `end`, which therefore must not count whatever it finds as the turn's own work.
  await write('after', 'edited and typed');
  await turn.end();

  const { restored, kept } = await undo(turn.id);
  assert.deepEqual([restored, kept.map(({ path }) => path)], [['before'], ['after', 'between']]);
  const left = { before: 'typed', between: 'edited, typed and edited', after: 'edited and typed' };
  for (const [path, text] of Object.entries(left)) assert.equal(await read(path), text);
});

test('folders that a turn made go with what it put there; others stay, also empty ones', async () => {
  const turn = new TurnRecord(history);
  // Three cases: both folders are new, a new folder later gets a file of the person's, and a
  // folder was there before but empty.
  for (const path of ['new/deep/a', 'shared/a', 'sub/a']) {
    await turn.take(path);
    // Made after `take`, which thus still sees that the folder isn't there; `change` takes the
    // path again when it is.
    await mkdir(dirname(join(root, path)), { recursive: true });
    await change(turn, path, 'made');
  }
  await turn.end();
  await write('shared/own', 'typed');
  await undo(turn.id);
  // `new` goes with everything in it, `shared` stays for the person's file, and `sub` stays
  // although it is empty again.
  assert.deepEqual((await readdir(root)).sort(), ['shared', 'sub']);
  assert.deepEqual(await readdir(join(root, 'shared')), ['own']);
});

test('a file that was renamed since is taken back under its new name', async () => {
  await write('sub/a', 'old');
  const turn = new TurnRecord(history);
  await change(turn, 'sub/a', 'new');
  await change(turn, 'sub/made', 'new');
  await turn.end();
  await rename(join(root, 'sub'), join(root, 'other'));
  // The history is told after the rename on the disk; from then on undo works with and reports the
  // new paths.
  await history.moved('sub', 'other');
  assert.deepEqual((await undo(turn.id)).restored, ['other/a', 'other/made']);
  assert.equal(await read('other/a'), 'old');
});

test('what a turn did before the application crashed can be taken back', async () => {
  for (const path of ['a', 'b']) await write(path, 'old');
  const turn = new TurnRecord(history);
  await change(turn, 'a', 'half');
  await change(turn, 'b', null);
  // The turn never got its `end`, so undo has only what was recorded along the way.
  assert.deepEqual((await undo(turn.id)).restored, ['a', 'b']);
  assert.deepEqual([await read('a'), await read('b')], ['old', 'old']);
});

test('later turns on the files of an undone one are told', async () => {
  // Dated 10 ms back, so that the turns below are later ones.
  const turn = newTurnId(Date.now() - 10);
  await history.record(turn, { a: null });
  // The turn's own claim on `a` doesn't count, only those of turns after it.
  assert.equal((await history.claimedSince(turn)).size, 0);
  await history.markUndone(turn);
  // Puts the next turn's time clearly after the mark.
  await sleep(5);
  const ended = newTurnId();
  await write('a', 'later');
  await history.record(ended, { a: null, b: null });
  // What the later turn left: a stamp for the file that is there, null for `b`, which was never
  // written.
  const states = { a: await history.current('a'), b: null };
  await history.end(ended, states);
  assert.deepEqual(
    await history.claimedSince(turn),
    new Map([
      ['a', [states.a]],
      ['b', [null]],
    ]),
  );
  await history.record(newTurnId(), { a: null });
  // A turn that is recorded but not ended has no final states yet, so `running` takes the place of
  // the list for `a`.
  assert.equal((await history.claimedSince(turn)).get('a'), 'running');
});

test('a file that is too large is neither read nor kept', async () => {
  await write('large', '');
  await truncate(join(root, 'large'), MAX_TRACKED_BYTES + 1);
  // The marker stands in for contents, so undo can name the reason instead of restoring.
  assert.equal(await history.original('large'), UNAVAILABLE);
});

test('old turns and what they kept go; a turn that is gone says so instead of seeming undone', async () => {
  const day = 24 * 60 * 60_000;
  // In days, youngest first; `turns` has the same order.
  const ages = [1, 10, 70];
  const turns = ages.map(days => newTurnId(Date.now() - days * day));
  for (const [index, turn] of turns.entries()) {
    // Different texts make three separate kept files; equal ones might not show what pruning
    // removes.
    await write('a', `version ${index}`);
    await history.record(turn, { a: await history.original('a') });
  }
  const { folder: files } = history.kept;
  // The files were written just now, whatever age their turns have. Setting their times to one
  // second after the start of 1970 makes them look old as well.
  for (const name of await readdir(files)) await utimes(join(files, name), 1, 1);
  await pruneHistory(history);
  // With the usual limits the turn of 70 days goes along with its file, and the other two stay.
  assert.equal((await readdir(files)).length, 2);
  // Both remaining turns are younger than 60 days, so it is the size that decides: two texts of 9
  // bytes exceed 10, one doesn't. The youngest turn stays.
  await pruneHistory(history, { days: 60, bytes: 10 });
  assert.deepEqual(await history.turnsSince(0), [turns[0]]);
  await assert.rejects(undo(turns[2]!), /can’t be undone any more/);
});
