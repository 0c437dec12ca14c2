/*
 * Runs Text to Columns on a small sheet in memory and checks the cells of row 1 afterwards. The
 * formats come from `formatsToSplit` and go straight into `splitSelection`, so both are tested
 * together.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { usualSigns } from '#xlsx/edit/data/tools/entered-fields.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { formatsToSplit, splitSelection } from './list-tools.ts';

test('codes and dates that are split off keep their zeros and days; a whole column becomes numbers', () => {
  // The first case yields three fields, so formats are proposed. 03.04.1988 read day first is 3
  // April, serial 32236; month first would give 32206. In the second nothing is split, the formats
  // stay empty and 007 becomes 7.
  const cases = [
    [
      ['Vogt;0049171;03.04.1988', 'Falk;815;29.02.1992'],
      ['Vogt', '0049171', 32236],
    ],
    [
      ['007', '008'],
      [7, undefined, undefined],
    ],
  ] as const;
  const options = { kind: 'delimited', delimiters: ';', qualifier: '"', consecutive: false } as const;
  for (const [texts, wanted] of cases) {
    const rows = texts.map(
      (text, at) => `<row r="${at + 1}"><c r="A${at + 1}" t="str"><v>${text}</v></c></row>`,
    );
    const session = openSession(sheetFile({ A: `<sheetData>${rows.join('')}</sheetData>` }));
    session.select(selectedRange(parseRange('A1:A2')), true);
    const formats = formatsToSplit(session, options);
    // Nothing is awaited here, so the cells below must be written by the time this call returns.
    splitSelection(session, options, { formats, signs: usualSigns, destination: '' });
    const { cells } = session.sheet;
    assert.deepEqual(
      ['A1', 'B1', 'C1'].map(at => cells.get(at)?.value),
      wanted,
    );
  }
});
