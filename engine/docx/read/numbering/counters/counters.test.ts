/*
 * Compares the text of counters with tables of number, format and expected result. The first test
 * goes through `formatCounter`, where a format without a counter must give `undefined`. The second
 * goes through `referenceNumber` and `noteNumber`, which fall back to decimal digits instead. No
 * state passes between rows, so their order doesn't matter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { formatCounter, hebrewNumeral } from './list-counters.ts';
import { noteNumber, referenceNumber } from './reference-numbers.ts';

test('list counters are written in their formats', () => {
  // The rows sit at the edges of the formats: 53 is the first number to need a third letter, and
  // 2147483647 is above `LARGEST_SPELLED`, so it stays in digits.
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
    [1, 'chineseCounting', '一'],
    [12, 'chineseCounting', '十二'],
    [105, 'chineseCounting', '一〇五'],
    [1005, 'chineseCountingThousand', '一千零五'],
    [10500, 'chineseCountingThousand', '一万零五百'],
    [110, 'japaneseCounting', '百十'],
    [12, 'japaneseLegal', '壱拾弐'],
    [21, 'koreanLegal', '스물하나'],
    [321, 'thaiCounting', 'สามร้อยยี่สิบเอ็ด'],
    [25, 'vietnameseCounting', 'hai mươi lăm'],
    [42, 'hindiNumbers', '४२'],
    [61, 'ideographZodiacTraditional', '甲子'],
    [15, 'dollarText', 'Fifteen and 00/100'],
    [5, 'chicago', '**'],
    [1, 'bullet', undefined],
    [1, 'UpperRoman', undefined],
  ];
  for (const [value, format, text] of cases)
    assert.equal(formatCounter(value, format), text, `${value} ${format}`);
  assert.equal(hebrewNumeral(32768), '32768');
});

test('notes, captions and sequences count their own way', () => {
  // Letters carry over here as in spreadsheet columns, so 28 is AB where a list has BB. `Roman`
  // isn't among the switches and falls back to digits.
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
  // `unknown` gets `undefined` from `formatCounter`, so its 4 comes from the fallback in
  // `referenceNumber`.
  const notes: [number, string, string][] = [
    [28, 'lowerLetter', 'ab'],
    [5, 'chicago', '**'],
    [2, 'decimalEnclosedCircleChinese', '②'],
    [3, 'thaiNumbers', '๓'],
    [4, 'unknown', '4'],
  ];
  for (const [value, format, text] of notes) assert.equal(noteNumber(value, format), text, format);
});
