// Kills a process that saves, at random moments: the file must always be whole, the old one or the new one, and
// the typed work in the recovery. KESTRO_KILLS=500 runs more of them.
import assert from 'node:assert/strict';
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { OfficePackage } from '#core/package/office-package.ts';
import { AutoRecover } from '#main/documents/recovery/auto-recover.ts';
import { removeStaleTempFiles } from '#main/files/atomic/sweep.ts';
import { wordFile } from '#test-support/office-file.ts';

const kills = Number(process.env.KESTRO_KILLS ?? 12);
const folder = mkdtempSync(join(tmpdir(), 'crash-'));
after(() => rmSync(folder, { recursive: true, force: true }));

/** Large enough that a kill often falls into the middle of a write. */
const filler = 'abcdefghij'.repeat(30_000);

/** Types, keeps the work and saves it, without end. Each text names the edit that it holds. */
const program = `
  import { documentsRoom } from '#test-support/documents-room.ts';
  import { wordFile } from '#test-support/office-file.ts';
  import { IPC } from '#shared/channels.ts';
  const [path, data, filler] = [process.env.CRASH_FILE, process.env.CRASH_DATA, '${filler.slice(0, 10)}'.repeat(30000)];
  const { page, documents } = documentsRoom({ data });
  await documents.openGiven([path], 1);
  const { document: { docId } } = await page.ask(IPC.openDocument, { path });
  const work = edit => wordFile('<w:p><w:r><w:t>edit ' + edit + ' ' + filler + '</w:t></w:r></w:p>');
  process.stdout.write('ready');
  for (let edit = 1; ; edit++) {
    await page.ask(IPC.edited, { docId, editGeneration: edit, unsaved: true });
    await page.ask(IPC.autoRecover, { docId, editGeneration: edit, bytes: work(edit) });
    process.stdout.write(' kept:' + edit);
    const answer = await page.ask(IPC.saveBytes, { docId, editGeneration: edit, bytes: work(edit) });
    if (answer.error) throw new Error(answer.error);
    process.stdout.write(' saved:' + edit);
  }`;

/**
 * Runs `program` in a process of its own, so that the kill ends the saving and not the test. The
 * `#` imports of the inline module are resolved from the working directory, hence the four steps
 * up. `output` is a function because the text goes on growing after `start` returns.
 */
function start(path: string, data: string): { readonly child: ChildProcess; readonly output: () => string } {
  const child = spawn(process.execPath, ['--input-type=module', '-e', program], {
    cwd: join(import.meta.dirname, '../../../..'),
    env: { ...process.env, CRASH_FILE: path, CRASH_DATA: data },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let output = '';
  child.stdout.on('data', piece => (output += piece));
  return { child, output: () => output };
}

/**
 * Reads back which edit a package holds. With checksums on, a torn package throws here instead of
 * passing for an older one. The starting file holds no such text and counts as 0, just as `last`
 * gives 0 when nothing was announced.
 */
const editIn = (bytes: Uint8Array): number => {
  const text = new TextDecoder().decode(
    new OfficePackage(bytes, undefined, { checkCrcs: true }).bytes('word/document.xml'),
  );
  assert.ok(text.endsWith('</w:document>'));
  return Number(/edit (\d+) /.exec(text)?.[1] ?? 0);
};
/**
 * After "ready kept:1 saved:1 kept:2" this gives 2 for `kept` and 1 for `saved`.
 */
const last = (output: string, word: string) =>
  Number(
    output
      .match(new RegExp(`${word}:(\\d+)`, 'g'))
      ?.at(-1)
      ?.split(':')[1] ?? 0,
  );

async function killOnce(): Promise<void> {
  const home = mkdtempSync(join(folder, 'run-'));
  const [path, data] = [join(home, 'Letter.docx'), mkdtempSync(join(home, 'data-'))];
  writeFileSync(path, wordFile('<w:p/>'));
  const { child, output } = start(path, data);
  // Listening starts before the wait: an exit that came earlier would be missed, and the await
  // below would hang.
  const ended = once(child, 'exit');
  // A program that fails by itself ends this wait too; the check of the signal then reports it.
  while (!output().startsWith('ready') && child.exitCode === null) await sleep(2);
  await sleep(Math.random() * 120);
  child.kill('SIGKILL');
  const [, signal] = await ended;
  assert.equal(signal, 'SIGKILL', 'the program went on until it was killed');

  const [kept, saved] = [last(output(), 'kept'), last(output(), 'saved')];
  const onDisk = editIn(readFileSync(path));
  // The word "saved" follows the answer, so a kill between the two leaves the file one edit ahead:
  // after saved:4 it may hold 4 or 5.
  assert.ok(onDisk === saved || onDisk === saved + 1, `saved ${saved}, found ${onDisk}`);
  // What comes back is newer than the file.
  const copies = await new AutoRecover(join(data, 'AutoRecover')).leftovers();
  const recovered = Math.max(0, ...copies.map(copy => editIn(readFileSync(copy.path))));
  // Work announced as kept must be in one of the two places: after kept:5, a file that holds 4
  // needs a copy with 5.
  assert.ok(Math.max(onDisk, recovered) >= kept, `kept ${kept}, found ${recovered} and ${onDisk}`);
  // A copy no newer than the file would offer work that is already saved: 5 in both fails.
  assert.ok(recovered === 0 || recovered > onDisk, `recovered ${recovered}, though ${onDisk} was saved`);

  await removeStaleTempFiles(home);
  assert.deepEqual(
    readdirSync(home).filter(name => name.startsWith('.kestro')),
    [],
  );
  rmSync(home, { recursive: true, force: true });
}

test(`a save survives being killed at any moment (${kills} times)`, async () => {
  let left = kills;
  // The four loops share `left`. It is tested and lowered without a wait between, so no round is
  // taken twice: 12 kills make 12 rounds.
  const beside = Array.from({ length: 4 }, async () => {
    while (left-- > 0) await killOnce();
  });
  await Promise.all(beside);
});
