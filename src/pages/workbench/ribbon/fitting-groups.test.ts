import assert from 'node:assert/strict';
import { test } from 'node:test';
import { allOpen, type FittingGroups, fitFurther } from './fitting-groups.ts';

/** The groups that fold in so much room; a folded one takes 10, a group without names a tenth less. */
function foldedIn(room: number, widths: Readonly<Record<string, number>>): readonly string[] {
  const order = Object.keys(widths);
  const widthOf = ({ folded, isRoomy }: FittingGroups) =>
    order.reduce((sum, each) => sum + (folded.includes(each) ? 10 : widths[each]! * (isRoomy ? 1 : 0.9)), 0);
  let fit = allOpen(room);
  for (let steps = 0; ; steps++) {
    assert.ok(steps < 30, 'it comes to an end');
    const next = fitFurther(fit, widthOf(fit) > room, order);
    if (next === fit) return order.filter(each => fit.folded.includes(each));
    fit = next;
  }
}

test('groups fold by their rank, and open again beside a wide one that had to go', () => {
  const widths = { symbols: 60, headers: 100, text: 300, tables: 200 };
  const cases: readonly [room: number, folded: readonly string[]][] = [
    [660, []],
    [600, []],
    [590, ['symbols']],
    [400, ['text']],
    [300, ['symbols', 'text']],
    [210, ['symbols', 'headers', 'text']],
    [30, ['symbols', 'headers', 'text', 'tables']],
  ];
  for (const [room, folded] of cases) assert.deepEqual(foldedIn(room, widths), folded, `${room}`);
});
