/*
 * Runs the edits that draw characters over one another on small documents, by the same records
 * that an editor session takes. It checks what they write, where the selection ends up and which
 * text they refuse, and that separating the characters gives back the same XML.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';

const open = (text: string) =>
  new WordEditorSession(
    parseDocx(wordFile(`<w:p><w:r><w:rPr><w:sz w:val="30"/></w:rPr><w:t>${text}</w:t></w:r></w:p>`)),
  );

// “ab” stands at 0, 2 and 5, and each place shrinks to one character. The selection of the last
// one, 5 to 7, loses one character for each of the two places before it and one within itself,
// which leaves 3 to 4. Each field has a `begin` and an `end` mark, hence six `fldChar`.
test('characters are combined wherever they stand, and become text again as it was', () => {
  const session = open('abab ab');
  const at = (offset: number) => ({ paragraph: 0, offset });
  session.select({ anchor: at(5), focus: at(7) });
  runRecord(session, { op: 'combine_text', text: 'ab', everywhere: true });
  assert.deepEqual(session.selection, { anchor: at(3), focus: at(4) });
  assert.equal(walk(session.document.body, 'fldChar').length, 6);
  const refused = { op: 'combine_text', paragraph: 0 } as const;
  assert.throws(() => runRecord(open('abcdefg'), refused), /Combine 1 to 6/);
  assert.throws(() => runRecord(open('a(b'), refused), /Brackets/);
  assert.throws(() => runRecord(open('b'), { ...refused, text: 'x', everywhere: true }), /“x” isn’t/);
  for (const op of ['combine_text', 'enclose_text'] as const) {
    const one = open('12');
    const before = serialize(one.document.body);
    runRecord(one, op === 'enclose_text' ? { op, paragraph: 0, sign: '□' } : { op, paragraph: 0, size: 4 });
    assert.notEqual(serialize(one.document.body), before);
    runRecord(one, { op: 'separate_text', paragraph: 0 });
    assert.equal(serialize(one.document.body), before);
  }
});
