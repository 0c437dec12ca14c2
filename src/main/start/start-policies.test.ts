/*
 * Tries the decisions made around the start of the web engine: who composes the pictures, how
 * large the pages' heap may grow, and what a small machine does. Each new RenderingPolicy stands
 * for one launch, and launches pass their findings on through a record file in a shared temporary
 * folder. The heap and hardware tests hand in their own command line and environment, so the
 * machine they run on doesn't matter.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { configureRendererHeap } from './page-heap.ts';
import { RenderingPolicy } from './rendering-policy.ts';
import { hardware, preparesInBackground } from './start-policy.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-policies-'));
after(() => rmSync(folder, { recursive: true }));

test('a software renderer is remembered for the next launch, and forgotten when the graphics card is back', async () => {
  const record = join(folder, 'cpu.json');
  // The record is read in the constructor, so each call sees the file as the launches before left
  // it.
  const launch = (software = false) => new RenderingPolicy(record, { software, compositing: false });
  const first = launch();
  const told: boolean[] = [];
  first.changed = value => told.push(value);
  assert.deepEqual(first.switches([]), []);
  await first.settleGlRenderer('Google SwiftShader');
  // Told once, although this launch started without the switch: that one needs the record, which
  // only the next launch reads.
  assert.deepEqual(told, [true]);
  const { cpuCompositing, glRenderer } = JSON.parse(readFileSync(record, 'utf8'));
  assert.deepEqual([cpuCompositing, glRenderer], [true, 'Google SwiftShader']);

  const second = launch();
  assert.deepEqual(second.switches([]), ['disable-gpu-compositing']);
  assert.deepEqual(second.switches(['disable-gpu-compositing']), []);
  second.publish(false);
  // A remembered renderer outweighs what is found later, so `publish(false)` changes nothing.
  assert.equal(second.softwareRendering, true);
  assert.deepEqual(launch(true).switches([]), [], 'forced software rendering reads no record');
  // Deletes the file only. The second launch keeps the record it read, and the next one composes
  // by the graphics card again.
  await second.settleGlRenderer('NVIDIA GeForce RTX 3060');
  assert.equal(existsSync(record), false);
  assert.deepEqual(launch().switches([]), []);
});

test('a late answer about the graphics loses against a newer update', async () => {
  const policy = new RenderingPolicy(join(folder, 'none.json'), { software: false, compositing: false });
  const slow = Promise.withResolvers<{ softwareRendering: boolean }>();
  // Runs up to its wait at once and so takes revision 1; the update below takes 2. Without
  // features the late answer would decide alone and publish true, were its revision not outdated.
  const older = policy.update({}, () => slow.promise);
  await policy.update({ gpu_compositing: 'enabled' }, async () => ({ softwareRendering: false }));
  slow.resolve({ softwareRendering: true });
  await older;
  assert.equal(policy.softwareRendering, false);
});

test('the pages’ heap is sized only under a memory limit', () => {
  const sized = (facts: object, flags = '', env = {}) => {
    const switches = new Map([['js-flags', flags]]);
    const budget = configureRendererHeap(
      { value: name => switches.get(name) ?? '', add: (name, value) => switches.set(name, value) },
      { memoryLimited: true, totalMemoryMb: 6000, deviceClass: 'workstation', ...facts },
      env,
    );
    return [budget, switches.get('js-flags')];
  };
  // A quarter of 6000 MB is 1500, below the workstation's cap of 4096.
  assert.deepEqual(sized({}), [1500, '--max-old-space-size=1500']);
  // Other classes get half: 3000, just below the cap of 3072. Flags already given stay in front.
  assert.deepEqual(sized({ deviceClass: 'office2020' }, '--lite'), [
    3000,
    '--lite --max-old-space-size=3000',
  ]);
  // Each case leaves the flags untouched: no limit, memory below 256 MB or not a number, a size
  // already given in either spelling, or switched off by the environment, blanks around "off"
  // included.
  for (const [facts, flags = '', env = {}] of [
    [{ memoryLimited: false }],
    [{ totalMemoryMb: 200 }],
    [{ totalMemoryMb: Number.NaN }],
    [{}, '--x --max_old_space_size=9'],
    [{}, '', { KESTRO_RENDERER_HEAP: ' off ' }],
    [{}, '', { KESTRO_DEVICE_BUDGETS: 'off' }],
  ] as const)
    assert.deepEqual(sized(facts, flags, env), [undefined, flags]);
});

test('an automated check can stand in for a small machine', () => {
  const device = (name: string, testing = '1') =>
    hardware({ KESTRO_DESKTOP_TEST: testing, KESTRO_DESKTOP_TEST_DEVICE_CLASS: name });
  assert.deepEqual(device('office2020'), { memory: 8 * 1024 ** 3, cores: 4 });
  assert.deepEqual(device('nogpu'), device('legacy2017'));
  // The class counts only while testing is on; otherwise its name has no more effect than an
  // unknown one.
  assert.deepEqual(device('nogpu', '0'), device('none'));
  assert.deepEqual(
    ['office2020', 'legacy2017'].map(name => preparesInBackground(device(name))),
    [true, false],
  );
});
