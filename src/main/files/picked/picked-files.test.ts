import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { pathToFileURL } from 'node:url';
import sharp from 'sharp';
import { convertedImage } from './converted-image.ts';
import { FileAccessCancelled } from './file-consent.ts';
import { FileGrants } from './file-grants.ts';
import { mailMergeSourcePath, readMailMergeSource } from './mail-merge-source.ts';
import {
  clipboardPictureFile,
  pictureExtensions,
  pictureExtensionsFor,
  readInsertFile,
  readPickedPictureFile,
} from './picked-files.ts';
import { createPickedPictureTickets } from './picture-tickets.ts';
import { readSourceText } from './source-text.ts';

const folder = mkdtempSync(join(tmpdir(), 'picked-'));
after(() => rmSync(folder, { recursive: true, force: true }));

function file(name: string, content = 'x'): string {
  writeFileSync(join(folder, name), content);
  return join(folder, name);
}

test('only files of the offered kinds are read', async () => {
  assert.deepEqual(pictureExtensionsFor('image/png, .GIF'), ['.png', '.gif']);
  for (const all of ['image/*', 'text/plain', undefined, 'image/png,'.repeat(300)]) {
    assert.deepEqual(pictureExtensionsFor(all), pictureExtensions);
  }
  const photo = await readPickedPictureFile(file('Photo.JPG'));
  assert.ok('bytes' in photo && photo.type === 'image/jpeg' && photo.name === 'Photo.JPG');
  mkdirSync(join(folder, 'folder.png'));
  assert.deepEqual(await readPickedPictureFile(join(folder, 'folder.png')), { error: 'failed' });
  assert.deepEqual(await readPickedPictureFile(file('a.txt')), { error: 'unsupported' });
  assert.deepEqual(await readPickedPictureFile(file('a.png'), ['.gif']), { error: 'unsupported' });
  assert.ok((await clipboardPictureFile(` ${pathToFileURL(join(folder, 'a.png'))}\n`)) !== null);
  assert.equal(await clipboardPictureFile('http://example.org/a.png'), null);
  const large = await readInsertFile(file('big.docx', 'x'.repeat((2 << 20) + 1)), 2 << 20);
  assert.deepEqual(large, { error: '“big.docx” is too large to insert (3 MB; the limit is 2 MB).' });
});

test('a ticket reads one picture once', async () => {
  const tickets = createPickedPictureTickets();
  const path = file('t.png');
  const [first] = tickets.issue([path], ['.png']);
  const many = tickets.issue(new Array(250).fill(path), ['.png']);
  assert.equal(await tickets.read(first), null);
  assert.ok((await tickets.read(many[0])) !== null);
  assert.equal(await tickets.read(many[0]), null);
});

test('a mail merge names its source in many ways', async () => {
  const cases: [target: string, path: string | null][] = [
    ['file:////Users/me/a%20b.csv', '/Users/me/a b.csv'],
    ['file:///C:\\data\\a.csv', 'C:\\data\\a.csv'],
    ['list%20one.csv', '/docs/list one.csv'],
    ['http://example.org/a.csv', null],
    ['a\0b', null],
  ];
  for (const [target, path] of cases) assert.equal(mailMergeSourcePath(target, '/docs/letter.docx'), path);
  assert.equal(mailMergeSourcePath('a.csv', null), null);
  const odd = file('100% customers.csv');
  for (const target of [pathToFileURL(odd).href, `file://${odd}`])
    assert.equal((await readMailMergeSource(target, null, async () => {}))?.name, '100% customers.csv');
});

test('a workbook names a text file, and only the person lets it be read', async () => {
  const book = join(folder, 'book.xlsx');
  file('list.csv', 'a,b');
  const asked: string[] = [];
  const agree = async (path: string) => void asked.push(path);
  const refuse = async () => {
    throw new FileAccessCancelled('no');
  };
  const found = await readSourceText('list.csv', book, agree);
  assert.ok(found && found !== 'missing' && 'bytes' in found);
  assert.deepEqual([found.path, String.fromCharCode(...found.bytes)], [join(folder, 'list.csv'), 'a,b']);
  assert.equal(await readSourceText('list.csv', book, refuse), null);
  for (const gone of ['gone.csv', 'C:\\lists\\gone.csv', 'http://example.org/list.csv', folder, undefined]) {
    assert.equal(await readSourceText(gone, book, agree), 'missing', String(gone));
  }
  // Nobody is asked for what isn't there, but another machine is reached only after the answer.
  assert.equal(await readSourceText('//server/share/list.csv', book, agree), 'missing');
  assert.deepEqual(asked, [join(folder, 'list.csv'), '//server/share/list.csv']);
});

test('a file that somebody asked for while it was gone is theirs when it is back', async () => {
  const grants = new FileGrants();
  await grants.record([join(folder, 'late.docx'), join(folder, 'no-folder', 'late.docx')]);
  assert.equal(await grants.holds(file('late.docx')), true);
  assert.equal(await grants.holds(file('other.docx')), false);
});

test('a file that the person gave stays theirs when it or its folder is renamed', async () => {
  const grants = new FileGrants();
  mkdirSync(join(folder, 'old'));
  await grants.record([file('old/notes.txt')]);
  file('old/other.txt');
  renameSync(join(folder, 'old'), join(folder, 'new'));
  await grants.moved(join(folder, 'old/notes.txt'), join(folder, 'new/notes.txt'));
  renameSync(join(folder, 'new'), join(folder, 'newer'));
  await grants.moved(join(folder, 'new'), join(folder, 'newer'));
  assert.equal(await grants.holds(join(folder, 'newer/notes.txt')), true);
  assert.equal(await grants.holds(join(folder, 'newer/other.txt')), false);
});

/** 24 red points beside each other and 16 below, as a phone keeps them. */
const phonePhoto =
  'AAAAHGZ0eXBoZWljAAAAAG1pZjFoZWljbWlhZgAAAaptZXRhAAAAAAAAACFoZGxyAAAAAAAAAABwaWN0AAAAAAAAAAAAAAAAAAAAAA5waXRtAA' +
  'AAAAACAAAAEGlkYXQAAAAAABgAEAAAADhpbG9jAQAAAERAAAIAAQAAAAAAAAHOAAEAAAAAAAAAKAACAAEAAAAAAAAAAQAAAAAAAAAIAAAAOGlp' +
  'bmYAAAAAAAIAAAAVaW5mZQIAAAEAAQAAaHZjMQAAAAAVaW5mZQIAAAAAAgAAZ3JpZAAAAADVaXBycAAAALNpcGNvAAAAc2h2Y0MBA3AAAAAAAA' +
  'AAAAAe8AD8/fj4AAAPAyAAAQAYQAEMAf//A3AAAAMAkAAAAwAAAwAeugJAIQABACdCAQEDcAAAAwCQAAADAAADAB6gIIEFluqumubAgAAAAwCA' +
  'AAADAIQiAAEABkQBwXPBiQAAABRpc3BlAAAAAAAAAEAAAABAAAAAFGlzcGUAAAAAAAAAGAAAABAAAAAQcGl4aQAAAAADCAgIAAAAGmlwbWEAAA' +
  'AAAAAAAgABAoECAAICA4QAAAAaaXJlZgAAAAAAAAAOZGltZwACAAEAAQAAADBtZGF0AAAAJCgBrwtITkOA9f06V//Blb6wEGVERIXlqNVqVoCc' +
  'kjl6kCuAsA==';

test('scans and photos of phones become pictures that pages show', async () => {
  const scan = join(folder, 'scan.tiff');
  await sharp({ create: { width: 3, height: 2, channels: 3, background: 'red' } })
    .tiff()
    .toFile(scan);
  const png = await convertedImage(scan);
  assert.deepEqual(png && [...png.subarray(1, 4)], [80, 78, 71]);
  const taken = join(folder, 'photo.heic');
  writeFileSync(taken, Buffer.from(phonePhoto, 'base64'));
  const photo = await sharp((await convertedImage(taken))!).metadata();
  assert.deepEqual([photo.format, photo.width, photo.height], ['jpeg', 24, 16]);
  assert.equal(await convertedImage(file('no.heic')), null);
});
