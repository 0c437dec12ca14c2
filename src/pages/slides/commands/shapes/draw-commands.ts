// Outlines that a person draws.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { menu } from '#pages/shared/commands/ribbon-controls.ts';
import { editable } from '#pages/slides/commands/command-list.ts';
import { type DrawnOutline, drawnOutlines } from '#pages/slides/shapes/outline-drawing.ts';
import { tr } from '#types/tr.ts';

/**
 * Commands and menu entries are both made from this list, so their ids match and share one order.
 * Object.keys gives plain strings, hence the cast.
 */
const kinds = Object.keys(drawnOutlines) as readonly DrawnOutline[];
/**
 * The Record type makes the compiler ask for an icon as soon as another outline is added.
 */
const icons: Readonly<Record<DrawnOutline, string>> = {
  curve: 'Line',
  freeform: 'ShapeOrganic',
  scribble: 'Pen',
};

export const drawCommands = commandTable(
  editable,
  kinds.map(kind => ({
    id: `draw.${kind}`,
    label: drawnOutlines[kind],
    icon: icons[kind],
    // This only arms the tool; nothing is edited by the command itself.
    run: ({ view }) => view.drawing.armOutline(kind),
  })),
  {
    ribbon: {
      insert: [
        {
          label: tr('Illustrations'),
          controls: [
            menu(
              tr('Draw'),
              'DrawShape',
              kinds.map(kind => `draw.${kind}`),
              true,
            ),
          ],
        },
      ],
    },
  },
);
