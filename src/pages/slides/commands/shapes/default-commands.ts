// The look of the selected shape becomes that of all new ones.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { setDefaultNames } from '#pages/shared/objects/commands/default-names.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DefaultKind } from '#shapes/format/object-defaults.ts';

/**
 * Lines are tested first, because a p:sp element can also have the type LINE and would otherwise
 * count as a shape. Elements that are neither connectors nor p:sp, such as pictures, have no kind.
 */
function kindOf({ elementTag, shapeType }: SlideShape): DefaultKind | undefined {
  if (elementTag === 'p:cxnSp' || shapeType === 'LINE') return 'line';
  if (elementTag !== 'p:sp') return undefined;
  return shapeType === 'TEXT_BOX' ? 'textBox' : 'shape';
}

export const defaultCommands = commandTable(
  (view: SlideEditor) => {
    const [shape, ...others] = view.selected;
    // A placeholder gets no kind, and without a kind the facts below are falsy.
    const kind = shape && others.length === 0 && !shape.isPlaceholder ? kindOf(shape) : undefined;
    return shape && kind && { view, shape, kind, enabled: !view.readOnly };
  },
  [
    {
      id: 'shape.setDefault',
      label: setDefaultNames.shape,
      // The row's own label speaks of a shape; this one names the kind that is really selected.
      now: ({ kind }) => ({ label: setDefaultNames[kind] }),
      run: ({ view, shape, kind }) =>
        view.edit([{ type: 'shape.setDefault', slideIndex: view.current, shapeId: String(shape.id), kind }]),
    },
  ],
  { menus: { object: ['shape.setDefault'] } },
);
