/*
 * Checks what `patternOf` makes of one or two examples by applying the result to fields it hasn't
 * seen, or by expecting no pattern.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { patternOf } from './pattern.ts';

test('a pattern is told from one or two examples', () => {
  const cases: readonly (readonly [
    fields: string[],
    text: string,
    others: string[],
    expected: string | undefined,
  ])[] = [
    [['Ann Smith'], 'Ann', ['Cid Van Dyke'], 'Cid'],
    [['Ann Smith'], 'A. Smith', ['Cid Van Dyke'], 'C. Dyke'],
    [['SMITH, ANN'], 'Ann Smith', ['VAN DYKE, CID'], 'Cid Van Dyke'],
    [['Ann Smith', 'x'], 'ann.smith@corp.com', ['Bob Jones', 'corp'], 'bob.jones@corp.com'],
    [['Ann', 'Smith', 'North'], 'Mr. Smith', ['Cid', 'Van Dyke', 'East'], 'Mr. Van Dyke'],
    [['5551234567'], '(555) 123-4567', ['4441112222'], '(444) 111-2222'],
    [['2/14/2026'], '14.2.2026', ['12/1/2025'], '1.12.2025'],
    [['Berlin (DE)'], 'Berlin', ['New York (US)'], 'New York'],
    [['Ann Smith'], 'Smith', ['Cher'], 'Cher'],
    [['Ann Smith'], 'Hello', ['Bob Jones'], undefined],
  ];
  // 'Hello' is cheapest as fixed letters, 3 + 4 × 0.5 = 5, and a way that takes nothing from the
  // fields is no pattern.
  for (const [fields, text, others, expected] of cases)
    assert.equal(patternOf([{ fields, text }])?.(others), expected, `${fields} → ${text}`);
  // From the first example alone, B is the whole second word, which would give Eve. Both together
  // leave only its first letter.
  const middle = patternOf([
    { fields: ['Ann B. Smith'], text: 'B' },
    { fields: ['Cid Eve Jones'], text: 'E' },
  ]);
  assert.equal(middle?.(['Zoe Mary Hill']), 'M');
  // The second example rules out the second word: D begins the last one.
  const initial = patternOf([
    { fields: ['Ann Smith'], text: 'Ann S' },
    { fields: ['Bob Van Dyke'], text: 'Bob D' },
  ]);
  assert.equal(initial?.(['Carla M. Jones']), 'Carla J');
  const contrary = [
    { fields: ['a b'], text: 'a' },
    { fields: ['c d'], text: 'x' },
  ];
  assert.equal(patternOf(contrary), undefined);
});
