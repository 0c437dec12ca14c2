/*
 * Checks what a folder's listing shows and which path a typed name stands for. The first two tests
 * work on real files in one temporary folder, which goes when all are done. The last only compares
 * paths and needs no files.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { existingFile, foldersAbove, listFolder, namedFile } from './folder-listing.ts';

/**
 * Shared, so the order of the tests matters: the first expects exactly its own files, and the
 * second uses the folder "zoo" that the first made.
 */
const folder = mkdtempSync(join(tmpdir(), 'kestro-listing-'));
after(() => rmSync(folder, { recursive: true }));

test('a folder shows its folders, then the files that fit', async () => {
  for (const name of ['Plan 10.docx', 'plan 2.DOCX', 'note.txt', '.hidden.docx'])
    writeFileSync(join(folder, name), '');
  mkdirSync(join(folder, 'zoo'));
  // A link to nothing has a fitting ending and must still not be listed.
  symlinkSync(join(folder, 'nowhere'), join(folder, 'dead.docx'));
  const names = async (extensions: string[], foldersOnly = false) =>
    (await listFolder(folder, { name: '', extensions }, foldersOnly)).map(({ name }) => name);
  // Numbers in names count as numbers and case doesn't, so 2 comes before 10.
  assert.deepEqual(await names(['docx']), ['zoo', 'plan 2.DOCX', 'Plan 10.docx']);
  assert.deepEqual(await names(['*']), ['zoo', 'note.txt', 'plan 2.DOCX', 'Plan 10.docx']);
  assert.deepEqual(await names(['*'], true), ['zoo']);
  assert.deepEqual(
    foldersAbove('/a/b').map(({ path }) => path),
    ['/', '/a', '/a/b'],
  );
});

test('a typed name finds its file without the extension', async () => {
  const word = { name: 'Word', extensions: ['docx', 'docm'] };
  writeFileSync(join(folder, 'Letter.docm'), '');
  // The second extension of the filter is tried as well, since no Letter.docx is there.
  assert.equal(await existingFile(folder, 'Letter', word), join(folder, 'Letter.docm'));
  assert.equal(await existingFile(folder, 'zoo', word), join(folder, 'zoo'));
  // A name without a file comes back as a plain path, not as an error.
  assert.equal(await existingFile(folder, 'None', word), join(folder, 'None'));
});

test('a typed name means the file that a person would expect', () => {
  const word = { name: 'Word', extensions: ['docx', 'docm'] };
  // An unknown ending such as .2024 is part of the name, a doubled one is reduced to one, and
  // spaces around the name go.
  for (const [typed, file] of [
    ['Report', '/home/Report.docx'],
    ['Report.2024', '/home/Report.2024.docx'],
    ['Report.DOCM', '/home/Report.DOCM'],
    ['Report.txt', '/home/Report.txt'],
    ['Report.docx.docx', '/home/Report.docx'],
    [' ../x ', '/x.docx'],
    ['/y/z.docx', '/y/z.docx'],
    ['~/z.docx', join(homedir(), 'z.docx')],
  ] as const)
    assert.equal(namedFile('/home', typed, word), file);
  assert.equal(namedFile('/home', 'plain', undefined), '/home/plain');

  // With a list of endings that can be written, others are kept as part of the name and get docx
  // behind them. Only .doc is replaced, and .DOTX stands although the filter lacks it.
  const writable = ['docx', 'docm', 'dotx'];
  for (const [typed, file] of [
    ['Plain.txt', '/home/Plain.txt.docx'],
    ['Report.xlsx', '/home/Report.xlsx.docx'],
    ['Report.doc', '/home/Report.docx'],
    ['Report.DOTX', '/home/Report.DOTX'],
    ['a.b', '/home/a.b.docx'],
    ['plain', '/home/plain.docx'],
  ] as const)
    assert.equal(namedFile('/home', typed, word, writable), file);
});
