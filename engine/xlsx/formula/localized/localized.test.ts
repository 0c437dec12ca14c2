/*
 * Runs tables of formula pairs through two independent rewrites, one for punctuation and one for
 * names. Each pair is checked in both directions, so a case has to survive the round trip as well
 * as give the expected display text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { delocalizeFunctionNames, localizeFunctionNames } from './names.ts';
import { delocalizeFormula, formulaSeparators, localizeFormula } from './separators.ts';

test('formulas go to the punctuation of a region and back', () => {
  const german = formulaSeparators('de-DE');
  const cases: [string, string][] = [
    ['SUM(1.5,A1)', 'SUM(1,5;A1)'],
    ['{1,2;3,4}', '{1.2;3.4}'],
    ['"1.5,2"&\'a.b,c\'!A1', '"1.5,2"&\'a.b,c\'!A1'],
    ['Table1[[#This Row],[Units]]*Sheet2!A1', 'Table1[[#This Row];[Units]]*Sheet2!A1'],
    ['LOG10(.5)+1.2E-3', 'LOG10(,5)+1,2E-3'],
  ];
  for (const [stored, shown] of cases) {
    assert.equal(localizeFormula(stored, german), shown);
    assert.equal(delocalizeFormula(shown, german), stored);
    assert.equal(localizeFormula(stored, formulaSeparators('en-GB')), stored);
  }
});

test('functions and parts of tables have names of their own in a language, and what is called alike keeps its own', () => {
  // A bare SUM is translated as an argument of BYROW, which takes functions, but not of MAX. The
  // inner brackets of (A1) must be closed again before SUM is judged, or its caller would be lost.
  const cases: [string, string][] = [
    ['ROWS(Table1[#All])', 'ZEILEN(Table1[#Alle])'],
    ["T[[#Headers],[Qty]:['#All]]", "T[[#Kopfzeilen],[Qty]:['#All]]"],
    ['T[[#This Row],[#REF!]]+#REF!', 'T[[#Diese Zeile],[#REF!]]+#BEZUG!'],
    ['BYROW(A1:B1,SUM)+MAX((A1),SUM)', 'NACHZEILE(A1:B1,SUMME)+MAX((A1),SUM)'],
  ];
  for (const [stored, shown] of cases) {
    assert.equal(localizeFunctionNames(stored, 'de'), shown);
    assert.equal(delocalizeFunctionNames(shown, 'de'), stored);
  }
});
