/*
 * Writes one short XML text in several encodings, honestly declared or not, and checks what
 * `utf8XmlPart` returns.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { utf8XmlPart } from './utf8-part.ts';

test('an XML part in any encoding is read as UTF-8', () => {
  // `declared` is the encoding that the result must name; ö and ß are the same bytes in latin1 and
  // windows-1252.
  const cases: [encoding: string, written: BufferEncoding, declared: string][] = [
    ['UTF-8', 'utf8', 'UTF-8'],
    ['ISO-8859-1', 'latin1', 'UTF-8'],
    ['windows-1252', 'latin1', 'UTF-8'],
    // Declared by somebody who didn't mean it.
    ['ISO-8859-1', 'utf8', 'ISO-8859-1'],
    ['x-unheard-of', 'utf8', 'x-unheard-of'],
  ];
  const text = (encoding: string) => `<?xml version="1.0" encoding="${encoding}"?><a>Größe</a>`;
  for (const [encoding, written, declared] of cases) {
    const bytes = new Uint8Array(Buffer.from(text(encoding), written));
    assert.equal(Buffer.from(utf8XmlPart('word/document.xml', bytes)).toString(), text(declared), encoding);
  }
  // The mark is written as FF FE, which selects UTF-16LE; decoding drops it.
  const utf16 = new Uint8Array(Buffer.from(`\uFEFF${text('UTF-16')}`, 'utf16le'));
  assert.equal(Buffer.from(utf8XmlPart('a.rels', utf16)).toString(), text('UTF-8'));
  // Compares identity: other parts come back as the same array.
  assert.equal(utf8XmlPart('a.txt', utf16), utf16);
});
