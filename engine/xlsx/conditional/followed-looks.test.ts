/*
 * Applies two hundred random edits and undos to a small workbook and checks conditional formatting
 * after each one. One `RuleKeeper` lives through the whole run, and the fills it leads to must
 * equal those from a keeper made on the spot. The same round then compares fills with those of the
 * round before: a cell whose fill changed must lie in a range that `changedLooks` tells, or must
 * have a new value itself.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { CellSource, changedLooks } from '#xlsx/grid/cells/cell-source.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import { cellAddress, rangeHolds } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const colors = ['FF0000', '00FF00', '0000FF', 'FFFF00', 'FF00FF', '00FFFF', '888888', '444444'];
/**
 * A rule takes its format by its index in `rules`, so the order of the two lists ties them
 * together: the rule for C1:C8, at index 2, fills with 0000FF.
 */
const dxfs = colors
  .map(rgb => `<dxf><fill><patternFill><bgColor rgb="FF${rgb}"/></patternFill></fill></dxf>`)
  .join('');
const styles = `<styleSheet ${sheetNamespaces}><fonts><font/></fonts><fills><fill/></fills><borders><border/></borders><cellXfs><xf/></cellXfs><dxfs>${dxfs}</dxfs></styleSheet>`;

/**
 * The string begins inside the opening tag of `cfRule` and closes that tag, while the test adds
 * `</cfRule>`. The text goes into the XML as it stands, so a greater-than sign has to be written
 * as an entity.
 */
const formula = (text: string) => `type="expression"><formula>${text}</formula>`;
const stops = '<cfvo type="min"/><cfvo type="max"/>';
/**
 * Relative references are as seen from the first cell of a range: `A4=A6` on A5:B8 compares B6
 * with B8 when asked about B7.
 */
const rules: readonly (readonly [string, string])[] = [
  ['A1:B4', formula('$C1&gt;5')],
  ['A5:B8', formula('A4=A6')],
  ['C1:C8', formula('COUNTIF($C$1:$C$8,C1)&gt;1')],
  ['D1:D3 D6:D8', formula('SUM(C$1:C1)&gt;20')],
  [
    'D4:D5',
    'type="colorScale"><colorScale><cfvo type="num" val="0"/><cfvo type="num" val="SUM($A$1:$C$8)"/><color rgb="FF000000"/><color rgb="FFFFFFFF"/></colorScale>',
  ],
  ['E1:E4', 'type="duplicateValues">'],
  [
    'E5:E8',
    `type="colorScale"><colorScale>${stops}<color rgb="FF000000"/><color rgb="FFFFFFFF"/></colorScale>`,
  ],
  ['F1:F8', formula('Other!$A$1&gt;F1')],
  ['G1:G8', 'type="cellIs" operator="greaterThan"><formula>$A$1</formula>'],
];

test('rules that go on with a workbook give what fresh ones do, and tell where others changed them', () => {
  const blocks = rules.map(
    ([range, rule], at) =>
      `<conditionalFormatting sqref="${range}"><cfRule priority="${at + 1}" dxfId="${at}" ${rule}</cfRule></conditionalFormatting>`,
  );
  const file = sheetFile(
    { One: `<sheetData/>${blocks.join('')}`, Other: '<sheetData/>' },
    {
      'xl/styles.xml': styles,
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['worksheet', 'worksheets/sheet2.xml'],
        rId3: ['styles', 'styles.xml'],
      }),
    },
  );
  const editor = new WorkbookEditor(parseXlsx(file));
  const keeper = new RuleKeeper();
  const random = seededRandom(5);
  const upTo = (end: number) => 1 + Math.floor(random() * end);
  // Takes the sheet from the editor anew at each call, so it sees the latest edit. Fills become
  // strings to compare by content, and the ninth row and eighth column lie outside all the rules.
  const looksBy = (keeper: RuleKeeper) => {
    const [sheet] = editor.book.sheets;
    const given = keeper.of(editor.book, sheet);
    const cells = new CellSource(editor.book, sheet, given);
    const fills = new Map<string, string>();
    for (let row = 1; row <= 9; row++) {
      for (let column = 1; column <= 8; column++) {
        fills.set(cellAddress(row, column), JSON.stringify(cells.style(row, column).fill));
      }
    }
    return { rules: given, cells: sheet.cells, fills };
  };
  let before = looksBy(keeper);
  let changes = 0;
  for (let round = 0; round < 200; round++) {
    const [row, column] = [upTo(8), upTo(7)];
    // About a tenth of the rounds write to the second sheet, which only the rule on F1:F8 reads,
    // and another tenth undo.
    const kind = random();
    if (kind < 0.1) setInput(editor, editor.book.sheets[1], 1, 1, String(upTo(9)));
    else if (kind < 0.2) editor.undo();
    else setInput(editor, 1, row, column, random() < 0.2 ? '=A1+1' : String(upTo(9)));
    const now = looksBy(keeper);
    assert.deepEqual(now.fills, looksBy(new RuleKeeper()).fills, `after entry ${round}`);
    const told = changedLooks(before.rules, now.rules);
    assert.ok(told);
    const { cells } = editor.book.sheets[0];
    for (let at = 0; at < 63; at++) {
      // Counts through seven columns a row: 10 becomes row 2, column 4, which is D2.
      const place = [1 + Math.floor(at / 7), 1 + (at % 7)] as const;
      const address = cellAddress(...place);
      if (now.fills.get(address) === before.fills.get(address)) continue;
      changes++;
      const isTold = told.some(range => rangeHolds(range, ...place));
      assert.ok(isTold || cells.valueAt(...place) !== before.cells.valueAt(...place), address);
    }
    before = now;
  }
  // Without enough changed fills the checks in the loop would pass while proving little.
  assert.ok(changes > 100);
});
