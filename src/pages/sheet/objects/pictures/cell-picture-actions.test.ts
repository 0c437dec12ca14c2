/*
 * Sends a picture from the sheet into a cell and back, once with a JPEG alone and once with an SVG
 * drawing beside it. It relies on insertNew leaving the new picture selected, as placeInCells
 * works on the selection, and on the first cell being the active one when placeOverCells runs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { insertNew, objectsOf } from '#pages/sheet/objects/object-actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { pictureIn } from '#xlsx/read/cells/cell-pictures.ts';
import { cellPictureActions } from './cell-picture-actions.ts';

test('a photo and the stand-in of a drawing go into a cell and come out as pictures that every program knows', () => {
  const bytes = new Uint8Array([255, 216, 255, 217]);
  const vector = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg"/>');
  // Spreading the empty object adds nothing, so the first round has no vector and the second one
  // does.
  for (const drawing of [{}, { vector }]) {
    const session = openSession(sheetFile({ One: '<sheetData/>' }));
    const picture = { kind: 'picture', label: 'Picture', bytes, type: 'image/jpeg', ...drawing } as const;
    insertNew(session, 'Insert Picture', picture, { width: 90, height: 60 });
    cellPictureActions.placeInCells(session);
    const part = pictureIn(session.book, session.sheet.cells.at(1, 1)!)!;
    assert.match(part, /\.jpe?g$/);
    // In both rounds the cell must hold the JPEG bytes, not the drawing.
    assert.deepEqual([...session.book.package.bytes(part)], [...bytes]);
    cellPictureActions.placeOverCells(session);
    assert.equal(objectsOf(session).length, 1);
    // This part of the package declares the types of the others. The registered name is
    // image/jpeg, so image/jpg must not turn up.
    const types = new TextDecoder().decode(session.book.package.bytes('[Content_Types].xml'));
    assert.doesNotMatch(types, /image\/jpg|svg\+xml\./);
  }
});
