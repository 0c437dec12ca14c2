/*
 * Equations written as raw XML are searched and then changed in one session: a tracked
 * replacement, its rejection, and the same replacement untracked. Each step starts from what the
 * one before left, so their order matters. Whole texts are compared with the borders between
 * neighbouring runs taken out, since an edit may split letters into other runs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { findInEquations, replaceInEquations } from './equation-texts.ts';

/** Of the runs that follow each other; structures part them. */
const texts = (xml: string) =>
  xml.replace(/<\/m:t><\/m:r><m:r><m:t(?: [^>]*)?>/g, '').replace(/ xml:space="preserve"/g, '');

test('words in equations are found and replaced, and the equation keeps its form', () => {
  const m = (tag: string, content: string) => `<m:${tag}>${content}</m:${tag}>`;
  // Each text gets a run of its own, so `co` and `st=` make a match reach over two runs.
  const letters = (...texts: readonly string[]) => texts.map(text => m('r', m('t', text))).join('');
  const fraction = m('f', m('num', letters('cost')) + m('den', letters('s')));
  const equations =
    m('oMath', letters('net ', 'co', 'st=') + fraction + letters('·cost')) + m('oMath', letters('t+cost'));
  const body = `<w:p><w:r><w:t>ab</w:t></w:r><m:oMathPara xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math">${equations}</m:oMathPara></w:p>`;
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const found = findInEquations(session.document.paragraphs, /cost/g);
  // Each letter and each structure counts as one item: `net ` takes 0 to 3, `cost` begins at 4,
  // the fraction is 9 and `·` is 10, so the next `cost` begins at 11. Part 1 is the numerator,
  // which counts from 0 again.
  assert.deepEqual(
    found.map(({ start, letters: { part, from } }) => [start.offset, part, from]),
    [
      [2, 0, 4],
      [2, 0, 11],
      [2, 1, 0],
      [4, 0, 2],
    ],
  );
  const replace = replaceInEquations(found.map(each => ({ ...each, text: 'Preis & mehr' })));
  const saved = () => new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  const before = saved();
  session.run('Replace', replace, { track: { author: 'Ann', date: '2026-01-01T00:00:00Z' } });
  // Splitting gives one piece more than there are deletions, so this asks for at least four, as
  // many as there are matches.
  assert.equal(saved().split('<w:del ').length > 4, true, 'the review shows it');
  session.run('Reject', resolveAll('reject'));
  assert.equal(texts(saved()), texts(before));
  // The same command fits again because the rejection brought back the letters, and with them the
  // item numbers it holds.
  session.run('Replace', replace);
  assert.equal(texts(saved()), texts(before).replaceAll('cost', 'Preis &amp; mehr'));
  assert.match(saved(), /<m:num>.*?Preis &amp; mehr.*?<.m:num><m:den>/);
  // The caret stands behind the last equation: 4 + 1.
  assert.deepEqual(session.selection.anchor, { paragraph: 0, offset: 5 });
});
