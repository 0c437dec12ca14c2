/*
 * Checks the HTML that other programs get when cells or text of a slide are copied. The table test
 * edits a small presentation, writes it and reads it back, so that the cells come from the parser
 * as they would from a file. The text test needs no presentation and hands its runs straight to
 * `htmlOfLines`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { slideFile } from '#test-support/office-file.ts';
import { htmlOfCells } from './cells-html.ts';
import { htmlOfLines } from './html-text.ts';

test('a table arrives elsewhere with columns and letters as large as on its slide', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const table = { left: 0, top: 0, width: 300, height: 60, values: [['a', 'b']] };
  runBatch(builder, [
    { type: 'table.insert', slideIndex: 0, frameId: '7', table },
    { type: 'table.geometry', slideIndex: 0, frameId: '7', columnWidths: [60, 240] },
    { type: 'text.format', slideIndex: 0, shapeId: '7', cell: { row: 0, column: 1 }, size: 12 },
  ]);
  // Operations change the builder's parts, and the model of the cells only comes from reading them
  // again.
  const { slides, masters } = parsePptx(writePackage(builder.parts));
  const cells = slides[0]!.shapes[0]!.tableData!;
  const html = htmlOfCells(cells, { row: 0, column: 0, rows: 1, columns: 2 }, masters[0]!.theme!);
  // Widths are set in points and come out in pixels: 60 / 0.75 = 80 and 240 / 0.75 = 320.
  assert.match(html, /<col width="80"[^>]*><col width="320"/);
  // Only "b" was given a size; "a" has to state one, too.
  assert.match(html, /font-size:18pt[^>]*>a<.*font-size:12pt[^>]*>b</);
});

test('raised, lowered and marked words of a slide are so elsewhere, too', () => {
  const runs = [
    { text: 'H' },
    { text: '2', baseline: -25 },
    { text: 'O m' },
    { text: '2', baseline: 30, highlightColor: 'theme:accent1' },
  ];
  const line = { text: runs.map(({ text }) => text).join(''), level: 0, runs };
  // This resolver answers yellow for any colour, so the test depends on no theme.
  const html = htmlOfLines([line], () => '#FFFF00');
  assert.match(html, /<sub>2<\/sub>.*O m.*background-color:#FFFF00"><sup>2<\/sup>/);
});
