/*
 * Checks that conditional rules and sparklines survive the way into another workbook. Each test
 * builds a source workbook, packs up some of its cells, unpacks them for a new workbook with a
 * single sheet and pastes them there. What is compared comes from that workbook after it was saved
 * and read again, so the written markup is tested along with the paste.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { ConditionalLooks } from '#xlsx/conditional/conditional-looks.ts';
import { conditionalRules } from '#xlsx/conditional/read-rules.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sparklineGroups } from '#xlsx/grid/sparklines/sparkline-group.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { arrivedCells, carriedCells } from './carried-cells.ts';

/**
 * Declares the two prefixes that the extension markup below uses.
 */
const newer =
  'xmlns:x14="http://schemas.microsoft.com/office/spreadsheetml/2009/9/main" xmlns:xm="http://schemas.microsoft.com/office/excel/2006/main"';

/** The cells in a workbook that has none of the other sheets, once it was saved. */
function elsewhere({ book }: WorkbookEditor, range: string, to: string) {
  // The clone shows that what is carried is plain data: structuredClone throws on functions and
  // doesn't keep the classes of objects.
  const carried = structuredClone(carriedCells(copiedCells(book, book.sheets[0]!, [parseRange(range)])));
  const opened = parseXlsx(sheetFile({ Other: '<sheetData/>' }));
  const there = new WorkbookEditor(opened);
  pasteCells(there, 1, parseRange(to), arrivedCells(opened, carried));
  return parseXlsx(saveWorkbook(there.book, opened));
}

test('small charts, stars and the full length of bars come along to another workbook', () => {
  const stops = [0, 33, 67].map(each => `<x14:cfvo type="percent"><xm:f>${each}</xm:f></x14:cfvo>`).join('');
  const stars = `<extLst><ext ${newer} uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}"><x14:conditionalFormattings><x14:conditionalFormatting><x14:cfRule type="iconSet" priority="1" id="{0}"><x14:iconSet iconSet="3Stars">${stops}</x14:iconSet></x14:cfRule><xm:sqref>A1:A3</xm:sqref></x14:conditionalFormatting></x14:conditionalFormattings></ext></extLst>`;
  const here = new WorkbookEditor(parseXlsx(sheetFile({ One: `<sheetData/>${stars}` })));
  // With fixed ends at 0 and 8, the values 1, 4 and 8 fill 1/8, 1/2 and all of the bar.
  const stopsOfBar = ['0', '8'].map(text => ({ type: 'num', text }) as const);
  const bar = { kind: 'bar', color: '#638EC6', showsValue: true, stops: stopsOfBar } as const;
  runRecord(here, { op: 'set_cells', at: 'A1', values: [[1], [4], [8]] });
  runRecord(here, { op: 'add_rule', at: 'A1:A3', rule: bar });
  runRecord(here, { op: 'insert_sparklines', at: 'B1', kind: 'line', source: 'A1:A3' });
  // A1:B3 lands on C5:D7, so the values stand in column 3 and the sparkline in column 4.
  const there = elsewhere(here, 'A1:B3', 'C5');
  const [sheet] = there.sheets;
  const looks = new ConditionalLooks(there, sheet!);
  const marks = [5, 6, 7].map(row => looks.marks(row, 3));
  // The stars go by percent between the smallest and largest value: 1 is at 0, 4 at 3/7 or about
  // 43, and 8 at 100. Against the stops 0, 33 and 67 this gives the places 0, 1 and 2.
  assert.deepEqual(
    marks.map(({ bar: shown, icon }) => [shown?.to, icon?.set, icon?.place]),
    [
      [1 / 8, '3Stars', 0],
      [1 / 2, '3Stars', 1],
      [1, '3Stars', 2],
    ],
  );
  const lines = sparklineGroups(there, sheet!).flatMap(({ sparklines }) => sparklines);
  // The source has moved along and names the sheet of the new workbook.
  assert.deepEqual(lines, [{ row: 5, column: 4, source: 'Other!C5:C7' }]);
});

test('rules that read other sheets or names go on with their values in another workbook', () => {
  // Each pair holds a formula at A1 and what it becomes at C5. Near!$A$1 is 8, Limit/4 is 2, and
  // the negated sum of 8 and 3 is put in brackets as -11. A relative reference to the other sheet
  // has no single value to stand for it, and COUNTIF needs a range, so both end as #REF!. TODAY()
  // reads no cells and stays.
  const formulas = [
    ['A1>Near!$A$1', 'C5>8'],
    ['AND(A1>Limit/4,$A$9<-SUM(Near!$A$1:$A$2))', 'AND(C5>2,$A$9<(-11))'],
    ['A1>Near!A1', 'C5>#REF!'],
    ['COUNTIF(Near!$A$1:$A$2,A1)>0', 'COUNTIF(#REF!,C5)>0'],
    ['A1>Near!$A$1+TODAY()', 'C5>8+TODAY()'],
  ] as const;
  const here = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Near: '<sheetData/>' })));
  runRecord(here, { op: 'set_cells', sheet: 'Near', at: 'A1', values: [[8], [3]] });
  runRecord(here, { op: 'define_name', name: 'Limit', refersTo: '=Near!$A$1' });
  for (const [formula] of formulas) {
    const test = { kind: 'formula', formula: `=${formula}` } as const;
    runRecord(here, { op: 'add_rule', sheet: 'One', at: 'A1', rule: { test, format: { bold: true } } });
  }
  // Twice the 8 that Limit names, hence the 16 at the end.
  const end = { type: 'formula', text: '=Limit*2' } as const;
  const stops = [{ type: 'num', text: '0' } as const, end];
  const bar = { kind: 'bar', color: '#638EC6', showsValue: true, stops } as const;
  runRecord(here, { op: 'add_rule', sheet: 'One', at: 'A1', rule: bar });
  const there = elsewhere(here, 'A1', 'C5');
  const rules = conditionalRules(there, there.sheets[0]!);
  // Sorted on both sides, so the order of the rules plays no part.
  assert.deepEqual(
    rules.flatMap(rule => rule.formulas).toSorted(),
    formulas.map(([, expected]) => expected).toSorted(),
  );
  assert.equal(rules.find(rule => rule.bar)?.bar?.stops[1]?.value, '16');
});
