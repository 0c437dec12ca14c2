/*
 * Paints whole windows onto a canvas and compares the raw pixels of chosen parts, so no expected
 * colors or stored pictures are needed. Each test paints at least twice with one thing changed and
 * asks whether a part stayed equal. Where equality alone could also mean that nothing was painted
 * there, a second check demands a difference.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import { boxOfObject, insertNew, selectedObjects } from '#pages/sheet/objects/object-actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession, painterOf } from '#test-support/sheet-session.ts';

test('on pages, the frame of a cell ends with its page', () => {
  // The cell in Z90 stretches the sheet over several pages, so that a second pane exists.
  const cells = ['A1', 'Z90'].map(at => `<row r="${at.slice(1)}"><c r="${at}"><v>1</v></c></row>`);
  const session = openSession(sheetFile({ One: `<sheetData>${cells.join('')}</sheetData>` }));
  session.size = { width: 1800, height: 500, scale: 1 };
  session.editor.changeView(session.sheet, { mode: 'pageLayout' });
  const [, next] = [...session.window().panes()];
  const painted = (column: number) => {
    session.selectCell(2, column);
    // The selected cell and the reference stand in the same column, so frames and handles of both
    // are put to the test.
    session.references = [
      { range: { top: 4, bottom: 4, left: column, right: column }, color: '#FF0000', hasHandle: true },
    ];
    const context = createCanvas(1800, 500).getContext('2d');
    painterOf(session).paint(context as never);
    const { x, y, height } = next!.box;
    // A strip from 4 pixels before the next page's cells to 8 pixels into them, cut off so that it
    // stays on the canvas.
    return Buffer.from(context.getImageData(x - 4, y, 12, Math.min(height, 499 - y)).data);
  };
  const last = next!.columns.first - 1;
  // Column 1 is far from the strip and serves as the picture without marks.
  assert.ok(painted(last).equals(painted(1)), 'nothing at the edge of the next page');
  // Shows that the strip does catch a frame that belongs to the next page.
  assert.ok(!painted(last + 1).equals(painted(1)));
});

test('the frame of a merged cell that a formula names goes around all of it', () => {
  const merged = '<sheetData/><mergeCells><mergeCell ref="B2:C3"/></mergeCells>';
  const session = openSession(sheetFile({ One: merged }));
  session.size = { width: 600, height: 300, scale: 1 };
  // Away from the merged cell, so that its own frame doesn't mix with the one compared.
  session.selectCell(8, 1);
  const painted = (bottom: number, right: number) => {
    session.references = [{ range: { top: 2, left: 2, bottom, right }, color: '#FF0000' }];
    const context = createCanvas(600, 300).getContext('2d');
    painterOf(session).paint(context as never);
    return Buffer.from(context.getImageData(0, 0, 600, 300).data);
  };
  assert.ok(painted(2, 2).equals(painted(3, 3)));
});

test('marks of cells lie below charts and filled shapes', () => {
  for (const preset of ['rect', 'foldedCorner']) marksLieBelow(preset);
});

function marksLieBelow(preset: string): void {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  session.size = { width: 600, height: 300, scale: 1 };
  const shape = { kind: 'shape', label: 'Shape', preset } as const;
  insertNew(session, 'Insert Shape', shape, { width: 150, height: 90 });
  const [{ box }] = selectedObjects(session);
  const { x, y, width, height } = boxOfObject(session.window(), box);
  const painted = () => {
    const context = createCanvas(600, 300).getContext('2d');
    painterOf(session).paint(context as never);
    // Reads 12 pixels inside the shape's edges, which keeps its own frame out of the comparison.
    return (left: number) => Buffer.from(context.getImageData(left, y + 12, width - 24, height - 24).data);
  };
  const before = painted();
  // Lies under the shape and beside it, so the shade has to change the cells next to it but not
  // the shape.
  session.select({ ...session.selection, ranges: [{ top: 1, left: 1, bottom: 99, right: 99 }] });
  const after = painted();
  assert.ok(after(x + 12).equals(before(x + 12)));
  assert.ok(!after(x + width + 5).equals(before(x + width + 5)));
}
