/*
 * Spells lists of primitives as strings, one letter for each, and checks the order in which they
 * come back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Primitive } from '#types/scene.ts';
import { rulesBeforeShading } from './rules-before-shading.ts';

/**
 * Single shared objects, since the result is turned back into letters by identity.
 */
const shapes: Readonly<Record<string, Primitive>> = {
  s: { kind: 'rect', x: 0, y: 0, width: 1, height: 1, printAfterRules: true },
  l: { kind: 'line', x1: 0, y1: 0, x2: 1, y2: 1, color: '#000', width: 1 },
  r: { kind: 'rect', x: 0, y: 0, width: 2, height: 2 },
};

test('marked shading follows the next run of rules, or ends the page', () => {
  const order = (text: string) => {
    const given = [...text].map(each => shapes[each]!);
    const found = rulesBeforeShading(given);
    // Without marked shading, the very same list must come back, not a copy.
    if (!text.includes('s')) assert.equal(found, given);
    return found.map(each => Object.keys(shapes).find(name => shapes[name] === each)).join('');
  };
  // In `srlrs`, the first shading waits past `r` and `l`, and the last has no rule behind it.
  for (const [given, wanted] of [
    ['lrl', 'lrl'],
    ['sslllr', 'lllssr'],
    ['rsr', 'rrs'],
    ['srlrs', 'rlsrs'],
    ['slsl', 'lsls'],
  ])
    assert.equal(order(given!), wanted, given);
});
