import assert from 'node:assert/strict';
import { execFile, execFileSync } from 'node:child_process';
import {
  chmodSync,
  existsSync,
  linkSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { promisify } from 'node:util';
import type { AtomicWriteError } from './atomic-write-error.ts';
import { isCommittedFile, statOrNone } from './file-identity.ts';
import { lockPath } from './names.ts';
import { removeStaleTempFiles } from './sweep.ts';
import { copyAtomically, writeAtomically, writeStaged } from './write.ts';

const root = mkdtempSync(join(tmpdir(), 'atomic-'));
after(() => rmSync(root, { recursive: true, force: true }));

function folder(): string {
  return mkdtempSync(join(root, 'case-'));
}
const failure = (work: Promise<unknown>): Promise<AtomicWriteError> =>
  work.then(
    () => assert.fail('The write should have failed'),
    error => error,
  );

test('a write replaces the file, keeps its rights and leaves nothing beside it', async () => {
  const dir = folder();
  const path = join(dir, 'a.txt');
  await writeAtomically(path, 'one');
  chmodSync(path, 0o640);
  linkSync(path, join(dir, 'elsewhere.txt'));
  symlinkSync('a.txt', join(dir, 'link.txt'));
  await writeAtomically(join(dir, 'link.txt'), 'two');

  assert.equal(readFileSync(path, 'utf8'), 'two');
  assert.equal(readFileSync(join(dir, 'elsewhere.txt'), 'utf8'), 'one');
  assert.equal(statSync(path).mode & 0o777, 0o640);
  assert.ok(lstatSync(join(dir, 'link.txt')).isSymbolicLink());
  assert.deepEqual(readdirSync(dir).sort(), ['a.txt', 'elsewhere.txt', 'link.txt']);
  assert.ok(isCommittedFile((await statOrNone(path))!));
  writeFileSync(path, 'TWO');
  assert.ok(!isCommittedFile((await statOrNone(path))!));
});

test('a private file stays private while it is written', async () => {
  const dir = folder();
  const path = join(dir, 'a.txt');
  writeFileSync(path, 'old', { mode: 0o600 });
  const writing = writeAtomically(path, 'new'.repeat(10_000_000));
  const rights = new Set<number>();
  let isWritten = false;
  const written = writing.finally(() => (isWritten = true));
  while (!isWritten) {
    const names = readdirSync(dir).filter(name => name.startsWith('.kestro-new'));
    for (const name of names)
      rights.add((statSync(join(dir, name), { throwIfNoEntry: false })?.mode ?? 0o600) & 0o777);
    await new Promise(setImmediate);
  }
  await written;
  assert.deepEqual([...rights], [0o600]);
});

test('a staged write hands over what it replaced', async () => {
  const dir = folder();
  const path = join(dir, 'a.txt');
  await writeAtomically(path, 'old');
  const kept = join(dir, 'kept.txt');
  await writeStaged(path, 'new', { replaced: async backup => linkSync(backup, kept) });
  assert.equal(readFileSync(kept, 'utf8'), 'old');
  assert.equal(readFileSync(path, 'utf8'), 'new');
  assert.deepEqual(readdirSync(dir).sort(), ['a.txt', 'kept.txt']);
});

test('many writes to one path follow each other in the order in which they were asked', async () => {
  const path = join(folder(), 'a.txt');
  await Promise.all(Array.from({ length: 30 }, (_, index) => writeAtomically(path, `${index}`)));
  assert.equal(readFileSync(path, 'utf8'), '29');
});

test('what another program does to the destination while a write is under way is never undone', async t => {
  const cases: Record<string, (path: string) => void> = {
    'replaced by another file': path => {
      writeFileSync(`${path}.theirs`, 'theirs');
      renameSync(`${path}.theirs`, path);
    },
    removed: path => rmSync(path),
    'made read-only': path => chmodSync(path, 0o444),
  };
  for (const [name, change] of Object.entries(cases)) {
    await t.test(name, async () => {
      const dir = folder();
      const path = join(dir, 'a.txt');
      writeFileSync(path, 'old');
      const error = await failure(
        writeStaged(path, 'ours', { beforeCommit: async () => change(path), replaced: async () => {} }),
      );
      assert.match(error.message, /Another program changed the file.* did not replace the original file/);
      assert.notEqual(existsSync(path) && readFileSync(path, 'utf8'), 'ours');
      assert.ok(readdirSync(dir).every(entry => entry === 'a.txt'));
    });
  }
  await t.test('made where none was', async () => {
    const path = join(folder(), 'a.txt');
    const error = await failure(
      writeAtomically(path, 'ours', { beforeCommit: async () => writeFileSync(path, 'theirs') }),
    );
    assert.match(error.message, /No file was created/);
    assert.equal(readFileSync(path, 'utf8'), 'theirs');
  });
});

test('refusals leave everything as it was', async () => {
  const dir = folder();
  const path = join(dir, 'a.txt');
  writeFileSync(path, 'old');
  symlinkSync('nowhere', join(dir, 'dangling'));
  mkdirSync(join(dir, 'folder'));
  const hasPipes = process.platform !== 'win32';
  if (hasPipes) execFileSync('mkfifo', [join(dir, 'pipe')]);

  const cases: [() => Promise<void>, string, RegExp][] = [
    [() => writeAtomically(path, 'new', { overwrite: false }), 'EEXIST', /already exists/],
    [() => copyAtomically(join(dir, 'none'), path), 'ENOENT', /can't be found/],
    [() => writeAtomically(join(dir, 'dangling'), 'x'), 'EINVAL', /dangling symbolic link/],
    [() => writeAtomically(join(dir, 'folder'), 'x'), 'EINVAL', /something else than a file/],
    [() => writeAtomically(join(dir, 'gone', 'a.txt'), 'x'), 'ENOENT', /The folder “.*gone” can't be found/],
    [
      () => writeAtomically(join(dir, `${'n'.repeat(300)}.txt`), 'x'),
      'ENAMETOOLONG',
      /file name or its folder path is too/,
    ],
  ];
  // Nobody writes to it: opening it would wait for good.
  if (hasPipes) cases.push([() => writeAtomically(join(dir, 'pipe'), 'x'), 'EINVAL', /something else/]);
  for (const [work, code, message] of cases) {
    const error = await failure(work());
    assert.equal(error.code, code);
    assert.match(error.message, message);
  }
  const own = new Error('my own check');
  assert.equal(await failure(writeAtomically(path, 'x', { beforeCommit: () => Promise.reject(own) })), own);
  assert.equal(readFileSync(path, 'utf8'), 'old');
  assert.deepEqual(
    readdirSync(dir).sort(),
    ['a.txt', 'dangling', 'folder', 'pipe'].filter(name => hasPipes || name !== 'pipe'),
  );
  if (hasPipes) assert.ok(lstatSync(join(dir, 'pipe')).isFIFO());
});

/** Runs a write where the rights of this process would hide what is tested. */
async function writeAsNobody(path: string): Promise<string> {
  const module = join(import.meta.dirname, 'write.ts');
  // The rights go only once the code is loaded: the project may lie where nobody else can read.
  const code = `import { writeAtomically } from ${JSON.stringify(module)};
    if (process.getuid() === 0) {
      process.setgroups([]);
      process.setgid(65534);
      process.setuid(65534);
    }
    await writeAtomically(${JSON.stringify(path)}, 'new').then(() => console.log('written'), e => console.log(e.message));`;
  const { stdout } = await promisify(execFile)(process.execPath, ['--input-type=module', '-e', code]);
  return stdout;
}

test('missing rights are told with the place that refuses', {
  skip: process.platform === 'win32',
}, async () => {
  chmodSync(root, 0o755);
  const dir = folder();
  const path = join(dir, 'a.txt');
  writeFileSync(path, 'old');
  chmodSync(path, 0o444);
  chmodSync(dir, 0o777);
  assert.ok((await writeAsNobody(path)).includes(`Can't write to “${path}”: permission denied`));
  chmodSync(path, 0o666);
  chmodSync(dir, 0o555);
  assert.ok((await writeAsNobody(path)).includes(`Can't write to “${dir}”: permission denied`));
  assert.equal(readFileSync(path, 'utf8'), 'old');
});

test('a full disk is told, and the old file stays whole', async t => {
  const dir = folder();
  try {
    execFileSync('mount', ['-t', 'tmpfs', '-o', 'size=256k', 'tmpfs', dir], { stdio: 'ignore' });
  } catch {
    return t.skip('no right to mount');
  }
  try {
    const path = join(dir, 'a.bin');
    await writeAtomically(path, new Uint8Array(150_000).fill(1));
    const error = await failure(writeStaged(path, new Uint8Array(150_000).fill(2)));
    assert.match(error.message, new RegExp(`The disk that holds “${dir}” is full`));
    assert.ok(readFileSync(path).every(byte => byte === 1));
    assert.deepEqual(readdirSync(dir), ['a.bin']);
  } finally {
    execFileSync('umount', [dir]);
  }
});

test('a living writer keeps others out; a dead one is swept away with all it left', async () => {
  const dir = folder();
  const path = join(dir, 'a.txt');
  writeFileSync(path, 'old');
  const ended = Number(execFileSync(process.execPath, ['-p', 'process.pid']));
  const owner = (pid: number, begun?: string) => JSON.stringify({ pid, host: hostOf(), token: 'x', begun });

  writeFileSync(lockPath(path), owner(process.ppid));
  const busy = await failure(writeAtomically(path, 'new'));
  assert.ok(busy.inUse);
  assert.match(busy.message, /Another program is using the file/);

  // Its number may be in use again, also by this very process.
  const again = process.platform === 'linux' ? [owner(process.ppid, 'then'), owner(process.pid, 'then')] : [];
  for (const [index, dead] of [owner(ended), ...again].entries()) {
    writeFileSync(lockPath(path), dead);
    await writeAtomically(path, `new ${index}`);
    assert.equal(readFileSync(path, 'utf8'), `new ${index}`);
    assert.deepEqual(readdirSync(dir), ['a.txt']);
  }
});

test('a folder that was away during a write is written again as soon as it is back', async () => {
  const dir = folder();
  const path = join(dir, 'a.txt');
  writeFileSync(path, 'old');
  const away = `${dir} away`;
  await failure(writeAtomically(path, 'new', { beforeCommit: async () => renameSync(dir, away) }));
  renameSync(away, dir);
  assert.equal(readFileSync(path, 'utf8'), 'old');
  await writeAtomically(path, 'newer');
  assert.equal(readFileSync(path, 'utf8'), 'newer');
});

test('the sweep takes what nobody can still be writing', async () => {
  const dir = folder();
  const ended = Number(execFileSync(process.execPath, ['-p', 'process.pid']));
  const { machineMark } = await import('./owner.ts');
  const id = '00000000-0000-4000-8000-000000000000';
  const names = {
    dead: `.kestro-new-${machineMark}-${ended}-${id}.tmp`,
    living: `.kestro-old-${machineMark}-${process.ppid}-${id}.tmp`,
    foreign: `.kestro-new-ffffffff-${ended}-${id}.tmp`,
    users: 'report.tmp',
  };
  for (const name of Object.values(names)) writeFileSync(join(dir, name), '');
  assert.equal(await removeStaleTempFiles(dir), 1);
  assert.ok(!existsSync(join(dir, names.dead)));
  assert.equal(await removeStaleTempFiles(dir, { now: Date.now() + 600_001 }), 1);
  assert.deepEqual(readdirSync(dir).sort(), [names.living, names.users].sort());
});

function hostOf(): string {
  return execFileSync(process.execPath, ['-p', 'require("os").hostname()'], { encoding: 'utf8' }).trim();
}
