import assert from 'node:assert/strict';
import { test } from 'node:test';
import { builtIns } from '#xlsx/formula/built-ins/table.ts';
import { functionNames } from '#xlsx/functions/registry.ts';
import { argumentsOf, shownArgument } from './function-arguments.ts';
import { purposeOf } from './function-purposes.ts';

test('whoever types a function that is calculated learns its arguments and what it gives', () => {
  // `_FV` is how files name FIELDVALUE; nobody types it.
  const typed = [...functionNames(), ...builtIns.keys()].filter(name => name !== '_FV');
  const silent = typed.filter(name => !argumentsOf(name) || !purposeOf(name));
  assert.deepEqual(silent, []);
  for (const name of typed) assert.deepEqual(argumentsOf(name)?.map(shownArgument), argumentsOf(name));
});
