// What can be done with motion paths beside pulling them.

import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { readMotionPath, reversed, writeMotionPath } from '#pptx/animations/paths/motion-path.ts';
import { tr } from '#types/tr.ts';
import { canChangeAnimations, chosenEffects, type PlacedEffect } from './chosen-effects.ts';
import { drawMotionPath } from './draw-path.ts';

/**
 * The chosen effects that have a path, gathered once so that the commands of the table judge and
 * change the same ones.
 */
interface PathFacts {
  readonly view: SlideEditor;
  /**
   * May be empty while the commands are still shown: reversing and locking are then disabled,
   * drawing is not.
   */
  readonly paths: readonly PlacedEffect[];
  readonly enabled: boolean;
}

/**
 * Turns each chosen path round in a single edit, with one operation per effect. A path that cannot
 * be read adds no operation, so the others are still reversed.
 */
async function reverse({ view, paths }: PathFacts): Promise<void> {
  const operations = paths.flatMap(({ place, effect }) => {
    const path = readMotionPath(effect.path ?? '');
    if (!path) return [];
    const next = reversed(path);
    // An effect without a turn of its own counts as unturned, with its centre on the start of the
    // path.
    const { rotation = 0, rotationCenter = { x: 0, y: 0 } } = effect.pathTurn ?? {};
    // The point about which it turns keeps its place, and counts from the new start.
    const center = {
      x: Math.round(rotationCenter.x + (path.start.x - next.start.x) * 100000),
      y: Math.round(rotationCenter.y + (path.start.y - next.start.y) * 100000),
    };
    // One letter for the start and one for the end of each segment, so three segments give four
    // letters. The count has to follow the path that is written beside it.
    const pointTypes = 'A'.repeat(next.segments.length + 1);
    const edit = { path: writeMotionPath(next), pointTypes, rotation, rotationCenter: center };
    return [{ type: 'animation.path' as const, slideIndex: view.current, place, ...edit }];
  });
  await view.edit(operations, { name: tr('Reverse Path') });
}

export const pathTable = commandTable(
  (view: SlideEditor): PathFacts | undefined => {
    // Without a selected shape, or on masters, there are no facts for these commands to work on.
    if (view.showsMasters || view.selected.length === 0) return undefined;
    const paths = chosenEffects(view).filter(({ effect }) => effect.path);
    return { view, paths, enabled: canChangeAnimations(view) };
  },
  [
    {
      id: 'animation.drawPath',
      label: tr('Draw Path'),
      icon: 'Pen',
      // Needs no path yet, unlike the other two, but exactly one shape that the new path can
      // belong to.
      now: ({ view }) => ({ enabled: canChangeAnimations(view) && view.selected.length === 1 }),
      run: ({ view }) => drawMotionPath(view),
    },
    {
      id: 'animation.reversePath',
      label: tr('Reverse Path'),
      icon: 'ArrowSwap',
      now: ({ paths, enabled }) => ({ enabled: enabled && paths.length > 0 }),
      run: reverse,
    },
    {
      id: 'animation.lockPath',
      label: tr('Lock Path'),
      icon: 'LockClosed',
      // The length is asked for `checked` as well, because `every` holds for an empty list and
      // would show a lock where there is no path.
      now: ({ paths, enabled }) => ({
        enabled: enabled && paths.length > 0,
        checked: paths.length > 0 && paths.every(({ effect }) => effect.pathLocked),
      }),
      async run({ view, paths }) {
        // Paths in different states are all locked first, and only the next run unlocks them:
        // locked and unlocked together give true for both.
        const pathLocked = !paths.every(({ effect }) => effect.pathLocked);
        const places = paths.map(({ place }) => place);
        await view.edit([{ type: 'animation.change', slideIndex: view.current, places, pathLocked }], {
          name: tr('Lock Path'),
        });
      },
    },
  ],
  {
    ribbon: {
      animations: [
        {
          label: tr('Motion Path'),
          controls: [
            button('animation.drawPath', true),
            button('animation.reversePath', true),
            toggle('animation.lockPath', true),
          ],
        },
      ],
    },
  },
);
