/*
 * Checks how a paragraph's runs become the runs that lines are made of: what is joined, split or
 * replaced, and which offsets and sizes the results carry. Most cases parse a paragraph from XML
 * and hand it to `layoutRuns` directly. Those on where an equation stands set a whole page
 * instead, because places along a line are known only after layout.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { pagesOf, section } from '#test-support/documents/small-pages.ts';
import { wordFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { layoutRuns } from './layout-runs.ts';
import { createWordTextMeasurer } from './word-measurer.ts';

/**
 * Gives each resulting run's text with its offset in the paragraph, so that both joining and the
 * place of a caret can be compared.
 */
const texts = (...runs: readonly (readonly [look: string, text: string])[]) => {
  const written = runs.map(([look, text]) => `<w:r><w:rPr>${look}</w:rPr><w:t>${text}</w:t></w:r>`);
  const [paragraph] = parseDocx(wordFile(`<w:p>${written.join('')}</w:p>`)).blocks;
  assert.ok(paragraph?.kind === 'paragraph');
  return layoutRuns(paragraph, createWordTextMeasurer(simpleMeasurer)).map(({ text, offset }) => [
    text,
    offset,
  ]);
};

test('Arabic letters that a file parts without a visible reason are set together', () => {
  const hint = (kind: string) => `<w:rFonts w:hint="${kind}"/><w:rtl/>`;
  // The runs differ only in their font hint, which `goesOn` leaves out of its comparison. The
  // offsets must also follow on: 0 and three letters meet 3, then 0 and four letters meet 4.
  assert.deepEqual(texts([hint('eastAsia'), 'فهم'], [hint('cs'), 'ی'], [hint('eastAsia'), 'دن']), [
    ['فهمیدن', 0],
  ]);
  // A color can be seen, so it keeps joining letters apart; the Latin pair below stays apart
  // because its letters do not join.
  assert.equal(texts(['<w:rtl/>', 'فهم'], ['<w:rtl/><w:color w:val="FF0000"/>', 'ی']).length, 2);
  assert.equal(texts([hint('eastAsia'), 'ab'], [hint('cs'), 'cd']).length, 2);
});

test('what is drawn in place of a text wears its capitals, and counts as that text', () => {
  // The stored text is one character, "?", however long the shown one is. Small capitals split "My
  // Way" into four pieces: the first has offset 0 and counts 1, the others stand behind that
  // character at offset 1 and count 0.
  for (const [look, drawn] of [
    ['<w:caps/>', [['MY WAY', 0, 1]]],
    [
      '<w:smallCaps/>',
      [
        ['M', 0, 1],
        ['Y', 1, 0],
        [' W', 1, 0],
        ['AY', 1, 0],
      ],
    ],
  ] as const) {
    const [paragraph] = parseDocx(
      wordFile(`<w:p><w:r><w:rPr>${look}</w:rPr><w:t>?</w:t></w:r></w:p>`),
    ).blocks;
    assert.ok(paragraph?.kind === 'paragraph');
    // The shown text is laid over the parsed runs, which keep their own text and offset.
    const shown = { ...paragraph, runs: paragraph.runs.map(run => ({ ...run, display: 'My Way' })) };
    const runs = layoutRuns(shown, createWordTextMeasurer(simpleMeasurer));
    assert.deepEqual(
      runs.map(({ text, offset, counts }) => [text, offset, counts]),
      drawn,
    );
  }
});

test('an equation comes in the pieces between its operators, and is one character', () => {
  const names = 'xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
  const equation = `<m:oMath ${names}><m:r><m:t>a+b=c</m:t></m:r></m:oMath>`;
  const [paragraph] = parseDocx(wordFile(`<w:p>${equation}<w:r><w:t>x</w:t></w:r></w:p>`)).blocks;
  assert.ok(paragraph?.kind === 'paragraph');
  // The "x" behind the equation has offset 1, although the equation is written with five
  // characters.
  const runs = layoutRuns(paragraph, createWordTextMeasurer(simpleMeasurer));
  // Carets stand beside the first piece alone.
  assert.deepEqual(
    runs.map(({ offset }) => offset),
    [0, undefined, undefined, 1],
  );
});

test('the number of an equation stands at the end of its line, and the equation in the middle', () => {
  const names = 'xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
  const row = '<m:eqArr><m:e><m:r><m:t>ab#(1)</m:t></m:r></m:e></m:eqArr>';
  const body = `<w:p><m:oMathPara ${names}><m:oMath>${row}</m:oMath></m:oMathPara></w:p>`;
  const [line] = pageLines(pagesOf(body, section()).page(0));
  // The equation is the second run of the line and its number the fourth.
  const [, equation, , number] = line!.placed.line.runs;
  // The column is 100 points wide, so the equation's middle is at 50 and the number's right end at
  // 100.
  assert.ok(Math.abs(equation!.x + equation!.width / 2 - 50) < 1e-6);
  assert.ok(Math.abs(number!.x + number!.width - 100) < 1e-6);
});

test('an equation on a line of its own stands where it says', () => {
  const names = 'xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
  // Gives the room on both sides of the equation in that column, of which only the right one is
  // rounded here.
  const start = (side: string) => {
    const properties = `<m:oMathParaPr><m:jc m:val="${side}"/></m:oMathParaPr>`;
    const body = `<w:p><m:oMathPara ${names}>${properties}<m:oMath><m:r><m:t>ab</m:t></m:r></m:oMath></m:oMathPara></w:p>`;
    const [line] = pageLines(pagesOf(body, section()).page(0));
    const { x, width } = line!.placed.line.runs[0]!;
    return { left: x, right: Math.round(100 - x - width) };
  };
  assert.equal(start('left').left, 0);
  assert.equal(start('right').right, 0);
  // Centered, both sides have the same room once they are rounded to whole points.
  const { left, right } = start('centerGroup');
  assert.equal(Math.round(left), right);
});

test('a lowered picture takes its room below the line, as letters do', () => {
  const picture =
    '<w:pict><v:shape xmlns:v="urn:schemas-microsoft-com:vml" style="width:20pt;height:30pt"><v:imagedata r:id="rId1"/></v:shape></w:pict>';
  const extentOf = (position: number) => {
    const run = `<w:p><w:r><w:rPr><w:position w:val="${position}"/></w:rPr>${picture}</w:r></w:p>`;
    const [paragraph] = parseDocx(wordFile(run)).blocks;
    assert.ok(paragraph?.kind === 'paragraph');
    return layoutRuns(paragraph, createWordTextMeasurer(simpleMeasurer))[0]!.extent;
  };
  // The position is in half points, so -24 lowers the picture by 12: of its 30 points, 18 stay
  // above the baseline and 12 go below.
  assert.deepEqual(extentOf(-24), { ascent: 18, descent: 12 });
  // Raised by 12 points, the same picture reaches 30 + 12 = 42 above the baseline.
  assert.equal(extentOf(24)!.ascent, 42);
});
