/*
 * Checks the crop to 1:1 of a picture that is mirrored and turned by 90 degrees, first whole, then
 * already cropped. A stub editor with that one picture selected records what the command hands to
 * `cropTo`, so that frame and crop are compared together.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { cropToCommands } from './crop-to.ts';

test('a picture that is turned and mirrored gets a frame of other proportions where that part of it is seen', () => {
  const whole = { x: 0, y: 0, width: 200, height: 100, rotation: 90 };
  const cropped = (frame: DrawnObject['frame'], imageCrop?: DrawnObject['format']['imageCrop']) => {
    const format = { flipH: true, ...(imageCrop && { imageCrop }) };
    const object = { id: '1', name: '', kind: 'picture', frame, format };
    const taken: unknown[] = [];
    const editor = {
      readOnly: false,
      selected: () => [object],
      cropTo: (_: DrawnObject, next: typeof frame, crop: object) => taken.push(next, crop),
    } as unknown as ObjectEditor;
    void cropToCommands
      .commands(() => editor)
      .find(({ id }) => id === 'picture.crop.1:1')!
      .run();
    return taken;
  };
  assert.deepEqual(cropped(whole), [
    { ...whole, x: 50, width: 100 },
    { left: 0.25, top: 0, right: 0.25, bottom: 0 },
  ]);
  // Only its left fifth shows, which the mirror puts at the lower end; what is added comes from above.
  const [frame, crop] = cropped({ ...whole, width: 40 }, { left: 0, top: 0, right: 0.8, bottom: 0 }) as [
    typeof whole,
    object,
  ];
  // The part spans 0 to 100 in the object's own box, so its middle lies 30 right of the box's. The
  // mirror makes that 30 left, the turn 30 up: from (20, 50) to (20, 20), with the corner 50 less
  // each way.
  assert.deepEqual([frame.x, frame.y, frame.width].map(Math.round), [-30, -30, 100]);
  assert.deepEqual(crop, { left: 0, top: 0, right: 0.5, bottom: 0 });
});
