import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { fileTools } from './file-tools.ts';
import { globMatcher } from './globs.ts';

const root = mkdtempSync(join(tmpdir(), 'kestro-files-'));
after(() => rmSync(root, { recursive: true }));
mkdirSync(join(root, 'notes/deep'), { recursive: true });
writeFileSync(join(root, 'notes/deep/a.md'), 'one\nTwo words\nthree');
writeFileSync(join(root, 'notes/b.txt'), `two\n${'a'.repeat(40)}!\n${'x'.repeat(400)} two`);
writeFileSync(join(root, 'notes/binary'), 'two\0');
writeFileSync(join(root, 'report.docx'), 'two');
symlinkSync(tmpdir(), join(root, 'out'));

const context = {
  root,
  signal: new AbortController().signal,
  guard: { checkRead: async () => {} },
  hasUnsavedEdits: async (path: string) => path.endsWith('b.txt'),
} as unknown as AgentToolContext;
async function use(name: string, input: object): Promise<string> {
  const used = fileTools(context).find(definition => definition.name === name)!;
  const { content } = await used.handler(input as never, {});
  return content[0]!.type === 'text' ? content[0]!.text : '';
}

test('patterns match names anywhere, and paths below the folder', () => {
  const cases: readonly [glob: string, path: string, matches: boolean][] = [
    ['*.md', 'x/y/a.MD', true],
    ['x/*.md', 'x/a.md', true],
    ['x/*.md', 'x/y/a.md', false],
    ['x/**/a.md', 'x/a.md', true],
    ['./x/**/a.md', 'x/y/z/a.md', true],
    ['x/?.md', 'x//.md', false],
    ['(a).md', '(a).md', true],
  ];
  for (const [glob, path, matches] of cases)
    assert.equal(globMatcher(glob, '/p')(`/p/${path}`), matches, `${glob} ${path}`);
});

test('files are listed, read and searched, and nothing outside the project', async () => {
  const all = (await use('list_files', {})).split('\n').sort();
  assert.deepEqual(all, [
    'notes/',
    'notes/b.txt',
    'notes/binary',
    'notes/deep/',
    'notes/deep/a.md',
    'out',
    'report.docx',
  ]);
  assert.equal(
    await use('read_file', { path: 'notes/deep/a.md', offset: 2, limit: 1 }),
    '2\tTwo words\n… (3 lines in total)',
  );
  assert.match(
    await use('read_file', { path: 'notes/b.txt' }),
    /^notes\/b\.txt has unsaved changes.+1\ttwo/s,
  );
  assert.match(await use('read_file', { path: 'report.docx' }), /read_office_file/);
  assert.match(await use('read_file', { path: 'out/x' }), /outside the project/);
  const found = (await use('search_files', { pattern: 'TWO' })).split('\n').sort();
  assert.deepEqual(found, [
    'notes/b.txt:1: two',
    `notes/b.txt:3: ${'x'.repeat(300)}`,
    'notes/deep/a.md:2: Two words',
  ]);
  assert.match(await use('search_files', { pattern: '(' }), /regular expression/);
});

test('a long text is read in whole lines, of any encoding, and says that it goes on', async () => {
  writeFileSync(join(root, 'notes/long.csv'), `für\r\n${'x'.repeat(60_000)}\r\n`.repeat(2), 'latin1');
  const read = await use('read_file', { path: 'notes/long.csv' });
  assert.ok(read.startsWith('1\tfür\n2\tx'));
  assert.ok(read.endsWith('x\n3\tfür\n… (5 lines in total)'));
  assert.match(await use('search_files', { pattern: 'FÜR' }), /^notes\/long\.csv:1: für\n/);
  writeFileSync(join(root, 'notes/long.csv'), 'x'.repeat(100_001));
  assert.match(await use('read_file', { path: 'notes/long.csv' }), /x\n… \(the line goes on/);
  assert.match(await use('read_file', { path: 'notes/binary' }), /holds no text/);
  rmSync(join(root, 'notes/long.csv'));
});

test('a pattern that never ends is given up with the turn', async () => {
  const stop = new AbortController();
  const search = fileTools({ ...context, signal: stop.signal }).at(-1)!;
  const answer = search.handler({ pattern: '^(a+)+$' } as never, {});
  setTimeout(() => stop.abort(), 300);
  assert.equal((await answer).isError, true);
});
