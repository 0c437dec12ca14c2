/*
 * One paragraph holds plain text and three fields without results, and only the codes of index
 * marks may be found and changed in it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { findInMarks, replaceInMarks } from './mark-codes.ts';

test('words in the marks of an index are found and replaced, and those of other fields are not', () => {
  const part = (tag: string, text = '') => `<w:r><w:${tag}>${text}</w:${tag.split(' ')[0]}></w:r>`;
  const field = (code: string) =>
    part('fldChar w:fldCharType="begin"') + part('instrText', code) + part('fldChar w:fldCharType="end"');
  const body = `<w:p>${part('t', 'The valve')}${field('XE "valve:valve seat"')}${field('SET valve 1')}${field('XE "lamp"')}</w:p>`;
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const found = findInMarks(session.document.paragraphs, /valve/g);
  // Marks have no width, so both hits stand at 9, behind the nine characters of `The valve`.
  // `from` counts within the code: `XE "` takes 0 to 3, and `valve:` then 4 to 9.
  assert.deepEqual(
    found.map(({ start, mark }) => [start.offset, mark.from]),
    [
      [9, 4],
      [9, 10],
    ],
  );
  // Both stretches lie in one code, so the later is replaced first: `Ventil` is a letter longer
  // than `valve` and would otherwise push 10 to 11.
  session.run('Replace', replaceInMarks(found.map(each => ({ ...each, text: 'Ventil' }))));
  const saved = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  assert.match(saved, /The valve.*XE "Ventil:Ventil seat".*SET valve 1.*XE "lamp"/);
});
