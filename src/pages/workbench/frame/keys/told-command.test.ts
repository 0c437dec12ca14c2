/*
 * Runs a table of command states through `toldCommand` and compares the words it answers,
 * `undefined` being silence.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Command } from '#pages/shared/commands/command.ts';
import { toldCommand } from './told-command.ts';

/**
 * The state is from before the key ran: `checked: false` is told as "Bold on".
 */
const cases: readonly (readonly [id: string, before: Partial<Command>, told: string | undefined])[] = [
  ['edit.undo', { label: 'Undo Typing' }, 'Undo Typing'],
  ['edit.undo', { label: 'Undo', enabled: false }, undefined],
  ['font.bold', { label: 'Bold', checked: false }, 'Bold on'],
  ['font.bold', { label: 'Bold', checked: true }, 'Bold off'],
  ['align.right', { label: 'Align Right', checked: true }, 'Align Right'],
  ['find.open', { label: 'Find' }, undefined],
];

test('what a key did is told where nothing else tells it', () => {
  // `before` is spread last, so that a row's `enabled: false` wins over the default.
  for (const [id, before, told] of cases)
    assert.equal(toldCommand({ id, enabled: true, ...before } as Command), told, id);
});
