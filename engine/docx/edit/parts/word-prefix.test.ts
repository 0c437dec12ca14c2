import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { createStyle } from '#docx/edit/styles/edit-style.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';

const namespace = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';

test('a document whose elements go without a prefix can be edited and copied from', () => {
  for (const declared of ['', ` xmlns:w="${namespace}"`, ` xmlns:x="${namespace}"`]) {
    const xml = `<document xmlns="${namespace}"${declared}><body><p><r><t>ab</t></r></p></body></document>`;
    const session = new WordEditorSession(parseDocx(wordFile('', { 'word/document.xml': xml })));
    session.select(caretAt(0, 1));
    session.run('Typing', replaceSelection('1\n2'));
    session.run('Style', createStyle('Mine'));
    const { document } = session;
    const read = parseDocx(document.package.toBytesView());
    const texts = read.blocks.map(
      block => block.kind === 'paragraph' && block.runs.map(run => run.text).join(''),
    );
    assert.deepEqual(texts, ['a1', '2b'], declared);
    assert.equal(read.blocks[1]!.kind === 'paragraph' && read.blocks[1]!.style.styleId, 'Mine', declared);
    const whole = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 1, offset: 2 } };
    const into = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
    into.run('Paste', pasteDocument(new OfficePackage(copiedDocument(document, whole))));
    assert.deepEqual(
      into.document.paragraphs.map(({ text }) => text),
      ['a1', '2b'],
      declared,
    );
    const pasted = new TextDecoder().decode(into.document.package.bytes('word/document.xml'));
    assert.doesNotMatch(pasted, /<\/?(?:p|r|t|x:\w+)[ />]/, declared);
  }
});
