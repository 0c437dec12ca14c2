/*
 * Applies a style to an empty paragraph and counts the hidden marks left in the stored styles, to
 * show which styles a first use reveals.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { applyStyle } from './apply-style.ts';

test('a style that waits for its first use shows from then on, with its character style', () => {
  const style = (id: string, type: string, says: string) =>
    `<w:style w:type="${type}" w:styleId="${id}"><w:name w:val="${id}"/>${says}</w:style>`;
  const styles = [
    style('A', 'paragraph', '<w:link w:val="AChar"/><w:semiHidden/><w:unhideWhenUsed/>'),
    style('AChar', 'character', '<w:semiHidden/>'),
    style('B', 'paragraph', '<w:semiHidden/><w:unhideWhenUsed w:val="0"/>'),
  ];
  const file = wordFile('<w:p/>', {
    'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
    'word/styles.xml': `<w:styles ${wordNamespaces}>${styles.join('')}</w:styles>`,
  });
  // Each call parses the file anew, so applying A leaves nothing behind for B.
  const hidden = (id: string) => {
    const session = new WordEditorSession(parseDocx(file));
    session.run('Style', applyStyle(id));
    const stored = new TextDecoder().decode(session.document.package.bytes('word/styles.xml'));
    return stored.match(/<w:semiHidden\/>/g)?.length ?? 0;
  };
  // Of three marks at the start, A loses its own and that of its linked AChar, which leaves 1. B
  // keeps all 3, because the value 0 switches its unhideWhenUsed off.
  assert.deepEqual([hidden('A'), hidden('B')], [1, 3]);
});
