/*
 * Builds compound files in memory, with a list of modules and the source of one, and asks
 * `hasMacros` about them. The streams are packed here in the simplest form that the reader
 * accepts.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { writeCompoundFile } from '#core/compound-file/write.ts';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { hasMacros } from './macros.ts';
import { Streams } from './streams.ts';

/** Packed as one piece in which nothing is named by an earlier place. */
function packed(text: string): readonly number[] {
  const letters = [...text].map(letter => letter.charCodeAt(0));
  // A flag of zero goes before each eight letters and says that none of the eight names an earlier
  // place.
  const tokens = letters.flatMap((letter, at) => (at % 8 === 0 ? [0, letter] : [letter]));
  // The low twelve bits hold the size of the whole chunk less 3. With its two bytes of header that
  // is `tokens.length - 1`.
  return [1, ...word(0xb000 | (tokens.length - 1)), ...tokens];
}

const entry = (type: number, ...data: readonly number[]) =>
  String.fromCharCode(...word(type), ...long(data.length), ...data);

test('a project counts as macros once a module holds code', () => {
  // The version says 4 bytes but has 6, which the reader must allow for to find the next entry.
  const version = String.fromCharCode(...word(9), ...long(4), ...long(1), ...word(1));
  // 77 and 49 spell "M1", and 2 skips the two zeros before the packed source.
  const list = version + entry(0x1a, 77, 49) + entry(0x31, ...long(2));
  const project = (source: string) =>
    new Streams(
      writeCompoundFile({
        'Macros/VBA/dir': Uint8Array.from(packed(list)),
        'Macros/VBA/M1': Uint8Array.from([0, 0, ...packed(source)]),
      }),
    );
  const empty = 'Attribute VB_Name = "M1"\r\nOption Explicit\r\n\r\n';
  assert.equal(hasMacros(project(empty), 'Macros'), false);
  assert.equal(hasMacros(project(`${empty}Sub Pay()\r\nEnd Sub\r\n`), 'Macros'), true);
  assert.equal(hasMacros(project(empty), '_VBA_PROJECT_CUR'), false);
});
