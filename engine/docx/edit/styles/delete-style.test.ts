/*
 * Runs deletions through an editor session on a small document built in memory, then reads the
 * stored parts back as text. The fixture names the style or its twin in the body, a table cell, a
 * header and other styles, so one deletion must reach all of them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { deleteStyle } from './delete-style.ts';

test('a deleted style is gone with its twin, wherever either was named', () => {
  const style = (id: string, says: string, own = ' w:customStyle="1"') =>
    `<w:style w:type="${id.endsWith('Char') ? 'character' : 'paragraph'}"${own} w:styleId="${id}"><w:name w:val="${id}"/>${says}</w:style>`;
  // Mine and MineChar link to each other, and Child names Mine twice, so the deletion has to mend
  // Child as well.
  const styles = [
    style('Normal', '', ''),
    style('Mine', '<w:basedOn w:val="Normal"/><w:link w:val="MineChar"/>'),
    style('MineChar', '<w:link w:val="Mine"/>'),
    style('Child', '<w:basedOn w:val="Mine"/><w:next w:val="Mine"/>'),
  ];
  const p = '<w:p><w:pPr><w:pStyle w:val="Mine"/><w:jc w:val="center"/></w:pPr></w:p>';
  const word = '<w:p><w:r><w:rPr><w:rStyle w:val="MineChar"/><w:b/></w:rPr><w:t>x</w:t></w:r></w:p>';
  const file = wordFile(`${p}<w:tbl><w:tr><w:tc>${word}</w:tc></w:tr></w:tbl><w:p/>`, {
    'word/_rels/document.xml.rels': relationships({
      rId1: ['styles', 'styles.xml'],
      rId2: ['header', 'header1.xml'],
    }),
    'word/styles.xml': `<w:styles ${wordNamespaces}>${styles.join('')}</w:styles>`,
    'word/header1.xml': `<w:hdr ${wordNamespaces}>${p}</w:hdr>`,
  });
  const session = new WordEditorSession(parseDocx(file));
  assert.throws(() => session.run('Delete Style', deleteStyle('Normal')), /of your own/);
  session.run('Delete Style', deleteStyle('Mine'));
  const text = (part: string) => new TextDecoder().decode(session.document.package.bytes(part));
  // The pattern has no closing quote, so it catches both “Mine” and “MineChar”.
  for (const part of ['document', 'header1', 'styles'])
    assert.doesNotMatch(text(`word/${part}.xml`), /"Mine/);
  assert.match(text('word/document.xml'), /<w:jc w:val="center"\/>.*<w:b\/>/s);
  // Child falls back to Normal, the base of Mine, while its next is dropped instead of being
  // redirected.
  assert.match(text('word/styles.xml'), /"Child"\/><w:basedOn w:val="Normal"\/><\/w:style>/);
});
