// What models misspell: refused, with the names that there are.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { sheetFile } from '#test-support/office-file.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { editWorkbook } from '#xlsx/editor/edit-workbook.ts';

/**
 * One comparison with a fixed value, so that the operator is the only part of the test that a case
 * can get wrong.
 */
const cell = (operator: string) => ({ kind: 'cell', operator, values: ['1'] });
/**
 * The default fill is a valid color, so `rule('greater')` can only fail for its operator. The
 * cases with a wrong fill use the valid `greaterThan`, so that theirs fail for the fill.
 */
const rule = (operator: string, fill = '#FFC7CE') => ({ rule: { test: cell(operator), format: { fill } } });

const least = { type: 'min', text: '' };
/**
 * Three stops suit a set of three icons. So “Arrows” is refused for its name, while “4Arrows” is a
 * known name that lacks a fourth stop.
 */
const shown = { stops: [least, least, least], reversed: false, showsValue: true };

/**
 * Each case holds the operation, its fields and a pattern for the message. The patterns ask for a
 * valid name as well as for the refusal.
 */
const cases: readonly (readonly [string, object, RegExp])[] = [
  ['format_cells', { font: { bolt: true } }, /no field “bolt”, only .*bold/],
  ['format_cells', { borders: { left: { style: 'thick' } } }, /no field “style”, only line/],
  ['format_cells', { borders: { left: { line: 'fat' } } }, /line .*thick/],
  ['add_rule', rule('greater'), /operator must be one of .*greaterThan/],
  ['add_rule', rule('greaterThan', 'red'), /fill must be a color/],
  ['add_rule', rule('greaterThan', '#F00'), /fill must be a color/],
  ['add_rule', { rule: { kind: 'bars' } }, /kind must be one of scale, bar, icons/],
  [
    'add_rule',
    { rule: { kind: 'scale', stops: [{ ...least, color: '#FF0000' }] } },
    /must hold 2 to 3 stops/,
  ],
  ['add_rule', { rule: { kind: 'icons', set: 'Arrows', ...shown } }, /set must be one of 3Arrows/],
  ['add_rule', { rule: { kind: 'icons', set: '4Arrows', ...shown } }, /one stop for each icon/],
  ['insert_shape', { preset: 'circle' }, /such as rect, ellipse/],
  ['format_object', { object: 'x', change: { placement: 'free' } }, /no field “placement”/],
  ['set_up_page', { margins: { lft: 1 } }, /no field “lft”, only top/],
  ['edit_chart', { chart: 'x', change: { title: 'Revenue' } }, /no field “title”/],
  ['set_properties', { core: { titel: 'x' } }, /no field “titel”, only title/],
];

test('misspelled fields and names are refused, and those that there are are told', async () => {
  const file = sheetFile({ One: '<sheetData/>' });
  for (const [op, fields, reason] of cases) {
    // The cast gets the wrong fields past the type check, as they come from a model at run time.
    // `at` stands first, so that a case could replace it.
    const edit = { op, at: 'A1', ...fields } as unknown as SheetEditRecord;
    // The edit as JSON is the message of a failed assertion, as all cases share one test.
    await assert.rejects(editWorkbook(file, [edit], 'Ann', nodeMeasurer()), reason, JSON.stringify(edit));
  }
});
