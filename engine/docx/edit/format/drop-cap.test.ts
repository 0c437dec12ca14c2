import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { WordEditorSession } from '#docx/edit/session/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { dropCapAt, setDropCap } from './drop-cap.ts';

test('a letter comes back into its text as it was', () => {
  const text = '<w:r><w:rPr><w:b/><w:sz w:val="40"/></w:rPr><w:t>“Once upon</w:t></w:r>';
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p>${text}</w:p>`)));
  for (const lines of [3, 2]) {
    session.run('', setDropCap({ position: 'drop', lines, distance: 0 }));
    assert.deepEqual(
      session.document.paragraphs.map(each => each.text),
      ['“O', 'nce upon'],
    );
    assert.equal(dropCapAt(session.document, 1)?.lines, lines);
  }
  session.run('', setDropCap(undefined));
  assert.deepEqual(serialize(session.document.body).match(/<w:rPr>.*?<\/w:rPr>/g), [
    '<w:rPr><w:b/><w:sz w:val="40"/></w:rPr>',
    '<w:rPr><w:b/><w:sz w:val="40"/></w:rPr>',
  ]);
});
