// Edit Points, for shapes of all documents.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { PointEditing } from '#pages/shared/objects/place/point-editing.ts';
import { tr } from '#types/tr.ts';

/**
 * The state exists only while `points` has an object, so `now` and `run` can use `points` without
 * checking it. They read `isOn` and call `toggle` on the same instance.
 */
export const pointTable = commandTable(
  (points: PointEditing | undefined) => (points?.object ? { points } : undefined),
  [
    {
      id: 'shape.editPoints',
      label: tr('Edit Points'),
      icon: 'Pen',
      now: ({ points }) => ({ checked: points.isOn }),
      run: ({ points }) => points.toggle(),
    },
  ],
  { menus: { object: ['shape.editPoints'] } },
);
