/*
 * Checks how series that are added, moved or dropped end up in the chart tree. The first three
 * tests build a classic chart with newChart and change it through applyChartEdit or writeSources;
 * the last does the same with newerChart. Each then reads the tree itself, comparing serialized
 * look elements, accent names or stored attributes. No cells are read, since the numbers are
 * literal arrays and the cell reader returns undefined.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { newerSeries } from '#charts/data/newer-data.ts';
import { readSources, seriesOf, writeSources } from '#charts/data/series-sources.ts';
import { applyChartEdit } from '#charts/edit/apply-edit.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import type { ClassicFormName } from './kinds.ts';
import { newChart } from './new-chart.ts';
import { newerChart } from './newer-chart.ts';

const numbers = [{ values: '{1,-2}' }, { values: '{3,4}' }];

test('a series that comes to a chart looks like the last one, in the next color', () => {
  const cells = () => undefined;
  const labels = { showValue: true };
  for (const form of ['column', 'line', 'markedLine', 'scatter', 'radar', 'area'] as ClassicFormName[]) {
    const root = newChart({ form, series: numbers, cells, hasGround: false });
    // Both series need labels, because a new one copies them only when all the known series of its
    // group show some.
    applyChartEdit(root, { elements: { 'series:0/labels': labels, 'series:1/labels': labels } }, { cells });
    // `from` ties a source to a series that the chart has; the third source lacks it and so counts
    // as new.
    const kept = numbers.map((source, from) => ({ ...source, from }));
    applyChartEdit(root, { series: [...kept, { values: '{5,6}' }] }, { cells });
    const [, last, added] = seriesOf(root).map(({ series }) => series);
    for (const name of ['spPr', 'marker', 'invertIfNegative', 'smooth', 'dLbls']) {
      const [one, other] = [last, added].map(series => serialize(first(series, name) ?? ''));
      // The model wears accent2 and the new series accent3, so swapping that name must make both
      // texts equal.
      assert.equal(other, one!.replaceAll('accent2', 'accent3'), `${form}: ${name}`);
    }
  }
});

test('the second series of a chart has the second color, of whichever row its first one could be', () => {
  const cells = () => undefined;
  // A lone accent1 fits both the row 1, 2, 3… and the row 1, 3, 5; the second series must still
  // get accent2, not accent3.
  const root = newChart({ form: 'column', series: numbers.slice(0, 1), cells, hasGround: false });
  applyChartEdit(root, { series: [{ ...numbers[0]!, from: 0 }, numbers[1]!] }, { cells });
  const looks = seriesOf(root).map(({ series }) => serialize(first(series, 'spPr')!));
  assert.deepEqual(
    looks.map(look => /accent\d/.exec(look)?.[0]),
    ['accent1', 'accent2'],
  );
});

test('series that changed places stand so in the file, for programs that read no order', () => {
  const root = newChart({ form: 'column', series: numbers, cells: () => undefined, hasGround: false });
  writeSources(root, [{ values: '{5}' }, { ...numbers[1]!, from: 1 }, { ...numbers[0]!, from: 0 }]);
  // Walks the elements as the tree stores them, so their places must agree with their order
  // values.
  const stored = walk(root, 'ser').map(series => attribute(first(series, 'order')!, 'val'));
  assert.deepEqual(stored, ['0', '1', '2']);
});

test('a younger kind that draws one series goes on with that one', () => {
  const hiddenIn = (form: 'waterfall' | 'boxWhisker', from: number) => {
    const root = newerChart({ form, series: numbers, cells: () => undefined });
    writeSources(root, [...readSources(root), { values: '{5}' }].slice(from));
    return newerSeries(root).map(series => attribute(series, 'hidden') === '1');
  };
  assert.deepEqual(hiddenIn('waterfall', 0), [false, true, true]);
  // With the first series dropped, the next one must become the visible one.
  assert.deepEqual(hiddenIn('waterfall', 1), [false, true]);
  assert.deepEqual(hiddenIn('boxWhisker', 0), [false, false, false]);
});
