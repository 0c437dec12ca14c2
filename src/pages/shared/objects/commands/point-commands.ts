// Edit Points, for shapes of all documents.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { toggle } from '#pages/shared/commands/ribbon-controls.ts';
import type { PointEditing } from '#pages/shared/objects/place/point-editing.ts';
import { tr } from '#types/tr.ts';

export const pointTable = commandTable(
  (points: PointEditing) => (points.object ? { points } : undefined),
  [
    {
      id: 'shape.editPoints',
      label: tr('Edit Points'),
      icon: 'Pen',
      now: ({ points }) => ({ checked: points.isOn }),
      run: ({ points }) => points.toggle(),
    },
  ],
  {
    ribbon: { format: [{ label: tr('Form'), controls: [toggle('shape.editPoints', true)] }] },
    menus: { object: ['shape.editPoints'] },
  },
);
