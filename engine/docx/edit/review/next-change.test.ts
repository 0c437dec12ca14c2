import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt } from '#docx/edit/document/positions.ts';
import { WordEditorSession } from '#docx/edit/session/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { resolveAll } from './accept-reject.ts';
import { hasChanges, nextChangeAnywhere } from './next-change.ts';

const by = (id: number) => `w:id="${id}" w:author="Ann" w:date="2026-01-01T00:00:0${id}Z"`;
const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
const ins = (id: number, text: string) => `<w:ins ${by(id)}>${t(text)}</w:ins>`;
const note = (id: number) => `<w:r><w:footnoteReference w:id="${id}"/></w:r>`;
const shaded = (text: string) =>
  `<w:tc><w:tcPr><w:shd w:fill="FF0000"/><w:tcPrChange ${by(2)}><w:tcPr/></w:tcPrChange></w:tcPr><w:p>${t(text)}</w:p></w:tc>`;

test('the way through all changes leads through tables, section breaks and notes, and back', () => {
  const notes = [1, 2].map(id => `<w:footnote w:id="${id}"><w:p>${ins(id, 'x')}</w:p></w:footnote>`).join('');
  const file = wordFile(
    `<w:p>${t('a')}${ins(1, 'b')}${note(1)}${note(2)}</w:p>
    <w:tbl><w:tr><w:tc><w:p/></w:tc>${shaded('c')}${shaded('d')}</w:tr></w:tbl><w:p>${t('e')}</w:p>
    <w:sectPr><w:sectPrChange ${by(3)}><w:sectPr/></w:sectPrChange></w:sectPr>`,
    {
      'word/footnotes.xml': `<w:footnotes ${wordNamespaces}>${notes}</w:footnotes>`,
      'word/_rels/document.xml.rels': relationships({ rId1: ['footnotes', 'footnotes.xml'] }),
    },
  );
  const session = new WordEditorSession(parseDocx(file));
  const went = [1, 1, 1, 1, 1, 1, -1, -1, -1].map(step => {
    const next = nextChangeAnywhere(session.document, session.selection, step as 1 | -1)!;
    session.openStory(next.story);
    session.select(next.selection);
    const { paragraph, offset } = next.selection.anchor;
    return `${next.story.address} ${paragraph}.${offset}`;
  });
  const [text, cell, section] = ['body 0.1', 'body 2.0', 'body 4.1'];
  const [first, second] = ['footnote/1 0.0', 'footnote/2 0.0'];
  assert.deepEqual(went, [text, cell, section, first, second, text, second, first, section]);

  session.openStory({ part: 'word/footnotes.xml', address: 'footnote/1' });
  session.select(caretAt(0, 0));
  session.run('Accept', resolveAll('accept'));
  assert.equal(hasChanges(session.document.model), false);
});
