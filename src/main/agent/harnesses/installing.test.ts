import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { after, test } from 'node:test';
import { Harnesses } from './harnesses.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-installing-'));
const bin = join(folder, 'bin');
mkdirSync(bin);
process.env.PATH = bin + delimiter + process.env.PATH;
after(() => rmSync(folder, { recursive: true, force: true }));

/** In the place of npm: it has the list and nothing else before it. */
const npm = (script: string) =>
  writeFileSync(
    join(bin, 'npm'),
    `#!/bin/sh\n[ "$1" = ci ] && [ -e package-lock.json ] || exit 9\n${script}`,
    {
      mode: 0o755,
    },
  );

test('an agent is installed whole, or leaves nothing behind', async () => {
  const agents = join(folder, 'agents');
  const harnesses = new Harnesses({
    lists: join(import.meta.dirname, 'lists'),
    folder: agents,
    changed: () => {},
  });
  npm('mkdir node_modules; exit 1');
  await assert.rejects(harnesses.install('codex'), /didn’t finish\. Check your internet connection/);
  npm('mkdir node_modules; sleep 30');
  const installing = harnesses.install('codex');
  assert.equal(harnesses.status('codex').state, 'installing');
  setTimeout(() => harnesses.cancelInstall('codex'), 500);
  await assert.rejects(installing, /given up/);
  assert.deepEqual([readdirSync(agents), harnesses.status('codex').state], [[], 'missing']);

  npm('mkdir -p node_modules/@openai/codex-sdk');
  await harnesses.install('codex');
  assert.deepEqual([readdirSync(agents), harnesses.status('codex').state], [['codex'], 'installed']);
  await harnesses.remove('codex');
  assert.equal(harnesses.isInstalled('codex'), false);
});
