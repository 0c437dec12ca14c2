/*
 * Checks the evaluator from formula text to final value, against a small workbook that is built as
 * XML in memory and parsed once. The tests share one host and only calculate formulas, so their
 * order doesn't matter. Most cases are rows of formula, expected result and, where the place
 * counts, the cell of the formula. Formulas run in the mode that gives whole arrays, and results
 * are turned into plain values before they are compared. What the host can't answer has to throw
 * instead of giving an error value.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { Arr, type FormulaValue } from '#xlsx/formula/values/arr.ts';
import { FormulaError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { position } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { evaluateFormulaValue } from './evaluator.ts';

const row = (number: number, cells: string) => `<row r="${number}">${cells}</row>`;
/**
 * Texts stand in the cell itself, so no table of shared strings is needed. Nothing is escaped: a
 * value must not contain characters that mean something in XML.
 */
const cell = (address: string, value: number | string) =>
  typeof value === 'number'
    ? `<c r="${address}"><v>${value}</v></c>`
    : `<c r="${address}" t="str"><v>${value}</v></c>`;

// A1:C3 hold 1 to 9, D1:D3 the texts a, b and c.
const numbers = [1, 2, 3].map(each =>
  row(
    each,
    ['A', 'B', 'C'].map((column, index) => cell(`${column}${each}`, (each - 1) * 3 + index + 1)).join('') +
      cell(`D${each}`, 'abc'[each - 1]),
  ),
);
/**
 * Left is stored as seen from A1, where one column to the left wraps round to XFD. Twice carries
 * the prefixes that files put before newer functions and parameters, and Loop names itself.
 */
const names =
  '<definedNames><definedName name="Rate">One!$B$1</definedName><definedName name="Left">One!XFD1</definedName><definedName name="Twice">_xlfn.LAMBDA(_xlpm.x,_xlpm.x*2)</definedName><definedName name="Loop">Loop+1</definedName></definedNames>';
const workbook = parseXlsx(
  sheetFile(
    {
      One: `<sheetData>${numbers.join('')}</sheetData>`,
      'Two 2': `<sheetData>${row(1, cell('A1', 100))}</sheetData>`,
    },
    {
      'xl/workbook.xml': `<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><sheets><sheet name="One" sheetId="1" r:id="rId1"/><sheet name="Two 2" sheetId="2" r:id="rId2"/></sheets>${names}</workbook>`,
    },
  ),
);
const host = new WorkbookHost(workbook);

/**
 * Errors inside arrays are turned into their codes as well, because each element goes through the
 * same function.
 */
function plain(value: FormulaValue): unknown {
  if (value instanceof FormulaError) return value.code;
  if (!(value instanceof Arr)) return value;
  return Array.from({ length: value.rows }, (_, index) => value.rowAt(index).map(each => plain(each)));
}

/**
 * F9 lies outside the data in both directions, so a case that depends on its row or column shows
 * it. The formula is the message, which tells the failing case in a long list.
 */
function check(cases: readonly [formula: string, result: unknown, at?: string][]): void {
  for (const [formula, result, at = 'F9'] of cases) {
    assert.deepEqual(
      plain(evaluateFormulaValue(formula, host, { sheet: 1, ...position(at) })),
      result,
      formula,
    );
  }
}

// The minus sign binds before the power, and powers go from left to right: (2^3)^2 is 64. The tiny
// remainder of 0.1+0.2-0.3 becomes 0 only where the sum is the formula's last step. The chain of
// 5000 terms would go too deep if each operator called the next.
test('operators bind, convert and compare as in spreadsheets', () => {
  check([
    ['-2^2', 4],
    ['2^3^2', 64],
    ['50%%', 0.005],
    ['1-2-3', -4],
    ['"1"+1', 2],
    ['"1"=1', false],
    ['"a"="A"', true],
    ['E1=0', true],
    ['E1=""', true],
    ['TRUE>"z"', true],
    ['1&2&"x"', '12x'],
    ['1/0+#N/A', '#DIV/0!'],
    ['"a"+1', '#VALUE!'],
    ['0^0', '#NUM!'],
    ['0.1+0.2-0.3', 0],
    ['1*(0.1+0.2-0.3)=0', false],
    ['{1,2,3}+{10,20}', [[11, 22, '#N/A']]],
    [
      '{1;2}*{1,2}',
      [
        [1, 2],
        [2, 4],
      ],
    ],
    [Array.from({ length: 5000 }, () => '1').join('+'), 5000],
  ]);
});

test('references join, meet, wrap in names and know their sheets', () => {
  check([
    ['SUM(A1:B2)', 12],
    ['SUM((A1,C3))', 10],
    ['SUM(A1:C3 B:B)', 15],
    ['A1:A2 C1:C2', '#NULL!'],
    ["'Two 2'!A1+Rate", 102],
    ["SUM(One:'Two 2'!A1)", 101],
    ['Nowhere!A1', '#REF!'],
    ['Nothing', '#NAME?'],
    ['Left', 3, 'D1'],
    ['@A1:A3', 4, 'F2'],
    ['@A1:A3', '#VALUE!', 'F9'],
    ['SUM(A:A)', 12],
    ['SUM(A1:INDEX(A1:A3,2))', 5],
  ]);
  // A name without end and an unknown workbook have no value that a cell could show, so both must
  // throw.
  assert.throws(
    () => evaluateFormulaValue('Loop', host, { sheet: 1, row: 1, column: 1 }),
    UnsupportedFormula,
  );
  assert.throws(
    () => evaluateFormulaValue('[1]Other!A1', host, { sheet: 1, row: 1, column: 1 }),
    UnsupportedFormula,
  );
});

// The 1/0 in branches that aren't chosen would show up as an error if it were calculated. A1:A3
// holds 1, 4 and 7, so IFS finds nothing for the first element, b for the second and c for the
// third.
test('only what is chosen is calculated, and arrays choose for each element', () => {
  check([
    ['IF(TRUE)', true],
    ['IF(TRUE,,1)', 0],
    ['IF(FALSE,1/0,2)', 2],
    ['IF(A1:A3>3,"y",A1:A3)', [[1], ['y'], ['y']]],
    ['IFERROR(1/0,5)', 5],
    ['IFNA(1/0,5)', '#DIV/0!'],
    ['IFERROR({1,#N/A},{5,6})', [[1, 6]]],
    ['CHOOSE(2,1/0,"b")', 'b'],
    ['CHOOSE(3,1,2)', '#VALUE!'],
    ['SWITCH("A","a",1,2)', 1],
    ['SWITCH(1,"1","text",0)', 0],
    ['SWITCH(5,1,"one")', '#N/A'],
    ['SWITCH(A1:A3,1,"one","other")', [['one'], ['other'], ['other']]],
    ['IFS(A1:A3>6,"c",A1:A3>3,"b")', [['#N/A'], ['b'], ['c']]],
    [
      'CHOOSE({1,2},D1:D2,A1:A2)',
      [
        ['a', 1],
        ['b', 4],
      ],
    ],
    ['VLOOKUP("b",CHOOSE({1,2},D1:D3,A1:A3),2,FALSE)', 4],
  ]);
});

// Negative sizes reach up and left: from C3, -2 by -2 is B2:C3, and 5+6+8+9 is 28. An array of
// offsets gives one sum for each offset.
test('functions of references give references', () => {
  check([
    ['ROW()', 9],
    ['ROW(B2:B3)', [[2], [3]]],
    ['COLUMNS(A:XFD)', 16384],
    ['OFFSET(C3,-1,-1)', 5],
    ['SUM(OFFSET(C3,0,0,-2,-2))', 28],
    ['OFFSET(A1,-1,0)', '#REF!'],
    ['INDEX(A1:C3,2,0)', [[4, 5, 6]]],
    ['INDEX({1,2;3,4},0,2)', [[2], [4]]],
    ['INDEX(A1:C1,3)', 3],
    ['INDEX(A1:C3,2)', '#REF!'],
    ['INDEX({1,2;3,4},2)', [[3, 4]]],
    ['INDEX(A1:C3,4,1)', '#REF!'],
    ['INDIRECT("B"&2)', 5],
    ['INDIRECT("R[-1]C1",FALSE)', 1, 'C2'],
    ['INDIRECT("Rate")', 2],
    ['INDIRECT("1+1")', '#REF!'],
    ['SUM(OFFSET(A1,{0;1;2},0))', [[1], [4], [7]]],
    ['SUM(INDIRECT({"A1:A3","B1:B3"}))', [[12, 15]]],
    ['SHEET()+SHEETS()', 3],
    [
      'TRIMRANGE(A1:D20)',
      [
        [1, 2, 3, 'a'],
        [4, 5, 6, 'b'],
        [7, 8, 9, 'c'],
      ],
    ],
  ]);
});

// The function f still knows k when it is called later, and BYROW takes the bare name SUM as a
// function.
test('LET and LAMBDA bind names', () => {
  check([
    ['LET(x,A1:A3,SUM(x))', 12],
    ['LET(x,1,y,x+1,x+y)', 3],
    ['LAMBDA(a,b,a-b)(5,2)', 3],
    ['LET(k,10,f,LAMBDA(x,x*k),f(2))', 20],
    ['Twice(21)', 42],
    ['MAP(A1:A3,LAMBDA(x,x*2))', [[2], [8], [14]]],
    ['REDUCE(0,A1:C1,LAMBDA(a,b,a+b))', 6],
    ['SCAN(0,A1:C1,LAMBDA(a,b,a+b))', [[1, 3, 6]]],
    ['BYROW(A1:C3,SUM)', [[6], [15], [24]]],
    [
      'MAKEARRAY(2,2,LAMBDA(r,c,r*10+c))',
      [
        [11, 12],
        [21, 22],
      ],
    ],
    ['LAMBDA(x,[y],IF(ISOMITTED(y),x,y))(1)', 1],
    ['(1)(2)', '#VALUE!'],
  ]);
});
