/*
 * Checks the formula language from text to tokens, from tokens to references, and between typed
 * and stored formulas. The cases are tables of literal strings, and several assert a round trip:
 * tokens must join to the very text they came from, and a stored formula must display as the user
 * would see it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { formulaTranslator } from '#xlsx/formula/rewrite/translate.ts';
import { mapReferences } from './map-references.ts';
import { parseReference } from './reference.ts';
import { prefixSheets } from './sheet-prefix.ts';
import { displayFormula, enteredFormula } from './stored-form.ts';
import { joinTokens } from './token.ts';
import { tokenize } from './tokenize.ts';

test('formulas split into tokens that join to the same text', () => {
  // The second text lists the token types in order, with punctuation given as its own character. A
  // range with its sheet prefix is a single `ref`, while in A1:INDEX(B:B,3) the colon is an
  // operator, as its right end is a call.
  const cases: [string, string][] = [
    ['SUM(A1:B2,$C$3)*2', 'function ( ref , ref ) operator number'],
    ["'Q1 data'!A:C+Jan:Mar!B2", 'ref operator ref'],
    ['[1]Rates!B2+[1]!Rate', 'ref operator name'],
    ['Table1[[#This Row],[a]]*[@b]', 'name operator name'],
    ['LOG10(5)+A1:INDEX(B:B,3)', 'function ( number ) operator ref operator function ( ref , number )'],
    ['A1:B2!C3', 'ref'],
    ['{1,2;3,"a""b"}', '{ number , number ; number , string }'],
    ['Sheet1!#REF!+#N/A', 'error operator error'],
    ['-1.5E+3% & TRUE', 'operator number operator space operator space bool'],
    ['Äpfel*Rate.1', 'name operator name'],
  ];
  for (const [formula, types] of cases) {
    const tokens = tokenize(formula);
    assert.equal(joinTokens(tokens), formula);
    const punctuation = ['paren', 'comma', 'semicolon', 'brace'];
    const found = tokens.map(({ type, text }) => (punctuation.includes(type) ? text : type)).join(' ');
    assert.equal(found, types, formula);
  }
  assert.throws(() => tokenize('"open'));
});

test('references know their sheets and the edges of the grid', () => {
  // The grid ends at XFD1048576, so the first two lie one column and one row beyond it. The others
  // have row 0, a fourth letter, ends of different kinds, or no row at all.
  for (const text of ['XFE1', 'A1048577', 'A0', 'AAAA1', 'A1:B', 'A:2', 'B']) {
    assert.equal(parseReference(text), undefined, text);
  }
  assert.deepEqual(prefixSheets("'Year''s end'"), ["Year's end"]);
  // A sheet of another workbook is none of the formula's own, hence the empty list.
  assert.deepEqual(prefixSheets('[1]Rates'), []);
  assert.deepEqual(prefixSheets("'Jan 1':'Mar 1'"), ['Jan 1', 'Mar 1']);
  // Even an unchanged reference is written anew, which capitalizes a1 and b2 but keeps the sheet's
  // spelling and the spaces.
  assert.equal(
    mapReferences('sheet1!a1 + b2', reference => reference),
    'sheet1!A1 + B2',
  );
  assert.equal(formulaTranslator('A1+$B$1+B$2')(1, 1), 'B2+$B$1+C$2');
  assert.equal(formulaTranslator('Sheet1!A1')(-1, 0), 'Sheet1!#REF!');
  // Links to other running programs are no formulas that could be read.
  assert.equal(formulaTranslator("prices|'today'!A1")(1, 1), "prices|'today'!A1");
});

test('typed formulas are stored as the file format wants them and shown as they were typed', () => {
  // Each case holds the typed, stored and shown text; the third is given where display differs
  // from typing, or left out when both agree. In the LET case the last x gets its prefix too,
  // although it stands outside the call.
  const cases: [string, string, string?][] = [
    ['sum(a1:a3)', 'SUM(A1:A3)', 'SUM(A1:A3)'],
    ['@A1:A10', '_xlfn.SINGLE(A1:A10)'],
    ['@(A1+B1)', '_xlfn.SINGLE(A1+B1)'],
    ['@INDEX(A:A,1)', '_xlfn.SINGLE(INDEX(A:A,1))'],
    ['Sheet2!A1#', '_xlfn.ANCHORARRAY(Sheet2!A1)'],
    ['LET(x,2,x*3)+x', '_xlfn.LET(_xlpm.x,2,_xlpm.x*3)+_xlpm.x'],
    ['LAMBDA(a,b,a+b)(1,2)', '_xlfn.LAMBDA(_xlpm.a,_xlpm.b,_xlpm.a+_xlpm.b)(1,2)'],
    ['LAMBDA(a,[b],a+b)', '_xlfn.LAMBDA(_xlpm.a,[_xlpm.b],_xlpm.a+_xlpm.b)'],
    ['1.50&"1.50"', '1.5&"1.50"', '1.5&"1.50"'],
    ['FILTER(A1,TRUE)', '_xlfn._xlws.FILTER(A1,TRUE)'],
    ['BYROW(A1:B1,sum)+Sum', '_xlfn.BYROW(A1:B1,_xleta.SUM)+Sum', 'BYROW(A1:B1,SUM)+Sum'],
    ['LET(sum,A1,MAP(A1,sum))', '_xlfn.LET(_xlpm.sum,A1,_xlfn.MAP(A1,_xlpm.sum))'],
    ["'Sheet1'!a1", 'Sheet1!A1', 'Sheet1!A1'],
  ];
  for (const [typed, stored, shown = typed] of cases) {
    assert.equal(enteredFormula(typed), stored);
    assert.equal(displayFormula(stored), shown);
  }
});
