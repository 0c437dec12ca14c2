import assert from 'node:assert/strict';
import { test } from 'node:test';
import { biffRecords } from '#legacy/workbook/records/biff-records.ts';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { double, joined, record } from '#test-support/documents/old-workbook.ts';
import { chartPart } from './chart-markup.ts';
import { CHART } from './chart-tree.ts';

const zeros = (count: number) => new Uint8Array(count);
const below = (...records: readonly Uint8Array[]) =>
  joined(record(CHART.begin), ...records, record(CHART.end));

test('labels, axes and values of a chart are written in their own formats', () => {
  const formats: Readonly<Record<number, string>> = { 9: '0%', 14: 'm/d/yyyy', 174: '0.0%', 175: '"$"#,##0' };
  const partWith = (isOwn: 0 | 1) => {
    const series = below(
      record(CHART.reference, 1, 1, word(0), word(175), word(0)),
      record(CHART.dataFormat, word(0xffff), word(0), word(0), word(0)),
      below(record(CHART.label, word(1))),
    );
    const label = below(
      record(CHART.reference, 0, 1, word(isOwn), word(174), word(0)),
      record(CHART.objectLink, word(4), word(0), word(0xffff)),
    );
    const axes = below(
      record(CHART.axis, word(0), zeros(16)),
      below(record(CHART.numberFormat, word(14))),
      record(CHART.axis, word(1), zeros(16)),
      below(record(CHART.numberFormat, word(9))),
      record(CHART.group, zeros(20)),
      below(record(CHART.barGroup, word(0), word(150), word(0))),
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
    const part = chartPart([...biffRecords(stored)], {
      fonts: [],
      palette: [],
      formatCode: index => formats[index],
      context: { xtis: [], supBooks: [], sheetNames: [], names: [] },
      date1904: false,
    });
    return Array.from(part.matchAll(/(?<!\/c:)formatCode(?:="|>)(.*?)(?:" |<)/g), ([, code]) => code);
  };
  assert.deepEqual(partWith(1), ['0.0%', '"$"#,##0', 'm/d/yyyy', '0%']);
  assert.deepEqual(partWith(0), ['"$"#,##0', 'm/d/yyyy', '0%']);
});
