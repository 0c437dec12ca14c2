/*
 * Checks what changes in a chart on its way between documents: its references when it is linked,
 * its letters and frame when it moves between slide and page, and what is taken from its old
 * frame. Sizes in the XML are hundredths of a point, while widths and heights are points.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { first, textContent, walk } from '#core/lossless/find.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { wordFile } from '#test-support/office-file.ts';
import { addCarriedChart, carriedChart, grownChart, shrunkChart } from './carried-chart.ts';
import { linkedWorkbook } from './linked-workbook.ts';

test('a chart that is pasted as a link reads the file that it came from', () => {
  const parts = new StagedParts(new OfficePackage(wordFile('<w:p/>')));
  const formulas = ['One!$A$1:$A$2', "'My Sheet'!$B$1"].map(text => `<c:f>${text}</c:f>`).join('');
  const xml = `<c:chartSpace xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart>${formulas}</c:chart><c:externalData r:id="rId9"/></c:chartSpace>`;
  const owner = 'word/document.xml';
  const { id } = addCarriedChart(parts, owner, { xml, width: 9, height: 9, link: 'My%20Sums.xlsx' });
  const part = parts.relationships(owner).find(each => each.id === id)!.target;
  assert.equal(linkedWorkbook(parts, part), 'My%20Sums.xlsx');
  // The relationship keeps the address escaped, but the references get the readable file name in
  // brackets, within the quotes.
  assert.deepEqual(walk(first(parts.read(part))!, 'f').map(textContent), [
    "'[My Sums.xlsx]One'!$A$1:$A$2",
    "'[My Sums.xlsx]My Sheet'!$B$1",
  ]);
});

test('the large letters of a slide shrink with its chart, those of a page stay readable', () => {
  const sizesAt = (width: number, ...sizes: readonly number[]) =>
    shrunkChart({ xml: sizes.map(size => `<a:rPr sz="${size}"/>`).join(''), width: 600, height: 300 }, width)
      .xml.match(/\d+/g)
      ?.map(Number);
  // The frame shrinks to 0.3, but 20 points may only go down to 7, a scale of 0.35. So 28 becomes
  // 9.8, written as 1000. At 480 the frame's own 0.8 applies, and letters that begin below 12
  // points stay as they are.
  assert.deepEqual(sizesAt(180, 2800, 2000), [1000, 700]);
  assert.deepEqual(sizesAt(480, 2800, 2000), [2200, 1600]);
  assert.deepEqual(sizesAt(240, 1400, 900), [1400, 900]);
  assert.deepEqual(sizesAt(600, 2800, 2000), [2800, 2000]);
});

test('a chart of a page is as large on a slide as that needs, with letters that don’t say their size, too', () => {
  const grown = (texts: string) => {
    const xml = `<c:chartSpace xmlns:c="c" xmlns:a="a"><c:chart>${texts}</c:chart></c:chartSpace>`;
    const made = grownChart({ xml, width: 360, height: 216 }, { width: 864, height: 432 });
    return [made.width, ...(made.xml.match(/(?<= sz=")\d+/g) ?? [])].map(Number);
  };
  const said = '<c:title><a:defRPr sz="1400"/></c:title><a:defRPr sz="900"/>';
  // The 9 points have to become 12, so all grows by 4/3: 360 to 480, and 14 to about 18.7, written
  // as 1900. The `txPr` under the root counts as stating the size of the other texts.
  assert.deepEqual(grown(`${said}</c:chart><c:txPr/><c:chart>`), [480, 1900, 1200]);
  // Without any size, texts count as 10 points and the title as 18, so the scale is 1.2.
  assert.deepEqual(grown('<c:title/>'), [432, 2200, 1200]);
});

test('of the frame that a chart leaves, only its size comes along', () => {
  const frame = { width: 9, height: 6, hidden: false, name: 'Chart 1' };
  const root = parseElement('<c:chartSpace xmlns:c="c"><c:chart/></c:chartSpace>');
  // The strict comparison would also notice `hidden`, `name` or a sheet, which isn't there without
  // cells to read.
  const { xml, ...others } = carriedChart(root, frame);
  assert.match(xml, /<c:chart\/>/);
  assert.deepEqual(others, { width: 9, height: 6 });
});
