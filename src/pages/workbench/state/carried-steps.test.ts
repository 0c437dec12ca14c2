/*
 * Checks, as a table of editor states, which carried steps `offeredSteps` lets through.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { offeredSteps } from './carried-steps.ts';

test('steps from elsewhere follow where the editor is back at its beginning, also after a save', () => {
  // Both directions are there, so a missing one is due to the editor's state alone.
  const steps = { undo: 'Agent’s Edits', redo: 'Typing' };
  // Where `sealed` is left out, it becomes `unsaved && !redo`. Typing that was saved and then
  // taken back is unsaved with a redo, so not sealed, and undo is still offered; an unsaved change
  // without a redo is sealed and offers nothing. The last two cases set `sealed` themselves,
  // against that default.
  const cases = [
    ['as it was opened', { undo: false, redo: false, unsaved: false }, ['undo', 'redo']],
    ['after typing', { undo: true, redo: false, unsaved: true }, []],
    ['after typing and a save', { undo: true, redo: false, unsaved: false }, []],
    ['typing was taken back', { undo: false, redo: true, unsaved: false }, ['undo']],
    ['typing was saved, then taken back', { undo: false, redo: true, unsaved: true }, ['undo']],
    ['after something that can’t be undone', { undo: false, redo: false, unsaved: true }, []],
    ['after a switch alone', { undo: false, redo: false, unsaved: true, sealed: false }, ['undo', 'redo']],
    ['after a protection was saved', { undo: false, redo: false, unsaved: false, sealed: true }, []],
  ] as const;
  for (const [when, own, offered] of cases) assert.deepEqual(offeredSteps(steps, own), offered, when);
});
