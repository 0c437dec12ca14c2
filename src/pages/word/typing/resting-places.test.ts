/*
 * Small documents are built from markup strings, parsed and opened in an editor session, with no
 * page drawn. One test compares the text read from form fields with the HTML made of the same
 * model; the other sends places and single steps through the caret rules. A view here is just a
 * session and its options.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { documentHtml } from '#docx/edit/clipboard/other-programs/document-html.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { characterMove } from './moves.ts';
import { restingPlace, shownText } from './resting-places.ts';

const text = (said: string) => `<w:r><w:t xml:space="preserve">${said}</w:t></w:r>`;
/**
 * There is no stored result between begin and end, so whatever a field shows must come from its
 * settings.
 */
const field = (settings: string) =>
  `<w:r><w:fldChar w:fldCharType="begin"><w:ffData><w:enabled/>${settings}</w:ffData></w:fldChar></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>`;
const box = (checked: number) =>
  field(`<w:checkBox><w:sizeAuto/><w:checked w:val="${checked}"/></w:checkBox>`);
/**
 * The result counts from zero: 1 picks the second entry, "3".
 */
const list = field(
  '<w:ddList><w:result w:val="1"/><w:listEntry w:val="2"/><w:listEntry w:val="3"/></w:ddList>',
);

test('whoever copies a filled form has its ticks and choices, too', () => {
  const content = text('Days: ') + list + text(' Car') + box(1) + text('Bus') + box(0) + list;
  const model = parseDocx(wordFile(`<w:p>${content}</w:p>`));
  const session = new WordEditorSession(model);
  const { length } = session.document.paragraphs[0]!.text;
  const shown = (from: number, to: number) =>
    shownText({ session, options: {} }, { paragraph: 0, from, to, withMark: false });
  assert.equal(shown(0, length), 'Days: 3 Car☒Bus☐3');
  // Each field takes one character: "Days: " fills 0 to 5, the list 6 and " Car" 7 to 10, so 6 to
  // 11 reads "3 Car".
  assert.deepEqual([shown(0, 6), shown(6, 11), shown(3, 3)], ['Days: ', '3 Car', '']);
  assert.equal(documentHtml(model).replace(/<[^>]+>/g, ''), 'Days: 3 Car☒Bus☐3');
});

test('while field codes show, the caret stands before or behind a field over several paragraphs', () => {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const begin = `${mark('begin')}<w:r><w:instrText> TOC </w:instrText></w:r>${mark('separate')}`;
  const session = new WordEditorSession(
    parseDocx(
      wordFile(
        `<w:p>${text('a')}</w:p><w:p>${begin}${text('First 1')}</w:p><w:p>${text('Next 2')}</w:p><w:p>${mark('end')}${text('b')}</w:p>`,
      ),
    ),
  );
  const view = { session, options: { fieldCodes: true } };
  const [start, end] = [
    { paragraph: 1, offset: 0 },
    { paragraph: 3, offset: 0 },
  ];
  // Without a direction, a place inside goes to the field's end; only moving back leads to its
  // start.
  assert.deepEqual(restingPlace(view, { paragraph: 1, offset: 7 }), end);
  assert.deepEqual(restingPlace(view, { paragraph: 2, offset: 3 }, -1), start);
  assert.deepEqual(characterMove(view, start, 1), end);
  assert.deepEqual(characterMove(view, end, -1), start);
  // With codes off the field is no obstacle, and the same step passes one letter.
  assert.deepEqual(characterMove({ ...view, options: {} }, start, 1), { paragraph: 1, offset: 1 });
});
