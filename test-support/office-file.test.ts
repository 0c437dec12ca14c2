/*
 * Builds a small package of each kind, unzips it and parses each part with namespaces on, so that
 * a broken tag or undeclared prefix fails under the part's name.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { unzipSync } from 'fflate';
import { SaxesParser } from 'saxes';
import { sheetFile, slideFile, wordFile } from './office-file.ts';

test('every part that the helpers write is well-formed XML', () => {
  // Two sheets and two slides also cover the numbered parts.
  for (const file of [
    wordFile('<w:p/>'),
    sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }),
    slideFile(['', '']),
  ]) {
    for (const [name, bytes] of Object.entries(unzipSync(file))) {
      const parser = new SaxesParser({ xmlns: true });
      parser.on('error', error => assert.fail(`${name}: ${error.message}`));
      parser.write(new TextDecoder().decode(bytes)).close();
    }
  }
});
