/*
 * Takes Hebrew and Arabic sentences through layout and painting into a PDF, then extracts the
 * text, which must come back in the order in which it was written, not in the order in which it is
 * seen, even with Latin words and numbers in between.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { layoutDocument } from '#docx/layout/word-pages.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { pdfText } from '#main/office/pdf-text.ts';
import { wordFile } from '#test-support/office-file.ts';
import { PdfPainter } from './paint-pdf.ts';

test('sentences that are read from right to left are found in a PDF as they were written', async () => {
  const sentences = [
    'شيخ بيت ثبت خبز جميل',
    'שלום עולם טוב',
    'هذا Word 2026 جديد جدا',
    'שלום Word 2026 עולם',
    'Two שלום עולם words',
  ];
  // The first four are paragraphs from right to left; the fifth runs from left to right with
  // Hebrew inside.
  const body = sentences.map(
    (text, at) =>
      `<w:p>${at < 4 ? '<w:pPr><w:bidi/></w:pPr>' : ''}<w:r><w:rPr>${at < 4 ? '<w:rtl/>' : ''}</w:rPr><w:t>${text}</w:t></w:r></w:p>`,
  );
  const scenes = layoutDocument(parseDocx(wordFile(body.join(''))), nodeMeasurer());
  const pdf = await new PdfPainter(() => ({ bitmapCacheMb: 64, maxWorkers: 1 })).paint({ scenes });
  assert.deepEqual((await pdfText(pdf)).slice(1), sentences);
});
