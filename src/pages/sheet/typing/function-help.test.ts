/*
 * Checks the purpose and the shown arguments of each listed function.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { argumentsOf, functionNames, purposeOf, shownArgument } from './function-help.ts';

// The comparison passes only while tr gives each argument's word back unchanged, without its
// "¦argument" ending.
test('whoever types a function learns its arguments as they are written, and what it gives', () => {
  assert.ok(functionNames.length > 500);
  for (const name of functionNames) {
    assert.ok(purposeOf(name), name);
    assert.deepEqual(argumentsOf(name)?.map(shownArgument), argumentsOf(name));
  }
});
