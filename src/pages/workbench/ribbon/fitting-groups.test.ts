/*
 * Plays through how groups give way in a narrow ribbon, without drawing one. A helper stands in
 * for the measuring: it subtracts what the taken steps save from the whole width, hands the result
 * to `fitFurther`, and repeats with the state it gets until the same record comes back. The first
 * test compares the steps left at the end for several widths; the second checks the order in which
 * `stepsOf` lists steps for given groups.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { allOpen, type FittingGroups, fitFurther } from './fitting-groups.ts';
import { stepsOf } from './saving-steps.ts';

/** The steps that it takes in so much room, where each saves that much of the whole width. */
function takenIn(room: number, whole: number, saving: Readonly<Record<string, number>>): readonly string[] {
  // The order of the keys in `saving` is the order in which steps are tried.
  const steps = Object.keys(saving);
  // A folded group is small, too: that saves nothing more.
  const saved = ({ taken }: FittingGroups) =>
    taken
      .filter(step => !(step.startsWith('small') && taken.includes(step.replace('small', 'folded'))))
      .reduce((sum, step) => sum + saving[step]!, 0);
  let fit = allOpen(room);
  for (let count = 0; ; count++) {
    assert.ok(count < 40, 'it comes to an end');
    const next = fitFurther(fit, whole - saved(fit), steps);
    // The same object, not an equal one, marks the end. Filtering `steps` restores their order,
    // since a step that was put back stands first in `taken`.
    if (next === fit) return steps.filter(each => fit.taken.includes(each));
    fit = next;
  }
}

test('groups get smaller before they fold, and large again beside a wide one that had to go', () => {
  const saving = {
    'small text': 100,
    'small tables': 50,
    'small symbols': -20,
    names: 30,
    'folded symbols': 50,
    'folded text': 290,
    'folded tables': 190,
  };
  // At 310, steps are taken up to 'folded text', which leaves 180. Giving back 'folded symbols',
  // 'names' and 'small tables' makes it 230, 260 and 310, which still fits; 'small text' saves
  // nothing beside the fold and goes too. At 10, all that save are kept, though 40 is the least
  // that can be reached.
  const cases: readonly [room: number, taken: readonly string[]][] = [
    [600, []],
    [560, ['small text']],
    [450, ['small text', 'small tables']],
    [420, ['small text', 'small tables', 'names']],
    [380, ['small text', 'small tables', 'names', 'folded symbols']],
    [310, ['folded text']],
    [260, ['small tables', 'folded text']],
    [70, ['folded symbols', 'folded text', 'folded tables']],
    [10, Object.keys(saving).filter(step => saving[step as keyof typeof saving] > 0)],
  ];
  for (const [room, taken] of cases) assert.deepEqual(takenIn(room, 600, saving), taken, `${room}`);
});

test('names beside icons go before any group folds, in the groups that are used least first', () => {
  const named = { kind: 'button', command: 'a', text: true } as const;
  const large = { kind: 'button', command: 'b', large: true } as const;
  const groups = [
    { label: 'first', rank: 1, controls: [named] },
    { label: 'second', controls: [large, { ...large, command: 'c' }] },
    { label: 'third', controls: [{ kind: 'size', command: 'd' } as const] },
  ];
  assert.deepEqual(stepsOf(groups), [
    'small second',
    'names',
    'bare second',
    'bare first',
    'folded third',
    'folded second',
    'folded first',
  ]);
});
