/*
 * Pastes cells between sheets and workbooks and checks what comes with them: input checks, links,
 * warnings, formulas, and hidden or grouped lines. Most tests start from a small file held as
 * markup, copy a range, paste it, and then read the target back through the model or compare its
 * raw markup. For another workbook the copied cells pass through carriedCells, structuredClone and
 * arrivedCells, so what is carried must be plain data that survives cloning.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import {
  arrivedCells,
  carriedCells,
  lostFormulas,
} from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { pasteSpecial } from '#xlsx/edit/data/pasting/paste-special.ts';
import { listedRules } from '#xlsx/edit/data/rules/listed-rules.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { defineName } from '#xlsx/edit/workbook/names.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange, rangeText } from '#xlsx/model/address.ts';
import { sheetLinks } from '#xlsx/read/links.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { listItems } from '#xlsx/validation/check-input.ts';
import { validationRules } from '#xlsx/validation/stored-rules.ts';

/** A list in the words of newer programs, with those of older ones beside them. */
const list =
  '<dataValidation type="list" sqref="B4 A2"><mc:AlternateContent xmlns:x12ac="urn:n"><mc:Choice Requires="x12ac"><x12ac:list>a,b</x12ac:list></mc:Choice><mc:Fallback><formula1>"a,b"</formula1></mc:Fallback></mc:AlternateContent></dataValidation>';
/**
 * The formula is worded for A2, the topmost and leftmost cell, although B4 stands first in the
 * list. For B4 it therefore means B4>$C4.
 */
const limit = '<dataValidation type="custom" sqref="B4 A2"><formula1>A2&gt;$C2</formula1></dataValidation>';

/**
 * Sheet 1, One, has the given check and a link on B4; sheet 2, Two, is empty and serves as the
 * target.
 */
function opened(check: string) {
  const links = relationships({ rId1: ['hyperlink', 'https://example.com/a', true] });
  const file = sheetFile(
    {
      One: `<sheetData/><dataValidations count="1">${check}</dataValidations><hyperlinks><hyperlink ref="B4" r:id="rId1" tooltip="there"/></hyperlinks>`,
      Two: '<sheetData/>',
    },
    { 'xl/worksheets/_rels/sheet1.xml.rels': links },
  );
  const editor = new WorkbookEditor(parseXlsx(file));
  // Reads the book anew at each call, so a copy that is made after an edit has that edit. The
  // source is the first sheet in every case.
  const copied = (range: string, cut = false) =>
    copiedCells(editor.book, editor.book.sheets[0], [parseRange(range)], cut);
  const markup = (sheet: number) =>
    new TextDecoder().decode(editor.book.package.partPeek(editor.sheet(sheet).part));
  return { editor, copied, markup };
}

test('lists that newer programs word otherwise go to other sheets and workbooks', () => {
  const { editor, copied } = opened(list);
  pasteCells(editor, 2, parseRange('D4'), copied('B4'));
  const other = new WorkbookEditor(parseXlsx(sheetFile({ Other: '<sheetData/>' })));
  pasteCells(
    other,
    1,
    parseRange('D4'),
    arrivedCells(other.book, structuredClone(carriedCells(copied('B4')))),
  );
  for (const [target, id] of [
    [editor, 2],
    [other, 1],
  ] as const) {
    // Row 4 and column 4 are D4, where B4 was pasted in both workbooks.
    const items = listItems(target.book, target.sheet(id), 4, 4) ?? [];
    assert.deepEqual(
      items.map(({ value }) => value),
      ['a', 'b'],
    );
    const [{ target: address, tip }] = sheetLinks(target.book, target.sheet(id));
    assert.deepEqual([address, tip], ['https://example.com/a', 'there']);
  }
});

test('another version of the workbook gets lists and warnings that read a further sheet; others get their values', () => {
  const rule =
    '<conditionalFormatting sqref="B1:B3"><cfRule type="expression" priority="1"><formula>B1&gt;Limits!$A$1</formula></cfRule></conditionalFormatting>';
  const formula = 'Limits!$A$1:$A$2';
  const plain = `<dataValidations count="1"><dataValidation type="list" sqref="B1:B3"><formula1>${formula}</formula1></dataValidation></dataValidations>`;
  // The same list in the form of an extension, whose cells stand in an element instead of the
  // sqref attribute. Both forms must give the same result.
  const newer = `<extLst><ext xmlns:x14="http://schemas.microsoft.com/office/spreadsheetml/2009/9/main" uri="{CCE6A557-97BC-4b89-ADB6-D9C93CAAB3DF}"><x14:dataValidations xmlns:xm="http://schemas.microsoft.com/office/excel/2006/main" count="1"><x14:dataValidation type="list"><x14:formula1><xm:f>${formula}</xm:f></x14:formula1><xm:sqref>B1:B3</xm:sqref></x14:dataValidation></x14:dataValidations></ext></extLst>`;
  const limits =
    '<sheetData><row r="1"><c r="A1"><v>8</v></c></row><row r="2"><c r="A2"><v>9</v></c></row></sheetData>';
  for (const list of [plain, newer]) {
    const from = parseXlsx(sheetFile({ Roster: `<sheetData/>${rule}${list}`, Limits: limits }));
    const carried = structuredClone(carriedCells(copiedCells(from, from.sheets[0], [parseRange('A1:B3')])));
    // Pasting A1:B3 at A11 moves B1 to B11. With a sheet Limits at the target the warning keeps
    // its reference; without one, the 8 from Limits!A1 takes its place.
    for (const [sheets, items, warning] of [
      [{ Roster: '<sheetData/>', Limits: limits }, ['8', '9'], 'B11>Limits!$A$1'],
      [{ Roster: '<sheetData/>' }, ['8', '9'], 'B11>8'],
    ] as const) {
      const there = new WorkbookEditor(parseXlsx(sheetFile(sheets)));
      pasteCells(there, 1, parseRange('A11'), arrivedCells(there.book, carried));
      const sheet = there.sheet(1);
      // Row 12 and column 2 are B12, in the middle of the pasted list. The items are equal in both
      // cases, so only the warning below tells a kept reference from a value.
      assert.deepEqual(
        listItems(there.book, sheet, 12, 2)?.map(({ value }) => String(value)),
        items,
      );
      assert.deepEqual(listedRules(there.book, sheet)[0]?.formulas, [warning]);
    }
  }
});

test('checks are written for the first of their cells, whatever range comes first', () => {
  const { editor, copied, markup } = opened(limit);
  const [rule] = validationRules(editor.book, editor.sheet(1));
  assert.deepEqual(rule.ranges.map(rangeText), ['B4', 'A2']);
  // The move is 8 rows down and 5 columns to the right. The order of the ranges stays, yet the
  // formula is worded for F10, and $C keeps its column while its row goes from 2 to 10.
  pasteCells(editor, 2, parseRange('F9'), copied('A1:B4'));
  // F10 is for A2, and G12 for B4.
  assert.match(markup(2), /sqref="G12 F10"><formula1>F10&gt;\$C10</);
  // Cutting B4 leaves the source check on A2 alone. At the target the check asks the same as the
  // one already there, so A1 joins its ranges, and as the new first cell it gets the formula
  // worded for it.
  pasteCells(editor, 2, parseRange('A1'), copied('B4', true));
  assert.match(markup(1), /sqref="A2"><formula1>A2&gt;\$C2</);
  assert.match(markup(2), /sqref="G12 F10 A1"><formula1>A1&gt;\$C1</);
});

test('cells whose rows become columns bring their checks and links, and take the place of those that were there', () => {
  const { editor, copied, markup } = opened(limit);
  const turned = { part: 'all', operation: 'none', skipBlanks: false, transpose: true } as const;
  const links = () => sheetLinks(editor.book, editor.sheet(2)).map(({ range }) => rangeText(range));
  // Turning swaps the offsets: B4 lies 3 rows and 1 column from A1, so it lands 1 row and 3
  // columns from F9, which is I10.
  pasteSpecial(editor, 2, parseRange('F9'), copied('A1:B4'), turned);
  // G9 is for A2, and I10 for B4.
  assert.match(markup(2), /sqref="I10 G9"><formula1>G9&gt;\$C9</);
  assert.deepEqual(links(), ['I10']);
  // E1:F1 has neither checks nor links. Turned, it covers I9:I10, and so clears the check and the
  // link that came to I10.
  pasteSpecial(editor, 2, parseRange('I9'), copied('E1:F1'), turned);
  assert.match(markup(2), /sqref="G9"/);
  assert.deepEqual(links(), []);
});

test('without blanks, filled cells bring all that lies on them, and others leave the target alone', () => {
  const { editor, copied } = opened(limit);
  const edit = (record: Parameters<typeof runRecord>[1]) => runRecord(editor, record);
  edit({ op: 'set_cells', at: 'B4', values: [['link']] });
  edit({ op: 'set_cells', at: 'C1', values: [['wide']] });
  edit({ op: 'merge_cells', at: 'C1:D1', how: 'plain' });
  edit({ op: 'set_cells', sheet: 'Two', at: 'A1', values: [[1, 2, 3, 4], [5], [6], [7, 8]] });
  edit({ op: 'set_link', sheet: 'Two', at: 'A4', address: 'https://example.com/b' });
  // Only C1 and B4 are filled among the copied cells; all the others must leave the target as it
  // is.
  const how = { part: 'all', operation: 'none', skipBlanks: true, transpose: false } as const;
  pasteSpecial(editor, 2, parseRange('A1'), copied('A1:D4'), how);
  const sheet = editor.sheet(2);
  const row = (at: number) => [1, 2, 3, 4].map(column => sheet.cells.valueAt(at, column));
  // D1 loses its 4 because the merge C1:D1 comes along with C1. B4 changes from 8 to the copied
  // text, while A4 keeps its 7.
  assert.deepEqual([1, 2, 4].map(row), [
    [1, 2, 'wide', null],
    [5, null, null, null],
    [7, 'link', null, null],
  ]);
  assert.deepEqual(sheet.merges.map(rangeText), ['C1:D1']);
  // A4 keeps the link of the target, as the copied A4 is blank, and B4 brings its own.
  assert.deepEqual(
    sheetLinks(editor.book, sheet).map(({ range }) => rangeText(range)),
    ['A4', 'B4'],
  );
  // The source check lies on A2 as well, but A2 is blank there, so only the part on B4 arrives.
  assert.deepEqual(
    validationRules(editor.book, sheet).map(({ ranges }) => ranges.map(rangeText)),
    [['B4']],
  );
});

test('equal checks are one, however often their cells are copied', () => {
  // Lies outside the copied A2:D4, so it stays a second check on sheet 1 and never reaches sheet
  // 2.
  const other = '<dataValidation type="custom" sqref="D1"><formula1>D1&gt;9</formula1></dataValidation>';
  for (const check of [list, limit]) {
    const { editor, copied } = opened(check + other);
    // The places at B10 and B11 overlap, so the second paste also clears and refills cells that
    // the first one has just covered.
    for (const place of ['B10', 'B11', 'F10']) pasteCells(editor, 1, parseRange(place), copied('A2:D4'));
    for (const place of ['B10', 'C14']) pasteCells(editor, 2, parseRange(place), copied('A2:D4'));
    const counts = [1, 2].map(id => validationRules(editor.book, editor.sheet(id)).length);
    // Two on sheet 1 are the repeated check and the one on D1; the single one on sheet 2 holds the
    // cells of both pastes.
    assert.deepEqual(counts, [2, 1]);
  }
});

test('a link that was taken away leaves nothing in the file', () => {
  const { editor, copied } = opened(limit);
  pasteCells(editor, 2, parseRange('A1'), copied('B4', true));
  const addresses = (sheet: number) =>
    editor.book.package.relationships(editor.sheet(sheet).part).map(({ target }) => target);
  // Looks at the relationships of the sheets, not at their link entries: an address that stayed
  // behind on sheet 1 would show up here only.
  assert.deepEqual([addresses(1), addresses(2)], [[], ['https://example.com/a']]);
});

test('formulas go to another version of their workbook, and become values where they would mean nothing', () => {
  // Puts the formulas side by side from A1 on, each with the stored result 7, so that a column
  // letter names its formula in the cases below.
  const cells = (formulas: readonly string[]) =>
    `<sheetData><row r="1">${formulas.map((each, at) => `<c r="${'ABCDEF'[at]}1"><f>${each}</f><v>7</v></c>`).join('')}</row></sheetData>`;
  // A needs a name and B another sheet. C has only a variable of its own and can go anywhere. D
  // reads a further workbook, E a name that isn't defined, and F a sheet that the source doesn't
  // have, so these three are kept nowhere.
  const formulas = [
    'WORKDAY(1,1,Holidays)',
    'Lists!A1',
    'LET(x,1,x+1)',
    '[1]Lists!A1',
    'SUM(Other)',
    'Gone!A1',
  ];
  const open = (sheets: Readonly<Record<string, string>>, name?: string) => {
    const editor = new WorkbookEditor(parseXlsx(sheetFile(sheets)));
    if (name) defineName(editor, { name, refersTo: '=Plan!$A$9' });
    return editor;
  };
  const plan = open({ Plan: cells(formulas), Lists: '<sheetData/>' }, 'Holidays');
  const carried = structuredClone(carriedCells(copiedCells(plan.book, plan.sheet(1), [parseRange('A1:F1')])));
  // The letters are the columns that keep their formula. Names match whatever their case, as
  // holidays does for A. The last workbook has a sheet Lists, yet B is lost there: a sheet of that
  // name alone isn't enough.
  const cases: readonly [editor: WorkbookEditor, kept: string][] = [
    [open({ Plan: '<sheetData/>', Lists: '<sheetData/>' }, 'holidays'), 'ABC'],
    [open({ Plan: '<sheetData/>' }, 'Holidays'), 'AC'],
    [open({ Other: '<sheetData/>', Lists: '<sheetData/>' }), 'C'],
  ];
  for (const [editor, kept] of cases) {
    pasteCells(editor, 1, parseRange('A1'), arrivedCells(editor.book, carried));
    const row = editor.sheet(1).cells;
    assert.equal([...'ABCDEF'].filter(column => row.get(`${column}1`)?.formula).join(''), kept);
    // Each of the six formulas is either kept or counted as lost, here 3, 4 and 5 of them.
    assert.equal(lostFormulas(editor.book, carried).size, 6 - kept.length);
  }
});

test('what is hidden and grouped stays so in copies of whole rows, columns and sheets, in another workbook, too', () => {
  const source =
    '<cols><col min="2" max="2" width="9" hidden="1" outlineLevel="1"/></cols><sheetData><row r="2" ht="30" customHeight="1" hidden="1" outlineLevel="1"/></sheetData>';
  // Each case has the copied range, the target, and the last row and column expected to be hidden
  // there. In the third, four target rows take two copied ones twice, so row 2 comes to 6 and 8.
  // Whole rows bring nothing of columns, and whole columns nothing of rows.
  const cases = [
    ['A1:XFD1048576', 'A1', 2, 2],
    ['A1:XFD3', 'A5', 6, undefined],
    ['A1:XFD2', 'A5:XFD8', 8, undefined],
    ['B1:D1048576', 'E1', undefined, 5],
  ] as const;
  for (const [range, place, row, column] of cases) {
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: source, Two: '<sheetData/>' })));
    const copied = copiedCells(editor.book, editor.sheet(1), [parseRange(range)]);
    const other = new WorkbookEditor(parseXlsx(sheetFile({ Zero: '<sheetData/>', Two: '<sheetData/>' })));
    const arrived = arrivedCells(other.book, structuredClone(carriedCells(copied)));
    for (const [target, cells] of [
      [editor, copied],
      [other, arrived],
    ] as const) {
      pasteCells(target, 2, parseRange(place), cells);
      const { hiddenRows, rowOutline, rowHeights, hiddenColumns, columnOutline } = target.sheet(2);
      // The last run of each map shows how far its marks reach; a map without runs gives
      // undefined, as expected where no row attributes come along.
      const last = [hiddenRows, rowOutline, rowHeights].map(each => each.runs().at(-1));
      assert.deepEqual(
        last.map(run => run && [run.to, run.value]),
        row
          ? [
              [row, true],
              [row, 1],
              [row, 30],
            ]
          : [undefined, undefined, undefined],
      );
      // Column B goes to column 2 with the whole sheet, and to 5 when B:D is pasted at E1.
      const across = [hiddenColumns, columnOutline].map(each => each.runs().at(-1)?.to);
      assert.deepEqual(across, [column, column]);
    }
  }
});
