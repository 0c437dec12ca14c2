/*
 * Runs `setDropCap` in editor sessions on small documents and checks what is stored as well as
 * what is drawn. The first test makes a cap, changes its height and takes it away again, reading
 * paragraph texts and run properties. The second lays out pages and compares the baseline of the
 * cap with those of the lines beside it. There the layout has to come before the command, which
 * takes the measures of the first line from it, and be updated afterwards.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { dropCapAt, setDropCap } from './drop-cap.ts';

test('a letter comes back into its text as it was', () => {
  const text = '<w:r><w:rPr><w:b/><w:sz w:val="40"/></w:rPr><w:t>“Once upon</w:t></w:r>';
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p>${text}</w:p>`)));
  // The second round starts with a cap of three lines, so the letter is joined to its text and
  // taken out again; the texts must come out the same.
  for (const lines of [3, 2]) {
    session.run('', setDropCap({ position: 'drop', lines, distance: 0 }));
    assert.deepEqual(
      session.document.paragraphs.map(each => each.text),
      ['“O', 'nce upon'],
    );
    // Asked of the paragraph with the text, at index 1; the cap is found in the one before it.
    assert.equal(dropCapAt(session.document, 1)?.lines, lines);
  }
  session.run('', setDropCap(undefined));
  // The letter stays a run of its own, hence two matches. Both have the size of 40 again and no
  // `position` is left over.
  assert.deepEqual(serialize(session.document.body).match(/<w:rPr>.*?<\/w:rPr>/g), [
    '<w:rPr><w:b/><w:sz w:val="40"/></w:rPr>',
    '<w:rPr><w:b/><w:sz w:val="40"/></w:rPr>',
  ]);
});

test('a letter stands on the last of its lines, however far these are apart', () => {
  const text = `<w:r><w:t>Last ${'week '.repeat(200)}</w:t></w:r>`;
  // With `auto`, 360 is one and a half lines, as 240 is a single one; with `exact`, 400 twentieths
  // are 20 points.
  for (const [spacing, lines] of [
    ['', 3],
    ['<w:spacing w:line="360" w:lineRule="auto"/>', 3],
    ['<w:spacing w:line="400" w:lineRule="exact"/>', 2],
  ] as const) {
    const body = `<w:p><w:pPr>${spacing}</w:pPr>${text}</w:p><w:sectPr/>`;
    const session = new WordEditorSession(parseDocx(wordFile(body)));
    const pages = new WordPages(session.document.model, simpleMeasurer);
    pages.layOut();
    const { height, baseline } = pageLines(pages.page(0))[0]!.placed.line;
    session.run('', setDropCap({ position: 'drop', lines, distance: 0, beside: { height, baseline } }));
    pages.update(session.document.model);
    const texts = pages.scene(0).primitives.filter(each => each.kind === 'text');
    const cap = texts.find(each => each.text === 'L')!;
    // Pieces of text on one line share their `y`, so the set holds one foot per line, from the
    // top; for three lines the cap is held against `feet[2]`.
    const feet = [...new Set(texts.filter(each => each !== cap).map(({ y }) => y))];
    // The position of the cap is stored in half points, so rounding alone can move it by up to a
    // quarter of a point.
    assert.ok(Math.abs(cap.y - feet[lines - 1]!) < 0.6, `${spacing}: ${cap.y}, ${feet.slice(0, 4)}`);
  }
});
