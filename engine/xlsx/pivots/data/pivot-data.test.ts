/*
 * Checks both directions between a pivot table's cells and GETPIVOTDATA, on one small workbook
 * that is built from XML strings. The first list evaluates formulas and compares their values or
 * error codes. The second asks for the formula that stands for a cell, then evaluates it and
 * expects the cell's own value, so that writing and reading have to agree. Both lists use the same
 * parsed book and the same host.
 */
import { strict as assert } from 'node:assert';
import { test } from 'node:test';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { evaluateFormulaValue } from '#xlsx/formula/evaluate/evaluator.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { askForPivotValue } from './ask-for-value.ts';

// Rows: regions with their days below; columns: two value fields. The values in B2:C6 count on from 1.
const pivotTable = `<pivotTableDefinition ${sheetNamespaces}><location ref="A1:C6" firstDataRow="1" firstDataCol="1"/>
<pivotFields><pivotField><items><item x="0"/><item x="1" n="South!"/></items></pivotField>
<pivotField><items><item x="1"/><item x="0"/></items></pivotField><pivotField/></pivotFields>
<rowFields><field x="0"/><field x="1"/></rowFields>
<rowItems><i><x/></i><i r="1"><x/></i><i r="1"><x v="1"/></i><i><x v="1"/></i><i t="grand"><x/></i></rowItems>
<colFields><field x="-2"/></colFields><colItems><i><x/></i><i i="1"><x v="1"/></i></colItems>
<dataFields><dataField name="Sum of Sold" fld="2"/><dataField name="Days" fld="1"/></dataFields></pivotTableDefinition>`;
/**
 * The cache lists the date before the blank, but the report's Day field lists its items the other
 * way round (x="1", then x="0"). So row 3 is the blank day and row 4 is 5 March 2024.
 */
const cache = `<pivotCacheDefinition ${sheetNamespaces}><cacheFields>
<cacheField name="Region"><sharedItems><s v="North"/><s v="South"/></sharedItems></cacheField>
<cacheField name="Day"><sharedItems><d v="2024-03-05T00:00:00"/><m/></sharedItems></cacheField>
<cacheField name="Sold"><sharedItems/></cacheField></cacheFields></pivotCacheDefinition>`;

test('GETPIVOTDATA finds the cell of a value field and all the items that lead to it', () => {
  const rows = [2, 3, 4, 5, 6].map(row => {
    // Row 2 holds 1 and 2, row 4 holds 5 and 6, and the grand total in row 6 holds 9 and 10. No
    // two cells are equal, so a wrong cell can't pass by chance.
    const value = (row - 2) * 2 + 1;
    return `<row r="${row}"><c r="B${row}"><v>${value}</v></c><c r="C${row}"><v>${value + 1}</v></c></row>`;
  });
  const book = parseXlsx(
    sheetFile(
      { Data: `<sheetData>${rows.join('')}</sheetData>` },
      {
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({
          rId1: ['pivotTable', '../pivotTables/one.xml'],
        }),
        'xl/pivotTables/one.xml': pivotTable,
        'xl/pivotTables/_rels/one.xml.rels': relationships({
          rId1: ['pivotCacheDefinition', '../cache.xml'],
        }),
        'xl/cache.xml': cache,
      },
    ),
  );
  // Names match in any case, and the pairs may come in any order. South answers only to its
  // caption "South!". A day without its region, a field given twice, a field without an item and a
  // cell outside the report all end in #REF!.
  const cases: [items: string, value: number | string][] = [
    ['"Sold",A1', 9],
    ['"days",$A$1', 10],
    ['"Sum of Sold",B3,"Region","north"', 1],
    ['"Sold",A1,"Day",DATE(2024,3,5),"Region","North"', 5],
    ['"Sold",A1,"Region","North","Day","(blank)"', 3],
    ['"Sold",A1,"Region","South!"', 7],
    ['"Sold",A1,"Region","South"', '#REF!'],
    ['"Sold",A1,"Day",DATE(2024,3,5)', '#REF!'],
    ['"Sold",A1,"Region","North","region","North"', '#REF!'],
    ['"Sold",A1,"Region"', '#REF!'],
    ['"Sold",E9', '#REF!'],
  ];
  const host = new WorkbookHost(book);
  for (const [items, wanted] of cases) {
    const site = { sheet: book.sheets[0].id, row: 20, column: 9 };
    const value = evaluateFormulaValue(`GETPIVOTDATA(${items})`, host, site);
    assert.equal(value instanceof FormulaError ? value.code : value, wanted, items);
  }
  const asked: [row: number, column: number, formula: string | undefined][] = [
    [2, 2, 'GETPIVOTDATA("Sum of Sold",$A$1,"Region","North")'],
    [3, 3, 'GETPIVOTDATA("Days",$A$1,"Region","North","Day","(blank)")'],
    [4, 2, 'GETPIVOTDATA("Sum of Sold",$A$1,"Region","North","Day",DATE(2024,3,5))'],
    [5, 3, 'GETPIVOTDATA("Days",$A$1,"Region","South!")'],
    [6, 2, 'GETPIVOTDATA("Sum of Sold",$A$1)'],
    [2, 1, undefined],
    [9, 2, undefined],
  ];
  const [sheet] = book.sheets;
  for (const [row, column, formula] of asked) {
    assert.equal(askForPivotValue(book, sheet, { row, column }, false), formula);
    // A label cell and a cell below the report give no formula, so there is nothing to evaluate.
    if (!formula) continue;
    const value = evaluateFormulaValue(formula, host, { sheet: sheet.id, row: 20, column: 9 });
    assert.equal(value, sheet.cells.valueAt(row, column), formula);
  }
});
