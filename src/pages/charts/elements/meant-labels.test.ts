/*
 * Switches data labels on and off in real workbooks and notes after each step which ones show.
 * Every flip reads the facts anew, lets showsLabels decide between adding and removing, and writes
 * what changedLabels names back through editCharts. The steps of a form share one editor, so each
 * result builds on those before it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ElementChanges } from '#charts/edit/element-change.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { editCharts, factsOfChart } from '#xlsx/edit/charts/chart-of-object.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { changedLabels, meantFacts, showsLabels } from './meant-labels.ts';

test('with one bar chosen, its label alone comes, goes and comes back', () => {
  const [all, first, second] = ['series:0', 'series:0/point:0', 'series:0/point:1'] as const;
  // Digits stand for the whole series, its first point and its second. In the column chart, a
  // label for the second point alone gives 001, as the series has no labels of its own yet. The
  // waterfall chart shows labels from the start, so its first flip takes one away.
  const cases = [
    ['column', [second, second, all, first, first], ['001', '000', '111', '101', '111']],
    ['waterfall', [first, first, all], ['101', '111', '000']],
  ] as const;
  for (const [form, steps, expected] of cases) {
    const editor = new WorkbookEditor(parseXlsx(sheetFile({ Data: '<sheetData/>' })));
    runRecord(editor, {
      op: 'set_cells',
      at: 'A1',
      values: [
        ['Ann', 3],
        ['Bob', 4],
        ['Cid', 5],
      ],
    });
    runRecord(editor, { op: 'insert_chart', at: 'A1:B3', form });
    const facts = (element: string) =>
      meantFacts(factsOfChart(editor.book, editor.book.sheets[0]!, '2')!, element);
    const flip = (element: string) => {
      // Null takes labels away.
      const look = showsLabels(facts(element)) ? null : { showValue: true };
      const elements: ElementChanges = Object.fromEntries(changedLabels(facts(element), look));
      editCharts(editor, editor.book.sheets[0]!, ['2'], { elements });
      return [all, first, second].map(each => Number(showsLabels(facts(each)))).join('');
    };
    assert.deepEqual(steps.map(flip), expected, form);
  }
});
