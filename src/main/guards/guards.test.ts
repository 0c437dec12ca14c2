import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { memoryShell } from '#test-support/memory-shell.ts';
import { externalLinks, externalUrl } from './external-security.ts';
import { confinedPath } from './path-security.ts';

const base = realpathSync(mkdtempSync(join(tmpdir(), 'kestro-guards-')));
after(() => rmSync(base, { recursive: true }));

test('paths stay below their root and pass no link', () => {
  const root = join(base, 'root');
  mkdirSync(join(root, 'inner'), { recursive: true });
  writeFileSync(join(base, 'secret'), '');
  symlinkSync(join(root, 'inner'), join(root, 'link'));
  symlinkSync(join(base, 'nowhere'), join(root, 'dangling'));
  symlinkSync(root, join(base, 'root-link'));

  for (const path of ['', '.', 'inner', 'inner/new.txt', 'new/folder/file', '..file'])
    assert.equal(confinedPath(root, path), join(root, path), path);
  assert.equal(confinedPath(join(base, 'root-link'), 'a'), join(base, 'root-link', 'a'));

  for (const [path, problem] of [
    ['../secret', /Invalid file path/],
    ['inner/../a', /Invalid file path/],
    ['inner\\..\\a', /Invalid file path/],
    ['a\0b', /Invalid file path/],
    ['a'.repeat(4097), /Invalid file path/],
    [7, /Invalid file path/],
    [join(base, 'secret'), /outside allowed root/],
    ['link/a', /Symbolic links/],
    ['dangling', /Symbolic links/],
  ] as const)
    assert.throws(() => confinedPath(root, path), problem);
  assert.throws(() => confinedPath(join(base, 'missing'), 'a'), /ENOENT/);
});

test('only web and mail addresses without a login may leave', () => {
  assert.equal(externalUrl('HTTPS://Example.com'), 'https://example.com/');
  assert.equal(externalUrl('mailto:a@b.c'), 'mailto:a@b.c');
  const letter = 'mailto:a@b.c?Subject=Hi%20you&body=x%26attach=y';
  assert.equal(externalUrl(`${letter}&attach=/etc/passwd&%61ttachment=/a`), letter);
  assert.equal(externalUrl('mailto:a@b.c?attach=/etc/passwd'), 'mailto:a@b.c');
  for (const refused of [
    'file:///etc/passwd',
    'javascript:alert(1)',
    'https://user:secret@example.com/',
    'https://user@example.com/',
    'https://exa\tmple.com/',
    'https://example.com/\u007f',
    `https://example.com/${'a'.repeat(8192)}`,
    '/relative',
    null,
  ])
    assert.equal(externalUrl(refused), null, String(refused).slice(0, 40));
});

test('a link opens after consent, and a second one meanwhile is dropped', async () => {
  const { dialogs, system } = memoryShell();
  const confirmExternal = externalLinks(dialogs, system);
  dialogs.buttons.push('Open link');
  await Promise.all([confirmExternal('https://a.example/'), confirmExternal('https://b.example/')]);
  dialogs.buttons.push('Cancel');
  await confirmExternal('https://c.example/');
  await confirmExternal('file:///d');
  assert.deepEqual(system.calls, [['open', 'https://a.example/']]);
  assert.equal(dialogs.asked.length, 2);
});
