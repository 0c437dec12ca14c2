// Has the text of a shape become a diagram.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { layoutChoices } from '#pages/shared/diagrams/diagram-gallery.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { diagramLayouts } from '#smartart/gallery/layouts.ts';
import { tr } from '#types/tr.ts';

/**
 * Only text of the shape's own counts: a table or a member of a group is turned down, and so is a
 * shape whose lines are missing or hold nothing but white space.
 */
const hasOwnText = ({ textLines = [], tableData, parentGroupId }: SlideShape): boolean =>
  !tableData && parentGroupId === undefined && textLines.some(({ text }) => text.trim() !== '');

export const textToDiagramTable = commandTable(
  (view: SlideEditor) => {
    const [shape, ...others] = view.selected;
    // Exactly one shape has to be selected; with two, `others` holds one and the command is off.
    const canBecomeOne = shape !== undefined && others.length === 0 && hasOwnText(shape);
    return { view, shape, enabled: canBecomeOne && !view.readOnly && !view.showsMasters };
  },
  [
    {
      id: 'smartArt.fromText',
      label: tr('Convert to SmartArt'),
      icon: 'Organization',
      // Without a `layoutId` the first of `diagramLayouts` is taken, so that list must have an
      // entry, or reading `id` throws.
      async run({ view, shape }, layoutId = diagramLayouts[0]!.id) {
        if (!shape) return;
        // The edit takes the id as a string, while the selection after it takes the number.
        const shapeId = String(shape.id);
        await view.edit([{ type: 'smartart.fromText', slideIndex: view.current, shapeId, layoutId }], {
          select: { shapes: [shape.id] },
        });
      },
    },
  ],
  {
    ribbon: {
      home: [
        {
          label: tr('Paragraph'),
          controls: [
            {
              kind: 'gallery',
              command: 'smartArt.fromText',
              choices: layoutChoices(),
              button: tr('Convert to SmartArt'),
            },
          ],
        },
      ],
    },
  },
);
