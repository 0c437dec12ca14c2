/*
 * Checks that header and footer pictures can be placed, resized, cropped and taken out without
 * harm to other sheets or leftovers in the package. Each test builds a small workbook in memory,
 * edits it through a `WorkbookEditor` and reads the pictures back with `headerPictures`. The first
 * and last tests also save and parse again, so they cover the written parts as well as the
 * editor's state. The tests share no state, and inside each one the order of edits matters, since
 * later steps work on the pictures placed or copied before.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { copySheet } from '#xlsx/edit/sheets/copy-sheet.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { headerPictures } from '#xlsx/print/headers/header-pictures.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { formatHeaderPicture, placeHeaderPicture } from './place-header-picture.ts';
import { updatePageSetup } from './update-page-setup.ts';

test('a picture stands in its part of the header beside the text, and leaves nothing behind', () => {
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  // The header has a text before the picture comes, so the test can see that the picture's code is
  // added behind it and the words stay.
  updatePageSetup(editor, 1, { headerFooter: { oddHeader: '&LPlan' } });
  // These four bytes are just the start of a PNG signature. That is enough here, as the test
  // compares sizes and places and doesn't draw the picture.
  const picture = { bytes: new Uint8Array([137, 80, 78, 71]), type: 'image/png', width: 40, height: 20 };
  placeHeaderPicture(editor, 1, 'oddHeader', 'left', picture);
  placeHeaderPicture(editor, 1, 'oddFooter', 'right', { ...picture, width: 60 });
  const saved = parseXlsx(saveWorkbook(editor.book, opened));
  // The keys name the place: “LH” is the left part of the header, “RF” the right part of the
  // footer.
  const shown = [...headerPictures(saved, saved.sheets[0]!)].map(([key, { width }]) => [key, width]);
  assert.deepEqual(shown, [
    ['LH', 40],
    ['RF', 60],
  ]);
  assert.equal(readPageSetup(saved, saved.sheets[0]!).headerFooter.oddHeader, '&LPlan&G');
  // Without a picture argument the call removes. Both pictures have to go before the drawing
  // itself has no more use.
  placeHeaderPicture(editor, 1, 'oddHeader', 'left');
  placeHeaderPicture(editor, 1, 'oddFooter', 'right');
  // Neither the drawing nor the image files may stay in the package once the last picture is gone.
  const left = editor.book.package.partNames().filter(name => /vml|media/.test(name));
  assert.deepEqual(left, []);
});

test('another size and crop leave the rest of the picture, and the same one on a copied sheet, as it was', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const picture = { bytes: new Uint8Array([137, 80, 78, 71]), type: 'image/png', width: 40, height: 20 };
  placeHeaderPicture(editor, 1, 'oddHeader', 'left', picture);
  const copy = copySheet(editor, editor.book.sheets[0]!);
  const crop = { left: 0.25, top: 0, right: 0, bottom: 0 };
  // The change goes to the copy, and the original's picture must not follow. The height isn't
  // named, so the copy keeps 20.
  formatHeaderPicture(editor, copy.id, 'oddHeader', 'left', { width: 80, crop });
  const [first, second] = editor.book.sheets.map(sheet => headerPictures(editor.book, sheet).get('LH')!);
  assert.deepEqual([first!.width, first!.crop], [40, undefined]);
  assert.deepEqual([second!.width, second!.height, second!.crop], [80, 20, crop]);
  // One case for each limit: a width below 1, a height beyond the paper, and side crops of 0.25 +
  // 0.75 = 1 that leave nothing.
  const refused = [{ width: 0 }, { height: 5000 }, { crop: { ...crop, right: 0.75 } }];
  for (const change of refused)
    assert.throws(() => formatHeaderPicture(editor, 1, 'oddHeader', 'left', change), /picture/);
});

test('sheets that share a drawing keep their pictures when one of them changes its own', () => {
  const shape =
    '<v:shape id="LH" o:spid="_x0000_s1025" style="width:40pt;height:20pt"><v:imagedata o:relid="rId7"/></v:shape>';
  const sheet = '<sheetData/><legacyDrawingHF r:id="rId1"/>';
  // Both sheets get the same links, so they point to one drawing part, as the case needs.
  const links = relationships({ rId1: ['vmlDrawing', '../drawings/vmlDrawing1.vml'] });
  const opened = parseXlsx(
    sheetFile(
      { One: sheet, Two: sheet },
      {
        'xl/worksheets/_rels/sheet1.xml.rels': links,
        'xl/worksheets/_rels/sheet2.xml.rels': links,
        'xl/drawings/vmlDrawing1.vml': `<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office"><o:shapelayout v:ext="edit"><o:idmap v:ext="edit" data="1"/></o:shapelayout>${shape}</xml>`,
        'xl/drawings/_rels/vmlDrawing1.vml.rels': relationships({ rId7: ['image', '../media/image1.png'] }),
        'xl/media/image1.png': 'picture',
      },
    ),
  );
  const editor = new WorkbookEditor(opened);
  formatHeaderPicture(editor, 2, 'oddHeader', 'left', { width: 80 });
  const saved = parseXlsx(saveWorkbook(editor.book, opened));
  assert.deepEqual(
    saved.sheets.map(each => headerPictures(saved, each).get('LH')?.width),
    [40, 80],
  );
  // The second sheet has to end up with a drawing of its own, and its `idmap` must claim another
  // number than the first drawing's 1.
  const drawings = saved.package.partNames().filter(name => name.endsWith('.vml'));
  const blocks = drawings.map(
    name => /data="(\d+)"/.exec(new TextDecoder().decode(saved.package.bytes(name)))![1],
  );
  assert.deepEqual(blocks.toSorted(), ['1', '2']);
});
