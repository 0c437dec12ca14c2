/*
 * Moves chapters of a small document up or down and compares the order of the text, the page width
 * of each section and the caret's paragraph. Chapters one and two carry their section properties
 * in their last paragraph, while those of three stand behind the text, so both ways of taking
 * pages along are covered. Each case parses its own file.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt } from '#docx/edit/document/positions.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { moveSection } from './move-section.ts';

const pages = (twips: number) => `<w:sectPr><w:pgSz w:w="${twips}" w:h="9000"/></w:sectPr>`;
const p = (text: string, properties = '') =>
  `<w:p><w:pPr>${properties}</w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
const title = (text: string) => p(text, '<w:outlineLvl w:val="0"/>');

test('a chapter moves with its pages, also to and from the end of the document', () => {
  const body =
    title('one') + p('1', pages(5000)) + title('two') + p('2', pages(6000)) + title('three') + p('3');
  const index = `${p('Index')}<w:p><w:r><w:instrText> INDEX </w:instrText></w:r></w:p>`;
  const moved = (paragraph: number, by: 1 | -1, file = body + pages(7000)) => {
    const session = new WordEditorSession(parseDocx(wordFile(file)));
    session.select(caretAt(paragraph, 0));
    session.run('', moveSection(by));
    const { model, paragraphs } = session.document;
    return [
      paragraphs.map(({ text }) => text).join(' '),
      model.sections?.map(({ page, startBlock }) => `${startBlock}:${page.width * 20}`).join(' '),
      session.selection.focus.paragraph,
    ];
  };
  assert.deepEqual(moved(2, -1), ['two 2 one 1 three 3', '0:6000 2:5000 4:7000', 0]);
  assert.deepEqual(moved(4, -1), ['one 1 three 3 two 2', '0:5000 2:7000 4:6000', 2]);
  assert.deepEqual(moved(2, 1), ['one 1 three 3 two 2', '0:5000 2:7000 4:6000', 4]);
  // Paragraph 3 now ends a section of its own, and the index behind it lies on the pages at the
  // body's end. Chapter three must stop at that break: the index stays last and keeps 7000, while
  // 8000 moves up with the chapter.
  const indexed = body.replace(
    /<w:p><w:pPr><.w:pPr><w:r><w:t>3/,
    `<w:p><w:pPr>${pages(8000)}</w:pPr><w:r><w:t>3`,
  );
  assert.deepEqual(moved(4, -1, indexed + index + pages(7000)), [
    'one 1 three 3 two 2 Index ',
    '0:5000 2:8000 4:6000 6:7000',
    2,
  ]);
});
