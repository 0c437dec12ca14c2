/*
 * Takes one session with two sheets through the whole round: a picture is put on each sheet, then
 * both are listed, read, changed together and brought back by undo. The steps build on each other.
 * The second sheet stays in front, which is why its picture is the selected one, and the list
 * taken before the change serves both to address the changes and as what undo must restore.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { insertNew } from '#pages/sheet/objects/object-actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { allPicturesActions } from './all-pictures.ts';

const { allPictures, pictureOn, changePictures } = allPicturesActions;

test('pictures of all sheets are found and changed in one step', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  const bytes = new Uint8Array([1, 2, 3]);
  const picture = { kind: 'picture', label: 'Picture', bytes, type: 'image/png' } as const;
  insertNew(session, 'Insert Picture', picture, { width: 90, height: 60 });
  session.showSheet(session.book.sheets[1]!.id);
  insertNew(session, 'Insert Picture', picture, { width: 30, height: 20 });
  const before = allPictures(session);
  assert.deepEqual(
    before.map(({ width, isSelected }) => [Math.round(width), isSelected]),
    [
      [90, false],
      [30, true],
    ],
  );
  // The window gets the bytes themselves, and the workbook keeps its own.
  const [{ sheet, id }] = before as [(typeof before)[0]];
  // Transferring detaches the buffer that was read. If both reads shared their memory, the second
  // round would find it empty.
  for (const _ of ['once', 'once more']) {
    const read = pictureOn(session, sheet, id)!.bytes;
    assert.deepEqual(structuredClone(read, { transfer: [read.buffer] }), bytes);
  }
  // Each character has a code below 256, so btoa accepts the text and String.fromCharCode gives
  // the same eight characters back from the stored bytes.
  const content = '\x89PNG new';
  const image = { imageData: btoa(content), imageContentType: 'image/png' };
  const crop = { left: 0.5, top: 0, right: 0, bottom: 0 };
  changePictures(
    session,
    'Compress Pictures',
    before.map(({ sheet, id }) => [sheet, id, { image, imageCrop: crop }]),
  );
  for (const { sheet, id } of allPictures(session))
    assert.equal(String.fromCharCode(...pictureOn(session, sheet, id)!.bytes), content);
  assert.deepEqual(
    allPictures(session).map(({ crop }) => crop?.left),
    [0.5, 0.5],
  );
  // One undo has to take back the changes on both sheets, which holds only if they were made as
  // one step.
  session.undo();
  // Selection is left out of the comparison, so the check doesn't depend on what undo does to it.
  const looks = (pictures: typeof before) => pictures.map(({ isSelected: _, ...look }) => look);
  assert.deepEqual(looks(allPictures(session)), looks(before));
});
