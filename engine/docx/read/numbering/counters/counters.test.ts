import assert from 'node:assert/strict';
import { test } from 'node:test';
import { formatCounter, hebrewNumeral } from './list-counters.ts';
import { referenceNumber } from './reference-numbers.ts';

test('list counters are written in their formats', () => {
  const cases: [number, string, string | undefined][] = [
    [7, 'decimalZero', '07'],
    [-5, 'decimalZero', '-5'],
    [28, 'upperLetter', 'BB'],
    [53, 'lowerLetter', 'aaa'],
    [2147483647, 'upperLetter', '2147483647'],
    [4000, 'upperRoman', 'MMMM'],
    [0, 'upperRoman', ''],
    [2147483647, 'lowerRoman', '2147483647'],
    [112, 'ordinal', '112th'],
    [21, 'ordinal', '21st'],
    [-2, 'ordinal', '-2'],
    [2021, 'cardinalText', 'Two thousand twenty-one'],
    [105, 'ordinalText', 'One hundred fifth'],
    [20, 'ordinalText', 'Twentieth'],
    [10000, 'cardinalText', '10000'],
    [415, 'hebrew1', 'תטו'],
    [1, 'bullet', undefined],
    [1, 'UpperRoman', undefined],
  ];
  for (const [value, format, text] of cases)
    assert.equal(formatCounter(value, format), text, `${value} ${format}`);
  assert.equal(hebrewNumeral(32768), '32768');
});

test('notes, captions and sequences count their own way', () => {
  const cases: [number, string, string][] = [
    [28, 'upperLetter', 'AB'],
    [703, 'ALPHABETIC', 'AAA'],
    [0, 'ROMAN', ''],
    [9, 'chicago', '***'],
    [0, 'chicago', '0'],
    [14, 'roman', 'xiv'],
    [14, 'Roman', '14'],
  ];
  for (const [value, format, text] of cases)
    assert.equal(referenceNumber(value, format), text, `${value} ${format}`);
});
