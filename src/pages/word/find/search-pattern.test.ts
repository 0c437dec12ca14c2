/*
 * Queries become patterns that are tried in two ways: directly on a string with the signs of a
 * searched text, such as `\r` for a paragraph's end, and through `findIn` on a document, where
 * positions count. Between the two, replacements are filled in from a match and its groups.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { aroundMatch, replacementOf, searchPattern, unknownCode } from './search-pattern.ts';
import { findIn } from './searched-text.ts';

const plain = { matchCase: false, wholeWords: false, wildcards: false };

test('codes and wildcards find what people know them for', () => {
  const text = 'Tom (42)\tand Tim\r\r50% off\rA\u00A0B tomorrow co-operates: “Ann’s” 2\u20111';
  // The number in `^u0040` is read as decimal, so it finds `(` and not `@`.
  const cases: readonly (readonly [string, Partial<typeof plain>, readonly string[]])[] = [
    ['^p^p', {}, ['\r\r']],
    ['^t', {}, ['\t']],
    ['^#^#', {}, ['42', '50']],
    ['^$^$%', {}, []],
    ['tom', {}, ['Tom', 'tom']],
    ['tom', { wholeWords: true }, ['Tom']],
    ['(42)', {}, ['(42)']],
    ['co-op', {}, ['co-op']],
    ['2-1', {}, ['2\u20111']],
    [`"ann's"`, {}, ['“Ann’s”']],
    ['a^sb', {}, ['A\u00A0B']],
    ['^u0040', {}, ['(']],
    ['T?m', { wildcards: true }, ['Tom', 'Tim']],
    ['<t*w>', { wildcards: true }, ['tomorrow']],
    ['[0-9]{2}', { wildcards: true }, ['42', '50']],
    ['[!0-9A-z^s ]\\)', { wildcards: true }, []],
    ['o@f', { wildcards: true }, ['of']],
    ['[a-', { wildcards: true }, []],
    ['(', { wildcards: true }, []],
  ];
  for (const [wanted, options, found] of cases) {
    // `[a-` and a lone `(` give no pattern at all, which counts here as nothing found.
    const pattern = searchPattern({ ...plain, ...options, text: wanted });
    assert.deepEqual(pattern ? (text.match(pattern) ?? []) : [], found, wanted);
  }
});

test('a replacement takes over parts of the match', () => {
  const [found] = 'Smith, John'.matchAll(searchPattern({ ...plain, wildcards: true, text: '(<*>), (<*>)' })!);
  assert.equal(replacementOf('\\2 \\1^p^&^^', found!, true), 'John Smith\nSmith, John^');
  assert.equal(replacementOf('\\1', ['a'], false), '\\1');
  // Codes are read from the left, so `^^` uses up the second caret and the `&` behind it is plain.
  // The first real `^&` splits the text, and a later one is filled in with the match.
  assert.deepEqual(aroundMatch('^^&\\2^&^p^&', found!, true), ['^&John', '\nSmith, John']);
  assert.equal(aroundMatch('^^& Co.', ['a'], false), undefined);
  assert.deepEqual(['a^p^&^^^u0040^34^', 'a^^c', 'a^c'].map(unknownCode), [undefined, undefined, '^c']);
});

test('matches are found where carets count them, also over the ends of paragraphs', () => {
  const body = ['ab', '', 'b'].map(text => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`).join('');
  const { paragraphs } = new WordEditorSession(parseDocx(wordFile(body))).document;
  const places = (text: string, options: Partial<typeof plain> = {}) =>
    findIn(paragraphs, searchPattern({ ...plain, ...options, text })!, text.includes('^p')).map(
      ({ start, end }) => [start.paragraph, start.offset, end.paragraph, end.offset],
    );
  assert.deepEqual(places('b'), [
    [0, 1, 0, 2],
    [2, 0, 2, 1],
  ]);
  // Joined, the text is `ab\r\rb\r`, and its paragraphs start at 0, 3 and 4. The signs at 2 and 3
  // are found; the one at 5 is dropped, as a match must end before the text does.
  assert.deepEqual(places('^p'), [
    [0, 2, 1, 0],
    [1, 0, 2, 0],
  ]);
  // This match runs from 2 to 5 in the joined text, and 5 - 4 gives offset 1 in the last
  // paragraph.
  assert.deepEqual(places('^p^pb'), [[0, 2, 2, 1]]);
  // Between any two letters there is nothing.
  assert.deepEqual(places('*', { wildcards: true }), []);
});
