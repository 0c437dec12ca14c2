import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, renameSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { RecentDocuments } from './recent-documents.ts';

const root = mkdtempSync(join(tmpdir(), 'recent-'));
after(() => rmSync(root, { recursive: true, force: true }));

function listOf(...names: string[]) {
  const folder = mkdtempSync(join(root, 'case-'));
  const data = mkdtempSync(join(root, 'data-'));
  const told: string[] = [];
  const recent = new RecentDocuments(data, path => void told.push(path));
  const paths = names.map(name => {
    const path = join(folder, name);
    writeFileSync(path, '');
    return path;
  });
  const shown = async () => (await recent.shown()).map(({ name, pinned }) => (pinned ? `*${name}` : name));
  return { recent, folder, data, paths, told, shown };
}

test('the last used document stands first, once, after the pinned ones', async () => {
  const { recent, folder, paths, told, shown } = listOf('a.docx', 'b.xlsx', 'c.potx', 'notes.txt');
  for (const path of paths) await recent.add(path);
  symlinkSync(paths[0]!, join(folder, 'link.docx'));
  await recent.add(join(folder, 'link.docx'));
  assert.deepEqual(await shown(), ['link.docx', 'c.potx', 'b.xlsx']);
  assert.equal(told.length, 5);

  await recent.setPinned(paths[1]!, true);
  await recent.setPinned(join(folder, 'never-opened.docx'), true);
  assert.deepEqual(await shown(), ['*b.xlsx', 'link.docx', 'c.potx']);
  await recent.setPinned(paths[1]!, false);
  assert.deepEqual(await shown(), ['b.xlsx', 'link.docx', 'c.potx']);
  rmSync(paths[1]!);
  assert.deepEqual(await shown(), ['link.docx', 'c.potx']);
  writeFileSync(paths[1]!, '');
  assert.equal((await shown())[0], 'b.xlsx');
});

test('entries follow a renamed folder, also through a link to it', async () => {
  const { recent, folder, data, shown } = listOf();
  mkdirSync(join(folder, 'old'));
  symlinkSync(join(folder, 'old'), join(folder, 'short'));
  const paths = ['old/a.docx', 'old/b.docx', 'older.docx', 'short/c.docx'].map(name => join(folder, name));
  for (const path of paths) {
    writeFileSync(path, '');
    await recent.add(path);
  }
  await recent.setPinned(paths[1]!, true);
  await recent.setPinned(paths[2]!, true);
  const pinnedFile = join(data, 'pinned-documents.json');

  const [file, renamed] = [join(folder, 'old/c.docx'), join(folder, 'old/d.docx')];
  const before = statSync(pinnedFile).ino;
  renameSync(file, renamed);
  await recent.moved(file, renamed);
  assert.equal((await recent.shown())[2]?.path, join(folder, 'short/d.docx'));
  assert.equal(statSync(pinnedFile).ino, before, 'a list without moved entries is left alone');

  renameSync(join(folder, 'old'), join(folder, 'new'));
  await recent.moved(join(folder, 'old'), join(folder, 'new'));
  assert.deepEqual(await shown(), ['*b.docx', '*older.docx', 'd.docx', 'a.docx']);
});

test('the fifty newest pins stay', async () => {
  const names = Array.from({ length: 51 }, (_, index) => `${index}.docx`);
  const { recent, paths, shown } = listOf(...names);
  for (const path of paths) {
    await recent.add(path);
    await recent.setPinned(path, true);
  }
  const pinned = (await shown()).filter(name => name.startsWith('*'));
  assert.deepEqual([pinned.length, pinned[0]], [50, '*1.docx']);
});
