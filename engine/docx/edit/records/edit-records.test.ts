// Every edit of the table, as scripts and the agent ask for it: done, saved, read again, taken back.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { WordEditorSession } from '#docx/edit/session/editor-session.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import type { WordEditRecord } from './edit-kinds.ts';
import { runRecord } from './run-record.ts';

type Op = WordEditRecord['op'];

interface Case<Name extends Op> {
  readonly edit: Omit<Extract<WordEditRecord, { op: Name }>, 'op'>;
  /** Found in the parts of the saved file. */
  readonly gives: RegExp;
  /** What has to be done before it. */
  readonly after?: readonly WordEditRecord[];
}

const p = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
const body = `${p('One two')}${p('three')}${p('four')}`;

/** A kind that isn't here doesn't compile. */
const cases: { readonly [Name in Op]: Case<Name> | readonly Case<Name>[] } = {
  insert_markdown: [
    {
      edit: { after: -1, markdown: '# Title\n- a\n- b\n2) c' },
      gives: /<w:body><w:p><w:pPr><w:pStyle w:val="Heading1"\/><\/w:pPr>.*ListParagraph.*One two/s,
    },
    {
      edit: { after: 2, markdown: '**bold** and *it*, 5 * 3 * 2 ****\r\n\r\n\r\n\r\nlast' },
      gives:
        /four<.*<w:b\/>.*>bold<.*> and <.*<w:i\/>.*>it<.*>, 5 \* 3 \* 2 \*{4}<.*<w:p><\/w:p><w:p>.{0,20}last<\/w:t><\/w:r><\/w:p><\/w:body>/s,
    },
  ],
  replace_text: [
    { edit: { find: 'o', text: 'O' }, gives: />One twO<.*>fOur</s },
    { edit: { paragraph: 2, find: 'o', text: '0' }, gives: />One two<.*>f0ur</s },
  ],
  set_text: { edit: { paragraph: 1, text: 'new\nmore' }, gives: />new<.*<\/w:p><w:p>.*>more<.*>four</s },
  delete_paragraphs: { edit: { paragraph: 1, through: 2 }, gives: /<w:body><w:p>((?!<w:p>).)*<\/w:body>/s },
  move_paragraphs: { edit: { paragraph: 1, to: 'up' }, gives: />three<.*>One two</s },
  change_case: { edit: { paragraph: 0, to: 'upper' }, gives: />ONE TWO</ },
  exchange_code: { edit: { paragraph: 0, within: 'O' }, gives: />004Fne two</ },
  format_text: {
    edit: { paragraph: 0, within: 'two', bold: true, size: 14, color: '#1f4e79', highlight: 'yellow' },
    gives: />One <.*<w:b\/><w:bCs\/><w:color w:val="1F4E79"\/><w:sz w:val="28"\/>.*yellow.*>two</s,
  },
  format_paragraphs: {
    edit: { paragraph: 0, through: 1, align: 'center', after: 6, lines: 1.5, keepNext: true },
    gives: /(<w:keepNext\/><w:spacing w:after="120" w:line="360".*?<w:jc w:val="center"\/>.*?){2}/s,
  },
  clear_formatting: {
    after: [{ op: 'format_text', paragraph: 0, bold: true }],
    edit: { paragraph: 0, what: 'all' },
    gives: /<w:body><w:p>((?!<w:b\/>).)*<\/w:body>/s,
  },
  apply_style: { edit: { paragraph: 1, style: 'heading 2' }, gives: /"Heading2"\/>.*>three</s },
  create_style: {
    edit: { paragraph: 0, of: 'paragraph', name: 'Mine', textLook: { italic: true } },
    gives: /w:customStyle="1" w:styleId="Mine".*<w:i\/>/s,
  },
  change_style: {
    edit: { style: 'Heading 1', textLook: { color: '#FF0000' }, paragraphLook: { before: 30 } },
    gives: /w:styleId="Heading1".*w:before="600".*<w:color w:val="FF0000"\/>/s,
  },
  update_style: {
    after: [
      { op: 'apply_style', paragraph: 0, style: 'Heading1' },
      { op: 'format_text', paragraph: 0, italic: true },
    ],
    edit: { paragraph: 0, style: 'Heading1' },
    gives: /w:styleId="Heading1"((?!<\/w:style>).)*<w:i\/>/s,
  },
  protect: {
    edit: { mode: 'readOnly', password: '' },
    gives: /<w:documentProtection w:edit="readOnly" w:enforcement="1"\/>/,
  },
  unprotect: {
    after: [{ op: 'protect', mode: 'readOnly', password: 'x' }],
    edit: { password: 'x' },
    gives: /<w:settings[^>]*><\/w:settings>/,
  },
};

const textOf = ({ blocks }: WordDocumentModel) =>
  blocks.map(block => (block.kind === 'paragraph' ? block.runs.map(run => run.text).join('') : block.kind));

test('every kind of edit is in the saved file, and one step takes it back', () => {
  for (const [op, given] of Object.entries(cases)) {
    for (const { after = [], edit, gives } of [given].flat() as readonly Case<Op>[]) {
      const opened = parseDocx(wordFile(body));
      const session = new WordEditorSession(opened);
      for (const each of after) runRecord(session, each);
      const before = session.document;
      assert.ok(runRecord(session, { op, ...edit } as WordEditRecord), op);
      const { model } = session.document;
      const saved = packageForSave(model.package, model.part, opened.package).toBytesView();
      const again = parseDocx(saved);
      const written = again.package
        .partNames()
        .map(name => new TextDecoder().decode(again.package.bytes(name)))
        .join('\n');
      assert.match(written, gives, op);
      assert.deepEqual(textOf(again), textOf(model), op);
      // Nobody gets around a protection by taking its end back.
      if (/protect$/.test(op)) continue;
      session.undo();
      assert.equal(session.document, before, op);
    }
  }
});

test('a record that isn’t sound changes nothing, and says why', () => {
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const { document } = session;
  const refused: readonly (readonly [object, RegExp])[] = [
    [{ op: 'make_coffee' }, /no edit “make_coffee”.*insert_markdown/],
    [{ op: 'replace_text', text: 1, find: '' }, /find must be a text.*\n.*text must be a string/],
    [{ op: 'format_text', paragraph: 0, colour: '#FF0000' }, /no field “colour”, only .*color/],
    [{ op: 'set_text', paragraph: 3, text: '' }, /Paragraph 3 does not exist/],
    [{ op: 'insert_markdown', after: 3, markdown: 'a' }, /Paragraph 3 does not exist/],
    [{ op: 'format_text', paragraph: 1, within: 'e', bold: true }, /more than once/],
    [{ op: 'replace_text', find: 'five', text: '' }, /“five” isn’t there/],
  ];
  for (const [record, message] of refused)
    assert.throws(() => runRecord(session, record as WordEditRecord), { message });
  assert.equal(session.document, document);
});
