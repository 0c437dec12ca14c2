/*
 * Opens a one-sheet workbook built from raw cell markup and walks down column A by key presses,
 * checking the sentence told after each move. All steps share one session, so each expectation
 * depends on the presses before it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { moveByKey } from '#pages/sheet/worker/actions/navigation/keys.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { sheetState } from './sheet-state.ts';

test('cells are told by what they show, and ranges by their ends', () => {
  const cells = [
    '<c r="A1" t="inlineStr"><is><t>Item</t></is></c>',
    '<c r="A2"><f>740*2</f><v>1480</v></c>',
    '<c r="A3" t="e"><f>1/0</f><v>#DIV/0!</v></c>',
  ];
  const rows = cells.map((cell, at) => `<row r="${at + 1}">${cell}</row>`).join('');
  const session = openSession(sheetFile({ One: `<sheetData>${rows}</sheetData><autoFilter ref="A1:A3"/>` }));
  const press = (key: string, shift = false) => {
    moveByKey(session, { key, shift, control: false, alt: false });
    return sheetState(session).told;
  };
  // The filter covers A1:A3, but only its top cell is told with a button.
  assert.equal(sheetState(session).told, 'A1 Item has a filter button');
  assert.equal(press('ArrowDown'), 'A2 1480 has formula');
  assert.equal(press('ArrowDown'), 'A3 #DIV/0! has formula');
  assert.equal(press('ArrowDown'), 'A4');
  // Shift extends from A4, and with two cells selected their contents are left out.
  assert.equal(press('ArrowUp', true), 'A3:A4 selected');
});
