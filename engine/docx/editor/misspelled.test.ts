// What models misspell: refused, with the names that there are.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import '#test-support/documents/chart-workbooks.ts';
import { wordFile } from '#test-support/office-file.ts';
import { editDocument } from './edit-document.ts';

/**
 * Paragraph 0 is the text and paragraph 1 the one in the table's cell.
 */
const body =
  '<w:p><w:r><w:t>Hello</w:t></w:r></w:p><w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl>';
const borders = (style: string) => ({ top: { style, width: 1, color: '#000000' } });
const tabs = (alignment: string) => ({ stops: [{ position: 90, alignment }], inherited: [] });
/**
 * Style and color are each valid unless a case replaces one, so a refusal can only be about the
 * one that was replaced.
 */
const line = (style: string, color = '1F4E79') => ({ preset: 'all', line: { style, sz: 4, color } });

/**
 * Each case is the operation, its fields and what the error has to say. The body holds no object
 * or chart “x”, yet the message expected is about the field: names have to be checked before the
 * target is looked up.
 */
const cases: readonly (readonly [string, object, RegExp])[] = [
  ['format_text', { underline: 'squiggle' }, /underline .*single/],
  ['format_paragraphs', { borders: borders('fat') }, /style .*thick|single/],
  ['format_paragraphs', { tabs: tabs('middle') }, /alignment must be one of left, center/],
  ['set_up_pages', { columns: { number: 2 } }, /no field “number”, only count/],
  ['set_up_pages', { margins: { lft: 10 } }, /no field “lft”, only top/],
  ['set_up_pages', { numbering: { format: 'roman' } }, /format .*upperRoman/],
  ['shade_cells', { fill: 'red' }, /must be a color such as/],
  ['border_cells', line('fat'), /style .*single|thick/],
  ['border_cells', line('single', 'red'), /must be a color such as 1F4E79/],
  ['insert_shape', { preset: 'circle', width: 9, height: 9 }, /such as rect, ellipse/],
  ['format_object', { object: 'x', change: { left: 10 } }, /no field “left”/],
  ['edit_chart', { chart: 'x', change: { title: 'Revenue' } }, /no field “title”, only .*elements/],
  ['edit_chart', { chart: 'x', change: { elements: { title: { txt: 'x' } } } }, /no field “txt”/],
  ['set_properties', { core: { titel: 'x' } }, /no field “titel”, only title/],
];

test('misspelled fields and names are refused, and those that there are are told', () => {
  for (const [op, fields, reason] of cases) {
    // The two operations on cells need a place in the table, so they get paragraph 1 and the
    // others 0. The cast lets records through that the types would refuse.
    const edit = { op, paragraph: op.endsWith('cells') ? 1 : 0, ...fields } as unknown as WordEditRecord;
    // The record is the assertion's message, which tells the failing case from the others in the
    // loop.
    assert.throws(() => editDocument(wordFile(body), [edit], 'Ann'), reason, JSON.stringify(edit));
  }
});
