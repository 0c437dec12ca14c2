/*
 * Opens small packages with OfficePackage and judges them by the parts read back, by the error
 * thrown, or by the ZIP entries of the saved bytes. Each test makes its own file with wordFile or
 * packageOf, so the order of the tests doesn't matter. Between them they cover lookup in another
 * letter case, an untouched file that comes back byte for byte, refused part paths and names
 * mended on saving.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { child, textContent } from '#core/xml/node.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import { packageOf, wordFile } from '#test-support/office-file.ts';

test('a package reads its parts, follows relationships and gives its file back', async () => {
  const file = wordFile('<w:p><w:r><w:t>Hello &amp; goodbye</w:t></w:r></w:p>');
  const opened = new OfficePackage(file);
  const main = opened.related('', 'officeDocument');
  assert.equal(main, 'word/document.xml');
  assert.equal(textContent(child(opened.xml('WORD/Document.xml'), 'body')), 'Hello & goodbye');
  assert.deepEqual(await opened.toBytesViewAsync(), file);

  // The saved bytes are opened afresh, so the new text must have reached the file and not just a
  // tree held in memory.
  opened.replacePart('word/document.xml', new TextEncoder().encode('<a>new</a>'));
  assert.equal(textContent(new OfficePackage(await opened.toBytesViewAsync()).xml(main)), 'new');
});

test('what is no package is refused', () => {
  const refused: [RegExp, Record<string, string>][] = [
    [/Not an OOXML package/, { 'a.xml': '<a/>' }],
    [/Invalid ZIP part path/, { '[Content_Types].xml': '<a/>', '../a.xml': '<a/>' }],
    [/Invalid ZIP part path/, { '[Content_Types].xml': '<a/>', '..\\a.xml': '<a/>' }],
  ];
  for (const [message, parts] of refused) assert.throws(() => new OfficePackage(packageOf(parts)), message);
});

test('a file whose writer parted folders by backslashes opens, and is saved so that others find its parts', async () => {
  const type = '<Override PartName="/xl/sharedStrings.xml" ContentType="text/xml"/>';
  // PartTable refuses a name with a backslash, so the separators must be mended before an entry
  // gets there. The saved spelling is that of PartName in the override, not the small letters of
  // the entry.
  const file = packageOf({
    '[content_types].xml': `<Types>${type}</Types>`,
    'xl\\sharedstrings.xml': '<sst/>',
  });
  const opened = new OfficePackage(file);
  assert.equal(opened.xml('xl/sharedStrings.xml').name, 'sst');
  const saved = readZipDirectory(await opened.toBytesViewAsync());
  assert.deepEqual(
    saved.map(({ name, isMisnamed }) => [name, isMisnamed]),
    [
      ['[Content_Types].xml', undefined],
      ['xl/sharedStrings.xml', undefined],
    ],
  );
});
