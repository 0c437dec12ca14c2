/*
 * Builds small workbooks from XML, parses them and checks which cells their conditional rules and
 * table styles change. Most cases share one column of values, A1 to A8, and go through
 * ConditionalLooks with the rule text as it stands in a sheet. The test of calendar periods calls
 * ruleHolds directly with a made-up cell, so it needs neither a clock nor statistics. The last
 * test goes through CellSource and RuleKeeper, where table stripes must follow hidden rows.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { CellSource } from '#xlsx/grid/cells/cell-source.ts';
import { RuleKeeper } from '#xlsx/grid/cells/sheet-rules.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import { LineMap } from '#xlsx/model/line-map.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { ConditionalLooks } from './conditional-looks.ts';
import { conditionalRules } from './read-rules.ts';
import { ruleHolds } from './rule-tests.ts';

/**
 * Rules choose among the two dxf entries by index: 0 is bold on red, 1 is green without a font.
 * That difference shows whether formats of two rules were joined.
 */
const styles =
  '<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><fonts count="1"><font><sz val="11"/><name val="Calibri"/></font></fonts><fills count="1"><fill><patternFill patternType="none"/></fill></fills><borders count="1"><border/></borders><cellXfs count="1"><xf/></cellXfs><dxfs count="2"><dxf><font><b/></font><fill><patternFill><bgColor rgb="FFFF0000"/></patternFill></fill></dxf><dxf><fill><patternFill><bgColor rgb="FF00FF00"/></patternFill></fill></dxf></dxfs></styleSheet>';

const type = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const links = `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" Type="${type}/worksheet" Target="worksheets/sheet1.xml"/><Relationship Id="rId2" Type="${type}/styles" Target="styles.xml"/></Relationships>`;

/**
 * The index plus 1 is the row. The expected addresses depend on this mix: 3 stands twice for the
 * duplicates, A5 is text, and A7 is blank.
 */
const values = [1, 2, 3, 4, 'x', 3, null, 10];
const data = values
  .map((value, index) => {
    const address = `A${index + 1}`;
    const cell =
      value === null
        ? ''
        : typeof value === 'string'
          ? `<c r="${address}" t="inlineStr"><is><t>${value}</t></is></c>`
          : `<c r="${address}"><v>${value}</v></c>`;
    // The row is written even without a cell, so A7 is blank because no cell exists there.
    return `<row r="${index + 1}">${cell}</row>`;
  })
  .join('');

/**
 * The rules cover A1:A8, so relative references in their formulas are meant as seen from A1.
 */
function opened(rules: string) {
  const content = `<sheetData>${data}</sheetData><conditionalFormatting sqref="A1:A8">${rules}</conditionalFormatting>`;
  const book = parseXlsx(
    sheetFile({ One: content }, { 'xl/styles.xml': styles, 'xl/_rels/workbook.xml.rels': links }),
  );
  return { book, sheet: book.sheets[0] };
}

test('rules hold for the cells that people expect', () => {
  const rule = (attributes: string, content = '') =>
    `<cfRule priority="1" dxfId="0" ${attributes}>${content}</cfRule>`;
  const formula = (...texts: string[]) => texts.map(text => `<formula>${text}</formula>`).join('');
  // The text in A5 counts as greater than 3, because text sorts after numbers. The six numbers add
  // up to 23, an average of about 3.83, so 4 and 10 lie above it. The lowest 20 percent of six are
  // 1.2 cells, which is cut to one. A formula that can't be read changes nothing.
  const cases = [
    [rule('type="cellIs" operator="greaterThan"', formula('3')), 'A4 A5 A8'],
    [rule('type="cellIs" operator="between"', formula('2', '$A$3')), 'A2 A3 A6'],
    [rule('type="expression"', formula('A1=3')), 'A3 A6'],
    [rule('type="expression"', formula('$A$1=3')), ''],
    [rule('type="expression"', formula('NOSUCH(')), ''],
    [rule('type="containsText" text="X"', formula('x')), 'A5'],
    [rule('type="containsText"', formula('NOT(ISERROR(SEARCH($A$5,A1)))')), 'A5'],
    [rule('type="containsBlanks"'), 'A7'],
    [rule('type="duplicateValues"'), 'A3 A6'],
    [rule('type="top10" rank="2"'), 'A4 A8'],
    [rule('type="top10" rank="20" percent="1" bottom="1"'), 'A1'],
    [rule('type="aboveAverage"'), 'A4 A8'],
  ] as const;
  for (const [rules, expected] of cases) {
    const { book, sheet } = opened(rules);
    const looks = new ConditionalLooks(book, sheet);
    const plain = book.formats.style(0);
    // Works by identity: look hands back the same style object where no rule gives a format.
    const changed = values.flatMap((_, index) =>
      looks.look(index + 1, 1, plain) === plain ? [] : [cellAddress(index + 1, 1)],
    );
    assert.equal(changed.join(' '), expected, rules);
  }
});

test('periods follow the calendar of the workbook', () => {
  const { book, sheet } = opened('<cfRule type="timePeriod" priority="1" dxfId="0"/>');
  // The rule read from XML serves as a template; the period is replaced for each case below.
  const [found] = conditionalRules(book, sheet);
  // The 31st of January 1904 was a Sunday.
  for (const [period, value, today, expected] of [
    ['lastMonth', 30, 31, true],
    ['thisMonth', 30, 31, false],
    ['thisWeek', 30, 36, true],
    ['lastWeek', 29, 30, true],
  ] as const) {
    // Half a day is added because the current time has a fraction, which must not shift the
    // period.
    const cell = { value, date1904: true, isError: false, today: () => today + 0.5 };
    // Fails if the test of a period asks for statistics, which it has no use for.
    const other = { statistics: () => assert.fail(), formula: () => undefined };
    assert.equal(ruleHolds({ ...found, period }, { ...cell, ...other }), expected, period);
  }
});

test('of two rules the first one counts, and it may end the search', () => {
  // A1 meets both rules and A2 just the second one. The first gives green, the second bold on red.
  const two = (stops: string) =>
    `<cfRule type="cellIs" operator="equal" priority="1" dxfId="1" ${stops}><formula>1</formula></cfRule><cfRule type="cellIs" operator="lessThan" priority="2" dxfId="0"><formula>3</formula></cfRule>`;
  const lookOf = (stops: string, row: number) => {
    const { book, sheet } = opened(two(stops));
    const { fill, font } = new ConditionalLooks(book, sheet).look(row, 1, book.formats.style(0));
    return [fill?.kind === 'solid' ? fill.color : undefined, font.bold];
  };
  // Green stays from the first rule, and bold comes from the second, as the first says nothing
  // about fonts.
  assert.deepEqual(lookOf('', 1), ['#00FF00', true]);
  // With the stop, the second rule isn't reached, so bold is missing.
  assert.deepEqual(lookOf('stopIfTrue="1"', 1), ['#00FF00', undefined]);
  assert.deepEqual(lookOf('', 2), ['#FF0000', true]);
});

test('scales, bars and icons lie where the numbers do', () => {
  const stops = '<cfvo type="min"/><cfvo type="max"/>';
  const scale = `<cfRule type="colorScale" priority="1"><colorScale>${stops}<color rgb="FF000000"/><color rgb="FFFFFFFF"/></colorScale></cfRule>`;
  const { book, sheet } = opened(scale);
  const fill = (row: number) => new ConditionalLooks(book, sheet).look(row, 1, book.formats.style(0)).fill;
  assert.deepEqual(
    [fill(1), fill(8)],
    [
      { kind: 'solid', color: '#000000' },
      { kind: 'solid', color: '#FFFFFF' },
    ],
  );
  // Row 5 holds text, which has no place on a scale.
  assert.equal(fill(5), undefined);
  const bars = opened(
    `<cfRule type="dataBar" priority="1"><dataBar>${stops}<color rgb="FF638EC6"/></dataBar></cfRule>`,
  );
  // The rule gives no lengths, and the highest value then covers 0.9 of the width, not all of it.
  assert.equal(new ConditionalLooks(bars.book, bars.sheet).marks(8, 1).bar?.to, 0.9);
  const icons = opened(
    '<cfRule type="iconSet" priority="1"><iconSet iconSet="3Arrows"><cfvo type="percent" val="0"/><cfvo type="percent" val="33"/><cfvo type="num" val="10"/></iconSet></cfRule>',
  );
  // A third of the way from 1 to 10 is about 3.97, which 4 just reaches. The value 10 equals the
  // last stop and counts as reaching it.
  const places = [1, 4, 8].map(
    row => new ConditionalLooks(icons.book, icons.sheet).marks(row, 1).icon?.place,
  );
  assert.deepEqual(places, [0, 1, 2]);
});

test('tables dress their cells, below what the cells say themselves', () => {
  const table =
    '<table xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" id="1" name="T" displayName="T" ref="A1:A4"><autoFilter ref="A1:A4"/><tableColumns count="1"><tableColumn id="1" name="1"/></tableColumns><tableStyleInfo name="TableStyleMedium2" showRowStripes="1"/></table>';
  const tableLink =
    '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/table" Target="/xl/tables/table1.xml"/></Relationships>';
  const book = parseXlsx(
    sheetFile(
      { One: `<sheetData>${data}</sheetData><tableParts count="1"><tablePart r:id="rId1"/></tableParts>` },
      { 'xl/tables/table1.xml': table, 'xl/worksheets/_rels/sheet1.xml.rels': tableLink },
    ),
  );
  const [sheet] = book.sheets;
  // One keeper serves both versions of the sheet, so this also checks that stripes kept for the
  // first aren't reused for the filtered one.
  const keeper = new RuleKeeper();
  const cells = new CellSource(book, sheet, keeper.of(book, sheet));
  const fillsOf = (source: CellSource, rows: readonly number[]) =>
    rows.map(row => {
      const { fill } = source.style(row, 1);
      return fill?.kind === 'solid' ? fill.color : undefined;
    });
  // Row 1 is the header, the stripes begin with row 2 and skip row 3, and row 5 lies below the
  // table.
  assert.deepEqual(fillsOf(cells, [1, 2, 3, 4, 5]), ['#4472C4', '#DAE3F3', undefined, '#DAE3F3', undefined]);
  const filtered = { ...sheet, hiddenRows: LineMap.of([{ from: 3, to: 3, value: true as const }]) };
  const shown = new CellSource(book, filtered, keeper.of(book, filtered));
  // With row 3 hidden, row 4 is the second visible data row and loses its stripe. It is asked
  // before and after row 2, since the order of asking must not matter.
  assert.deepEqual(fillsOf(shown, [4, 2, 4]), [undefined, '#DAE3F3', undefined]);
  assert.deepEqual([cells.style(1, 1).font.bold, cells.style(1, 1).font.color], [true, '#FFFFFF']);
});
