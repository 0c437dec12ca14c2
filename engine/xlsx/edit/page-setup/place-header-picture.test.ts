import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { headerPictures } from '#xlsx/print/headers/header-pictures.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { placeHeaderPicture } from './place-header-picture.ts';
import { updatePageSetup } from './update-page-setup.ts';

test('a picture stands in its part of the header beside the text, and leaves nothing behind', () => {
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  updatePageSetup(editor, 1, { headerFooter: { oddHeader: '&LPlan' } });
  const picture = { bytes: new Uint8Array([137, 80, 78, 71]), type: 'image/png', width: 40, height: 20 };
  placeHeaderPicture(editor, 1, 'oddHeader', 'left', picture);
  placeHeaderPicture(editor, 1, 'oddFooter', 'right', { ...picture, width: 60 });
  const saved = parseXlsx(saveWorkbook(editor.book, opened));
  const shown = [...headerPictures(saved, saved.sheets[0]!)].map(([key, { width }]) => [key, width]);
  assert.deepEqual(shown, [
    ['LH', 40],
    ['RF', 60],
  ]);
  assert.equal(readPageSetup(saved, saved.sheets[0]!).headerFooter.oddHeader, '&LPlan&G');
  placeHeaderPicture(editor, 1, 'oddHeader', 'left');
  placeHeaderPicture(editor, 1, 'oddFooter', 'right');
  const left = editor.book.package.partNames().filter(name => /vml|media/.test(name));
  assert.deepEqual(left, []);
});
