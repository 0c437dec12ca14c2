/*
 * Checks which cells an embedded worksheet notes in its workbook and draws, as its contents grow
 * from one save to the next. Workbooks are made from plain cells, edited as bytes and passed to
 * embeddedWorksheet together with their earlier state. The noted area is then read back from the
 * saved XML.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { attr, child } from '#core/xml/node.ts';
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { placedTexts } from '#xlsx/edit/clipboard/other-programs/paste-table.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { workbookOfCells } from './copied-workbook.ts';
import { storeShownCells } from './shown-cells.ts';
import { embeddedWorksheet } from './worksheet-picture.ts';

const measure = nodeMeasurer();
/**
 * The ampersand is there for the last test, which expects it escaped in the XML.
 */
const created = { author: 'Ann & Co', at: new Date(0) };
const shownCells = (workbook: Uint8Array) =>
  attr(child(new OfficePackage(workbook).xml('xl/workbook.xml'), 'oleSize'), 'ref');

function changed(workbook: Uint8Array, change: (editor: WorkbookEditor) => void): Uint8Array {
  const editor = new WorkbookEditor(parseXlsx(workbook));
  change(editor);
  return saveWorkbook(editor.book, editor.saved);
}

test('a worksheet on a slide shows what was typed below, unless it showed a part of its cells', () => {
  const plain = workbookOfCells(
    placedTexts([
      ['Item', 'Sum'],
      ['Apples', '12'],
    ]),
    created,
  );
  const typed = (book: Uint8Array) =>
    changed(book, editor => runRecord(editor, { op: 'set_cells', at: 'A3', values: [['Pears', 5, 'new']] }));
  const showing = (bottom: number, right: number) =>
    changed(plain, editor => storeShownCells(editor, { top: 1, left: 1, bottom, right }));
  // The cells in use grow from A1:B2 to A1:C3. An area that ended with them follows to C3; one
  // that reached row 4 keeps that row and gains column C; one that left cells out stays at A1.
  const cases = [
    ['all of them', showing(2, 2), 'A1:C3'],
    ['with empty ones around them', showing(4, 2), 'A1:C4'],
    ['a part', showing(1, 1), 'A1'],
  ] as const;
  for (const [name, before, expected] of cases) {
    const { workbook, scene } = embeddedWorksheet(typed(before), { measure, locale: 'en-US', before });
    assert.equal(shownCells(workbook), expected, name);
    const texts = scene.primitives.flatMap(each => (each.kind === 'text' ? [each.text] : []));
    assert.equal(texts.includes('Pears'), name !== 'a part', name);
  }
});

test('a new worksheet that stays open while its document is saved twice shows the same cells both times', () => {
  // Both edits start from `fresh`, as in an editor that stays open: its bytes still note A1:D6,
  // whatever the document has stored since.
  const typed = (book: Uint8Array, value: number) =>
    changed(book, editor => runRecord(editor, { op: 'set_cells', at: 'A1', values: [['Apples', value]] }));
  const shown = (open: Uint8Array, before?: Uint8Array) =>
    embeddedWorksheet(open, { measure, locale: 'en-US', before }).workbook;
  const fresh = shown(workbookOfCells([], created));
  const first = shown(typed(fresh, 1), fresh);
  const second = shown(typed(fresh, 2), first);
  // An empty sheet shows A1:D6. That area doesn't hold once something is typed, so the first save
  // notes A1:B1, and the second starts from that note instead of the older one in its own bytes.
  assert.deepEqual([fresh, first, second].map(shownCells), ['A1:D6', 'A1:B1', 'A1:B1']);
});

test('a new workbook tells who made it', () => {
  const core = new OfficePackage(workbookOfCells([], created)).bytes('docProps/core.xml');
  assert.match(new TextDecoder().decode(core), /<dc:creator>Ann &amp; Co<\/dc:creator>/);
});
