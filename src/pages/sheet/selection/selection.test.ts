/*
 * Checks how keys and selections move over one small sheet that is parsed from XML and shared by
 * both tests. The sheet, its geometry and its merge index form the ground that the move functions
 * take. Addresses such as A6 are turned into positions on the way in and back into text for
 * comparing, so the expectations read like cell names.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { mergeIndex } from '#xlsx/grid/cells/merge-index.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { cellAddress, lastRow, parseRange, rangeText } from '#xlsx/model/address.ts';
import { dataRegion } from '#xlsx/model/data-region.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { dataEdge, directions, nextCell, nextInSelection } from './moves.ts';
import { extendedTo, selectedCell, selectedRange } from './selection.ts';

/** Filled: A1:B3, A6, D1. Row 5 is hidden, and C7:D8 is merged. */
const content =
  '<sheetData><row r="1"><c r="A1"><v>1</v></c><c r="B1"><v>1</v></c><c r="D1"><v>1</v></c></row><row r="2"><c r="A2"><v>1</v></c><c r="B2"><v>1</v></c></row><row r="3"><c r="A3"><v>1</v></c><c r="B3"><v>1</v></c></row><row r="5" hidden="1"/><row r="6"><c r="A6"><v>1</v></c></row></sheetData><mergeCells><mergeCell ref="C7:D8"/></mergeCells>';
const [sheet] = parseXlsx(sheetFile({ One: content })).sheets;
const ground = { sheet, geometry: sheetGeometry(sheet, 7), merges: mergeIndex(sheet.merges) };
const at = (address: string) => {
  const { top: row, left: column } = parseRange(address);
  return { row, column };
};
const named = ({ row, column }: { row: number; column: number }) => cellAddress(row, column);

test('arrows pass hidden lines and merged cells; with Ctrl they go to the edges of the data', () => {
  // Each case holds the start, the key, the cell that nextCell gives and the one that dataEdge
  // gives. From A3 down, A4 is empty, so the search leaves the block, skips hidden row 5 and stops
  // at A6. Below A6 nothing is filled, so it ends in the last row.
  const cases = [
    ['A4', 'ArrowDown', 'A6', 'A6'],
    ['A1', 'ArrowDown', 'A2', 'A3'],
    ['A3', 'ArrowDown', 'A4', 'A6'],
    ['A6', 'ArrowDown', 'A7', `A${lastRow}`],
    ['C7', 'ArrowDown', 'C9', `C${lastRow}`],
    ['A1', 'ArrowRight', 'B1', 'B1'],
    ['B1', 'ArrowRight', 'C1', 'D1'],
    ['A1', 'ArrowUp', 'A1', 'A1'],
  ] as const;
  for (const [from, key, next, edge] of cases) {
    assert.equal(named(nextCell(ground, at(from), directions[key])), next, `${key} from ${from}`);
    assert.equal(named(dataEdge(ground, at(from), directions[key])), edge, `Ctrl+${key} from ${from}`);
  }
  assert.equal(rangeText(dataRegion(ground.sheet, at('B2'))), 'A1:B3');
});

test('selections take merged cells whole, and entries walk through them', () => {
  // B6 to C7 spans B6:C7, which cuts through the merged C7:D8, so the area grows to B6:D8.
  const chosen = extendedTo(selectedCell(at('B6'), ground.merges), at('C7'), ground.merges);
  assert.equal(rangeText(chosen.ranges[0]), 'B6:D8');
  const selection = selectedRange(parseRange('A3:B6'));
  const walked = ['A3'];
  let active = at('A3');
  for (let step = 0; step < 6; step++) {
    // nextInSelection returns just a position, so each step puts it back into the selection. Going
    // down the columns, the walk skips A5 and B5 in the hidden row, and the sixth step wraps from
    // B6 to A3.
    active = nextInSelection({ ...selection, active }, ground, false, false);
    walked.push(named(active));
  }
  assert.deepEqual(walked, ['A3', 'A4', 'A6', 'B3', 'B4', 'B6', 'A3']);
});
