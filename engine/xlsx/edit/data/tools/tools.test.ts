/*
 * Tries out the edits that rework many cells at once: dropping equal rows, splitting texts into
 * columns, reading fields as dates and numbers, and flowing texts anew. The cells are mostly typed
 * in through one helper, which gives back the editor, the sheet's id and a reader of values, so a
 * case enters texts, runs a tool and compares what the cells then hold. Splitting and entering
 * fields happen within `editor.transact`, with the split wrapped in `finished`, while duplicates
 * and justifying are called directly. The expected values show where a tool must leave a cell as
 * it is as well as where it must change one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { formatCell } from '#xlsx/edit/cells/looks/format.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, rangeText } from '#xlsx/model/address.ts';
import { sheetLinks } from '#xlsx/read/links.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { type SplitOptions, splitText } from '#xlsx/text-files/split-text.ts';
import { enterField, type FieldFormat, type NumberSigns, usualSigns } from './entered-fields.ts';
import { justifyRange } from './justify.ts';
import { removeDuplicates } from './remove-duplicates.ts';
import { overwrites, type SplitTarget, splittingToColumns } from './text-to-columns.ts';

/**
 * Texts go in through `setInput` as if typed, in the order of the object: '1' becomes a number,
 * '=…' a formula, and a leading apostrophe keeps a text that looks like a number. The locale
 * decides how they are read, so '12,345' is 12.345 under de-DE.
 */
function filled(cells: Readonly<Record<string, string>>, locale = 'en-US') {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })), { locale });
  const [{ id }] = editor.book.sheets;
  for (const [address, text] of Object.entries(cells)) {
    const { top, left } = parseRange(address);
    setInput(editor, id, top, left, text);
  }
  // Asks the editor for the sheet on every call, so it sees the state after the latest edit. A
  // cell that is missing and one without a value both read as null.
  const values = (addresses: string) =>
    addresses.split(' ').map(address => editor.sheet(id).cells.get(address)?.value ?? null);
  return { editor, id, values };
}

test('of equal rows the first one stays, and what is below and beside keeps its sense', () => {
  const { editor, id, values } = filled({
    A2: 'x',
    B2: '1',
    A3: 'y',
    B3: '2',
    A4: 'X',
    B4: '3',
    A5: 'z',
    B5: '4',
    B7: '=SUM(B2:B5)',
    D4: 'beside',
    F2: '=0.1+0.2',
    F3: '0.3',
  });
  // As doubles 0.1+0.2 is 0.30000000000000004 and not 0.3, so this holds only if rows are compared
  // by what they show. The 6 is the sheet's column F, not a place within the range.
  assert.equal(removeDuplicates(editor, id, parseRange('F2:F3'), [6]).removed, 1, 'both show 0.3');
  // Only column A is compared, and without regard to case: row 4 ('X', 3) goes because of row 2
  // ('x', 1), although their numbers differ.
  assert.deepEqual(removeDuplicates(editor, id, parseRange('A2:B5'), [1]), { removed: 1, remaining: 3 });
  // The last row moves up within A:B, so B4 holds 4 and row 5 is empty. The sum in B7 stays where
  // it is and gives 1+2+4 = 7, and D4 doesn't move because it lies outside the range.
  assert.deepEqual(values('A2 A3 A4 B4 A5 B6 B7 D4'), ['x', 'y', 'z', 4, null, null, 7, 'beside']);
  assert.equal(editor.undoLabel, 'Remove Duplicates');
});

test('what belongs to a row, or names it, follows when rows above it go', () => {
  // Rows 2 to 6 hold x, x, y, x, z, and column B holds each row's own number, so a value tells
  // which row it came from. Rows 3 and 5 repeat row 2, which takes y from row 4 to 3 and z from
  // row 6 to 4.
  const rows = ['x', 'x', 'y', 'x', 'z'].map((name, at) => {
    const row = at + 2;
    return `<row r="${row}"><c r="A${row}" t="inlineStr"><is><t>${name}</t></is></c><c r="B${row}"><v>${row}</v></c></row>`;
  });
  const links =
    '<hyperlinks><hyperlink ref="A3" location="A1"/><hyperlink ref="A6" location="A1"/></hyperlinks>';
  const editor = new WorkbookEditor(
    parseXlsx(sheetFile({ One: `<sheetData>${rows.join('')}</sheetData>${links}` })),
  );
  const [{ id }] = editor.book.sheets;
  // Row 1, column 4 is D1. It points at the last row, which moves to row 4, so D1 must still give
  // 6 afterwards.
  setInput(editor, id, 1, 4, '=B6');
  setInput(editor, id, 2, 4, '=SUM(B2:B6)');
  assert.equal(removeDuplicates(editor, id, parseRange('A2:B6'), [1]).removed, 2);
  const { cells } = editor.sheet(id);
  // A reference to a moved cell follows it, and a range over the whole block shrinks by the two
  // rows that went: B2:B6 becomes B2:B4.
  assert.deepEqual([cells.get('D1')?.value, cells.get('D2')?.formula], [6, 'SUM(B2:B4)']);
  // The link on A3 goes with its duplicate row, and the one on A6 moves with its row to A4.
  assert.deepEqual(
    sheetLinks(editor.book, editor.sheet(id)).map(({ range }) => rangeText(range)),
    ['A4'],
  );
});

test('texts are split by delimiters, quotes and places', () => {
  const comma: SplitOptions = { kind: 'delimited', delimiters: ',', qualifier: '"', consecutive: false };
  // A quote counts only where a field begins, so b"c keeps its own, and a doubled quote inside
  // quotes stands for one. A delimiter at the end leaves an empty last field. Breaks may come in
  // any order: 3 and 7 cut 'ab cd  e' into 'ab ', 'cd  ' and 'e', which then lose their outer
  // blanks.
  const cases: readonly [string, SplitOptions, readonly string[]][] = [
    ['a,"b,c",d', comma, ['a', 'b,c', 'd']],
    ['a,,b"c', comma, ['a', '', 'b"c']],
    ['a,,b', { ...comma, consecutive: true }, ['a', 'b']],
    ['"say ""hi""",', comma, ['say "hi"', '']],
    ['ab cd  e', { kind: 'fixed', breaks: [7, 3] }, ['ab', 'cd', 'e']],
  ];
  for (const [text, options, fields] of cases) assert.deepEqual(splitText(text, options), fields);
  const { editor, id, values } = filled({ A1: '1,007,x', A2: '=1+1', B1: 'there' });
  const target = { formats: ['general', 'text', 'skip'], signs: usualSigns } as const;
  // Split in place, A1 would put its second field into B1, which holds 'there'. With A3 as
  // destination the fields fall on empty cells, so the next check expects false.
  assert.equal(overwrites(editor, id, parseRange('A1:A2'), comma, target), true);
  assert.equal(
    overwrites(editor, id, parseRange('A1'), comma, { ...target, destination: { row: 3, column: 1 } }),
    false,
  );
  const split = (to: typeof target & { readonly destination?: { row: number; column: number } }) =>
    editor.transact('Split', () => finished(splittingToColumns(editor, id, parseRange('A1:A2'), comma, to)));
  // With a destination elsewhere the source keeps its text, and for the formula in A2 its result 2
  // arrives in E2.
  split({ ...target, destination: { row: 1, column: 5 } });
  assert.deepEqual(values('A1 E1 F1 E2'), ['1,007,x', 1, '007', 2]);
  split(target);
  // In place, 'there' gives way to the second field, which keeps its zeros because its format is
  // text. The third field is skipped, so C1 stays empty.
  assert.deepEqual(values('A1 B1 C1 A2'), [1, '007', null, 2]);
  // The formula itself survives a split in place, not just its value.
  assert.equal(editor.sheet(id).cells.get('A2')?.formula, '1+1');
});

test('Text to Columns leaves numbers as they are, and makes numbers of texts', () => {
  const { editor, id, values } = filled({
    A1: '12.345',
    A2: '0.125',
    A3: '-5.5',
    A4: "'1.234,5",
    A5: "'12",
    A6: `'"b,c",d`,
    A7: "'07",
  });
  // Row 7, column 1 is A7. Its format is that of text, and the split below must still make the
  // number 7 of '07'.
  formatCell(editor, id, 7, 1, { numberFormat: '@' });
  const german = { separators: { decimal: ',', thousands: '.' }, trailingMinus: true };
  const split = (range: string, delimiters: string, target: Omit<SplitTarget, 'formats'>) =>
    editor.transact('Split', () => {
      const options = { kind: 'delimited', delimiters, qualifier: '"', consecutive: false } as const;
      finished(splittingToColumns(editor, id, parseRange(range), options, { formats: [], ...target }));
    });
  // Without delimiters each cell is one field, so this only converts. A1 to A3 are real numbers
  // and must not pass through the German signs, which would take the point in 12.345 for a
  // thousands separator. The texts in A4 and A5 are read with those signs and become 1234.5 and
  // 12.
  split('A1:A5', '', { signs: german, destination: { row: 1, column: 6 } });
  assert.deepEqual(values('F1 F2 F3 F4 F5'), [12.345, 0.125, -5.5, 1234.5, 12]);
  split('A1:A5', '', { signs: german });
  assert.deepEqual(values('A1 A2 A3 A4 A5'), [12.345, 0.125, -5.5, 1234.5, 12]);
  split('A6:A7', ',', { signs: usualSigns });
  assert.deepEqual(values('A6 B6 A7'), ['b,c', 'd', 7]);
  // Both cells hold real dates or times. If a time is shown with PM behind it, a split at blanks
  // must not cut that off: A1 stays whole, and A2 gives the date and the time, with nothing in C2.
  const times = filled({ A1: '14:30', A2: '3/4/2026 14:30' });
  const blank = { kind: 'delimited', delimiters: ' ', qualifier: '"', consecutive: false } as const;
  const target = { formats: [], signs: usualSigns };
  times.editor.transact('Split', () =>
    finished(splittingToColumns(times.editor, times.id, parseRange('A1:A2'), blank, target)),
  );
  const afternoon = 14.5 / 24;
  assert.deepEqual(times.values('A1 B1 B2 C2'), [afternoon, null, afternoon, null], 'PM belongs to its time');
  // A1 is the number 12.345, whose comma is a decimal sign in this region, so it isn't split. A2
  // is a text and is split at the same comma into 1 and 2.
  const region = filled({ A1: '12,345', A2: "'1,2" }, 'de-DE');
  const comma = { kind: 'delimited', delimiters: ',', qualifier: '"', consecutive: false } as const;
  region.editor.transact('Split', () =>
    finished(
      splittingToColumns(region.editor, region.id, parseRange('A1:A2'), comma, {
        formats: [],
        signs: usualSigns,
      }),
    ),
  );
  assert.deepEqual(region.values('A1 B1 A2 B2'), [12.345, null, 1, 2], 'the comma is a decimal sign here');
});

test('an order of dates is for written ones: cells that hold real dates stay', () => {
  // The apostrophe makes A1 a text, which day-first order reads as 3 April. The others are dates
  // already: A2 is 12 August and must not turn into 8 December, and A3 has no month 21 to turn
  // into.
  const { editor, id, values } = filled({ A1: "'03.04.2026", A2: '8/12/2026', A3: '11/21/2026' });
  const options = { kind: 'delimited', delimiters: '', qualifier: '"', consecutive: false } as const;
  // Turns milliseconds since 1970 into days and adds the serial number of 1 January 1970, which
  // gives the dates as a sheet counts them.
  const [written, ...real] = ['2026-04-03', '2026-08-12', '2026-11-21'].map(
    day => Date.parse(day) / 86_400_000 + 25_569,
  );
  editor.transact('Split', () =>
    finished(
      splittingToColumns(editor, id, parseRange('A1:A3'), options, { formats: ['DMY'], signs: usualSigns }),
    ),
  );
  assert.deepEqual(values('A1 A2 A3'), [written, ...real]);
});

test('fields are dates and numbers in the order and with the signs of the text', () => {
  const german = { separators: { decimal: ',', thousands: '.' }, trailingMinus: true };
  // What can't be read stays as the text it was: a 31 February, with or without a time, the year
  // 0068, or '1.5' where the point separates thousands. A two-digit 68 means 1968. A time adds its
  // part of a day, so 18:00 gives .75. Parentheses and, if allowed, a minus behind the number make
  // it negative. '=1+1' stays a text and isn't calculated.
  const cases: readonly [string, FieldFormat, NumberSigns, unknown][] = [
    ['31.01.2024', 'DMY', usualSigns, 45_322],
    ['20240131', 'YMD', usualSigns, 45_322],
    ['31.02.2024', 'DMY', usualSigns, '31.02.2024'],
    ['31.01.0068', 'DMY', usualSigns, '31.01.0068'],
    ['31.01.68', 'DMY', usualSigns, 24_868],
    ['12', 'DMY', usualSigns, 12],
    ['02/10/2026 18:00', 'DMY', german, 46_297.75],
    ['10/02/2026 06:00 PM', 'MDY', usualSigns, 46_297.75],
    ['2026-10-02T18:00:00Z', 'YMD', usualSigns, 46_297.75],
    ['31.02.2024 7:30', 'DMY', usualSigns, '31.02.2024 7:30'],
    ['1.234,5-', 'general', german, -1234.5],
    ['1.5', 'general', german, '1.5'],
    ['1.234,50 €', 'general', german, 1234.5],
    ['12,5 %', 'general', german, 0.125],
    ['(1.234,50)', 'general', german, -1234.5],
    ['Nr. 1,5', 'general', german, 'Nr. 1,5'],
    ['5 -', 'general', usualSigns, -5],
    ['5 -', 'general', { trailingMinus: false }, '5 -'],
    ['=1+1', 'general', usualSigns, '=1+1'],
  ];
  for (const [field, format, signs, expected] of cases) {
    // Each case gets a workbook of its own, so a number format that one field leaves on A1 can't
    // colour how the next is read.
    const { editor, id, values } = filled({});
    editor.transact('Fields', () => enterField(editor, id, 1, 1, field, format as 'general', signs));
    assert.deepEqual(values('A1'), [expected], `${field} ${format}`);
  }
});

test('texts that are justified never take numbers or checks beside them away', () => {
  const { editor, id, values } = filled({ A1: 'one two', A2: 'TRUE', A3: '5', B1: 'one', B2: 'two' });
  const justify = (range: string) => justifyRange(editor, id, parseRange(range), simpleMeasurer);
  // One range mixes a text with TRUE, the other is a lone number, and both are refused as a whole.
  for (const range of ['A1:A2', 'A3:A3']) assert.throws(() => justify(range), /works on text only/, range);
  justify('B1:B2');
  // Column A is unchanged, so a refusal comes before anything is written. In column B the two
  // texts fit on one line, which leaves B2 empty.
  assert.deepEqual(values('A1 A2 A3 B1 B2'), ['one two', true, 5, 'one two', null]);
});
