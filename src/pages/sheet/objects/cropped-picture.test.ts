/*
 * Checks that cropping in SheetObjects lasts through a new state that still selects the same
 * picture, and ends once a state arrives without that selection, so that selecting the picture
 * again does not bring it back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { Store } from '#pages/shared/store.ts';
import { SheetObjects } from './sheet-objects.ts';

test('a picture that was left is no longer cropped when it is selected again', () => {
  const picture = { id: '2', kind: 'picture' };
  const selecting = (selected: readonly object[]) => ({ objects: { all: [picture], selected } });
  const state = new Store<object>(selecting([picture]));
  const objects = new SheetObjects(
    { state } as never,
    () => false,
    () => undefined,
  );
  objects.toggleCrop();
  state.set(selecting([picture]));
  assert.equal(objects.cropped?.id, '2');
  state.set(selecting([]));
  state.set(selecting([picture]));
  assert.equal(objects.cropped, undefined);
});
