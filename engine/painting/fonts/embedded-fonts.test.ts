/*
 * Hides a made-up font behind a key, packs it into a small Word file and expects the reader to
 * give back the bytes it began with.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { readEmbeddedFonts, revealed } from './embedded-fonts.ts';

test('a document’s fonts are read from behind their keys', () => {
  const key = '{00112233-4455-6677-8899-AABBCCDDEEFF}';
  // Forty bytes, so the last eight lie beyond the 32 that the key covers.
  const font = new Uint8Array(40).fill(7);
  font.set([0, 1, 0, 0]);
  // XOR undoes itself, so the function that reveals a font can hide one too.
  const hidden = revealed(font, key);
  // The key's last byte hides the first one.
  assert.deepEqual([...hidden.subarray(0, 4)], [0xff, 0xef, 0xdd, 0xcc]);
  const embeds = `<w:embedBold r:id="rId1" w:fontKey="${key}"/><w:embedItalic r:id="rId2" w:fontKey="${key}"/>`;
  const file = wordFile('<w:p/>', {
    'word/_rels/document.xml.rels': relationships({ rId1: ['fontTable', 'fontTable.xml'] }),
    'word/fontTable.xml': `<w:fonts ${wordNamespaces}><w:font w:name="Own">${embeds}</w:font></w:fonts>`,
    'word/_rels/fontTable.xml.rels': relationships({
      rId1: ['font', 'fonts/font1.odttf'],
      rId2: ['font', 'fonts/damaged.odttf'],
    }),
    'word/fonts/font1.odttf': hidden,
    'word/fonts/damaged.odttf': new Uint8Array(40),
  });
  // The italic's forty zeros become FF EE DD CC and so on under the key, which is no font mark, so
  // only the bold face is left.
  assert.deepEqual(readEmbeddedFonts(new OfficePackage(file), 'word/document.xml'), [
    { family: 'Own', weight: 700, italic: false, bytes: font },
  ]);
});
