/*
 * Takes delimited text through the whole round trip: text becomes workbook bytes, these are
 * parsed, and the first sheet is written back as text and compared with the input. Tests of the
 * import look at cell values and formats; those of saving also call `formatOfText` on the original
 * bytes, since delimiter, line ends, encoding and separator line come from there and not from the
 * workbook. The last tests call the splitting, encoding and fixed-width helpers directly. The
 * tests share one blank workbook, which each import fills anew.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createBlankWorkbook } from '#main/documents/blanks/workbook-blank.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { decodeText, encodeText } from './encoding.ts';
import { fixedWidthRows, proposeFixedWidthBreaks } from './fixed-width.ts';
import { delimiterOf, longestField, splitLongFields, splitRecords } from './records.ts';
import { formatOfText, newText, sheetIntoText } from './sheet-into-text.ts';
import { textIntoWorkbook } from './text-into-workbook.ts';

const blank = createBlankWorkbook({ sheetName: 'Text' });
/**
 * Returns the input bytes beside the parsed book, because a save needs them to learn the format of
 * the file. The name matters too: a .tsv or .tab ending would set the delimiter to a tab.
 */
const opened = (text: string | Uint8Array, name = 'list.csv', locale = 'en-US') => {
  const bytes = typeof text === 'string' ? new TextEncoder().encode(text) : text;
  return { bytes, book: parseXlsx(textIntoWorkbook({ bytes, name, locale }, blank)) };
};

test('a text file that nobody edited is saved as it was', () => {
  const files: readonly string[] = [
    'id,when,sum,rate\n007,2024-03-05,1.50,12%\n"a ""b"", c",1/5/2024,-3,1.5e-7\n',
    '\uFEFFName;Value\r\nM\u00fcller;0.123456789012345\r\nMAR1;+49 30 1234',
    'one\ttwo\nTRUE\t12345678901234567890\n=1+1\t1,234',
    'a,"two\nlines"\n,\nx,  y',
    'sep=;\r\na,b;c,d\r\n1,2,3;4',
    '"sep=|"\na;b\n1;2',
  ];
  for (const text of files) {
    const { bytes, book } = opened(text);
    const saved = sheetIntoText(book, formatOfText(bytes), 'en-US');
    // The exponent is the one field that doesn't come back letter for letter; the other files
    // don't contain it, so the replacement leaves them alone.
    const expected = text.replace('1.5e-7', '1.5E-07');
    // With `ignoreBOM` the decoder keeps a byte order mark in the string, so the comparison also
    // covers whether the mark was saved.
    assert.equal(new TextDecoder('utf-8', { ignoreBOM: true }).decode(saved.bytes), expected);
    // One of the files has the field `=1+1`; if it were read as a formula, this would be true.
    assert.equal(saved.leavesOut, false);
  }
});

test('a first line that tells the separator is none of the rows', () => {
  // The commas would be candidates for a delimiter if the first line didn't settle it; here they
  // stay within the fields.
  const { book } = opened('sep=;\r\nWho, where;Sum\r\nAnn, Rome;7');
  assert.deepEqual(
    ['A1', 'B2'].map(at => book.sheets[0].cells.get(at)!.value),
    ['Who, where', 7],
  );
});

test('numbers and dates are values, codes stay texts', () => {
  const { book } = opened('007,1.50,2024-03-05,1/5/2024,MAR1,1.5e3,TRUE,Room 7');
  const cells = ['A1', 'B1', 'C1', 'D1', 'E1', 'F1', 'G1', 'H1'].map(at => book.sheets[0].cells.get(at)!);
  assert.deepEqual(
    cells.map(({ value }) => value),
    ['007', 1.5, 45_356, 45_296, 'MAR1', 1500, true, 'Room 7'],
  );
  // MAR1 and Room 7 are texts as well, but don't look like numbers and so need no text format.
  const kept = cells.filter(({ style }) => style.numberFormat === '@').map(({ value }) => value);
  assert.deepEqual(kept, ['007'], 'also when it is edited');
});

test('a column of codes is text throughout, so that it sorts as such', () => {
  // In 01.04.12, 01.15.12, 41.04.12 one field can be a day and two can't, which makes the column
  // codes. With 02.04.12 in the last place only one can't, so the column keeps its dates and just
  // that field stays a text.
  for (const [text, expected] of [
    ['01.001\n10.090', ['01.001', '10.090']],
    ['01067\n80331', ['01067', '80331']],
    ['0.5\n10.5', [0.5, 10.5]],
    ['01.05\n10.5', ['01.05', 10.5]],
    ['340500000000000018\n17', ['340500000000000018', '17']],
    ['12E10\n17', ['12E10', '17']],
    ['1.2E+10\n17', [1.2e10, 17]],
    ['01.04.12\n01.15.12\n41.04.12', ['01.04.12', '01.15.12']],
    // A slip among dates.
    ['01.04.12\n01.15.12\n02.04.12', [41_000, '01.15.12']],
  ] as const) {
    // Only the rows with dotted dates need a region that writes them so.
    const { book } = opened(text, 'list.csv', text.includes('.04.') ? 'de-DE' : 'en-US');
    assert.deepEqual(
      ['A1', 'A2'].map(at => book.sheets[0].cells.get(at)?.value),
      expected,
    );
  }
});

test('dates come in the order that their column has, whatever the region’s is', () => {
  // In each column the 25 can't be a month, and so tells which part is the day in the ambiguous
  // rows above it.
  for (const [text, locale] of [
    ['Day\n03/04/2026\n5/4/2026\n25/04/2026', 'en-US'],
    ['Day\n04/03/2026\n4/5/2026\n04/25/2026', 'en-GB'],
    ['Sent\n03/04/2026 00:00\n05/04/2026 00:00\n25/04/2026 00:00', 'en-US'],
    ['Day\n03.04.2026\n5.4.2026\n25.04.2026', 'en-US'],
    ['Day\n03.04.2026\n5.4.2026\n25.04.2026', 'en-GB'],
    ['Day\n03/04/2026\n5/4/2026\n25/04/2026', 'de-DE'],
    ['Day\n03-04-2026\n5-4-2026\n25-04-2026', 'nl-NL'],
  ] as const) {
    const { bytes, book } = opened(text, 'bank.csv', locale);
    const days = ['A2', 'A3', 'A4'].map(at => book.sheets[0].cells.get(at)?.value);
    // The 3rd, 5th and 25th of April 2026 in each case, though the regions would read 03/04
    // differently.
    assert.deepEqual(days, [46_115, 46_117, 46_137], locale);
    const saved = sheetIntoText(book, formatOfText(bytes), locale);
    assert.equal(new TextDecoder().decode(saved.bytes), text);
  }
});

test('a column is as wide as its longest field, and may grow with the format of its numbers', () => {
  // The second column's longest field has 12 characters. The first column's have one, so it gets
  // no width of its own.
  const { columnWidths, fittedColumns } = opened('7,123456789.25\n8,1').book.sheets[0];
  assert.deepEqual(
    [columnWidths.has(1), columnWidths.get(2)! > 12, fittedColumns.has(2)],
    [false, true, true],
  );
});

test('dates, percents and money of a region are values, and saved as they stood', () => {
  const day = 86_400;
  // 46,083 is the 2nd of March 2026, and 28,800.05 seconds are eight hours and 50 milliseconds, as
  // a fraction of a day.
  const eight = 46_083 + 28_800.05 / day;
  // The values are those of the first row from column A on. A list may be shorter than its row;
  // what it leaves out is covered only by the comparison of the saved text.
  const regions: readonly (readonly [locale: string, fields: string, values: readonly unknown[]])[] = [
    ['de-DE', '31.12.2026;1.4.26;12,5 %;1.234,5;1.234,50 €', [46_387, 46_113, 0.125, 1234.5, 1234.5]],
    ['fr-FR', '1 234,50;31/12/2026;TRUE;12 %', [1234.5, 46_387, true, 0.12]],
    ['de-DE', 'TRUE;FALSE;#N/A', [true, false, '#N/A']],
    ['de-DE', '31.12.2026 14:30;006;1.2.3;31.02.2026', [46_387 + 14.5 / 24, '006', '1.2.3', '31.02.2026']],
    ['en-GB', '31/12/2026;1/4/26;£1,234.50', [46_387, 46_113, 1234.5]],
    ['fr-FR', '31/12/2026;12,5 %;3-4-26', [46_387, 0.125, '3-4-26']],
    ['en-US', 'a, 12, -3.50 ,  1/4/2026, 1 2,"1,250.00 ", ', ['a', 12, -3.5, 46_026, ' 1 2', 1250, ' ']],
    ['de-DE', '  12,5; -7;3', [12.5, -7, 3]],
    ['en-US', '1E-7,2.5E+120', [1e-7, 2.5e120]],
    ['en-US', '(5),36:30,.5,1/5/2024 1:45 PM,05-Jan-2024', [-5, 36.5 / 24, 0.5, 45_296 + 13.75 / 24, 45_296]],
    ['de-DE', 'Betrag\r\n1.234,50 €\r\n-7,5', ['Betrag']],
    ['de-DE', '09:30;1234,50 €;05-Dec-2024;1:30,5', [9.5 / 24, 1234.5, 45_631, 90.5 / day]],
    ['en-US', '333,333;12,5;x;y', ['333,333', '12,5']],
    ['de-DE', '1.234,12.5,7', ['1.234', '12.5', 7]],
    ...['en-US', 'de-DE'].map(
      region =>
        [region, '2026-03-02 08:00:00.050;2026-03-02T18:00:01.5', [eight, 46_083.75 + 1.5 / day]] as const,
    ),
  ];
  for (const [locale, fields, values] of regions) {
    const text = `${fields}\r\n`;
    const { bytes, book } = opened(text, 'list.csv', locale);
    const cells = values.map((_, at) => book.sheets[0].cells.at(1, at + 1)?.value);
    assert.deepEqual(cells, values, fields);
    const saved = sheetIntoText(book, formatOfText(bytes), locale);
    assert.equal(new TextDecoder().decode(saved.bytes), text);
  }
});

test('fields, delimiters and quotes that never close', () => {
  // The quote has no partner, so it stays in its field and the line end after it still ends the
  // record.
  assert.deepEqual(splitRecords('a,"b\n1,2', ','), [
    ['a', '"b'],
    ['1', '2'],
  ]);
  // Text behind a closing quote joins the field, and a delimiter right before the line end leaves
  // an empty last field.
  assert.deepEqual(splitRecords('"x""y"z,\r\n', ','), [['x"yz', '']]);
  assert.equal(delimiterOf('a;b\n1,5;2\n3;4'), ';');
  assert.equal(delimiterOf('only\nlines'), '');
  // Commas cut two of these lines into two fields each, but the heading has none and both lines
  // are amounts, so it is one column.
  assert.equal(delimiterOf('Betrag\n1.234,50 €\n-7,5'), '');
  assert.equal(delimiterOf('Amount\n$1,234,500.25\n-7.5'), '');
  // Here the first line has a comma itself and can't be the heading of a single column.
  assert.equal(delimiterOf('1,50\n7,5'), ',');
  // One character too many: the "y" moves to a second row and takes the field behind it along.
  const long = `${'x'.repeat(longestField)}y`;
  assert.deepEqual(
    splitLongFields([[long, 'end']]).map(row => row.map(field => field.at(-1))),
    [['x'], ['y', 'd']],
  );
});

test('each encoding comes back, and what it lacks is told', () => {
  // No UTF-8 text can begin with 0x93, a continuation byte.
  const old = Uint8Array.of(0x93, 0xe4, 0x94, 0x2c, 0x80);
  const { text, ...format } = decodeText(old);
  assert.deepEqual([text, format.encoding], ['\u201c\u00e4\u201d,\u20ac', 'windows-1252']);
  assert.deepEqual(encodeText(text, format), { bytes: old, lossy: false });
  // A Cyrillic letter has no place in windows-1252.
  assert.equal(encodeText('\u0416', format).lossy, true);
  for (const encoding of ['utf-16le', 'utf-16be'] as const) {
    assert.deepEqual(decodeText(encodeText('\u0416a', { encoding, bom: true }).bytes), {
      text: '\u0416a',
      encoding,
      bom: true,
    });
  }
  // Without rows nothing is left but the byte order mark.
  assert.deepEqual([...sheetIntoText(opened('').book, newText(','), 'en-US').bytes], [0xef, 0xbb, 0xbf]);
});

test('columns that blanks part are found, whatever their characters are made of', () => {
  assert.deepEqual(proposeFixedWidthBreaks('ab  cd\nx'), [2]);
  // The family is one character to the reader but eight UTF-16 units; counted by units, the second
  // line would be out of step with the first and the breaks 5 and 10 wouldn't fit both.
  const text = 'Äpfel   12  kg\n👨‍👩‍👧 Tee    3  kg\n';
  assert.deepEqual(proposeFixedWidthBreaks(text), [5, 10]);
  assert.deepEqual(fixedWidthRows(text, [5, 10]), [
    ['Äpfel', '12', 'kg'],
    ['👨‍👩‍👧 Tee', '3', 'kg'],
  ]);
  assert.deepEqual(fixedWidthRows('', [2]), []);
});
