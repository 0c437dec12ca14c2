/*
 * Checks how lists are read from text and workbooks, and how the choice of recipients survives
 * when a list changes. The first tests build lists by hand and compare row positions before and
 * after, through `recordsAfter` for the records in use and through marks for those left out. The
 * others build small workbooks or text in memory and pass their bytes to `recipientSources` and
 * `readRecipients`, so no files are needed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import { markedAgain, markedRows, recipientMarks } from '#docx/edit/merge/recipient-marks.ts';
import { MergeCursor, recordsAfter } from '#docx/edit/merge/recipients.ts';
import { sheetFile, withPart } from '#test-support/office-file.ts';
import { readRecipients, recipientSources } from './read-recipients.ts';

/**
 * Each text fills one cell of column A from row 1 down, so the first is the heading: 'City',
 * 'Rome' become A1 and A2.
 */
const rows = (...texts: readonly string[]) =>
  `<sheetData>${texts.map((text, at) => `<row r="${at + 1}"><c r="A${at + 1}" t="inlineStr"><is><t>${text}</t></is></c></row>`).join('')}</sheetData>`;

test('a list that is read again keeps who was left out, and the order', () => {
  const [ann, ben, cleo, dan] = [
    ['11', 'Ann', 'Bonn', '0'],
    ['12', 'Ben', 'Rome', '0'],
    ['13', 'Cleo', 'Bonn', '5'],
    ['14', 'Dan', 'Oslo', '5'],
  ] as const;
  const list = (...rows: readonly (readonly string[])[]) => ({
    name: '',
    fields: ['No.', 'Name', 'Town', 'Owes'],
    rows,
  });
  const before = list(ann, ben, cleo, dan);
  const [moved, renamed, eve] = [
    ['13', 'Cleo', 'Rome', '5'],
    ['x', 'Anne', 'Bonn', '0'],
    ['15', 'Eve', 'Bonn', '0'],
  ];
  // Ann and Ben were left out, and the document knows them by their marks.
  const marks = recipientMarks(before, [0, 1]);
  // Marks cut to their first four bytes have to find the same people as whole ones.
  const older = marks.map(each => toBase64(fromBase64(each).subarray(0, 4)));
  // Each case holds the new list, the names that should get letters, how many people can't be
  // found again, and whether all marks still find a row. Ann is known by number and name although
  // her town and debt changed; as “x, Anne” she counts as lost.
  for (const [now, chosen, lost, isKnownLater] of [
    [list(dan, ben, ann, cleo), ['Dan', 'Cleo'], 0, true],
    [list(moved!, dan, ben, ann), ['Cleo', 'Dan'], 0, true],
    [list(ben, ['11', 'Ann', 'Oslo', '9'], cleo, dan, eve!), ['Cleo', 'Dan', 'Eve'], 0, true],
    [list(renamed!, ben, cleo, dan), ['Cleo', 'Dan'], 1, false],
    [list(ben, cleo, dan), ['Cleo', 'Dan'], 1, false],
  ] as const) {
    // Positions 2 and 3 are Cleo and Dan in the old list; the answer holds positions in the new
    // one, so the names are looked up there.
    const again = recordsAfter(before, now, [2, 3]);
    assert.deepEqual([again.records.map(at => now.rows[at]![1]), again.lost.length], [chosen, lost]);
    assert.equal(markedRows(marks, now).unknown, isKnownLater ? 0 : 1);
    // Nobody may be both chosen and marked as left out.
    if (isKnownLater) assert.ok(again.records.every(at => !markedRows(marks, now).rows.has(at)));
  }
  assert.deepEqual([...markedRows(older, list(dan, ben, ann, cleo)).rows], [2, 1]);
  // Chosen again, it leaves out the same people; another list whose people have the same numbers leaves out nobody.
  assert.deepEqual([...markedAgain(new Set(marks), list(moved!, ben, ['11', 'Ann', 'Oslo', '9']))], [2, 1]);
  // Only the numbers 11 and 12 agree here, and a number alone must not leave somebody out.
  assert.equal(
    markedAgain(new Set(marks), list(['11', 'Zoe', 'Oslo', '9'], ['12', 'Yve', 'Rome', '0'])).size,
    0,
  );
  // An order that was chosen stays.
  assert.deepEqual(recordsAfter(before, list(ben, cleo, dan, eve!), [3, 0, 2]).records, [2, 1, 3]);
});

test('letters go to the same people when their list gets columns, or others in place of who was left out', () => {
  const list = (fields: string, ...rows: readonly string[]) => ({
    name: '',
    fields: fields.split(' '),
    rows: rows.map(row => row.split(' ')),
  });
  // No single column tells these people apart: each last name, first name and town stands there
  // twice.
  const before = list('Last First Town', 'Kern Ann Graz', 'Berg Dan Graz', 'Berg Ann Rom', 'Kern Ben Rom');
  for (const [now, chosen] of [
    [
      list('Town Paid Last First', 'Graz 1 Kern Ann', 'Rom 2 Kern Ben', 'Rom 2 Berg Ann', 'Graz 0 Berg Dan'),
      ['Kern Ann', 'Berg Ann'],
    ],
    [
      list('Last First Town', 'Kern Ann Graz', 'Moor Eva Oslo', 'Berg Ann Rom', 'Kern Ben Rom'),
      ['Kern Ann', 'Moor Eva', 'Berg Ann'],
    ],
  ] as const) {
    // Columns move between the cases, so they are found by heading: Last is at 2 in the first list
    // and at 0 in the second.
    const [last, first] = ['Last', 'First'].map(name => now.fields.indexOf(name)) as [number, number];
    const letters = recordsAfter(before, now, [0, 2]).records.map(at => now.rows[at]!);
    assert.deepEqual(
      letters.map(row => `${row[last]} ${row[first]}`),
      chosen,
    );
  }
});

test('columns that are called alike each give their own values', () => {
  const text = 'Name,Guests,E-Mail,Email,Guests\nAnn,4,a@x,a@y,14';
  const list = readRecipients('list.csv', new TextEncoder().encode(text));
  const cursor = new MergeCursor(list);
  // The second “Guests” gets a number, while “E-Mail” and “Email” differ enough to stay as they
  // are.
  assert.deepEqual(list.fields, ['Name', 'Guests', 'E-Mail', 'Email', 'Guests1']);
  // A name that is no exact heading, such as “e_mail”, gives the first column that is alike.
  assert.deepEqual(
    [...list.fields, 'e_mail'].map(field => cursor.value(field)),
    ['Ann', '4', 'a@x', 'a@y', '14', 'a@x'],
  );
});

test('a list may stand below titles, or in a named range', () => {
  const cell = (ref: string, text: string) => `<c r="${ref}" t="inlineStr"><is><t>${text}</t></is></c>`;
  const row = (at: number, ...cells: readonly string[]) => `<row r="${at}">${cells.join('')}</row>`;
  const name = `<definedNames><definedName name="People">'Club'!$B$3:$D$5</definedName></definedNames>`;
  const book = withPart(
    sheetFile({
      Club: `<sheetData>${[
        row(1, cell('A1', 'Members 2026')),
        row(3, cell('B3', 'Name'), cell('C3', 'Town'), cell('D3', 'Owes')),
        row(4, cell('B4', 'Ann'), cell('C4', 'Bonn'), cell('D4', '5')),
        row(5, cell('B5', 'Ben'), cell('C5', 'Rome'), cell('D5', '0')),
        row(9, cell('B9', 'Sum'), cell('D9', '5')),
      ].join('')}</sheetData>`,
    }),
    'xl/workbook.xml',
    text => text.replace('</sheets>', `</sheets>${name}`),
  );
  assert.deepEqual(
    recipientSources('Club.xlsx', book).map(({ table }) => table),
    ['Club$', 'People'],
  );
  // Without a table the whole sheet is read: the title in row 1 fills too few cells to be the
  // headings, the empty column A falls away, and the “Sum” row counts as a third recipient.
  const { fields, rows: found } = readRecipients('Club.xlsx', book);
  assert.deepEqual([fields, found.length], [['Name', 'Town', 'Owes'], 3]);
  // A named range and cells written behind the sheet's name both end at row 5, which keeps the sum
  // out.
  for (const table of ['People', 'Club$B3:D5'])
    assert.deepEqual(readRecipients('Club.xlsx', book, table).rows, [
      ['Ann', 'Bonn', '5'],
      ['Ben', 'Rome', '0'],
    ]);
  assert.throws(() => readRecipients('Club.xlsx', book, 'Gone'), /no longer has “Gone”/);
  // The only sheet may have got another name since the letter was written.
  assert.equal(readRecipients('Club.xlsx', book, 'Sheet1$').rows.length, 3);
});

test('a workbook offers its filled sheets, and gives the recipients of the chosen one', () => {
  const book = sheetFile({
    Front: rows('A', 'x'),
    Empty: '<sheetData/>',
    'My Staff': rows('City', 'Rome', 'Bonn'),
  });
  // The sheet without cells isn't offered.
  assert.deepEqual(
    recipientSources('People.xlsx', book).map(({ label }) => label),
    ['Front', 'My Staff'],
  );
  assert.deepEqual(recipientSources('People.csv', new TextEncoder().encode('A\nx')), []);
  // A sheet is found by its bare name as well as in quotes with a `$` at its end.
  for (const table of ['My Staff', "'My Staff$'"])
    assert.deepEqual(readRecipients('People.xlsx', book, table).rows, [['Rome'], ['Bonn']]);
});

test('letters get what formulas give that another program saved without results', () => {
  // The cell has a formula but no stored result, so 42 can only come from calculating it.
  const owed = '<row r="3"><c r="A3"><f>2*21</f></c></row></sheetData>';
  const book = sheetFile({ Debts: rows('Owes', '7').replace('</sheetData>', owed) });
  const { rows: found, values } = readRecipients('Debts.xlsx', book);
  // The result is there twice: as text for the letter and as a number in `values`, whose rows run
  // alongside the recipients.
  assert.deepEqual([found, values?.[1]], [[['7'], ['42']], [42]]);
});
