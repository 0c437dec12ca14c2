/*
 * Builds a small document whose styles are stored in the order Own, Title, Normal and checks the
 * order in which styleList returns them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { styleList } from './style-list.ts';

test('"Normal" stands first although files don’t say so, and a person’s own styles last', () => {
  const style = (id: string, inner = '') =>
    `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${id}"/>${inner}<w:qFormat/></w:style>`;
  // Only Title states a priority, 10. Normal takes its own from the built-in styles, and Own falls
  // back to 99.
  const file = wordFile('<w:p/>', {
    'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
    'word/styles.xml': `<w:styles ${wordNamespaces}>${style('Own')}${style('Title', '<w:uiPriority w:val="10"/>')}${style('Normal')}</w:styles>`,
  });
  // Built-in styles that the file lacks are listed too, so they are filtered out.
  const own = styleList(parseDocx(file)).filter(({ id }) => ['Own', 'Title', 'Normal'].includes(id));
  assert.deepEqual(
    own.map(({ id }) => id),
    ['Normal', 'Title', 'Own'],
  );
});
