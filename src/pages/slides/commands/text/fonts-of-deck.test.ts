/*
 * Inserts a text in Georgia and a table with a cell in Arial into a small presentation, reads the
 * edited bytes back and checks the fonts found there.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { fontsOfDeck } from './fonts-of-deck.ts';

test('the fonts of a presentation are those of its themes, texts and tables', async () => {
  const at = { slideIndex: 0 };
  const place = { left: 0, top: 0, width: 100, height: 50 };
  const runs = [{ text: 'a', fontName: 'Georgia' }];
  const { bytes } = await applyPptxEdits(
    slideFile(['']),
    [
      { type: 'shape.insert', ...at, shape: { ...place, textLines: [{ text: 'a', level: 0, runs }] } },
      {
        type: 'table.insert',
        ...at,
        table: { ...place, values: [['a']], excelCells: [[{ fontName: 'Arial' }]] },
      },
    ],
    { stamp: { at: new Date(0), by: 'test' } },
  );
  // Neither insert names Calibri, so it must come from the file itself. The order counts, too: the
  // list is sorted by name.
  assert.deepEqual(fontsOfDeck(parsePptx(bytes)), ['Arial', 'Calibri', 'Georgia']);
});
