/*
 * Checks that element numbers and addresses agree however a tree was parsed. The same bodies go
 * through both tree shapes, whose child numbers and first block keys must match; rows, cells and
 * addresses are then held to literal paths.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { elements } from '#core/lossless/find.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import {
  cellEntries,
  losslessTree,
  mathAddress,
  noteReferenceAddress,
  noteReferenceOf,
  numberedChildren,
  paragraphOf,
  parsedTree,
  rowEntries,
  runAddress,
  type TreeShape,
  textBoxStory,
} from './addresses.ts';
import { firstBlockKeys } from './block-keys.ts';

/**
 * Comments and instructions take no number, while a stretch of text takes one. In the last body
 * the paragraphs get 0, 1, 3 and 4: `a`, the CDATA `b` and `c` together are 2, and the empty CDATA
 * counts for nothing.
 */
const texts = [
  '<w:body><w:p/><w:p/></w:body>',
  '<w:body>\n  <w:p/>\n  <!-- one --> <w:sdt><w:sdtPr/><w:sdtContent> <w:p/></w:sdtContent></w:sdt>\n</w:body>',
  '<w:body><!-- first --><w:p/><?x y?><w:p/>a<![CDATA[b]]>c<w:p/><![CDATA[]]><w:p/></w:body>',
];

test('the reader and the editor number the same children', () => {
  const numbers = <N>(shape: TreeShape<N>, body: N) =>
    numberedChildren(shape, body).map(each => `${shape.nameOf(each.element)} ${each.index}`);
  for (const text of texts) {
    const lossless = elements(parseLossless(text))[0]!;
    const parsed = parseXmlText(text);
    assert.deepEqual(numbers(losslessTree, lossless), numbers(parsedTree, parsed));
    assert.deepEqual(firstBlockKeys(losslessTree, lossless), firstBlockKeys(parsedTree, parsed));
  }
});

test('rows and cells keep their own count inside content controls', () => {
  const table = parseXmlText(
    `<w:tbl><w:sdt><w:sdtContent><w:tr/><w:sdt><w:sdtContent><w:tr/></w:sdtContent></w:sdt></w:sdtContent></w:sdt>
      <w:sdt/><w:tr><w:tc/><w:sdt><w:sdtContent><w:tc/></w:sdtContent></w:sdt><w:tc/></w:tr><w:sdt><w:sdtContent><w:tr/></w:sdtContent></w:sdt></w:tbl>`,
  );
  const rows = rowEntries(parsedTree, table);
  // Each container counts its rows and controls apart. The empty `sdt` yields no row but uses up
  // number 1, so the last row is under `sdt/2`.
  assert.deepEqual(
    rows.map(row => row.path),
    ['sdt/0/row/0', 'sdt/0/sdt/0/row/0', 'row/0', 'sdt/2/row/0'],
  );
  assert.deepEqual(
    cellEntries(parsedTree, rows[2]!.element).map(cell => cell.path),
    ['cell/0', 'sdt/0/cell/0', 'cell/1'],
  );
});

test('an address leads back to its paragraph', () => {
  const run = runAddress('body/4/row/0/cell/1/2', 3);
  const boxed = `${textBoxStory(run, 0)}/1`;
  assert.equal(paragraphOf(run), 'body/4/row/0/cell/1/2');
  // `/txbx/` follows the last `/r/`, so the address is already a paragraph's own; the equation's
  // `/math/` comes later and is cut off.
  assert.equal(paragraphOf(boxed), boxed);
  assert.equal(paragraphOf(mathAddress(boxed, 0)), boxed);
  const mark = noteReferenceAddress(run, 'endnote', '12');
  assert.equal(paragraphOf(mark), 'body/4/row/0/cell/1/2');
  assert.deepEqual(noteReferenceOf(mark), { kind: 'endnote', id: '12' });
});
