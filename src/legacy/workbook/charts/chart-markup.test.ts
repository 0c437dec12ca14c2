/*
 * Builds a small chart from raw records in memory, has `chartPart` turn it into markup and
 * searches that text with patterns. Both tests take their chart from `partWith`, whose argument
 * changes just the flag for the label's own number format. The formats and the font are handed in
 * directly, so no workbook is read.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { OldFont } from '#legacy/workbook/read/looks.ts';
import { biffRecords } from '#legacy/workbook/records/biff-records.ts';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { double, joined, record } from '#test-support/documents/old-workbook.ts';
import { chartPart } from './chart-markup.ts';
import { CHART } from './chart-tree.ts';

const zeros = (count: number) => new Uint8Array(count);
/**
 * The begin and end records make these the children of the record written just before them.
 */
const below = (...records: readonly Uint8Array[]) =>
  joined(record(CHART.begin), ...records, record(CHART.end));

const formats: Readonly<Record<number, string>> = { 9: '0%', 14: 'm/d/yyyy', 174: '0.0%', 175: '"$"#,##0' };
const verdana: OldFont = {
  name: 'Verdana',
  size: 9,
  bold: false,
  italic: false,
  strike: false,
  outline: false,
  shadow: false,
  underline: 0,
  script: 0,
  color: 0,
  family: 0,
  charset: 0,
};

/** A chart of one column; `isOwn` where its label has a format of its own. */
function partWith(isOwn: 0 | 1): string {
  // The series' values have format 175, which the label falls back to when it has none of its own.
  const series = below(
    record(CHART.reference, 1, 1, word(0), word(175), word(0)),
    record(CHART.dataFormat, word(0xffff), word(0), word(0), word(0)),
    below(record(CHART.label, word(1))),
  );
  const label = below(
    record(CHART.reference, 0, 1, word(isOwn), word(174), word(0)),
    record(CHART.objectLink, word(4), word(0), word(0xffff)),
  );
  // The 20 zero bytes state a text length of 0, so the exact letters come out empty. The font
  // stands one level deeper, below the text box.
  const legend = below(
    record(CHART.exactLetters, zeros(20)),
    record(CHART.textBox, zeros(32)),
    below(record(CHART.font, word(0))),
  );
  // The category axis takes format 14 and the value axis format 9.
  const axes = below(
    record(CHART.axis, word(0), zeros(16)),
    below(record(CHART.numberFormat, word(14))),
    record(CHART.axis, word(1), zeros(16)),
    below(record(CHART.numberFormat, word(9))),
    record(CHART.group, zeros(20)),
    below(record(CHART.barGroup, word(0), word(150), word(0)), record(CHART.legend, zeros(20)), legend),
  );
  const stored = joined(
    record(CHART.chart, long(0), long(0), long(0), long(0)),
    below(
      record(CHART.series, zeros(12)),
      series,
      record(CHART.textBox, zeros(32)),
      label,
      record(CHART.axes),
      axes,
    ),
    record(CHART.keptList, word(1)),
    record(0x203, word(0), word(0), word(0), double(1250)),
  );
  return chartPart([...biffRecords(stored)], {
    fonts: [verdana],
    palette: [],
    formatCode: index => formats[index],
    context: { xtis: [], supBooks: [], sheetNames: [], names: [] },
    date1904: false,
  });
}

test('labels, axes and values of a chart are written in their own formats', () => {
  // Codes stand both in attributes and in elements. The lookbehind skips closing tags, and a quote
  // ends a code only before a space, so the quotes within the currency format don't cut it short.
  const codes = (isOwn: 0 | 1) =>
    Array.from(partWith(isOwn).matchAll(/(?<!\/c:)formatCode(?:="|>)(.*?)(?:" |<)/g), ([, code]) => code);
  assert.deepEqual(codes(1), ['0.0%', '"$"#,##0', 'm/d/yyyy', '0%']);
  // Without the flag, the label's 174 must not appear; the other three keep their order.
  assert.deepEqual(codes(0), ['"$"#,##0', 'm/d/yyyy', '0%']);
});

test('a legend keeps its font also where newer programs left an empty note of it', () => {
  assert.match(partWith(0), /<c:legend>.*typeface="Verdana".*<\/c:legend>/);
});
