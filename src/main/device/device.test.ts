/*
 * Checks how the main process classes a machine, reads its free memory and acts when memory runs
 * short. Readings come from plain objects, fake files and counters, so the results don't depend on
 * the machine that runs the tests; only the admission test reads a real file. There and in the two
 * tests after it, each step builds on the state that earlier calls left.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { createPressureMemoryRelease, createResourceRelease } from '#bridge/memory-release.ts';
import { deviceBudgets } from '#shared/device-budgets.ts';
import { MemoryAdmission } from './admission.ts';
import { deviceClassOf } from './measure.ts';
import { cgroupMemoryReader, processTreeMemoryMb, systemAvailableMemoryMb } from './memory-readings.ts';

const megabyte = 1024 * 1024;
const folder = mkdtempSync(join(tmpdir(), 'kestro-device-'));
after(() => rmSync(folder, { recursive: true }));

test('machines fall into their classes', () => {
  // Each case changes only what it names: 8192 MB lies under the medium bound of 9216, and 4096 MB
  // under the small one of 4608, where software rendering decides between the two lowest classes.
  const facts = { totalMemoryMb: 32_000, memoryLimited: false, cores: 8, softwareRendering: false };
  for (const [change, expected] of [
    [{}, 'workstation'],
    [{ totalMemoryMb: 8192, cores: 4 }, 'office2020'],
    [{ totalMemoryMb: 4096, cores: 2 }, 'legacy2017'],
    [{ totalMemoryMb: 4096, cores: 2, softwareRendering: true }, 'nogpu'],
  ] as const)
    assert.equal(deviceClassOf({ ...facts, ...change }), expected);
});

test('available memory is read as each system reports it', () => {
  // Input is in KB. A missing or invalid value falls through to the next source: 1024 free plus
  // 2048 file-backed gives 3 MB, and 9999 available is capped at the total of 2048.
  for (const [memory, expected] of [
    [{ total: 8192, free: 1024, available: 4096 }, 4],
    [{ total: 8192, free: 1024, fileBacked: 2048 }, 3],
    [{ total: 2048, free: 1024, available: 9999 }, 2],
    [{ free: 1024 }, 1],
    [{ total: 8192, free: Number.NaN, available: -1 }, 0],
  ] as const)
    assert.equal(systemAvailableMemoryMb(memory), expected);
});

test('the tightest limit of all control groups counts, with clean file pages as free', () => {
  const files: Record<string, string> = {
    '/proc/self/cgroup': '0::/user/app\n',
    '/sys/fs/cgroup/user/app/memory.max': 'max\n',
    '/sys/fs/cgroup/user/memory.max': `${100 * megabyte}\n`,
    '/sys/fs/cgroup/user/memory.current': `${80 * megabyte}\n`,
    '/sys/fs/cgroup/user/memory.stat': `inactive_file ${30 * megabyte}\nfile_dirty ${8 * megabyte}\nfile_writeback 0\n`,
  };
  // Throws as a real read of a missing file would; the topmost group has no limit file here and
  // must be skipped.
  const read = (path: string) => {
    if (!(path in files)) throw new Error(`no ${path}`);
    return files[path];
  };
  // 100 - 80 leaves 20, and 30 inactive less 8 dirty adds 22.
  assert.equal(cgroupMemoryReader(read)?.(), 42);
  delete files['/sys/fs/cgroup/user/memory.stat'];
  assert.equal(cgroupMemoryReader(read)?.(), 20);
  // The limit is read when the reader is made, so a new one is needed to notice this.
  files['/sys/fs/cgroup/user/memory.max'] = 'max';
  assert.equal(cgroupMemoryReader(read), undefined);
});

test('shared memory of several processes counts once where the system tells', () => {
  const processes = [
    { id: 1, workingSetKb: 10_240 },
    { id: 2, workingSetKb: 10_240 },
  ];
  // Two shares of 2048 kB make 4 MB; without a Pss line the working sets, 2 × 10240 kB, count
  // instead.
  assert.equal(
    processTreeMemoryMb(processes, () => 'Rss: 9 kB\nPss:   2048 kB\n'),
    4,
  );
  assert.equal(
    processTreeMemoryMb(processes, () => 'nothing'),
    20,
  );
});

test('what does not fit beside the open documents is refused, after cached memory was given back', async () => {
  const file = join(folder, 'large.bin');
  writeFileSync(file, '');
  truncateSync(file, 100 * megabyte);
  let freeMb = 700;
  let reclaimed = 0;
  const admission = new MemoryAdmission({
    deviceClass: () => 'office2020',
    measure: async () => ({ freeMb, growthMb: 5000 }),
    reclaim: async () => void reclaimed++,
  });
  // Room is 700 - 192 = 508 MB, enough for the first guess of three times the size, 300 MB. The
  // lease then holds its estimated peak, which leaves too little for a second open.
  const first = await admission.readAdmittedFile(file);
  assert.equal(first.bytes.length, 100 * megabyte);
  await assert.rejects(admission.readAdmittedFile(file), /large\.bin is too large to open/);
  assert.equal(reclaimed, 1);
  first.lease.modelReady(true);
  const second = await admission.readAdmittedFile(file);
  // Below the reserve of 192 MB the room is negative, so even with no lease left nothing large
  // gets in.
  freeMb = 100;
  second.lease.release();
  await assert.rejects(admission.readAdmittedFile(file));
  // The first lease no longer holds anything, so its whole peak is weighed against the room
  // measured by the refused open.
  assert.throws(() => admission.recheckPackage(first.lease, first.bytes), /too large/);
});

test('a page gives memory back once on each turn to critical pressure', context => {
  context.mock.timers.enable({ apis: ['setTimeout'] });
  let released = 0;
  const pressure = createPressureMemoryRelease(() => void released++);
  for (const level of ['critical', 'critical', 'normal', 'critical'] as const) {
    pressure.changed(deviceBudgets('office2020', level));
    context.mock.timers.tick(100);
  }
  assert.equal(released, 2);
});

test('closed documents may leave some memory, but not much', async () => {
  // The growth that counts is from 300, after the first release: 350 is within the budget of 100,
  // 450 is not. Once the list is used up, the reading is NaN.
  const readings = [500, 300, 350, 450, 320];
  let released = 0;
  const release = createResourceRelease({
    measure: async () => readings.shift() ?? Number.NaN,
    budgetBytes: () => 100,
    release: () => void released++,
  });
  await release();
  assert.equal(released, 1, 'the first close releases');
  await release();
  assert.equal(released, 1, 'little growth stays');
  await release();
  assert.equal(released, 2, 'much growth goes');
  await release();
  assert.equal(released, 3, 'without a reading it goes too');
});
