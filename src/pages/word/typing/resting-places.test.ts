import assert from 'node:assert/strict';
import { test } from 'node:test';
import { documentHtml } from '#docx/edit/clipboard/document-html.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { shownText } from './resting-places.ts';

const text = (said: string) => `<w:r><w:t xml:space="preserve">${said}</w:t></w:r>`;
const field = (settings: string) =>
  `<w:r><w:fldChar w:fldCharType="begin"><w:ffData><w:enabled/>${settings}</w:ffData></w:fldChar></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>`;
const box = (checked: number) =>
  field(`<w:checkBox><w:sizeAuto/><w:checked w:val="${checked}"/></w:checkBox>`);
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
  assert.deepEqual([shown(0, 6), shown(6, 11), shown(3, 3)], ['Days: ', '3 Car', '']);
  assert.equal(documentHtml(model).replace(/<[^>]+>/g, ''), 'Days: 3 Car☒Bus☐3');
});
