/*
 * Checks the write and read rules against a real folder tree on disk, since links and hard links
 * decide many of the outcomes. One setup makes a project and a neighbouring folder outside it, and
 * every test works on that same tree. The guards here only record claims in arrays, so no test
 * changes a file and the tests don't depend on each other's order. Each test that builds guards
 * also makes its own locks, which keeps claims from leaking between them.
 */
import assert from 'node:assert/strict';
import { link, mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { FileLocks } from '#main/files/file-locks.ts';
import { movedKeys, roleOf } from '#shared/agent/project-files.ts';
import type { ActionableError } from '#types/errors.ts';
import { assertWritable } from './assert-writable.ts';
import { insideWorkspace } from './project-paths.ts';
import { TurnGuard } from './turn-guard.ts';
import { windowsNameProblem } from './windows-names.ts';

let root: string;
let outside: string;

// Both folders share one temporary parent, so a path such as '../outside/secret.txt' names a file
// that exists and must be refused for where it lies, not for being missing.
before(async () => {
  const folder = await mkdtemp(join(tmpdir(), 'guard-'));
  root = join(folder, 'project');
  outside = join(folder, 'outside');
  for (const path of [outside, join(root, 'Sources'), join(root, '.kestro'), join(root, 'reports/old')])
    await mkdir(path, { recursive: true });
  for (const name of ['a.docx', 'b.docx', 'Sources/given.docx', 'reports/old/x.txt', 'twice.txt'])
    await writeFile(join(root, name), name);
  await writeFile(join(outside, 'secret.txt'), 'secret');
  await symlink(outside, join(root, 'away'));
  // The target doesn't exist, so `realpath` fails here and `realTarget` has to read the link
  // itself to learn that a write would land outside.
  await symlink(join(outside, 'not-yet.txt'), join(root, 'dangling-out'));
  await symlink(join(root, 'not-yet.txt'), join(root, 'dangling-in'));
  // Leads to itself: `realpath` fails with ELOOP, which doesn't count as missing, so the error
  // reaches the caller at once.
  await symlink('loop', join(root, 'loop'));
  await symlink(join(root, 'Sources/given.docx'), join(root, 'copy-of-given.docx'));
  // A hard link, unlike a symbolic one, shows in no path. Only the link count of 2 on both names
  // gives it away.
  await link(join(root, 'twice.txt'), join(root, 'reports/again.txt'));
});

// Removes the common parent, and with it the project and the outside folder.
after(() => rm(join(root, '..'), { recursive: true, force: true }));

test('a path of the model stays in the project, also through links', async () => {
  // The result is the path as written, not where it leads: 'dangling-in' comes back under its own
  // name. An empty path means the root.
  for (const path of ['a.docx', '', 'new/folder/file.txt', 'dangling-in', join(root, 'a.docx')])
    assert.equal(await insideWorkspace(root, path), join(root, path.replace(root, '')).replace(/\/$/, ''));
  // 'away/secret.txt' looks fine as text and fails only once its link is resolved, while
  // 'a/../../b' already resolves to a sibling of the root.
  for (const path of [
    '../outside/secret.txt',
    'away/secret.txt',
    'dangling-out',
    outside,
    'a/../../b',
    'a\0b',
  ])
    await assert.rejects(insideWorkspace(root, path), { message: `${path} is outside the project folder.` });
  await assert.rejects(insideWorkspace(root, 'loop'), /symbolic link/i);
  // Passing the platform lets the Windows rules run on every system; `undefined` keeps the default
  // message.
  await assert.rejects(
    insideWorkspace(root, 'a:b.txt', undefined, 'win32'),
    /contains ":".+Choose another name for a:b\.txt\./,
  );
});

test('names that Windows can’t store are told', () => {
  const problems: Readonly<Record<string, RegExp>> = {
    'x/what?.txt': /"what\?\.txt" contains "\?"/,
    'con/x.txt': /"con" is a name Windows reserves/,
    'LPT1.txt': /reserves/,
    'x\\name./y': /"name\." ends with a dot/,
    'a\tb': /control character/,
  };
  for (const [path, message] of Object.entries(problems)) assert.match(windowsNameProblem(path)!, message);
  // 'console.txt' passes because a reserved name must be followed by a dot, blanks or the end, and
  // '..' is skipped as a step rather than a name.
  for (const path of ['../x', 'console.txt', 'a b/c.d.e']) assert.equal(windowsNameProblem(path), null);
});

test('the closest chosen role counts, else that of the folder at the top; both follow a move', () => {
  const roles = { '/a/': 'source', 'a/b': 'working', 'a/c': 'nonsense' };
  // 'a/c' has an unknown role, so that of 'a' applies. 'ab/x' shares only letters with 'a', not a
  // folder, and gets the default.
  assert.deepEqual(
    ['a/x.docx', 'a/b/c.docx', 'a/c', 'ab/x', 'Sources/x', 'sources/b/x'].map(path => roleOf(path, roles)),
    ['source', 'working', 'source', 'working', 'source', 'source'],
  );
  assert.deepEqual(movedKeys({ 'old/': 1, '/old/sub/f.txt': 2, older: 3 }, 'old', 'new'), {
    new: 1,
    'new/sub/f.txt': 2,
    older: 3,
  });
});

test('what isn’t the agent’s is refused, and then nothing is claimed', async () => {
  const claims: string[] = [];
  const project = { root, roleOverrides: { 'b.docx': 'source' }, ownFolders: [join(root, 'data')] };
  const guard = new TurnGuard(project, async path => void claims.push(path), new FileLocks());
  // The role is that of the file a link leads to, which is why 'copy-of-given.docx' counts as
  // source material.
  const refused: Readonly<Record<string, RegExp>> = {
    'b.docx': /source material/,
    'Sources/new.docx': /source material/,
    'copy-of-given.docx': /source material/,
    '.kestro/project.json': /can't be changed|can be changed/,
    'data/history.json': /belongs to the application/,
    'twice.txt': /several names/,
    'away/secret.txt': /not a file of the project/,
    '': /project folder is not/,
  };
  for (const [path, message] of Object.entries(refused))
    await assert.rejects(guard.check(join(root, path)), message, path);
  // The folder itself is acceptable; the walk through its contents finds 'again.txt', the second
  // name of 'twice.txt'.
  await assert.rejects(guard.check(join(root, 'reports'), { recursive: true }), /several names/);
  for (const path of [
    '.env',
    '.ssh/id_rsa',
    '.kestro/project.json',
    'node_modules/a/b.js',
    'data/secrets.bin',
  ])
    await assert.rejects(guard.checkRead(join(root, path)), /is hidden|belongs to the application/, path);
  // Source material is closed to writing only. The brief is the one path below '.kestro' that may
  // be read.
  for (const path of ['', 'b.docx', 'Sources/new.docx', '.kestro/project.md'])
    await guard.checkRead(join(root, path));

  const unsaved = { root, guard, hasUnsavedEdits: async (path: string) => path.endsWith('a.docx') };
  // `assertWritable` asks the guard without claiming, then looks for unsaved edits, so this
  // refusal comes before the path is taken.
  await assert.rejects(assertWritable(unsaved, join(root, 'a.docx')), (error: ActionableError) => {
    assert.match(error.message, /“a\.docx” has unsaved changes/);
    return error.action.value === join(root, 'a.docx');
  });
  // Most checks above asked for a claim by default, so an empty list shows that refusal precedes
  // claiming.
  assert.deepEqual(claims, []);
  await guard.check(join(root, '.kestro/project.md'));
  assert.deepEqual(claims, ['.kestro/project.md']);
});

test('a file belongs to one turn until that ends', async () => {
  const locks = new FileLocks();
  const kept: string[] = [];
  const turn = (name: string) =>
    new TurnGuard(
      { root, roleOverrides: {}, ownFolders: [] },
      async path => void kept.push(`${name} ${path}`),
      locks,
    );
  const [one, other] = [turn('one'), turn('other')];
  const path = join(root, 'a.docx');
  // Which turn wins depends on how the file system calls interleave, so the assertions accept
  // either. The third check repeats the first turn, which may take its own path again.
  const claims = await Promise.allSettled([one.check(path), other.check(path), one.check(path)]);
  const taken = claims.map(({ status }) => status === 'fulfilled');
  assert.ok(taken[0] !== taken[1] && taken[0] === taken[2]);
  // A set, because the winner may have claimed twice and noted the same text each time.
  assert.equal(new Set(kept).size, 1);
  const [first, second] = taken[0] ? [one, other] : [other, one];
  // Only the locks move, not the files. The old path is then free, and `claim: false` tests that
  // without taking it.
  locks.moved(root, join(root, '../moved'));
  await second.check(path, { claim: false });
  locks.moved(join(root, '../moved'), root);
  await assert.rejects(second.check(path), /Another task/);
  await second.check(join(root, 'reports/old'), { recursive: true });
  // A claim on a folder also covers the files in it.
  await assert.rejects(first.check(join(root, 'reports/old/x.txt')), /Another task/);
  first.end();
  await second.check(path);
  // The second turn holds the path by now, yet the message is about the end, since `check` tests
  // that before the locks.
  await assert.rejects(first.check(path), /has ended/);
});
