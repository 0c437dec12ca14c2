import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { type ReviewAction, resolveAll } from '#docx/edit/review/accept-reject.ts';
import { runCommand } from '#docx/edit/session/run-command.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { compareDocuments } from './compare-documents.ts';
import type { CompareOptions } from './plan-changes.ts';

const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
const t = (text: string, look = '') =>
  `<w:r>${look && `<w:rPr>${look}</w:rPr>`}<w:t xml:space="preserve">${text}</w:t></w:r>`;
const p = (text: string, properties = '') =>
  `<w:p>${properties && `<w:pPr>${properties}</w:pPr>`}${text && t(text)}</w:p>`;
const row = (...cells: string[]) => `<w:tr>${cells.map(cell => `<w:tc>${p(cell)}</w:tc>`).join('')}</w:tr>`;
const table = (...rows: string[]) => `<w:tbl><w:tblPr/><w:tblGrid/>${rows.join('')}</w:tbl>`;
const control = (content: string) => `<w:sdt><w:sdtPr/><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
const math = (text: string) =>
  `<w:p>${t('So ')}<m:oMath xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"><m:r><m:t>${text}</m:t></m:r></m:oMath></w:p>`;

const open = (file: Uint8Array) => new WordEditingDocument(parseDocx(file));

/** The text with its tables and controls. */
const outline = (document: WordEditingDocument) =>
  serialize(document.body)
    .replace(/<w:(p|tbl|tr|tc|sdt)(?=[ />])[^>]*?(\/?)>/g, (_, name, closed) =>
      closed ? `(${name})` : `(${name} `,
    )
    .replace(/<\/w:(?:p|tbl|tr|tc|sdt)>/g, ')')
    .replace(/<[^>]*>/g, '');

function resolved(file: Uint8Array, action: ReviewAction): string {
  return outline(runCommand(open(file), caretAt(0, 0), resolveAll(action)).document);
}

test('accepting all changes gives the revised document, rejecting them the original', () => {
  const cases: [string, string, string][] = [
    ['words', p('The brown fox'), p('The red fox jumps')],
    ['paragraphs between others', p('a b c') + p('z'), p('a b c') + p('new one') + p('z')],
    ['the last paragraphs', p('first one') + p('second one') + p('third'), p('first one')],
    ['nothing in common', p('one') + table(row('x', 'y')) + p('two'), p('other') + p('text')],
    ['a paragraph before a table', p('gone') + table(row('x')) + p(''), table(row('x')) + p('')],
    [
      'rows',
      table(row('a b', '1'), row('c d', '2')) + p(''),
      table(row('a b', '1'), row('new', '3'), row('c d', '4')) + p(''),
    ],
    ['columns', table(row('a', '1')) + p(''), table(row('a', 'x', '1')) + p('')],
    ['controls', p('a') + control(p('in it')) + p('z'), p('a') + p('z')],
    [
      'text of controls',
      control(p('Name of the firm')) + p('z'),
      control(p('Name of a firm') + p('more')) + p('z'),
    ],
    ['equations', math('x=1'), math('x=2')],
  ];
  for (const [name, original, revised] of cases)
    for (const [from, to] of [
      [original, revised],
      [revised, original],
    ] as const) {
      const result = compareDocuments(wordFile(from), wordFile(to), track)!;
      assert.equal(resolved(result, 'accept'), outline(open(wordFile(to))), `${name}, accepted`);
      assert.equal(resolved(result, 'reject'), outline(open(wordFile(from))), `${name}, rejected`);
    }
});

test('only what is asked for is compared', () => {
  const cases: [string, string, CompareOptions][] = [
    [p('one two'), p('one  two'), { whiteSpace: false }],
    [p('one'), `<w:p>${t('one', '<w:b/>')}</w:p>`, { formatting: false }],
    [p('one'), p('one', '<w:jc w:val="center"/>'), { formatting: false }],
    [table(row('a')) + p('z'), table(row('b')) + p('z'), { tables: false }],
  ];
  for (const [original, revised, options] of cases) {
    const [from, to] = [wordFile(original), wordFile(revised)];
    assert.equal(compareDocuments(from, to, track, options), undefined);
    assert.ok(compareDocuments(from, to, track));
  }
});

test('text that looks different keeps what it looked like before', () => {
  const from = wordFile(`<w:p>${t('plain and ')}${t('marked')}</w:p>`);
  const to = wordFile(
    `<w:p><w:pPr><w:jc w:val="center"/></w:pPr>${t('plain and ')}${t('marked', '<w:b/><w:color w:val="FF0000"/>')}</w:p>`,
  );
  const xml = serialize(open(compareDocuments(from, to, track)!).body);
  assert.match(xml, /<w:jc w:val="center"\/><w:pPrChange [^>]*><w:pPr\/?>/);
  assert.match(xml, /<w:rPr><w:b\/><w:bCs\/><w:color w:val="FF0000"\/><w:rPrChange .*?marked/);
  assert.doesNotMatch(xml, /<w:(?:ins|del) /);
});

test('notes and headers are compared one by one, and earlier changes count as accepted', () => {
  const file = (note: string, header: string, earlier = '') =>
    wordFile(
      `<w:p>${t('text')}${earlier}<w:r><w:footnoteReference w:id="2"/></w:r></w:p><w:sectPr><w:headerReference w:type="default" r:id="rId2"/></w:sectPr>`,
      {
        '[Content_Types].xml': contentTypes({
          'word/document.xml': 'wordprocessingml.document.main',
          'word/footnotes.xml': 'wordprocessingml.footnotes',
          'word/header1.xml': 'wordprocessingml.header',
        }),
        'word/_rels/document.xml.rels': relationships({
          rId1: ['footnotes', 'footnotes.xml'],
          rId2: ['header', 'header1.xml'],
        }),
        'word/footnotes.xml': `<w:footnotes ${wordNamespaces}><w:footnote w:id="2">${p(note)}</w:footnote></w:footnotes>`,
        'word/header1.xml': `<w:hdr ${wordNamespaces}>${p(header)}</w:hdr>`,
      },
    );
  const inserted = `<w:ins w:id="7" w:author="Bob">${t(' more')}</w:ins>`;
  const { package: pkg } = open(
    compareDocuments(file('See page 1', 'Draft'), file('See page 2', 'Final', inserted), track)!,
  ).model;
  const changes = (part: string) =>
    [...new TextDecoder().decode(pkg.bytes(part)).matchAll(/<w:(?:t|delText)(?: [^>]*)?>([^<]*)/g)].map(
      each => each[1],
    );
  assert.deepEqual(changes('word/footnotes.xml'), ['See page ', '1', '2']);
  assert.deepEqual(changes('word/header1.xml'), ['Draft', 'Final']);
  assert.deepEqual(changes('word/document.xml'), ['text', ' more']);
});
