import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { Worker } from 'node:worker_threads';
import { WorkspaceManager } from '#main/projects/list/workspace-manager.ts';
import { sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { Extraction, ExtractTimeoutError, TransientReadError } from './extraction.ts';
import { ProjectSources } from './project-sources.ts';
import { snippet } from './snippet.ts';

const titleShape = (text: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Title"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p><a:r><a:t>${text}</a:t></a:r></a:p></p:txBody></p:sp>`;

const folder = mkdtempSync(join(tmpdir(), 'kestro-sources-'));
after(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

test('sources of all kinds are found by their words, with their places', async () => {
  const root = join(folder, 'project');
  mkdirSync(join(root, 'Sources/deep'), { recursive: true });
  // A wide row ahead of the one searched for; the hit must still be named by its own cell, A3.
  const others = `<row r="1">${'<c><v>1</v></c>'.repeat(4100)}</row>`;
  const cells =
    '<row r="3"><c r="A3" t="inlineStr"><is><t>Revenue</t></is></c><c r="B3"><v>412</v></c></row>';
  // One file for each way of reading, and one that can't be read: "broken.pptx" is no package and
  // must end up among the unreadable.
  const sources = {
    'plan.docx': wordFile(
      `${'<w:p/>'.repeat(1200)}<w:p><w:r><w:t>The revenue of Zürich grows</w:t></w:r></w:p>`,
    ),
    'deep/figures.xlsx': sheetFile({ Year: `<sheetData>${others}${cells}</sheetData>` }),
    'broken.pptx': 'no package',
    'notes.md': 'first\nrevenue twice\n',
    'prices.csv': 'Item;Price\nTariff;12',
    'design.potx': slideFile([titleShape('Our tariff')]),
  };
  for (const [name, content] of Object.entries(sources)) writeFileSync(join(root, 'Sources', name), content);
  // Holds the word too, but lies outside Sources, so it must not be counted below.
  writeFileSync(join(root, 'own.md'), 'revenue');

  const workspaces = new WorkspaceManager(join(folder, 'data'), {
    defaultModel: () => ({ model: 'm', effort: 'low' }),
    usableModel: id => id,
  });
  await workspaces.load();
  const { id } = await workspaces.addFolder(root);
  const projectSources = new ProjectSources(workspaces, { isIdle: () => true, whenIdle: async () => {} });
  // A search gives up on a file that a slow machine takes long to read.
  const readAhead = () => projectSources.withSourceIndex(id, 60_000, async (_, pending) => pending, 30_000);
  // Goes on until nothing is pending, as one call may stop at its deadline.
  while (await readAhead());
  const found = await projectSources.search(id, 'REVENUE');
  assert.deepEqual(
    found.hits.map(({ file, location, snippet: text }) => `${file} ${location}: ${text}`).sort(),
    [
      'Sources/deep/figures.xlsx Year!A3: Revenue | 412',
      'Sources/notes.md line 2: revenue twice',
      'Sources/plan.docx paragraph 1200: The revenue of Zürich grows',
    ],
  );
  // Three matches in six files: the broken one counts as searched, own.md doesn't.
  assert.deepEqual([found.total, found.files, found.pending], [3, 6, 0]);
  assert.equal(found.unreadable[0]?.file, 'Sources/broken.pptx');
  // Only the Word file holds both words, and "zurich" must find "Zürich".
  assert.equal((await projectSources.search(id, 'zurich revenue')).total, 1);
  // One is the second line of prices.csv, the other the title on the slide.
  assert.equal((await projectSources.search(id, 'tariff')).total, 2);
  assert.equal((await projectSources.search(id, 'revenue', { within: 'Sources/deep' })).total, 1);
  rmSync(join(root, 'Sources/notes.md'));
  // No call tells the index of the deletion: the refresh before the search notices it.
  assert.equal((await projectSources.search(id, 'revenue')).total, 2);

  await projectSources.forget(id);
  // After forget() a new index is opened, which takes its entries from the disk.
  assert.equal(await readAhead(), 0);
  await projectSources.forget(id);
  await workspaces.remove(id);
  // The folder must get its old id back, as the index is kept under that id.
  assert.equal((await workspaces.addFolder(root)).id, id);
  while (await readAhead());
  assert.equal((await projectSources.search(id, 'revenue')).total, 2, 'of a project that came back');
  projectSources.close();
  workspaces.close();
  await workspaces.settled();
});

/** A thread that never answers a path with "slow" in it. */
const slowThread = `const { parentPort } = require('node:worker_threads');
parentPort.on('message', ({ id, path }) => path.includes('slow') || setTimeout(() => parentPort.postMessage({ id, segments: [] }), 150));
parentPort.postMessage({ ready: true });`;

// "slow" runs out of time at 100 ms, before the 150 ms that "other" needs. So the thread is
// replaced while "other" waits, and its answer has to come from the second thread.
test('a file that takes for ever costs only itself', async () => {
  const extraction = new Extraction(() => new Worker(slowThread, { eval: true }));
  const [slow, other] = await Promise.allSettled([
    extraction.segments('slow', 100),
    extraction.segments('other', 5000),
  ]);
  assert.ok(slow.status === 'rejected' && slow.reason instanceof ExtractTimeoutError);
  assert.equal(other.status, 'fulfilled');
  extraction.close();
});

test('without a thread files are read all the same', async context => {
  const told = context.mock.method(console, 'error', () => {});
  // Ends before it says that it is ready, which makes Extraction read in-process from then on.
  const extraction = new Extraction(() => new Worker('process.exit(3)', { eval: true }));
  const file = join(folder, 'a.txt');
  writeFileSync(file, 'one');
  assert.deepEqual(await extraction.segments(file, 5000), [{ location: 'line 1', text: 'one' }]);
  // Here no thread is tried any more; a missing file must still fail as transient.
  await assert.rejects(extraction.segments(join(folder, 'gone'), 5000), TransientReadError);
  // Two requests, one message: the thread is given up once.
  assert.equal(told.mock.callCount(), 1);
});

test('an excerpt stands around what was found', () => {
  const text = `${'a '.repeat(150)}Zürich ${'b '.repeat(100)}`;
  const shown = snippet(text, 'zurich');
  // The match is at 300, so 73 letters precede it. The 220 letters and an ellipsis at either end
  // make 222, and the first ellipsis moves the match to 74.
  assert.equal(shown.length, 222);
  assert.equal(shown.indexOf('Zürich'), 74);
  // A short text comes back whole, its line break flattened, even though the term isn't in it.
  assert.equal(snippet('one\n two', 'x'), 'one two');
});
