/*
 * Checks that the index keeps equal formulas in a column as one run, both when it is filled and
 * when it is carried over after lines moved.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { FormulaIndex } from './formula-index.ts';

test('a column of equal formulas stays one run when lines of another sheet move, whatever it reads', () => {
  const rows = Array.from({ length: 30 }, (_, at) => {
    return `<row r="${at + 1}"><c r="A${at + 1}"><f>Two!$A$1:$A$40*2</f></c></row>`;
  });
  const book = parseXlsx(
    sheetFile({ One: `<sheetData>${rows.join('')}</sheetData>`, Two: '<sheetData/>', Three: '<sheetData/>' }),
  );
  const host = new WorkbookHost(book, {});
  const index = new FormulaIndex(host);
  finished(index.filling(book.sheets[0]!));
  const shift = { axis: 'row', at: 1, count: 2 } as const;
  // Lines move on Three, which no formula reads, so the same host still fits. Any stretches the
  // run is cut into have to join up again.
  const moved = index.afterMovedLines(host, { sheet: book.sheets[2]!.id, shift, before: book });
  for (const each of [index, moved])
    assert.deepEqual(
      Array.from(each.all(), ({ from, to }) => [from, to]),
      [[1, 30]],
    );
});
