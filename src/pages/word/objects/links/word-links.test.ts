/*
 * Checks which links a selection touches, and that tables keep their ids whichever story is open.
 * Each test builds a small document in memory and opens it in an editor session. The first two ask
 * `selectedLinks` with selections that end before and after a link; the last compares what
 * `linkedStories` finds before and after a header is opened.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addLink } from '#charts/create/linked-workbook.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { chartPartOf, insertChart } from '#docx/edit/objects/charts/chart-commands.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { readyWorkbooks } from '#pages/charts/data/ready-workbooks.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { linkedStories } from './linked-stories.ts';
import { selectedLinks } from './word-links.ts';

test('whoever updates what is selected updates its linked charts, too', async () => {
  await readyWorkbooks();
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>a</w:t></w:r></w:p><w:p/>')));
  // The chart goes into the empty second paragraph, so that a selection within the first can't
  // reach it.
  session.select(caretAt(1, 0));
  session.run('Insert', insertChart({ form: 'pie' }));
  const part = chartPartOf(session.document, { paragraph: 1, id: '#drawing@0' })!;
  session.run('Link', ({ parts }) => {
    addLink(parts, part, 'file:///data/Sums.xlsx');
    return undefined;
  });
  const anchor = { paragraph: 0, offset: 0 };
  const linksUntil = (paragraph: number) => [
    ...selectedLinks({ session, selection: { anchor, focus: { paragraph, offset: 1 } } }),
  ];
  // A chart's id is its part. Charts are compared by paragraph alone: ending in paragraph 0 finds
  // none, ending in paragraph 1 finds this one.
  assert.deepEqual([linksUntil(0), linksUntil(1)], [[], [part]]);
});

test('whoever updates what is selected updates linked values in its lines, too', () => {
  const value = `<w:fldSimple w:instr=" LINK Excel.Sheet.12 &quot;/a.xlsx&quot; R1C1 \\t "><w:r><w:t>12</w:t></w:r></w:fldSimple>`;
  const session = new WordEditorSession(
    parseDocx(wordFile(`<w:p><w:r><w:t>now </w:t></w:r>${value}<w:r><w:t>.</w:t></w:r></w:p>`)),
  );
  // "now " fills the offsets up to 4, where the linked value begins. A selection from 0 to 3 ends
  // before it; one from 0 to 7 covers it and the full stop.
  const linksUntil = (offset: number) =>
    selectedLinks({ session, selection: { ...caretAt(0, 0), focus: { paragraph: 0, offset } } }).size;
  assert.deepEqual([linksUntil(3), linksUntil(7)], [0, 1]);
});

test('linked values in headers are found from the text, and the other way round', () => {
  const value = `<w:p><w:fldSimple w:instr=" LINK Excel.Sheet.12 &quot;/a.xlsx&quot; R1C1 \\t "><w:r><w:t>12</w:t></w:r></w:fldSimple></w:p>`;
  const file = wordFile(`${value}<w:sectPr><w:headerReference w:type="default" r:id="rId1"/></w:sectPr>`, {
    'word/header1.xml': `<w:hdr ${wordNamespaces}>${value}</w:hdr>`,
    'word/_rels/document.xml.rels': relationships({ rId1: ['header', 'header1.xml'] }),
  });
  const session = new WordEditorSession(parseDocx(file));
  const idsNow = () => linkedStories(session.document).flatMap(({ tables }) => tables.map(([id]) => id));
  const ids = idsNow();
  // Both tables are number 0 in their stories and have the same code, so only part and address
  // tell them apart.
  assert.equal(new Set(ids).size, 2);
  session.openStory({ part: 'word/header1.xml', address: 'hdr' });
  // Ids must come in the same order too, although the header is now the open document and the body
  // is the one wrapped anew.
  assert.deepEqual(idsNow(), ids);
});
