/*
 * Checks that a caret left in the empty paragraph that ends a section gets a line of its own, with
 * the section's end moved below it. Each case runs a command on a fresh session, compares the
 * paragraphs and caret written as one string, and undoes it. Cases with a second string run the
 * command again with tracking and reject everything.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt } from '#docx/edit/document/positions.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { endsSection } from '#docx/edit/sections/section-properties.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { deleteTo } from './delete-text.ts';
import { newParagraph } from './new-paragraph.ts';

test('whoever writes at the end of a section sees the line, and the section ends below it', () => {
  const p = (text: string, end = '') =>
    `<w:p>${end && `<w:pPr><w:sectPr/></w:pPr>`}${text && `<w:r><w:t>${text}</w:t></w:r>`}</w:p>`;
  // Paragraph 1 holds "b" and ends a section, and paragraph 2 is empty and ends the next one.
  const file = wordFile(`${p('a')}${p('b', 'ends')}${p('', 'ends')}${p('c')}<w:sectPr/>`);
  // With the caret at offset 1 of that paragraph, this is a Backspace over its only letter.
  const deleteLetter = deleteTo({ paragraph: 1, offset: 0 });
  // Each paragraph with a bar where a section ends, and a sign for the caret.
  for (const [command, at, texts, rejected] of [
    [newParagraph, [1, 1], 'a,b,^,|,|,c', 'a,b^|,|,c'],
    [newParagraph, [1, 0], 'a,,^b|,|,c', 'a,^b|,|,c'],
    [newParagraph, [2, 0], 'a,b|,,^,|,c', 'a,b|,^|,c'],
    [deleteLetter, [1, 1], 'a,^,|,|,c', undefined],
  ] as const) {
    const session = new WordEditorSession(parseDocx(file));
    // "a,b,^,|,|,c" reads as a, b, the new line with the caret, the empty paragraph that now ends
    // the first section, the old empty one, and c.
    const shown = () => {
      const { paragraph, offset } = session.selection.anchor;
      return session.document.paragraphs
        .map(({ node, text }, index) => {
          const marked = index === paragraph ? `${text.slice(0, offset)}^${text.slice(offset)}` : text;
          return marked + (endsSection(node) ? '|' : '');
        })
        .join();
    };
    session.select(caretAt(at[0], at[1]));
    session.run('Typing', command);
    assert.equal(shown(), texts);
    // The tracked run has to start from the text as it was opened.
    session.undo();
    if (!rejected) continue;
    session.run('Typing', command, { track: { author: 'Ann', date: '2026-01-01T00:00:00Z' } });
    session.run('Reject', resolveAll('reject'));
    assert.equal(shown(), rejected);
  }
});
