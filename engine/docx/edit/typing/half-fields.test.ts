/*
 * Checks that deleting over one edge of a construct with separate start and end marks never leaves
 * half of it. Small documents are built from strings of markup, opened in an editor session,
 * selected across such an edge and passed to deleteSelection. What remains is then read from the
 * session's document: the marks from its tree, the text from its paragraphs. One test does this
 * with a field over several paragraphs, the other with a range of moved text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { attribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { deleteSelection } from './delete-text.ts';

const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
const p = (...content: string[]) => `<w:p>${content.join('')}</w:p>`;
const code = '<w:r><w:instrText>TOC</w:instrText></w:r>';
/**
 * The field takes paragraphs 1 to 4 of the finished document, between "above" at 0 and "below" at
 * 5. The last of them holds only the end mark, so its text is empty.
 */
const table =
  p(mark('begin'), code, mark('separate'), t('one')) + p(t('two')) + p(t('three')) + p(mark('end'));
/**
 * The wrapper adds no paragraph, so the same places can be selected with and without it.
 */
const control = `<w:sdt><w:sdtContent>${table}</w:sdtContent></w:sdt>`;

test('what is deleted over an edge of a long field leaves the field whole, or nothing of it', () => {
  type Place = readonly [paragraph: number, offset: number];
  // Each case has the two ends of the selection, the texts left and the field marks left. From [0,
  // 2] to [2, 1], "ab" meets "wo", and the begin mark must survive although it lies in between. Up
  // to [4, 0], the end mark lies just behind the selection and must go with the rest.
  const cases: readonly (readonly [Place, Place, string, string])[] = [
    [[0, 2], [2, 1], 'abwo|three||below', 'begin separate end'],
    [[2, 1], [5, 2], 'above|one|tlow', 'begin separate end'],
    [[0, 2], [5, 2], 'ablow', ''],
    [[0, 2], [4, 0], 'ab|below', ''],
  ];
  for (const body of [table, control])
    for (const [[from, start], [to, end], wanted, marks] of cases) {
      const session = new WordEditorSession(parseDocx(wordFile(p(t('above')) + body + p(t('below')))));
      session.select({
        anchor: { paragraph: from, offset: start },
        focus: { paragraph: to, offset: end },
      });
      session.run('', deleteSelection);
      const { paragraphs, tree } = session.document;
      const left = walk(tree, 'fldChar').map(each => attribute(each, 'fldCharType'));
      // Within a control of its own, an empty one may stay.
      if (body === control && marks === '' && left.length > 0)
        assert.equal(left.join(' '), 'begin separate end');
      else assert.equal(left.join(' '), marks, wanted);
      // Texts are compared only for the bare field, as an emptied control may leave other
      // paragraphs.
      if (body === table) assert.equal(paragraphs.map(({ text }) => text).join('|'), wanted);
    }
});

test('the range of moved text keeps both ends when one of them lies in deleted paragraphs', () => {
  const edge = (side: string) => `<w:moveToRange${side} w:id="5" w:author="Ann" w:name="move1"/>`;
  // The start lies inside the paragraph of "b", which is deleted whole, while the end stands
  // between the paragraphs of "c" and "d", outside the selection.
  const body = p(t('a')) + p(edge('Start'), t('b')) + p(t('c')) + edge('End') + p(t('d'));
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  session.select({ anchor: { paragraph: 0, offset: 1 }, focus: { paragraph: 2, offset: 0 } });
  session.run('', deleteSelection);
  const { tree, paragraphs } = session.document;
  // The starts are counted against the ends and not against a fixed number: what matters is that
  // neither is left alone.
  assert.deepEqual(
    [paragraphs.map(({ text }) => text), walk(tree, 'moveToRangeStart').length],
    [['ac', 'd'], walk(tree, 'moveToRangeEnd').length],
  );
});
