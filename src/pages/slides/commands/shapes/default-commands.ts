// The look of the selected shape becomes that of all new ones.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';

const labels = {
  shape: tr('Set as Default Shape'),
  line: tr('Set as Default Line'),
  textBox: tr('Set as Default Text Box'),
} as const;

function kindOf({ elementTag, shapeType }: SlideShape): keyof typeof labels | undefined {
  if (elementTag === 'p:cxnSp' || shapeType === 'LINE') return 'line';
  if (elementTag !== 'p:sp') return undefined;
  return shapeType === 'TEXT_BOX' ? 'textBox' : 'shape';
}

export const defaultCommands = commandTable(
  (view: SlideEditor) => {
    const [shape, ...others] = view.selected;
    const kind = shape && others.length === 0 && !shape.isPlaceholder ? kindOf(shape) : undefined;
    return shape && kind && { view, shape, kind, enabled: !view.readOnly };
  },
  [
    {
      id: 'shape.setDefault',
      label: labels.shape,
      now: ({ kind }) => ({ label: labels[kind] }),
      run: ({ view, shape, kind }) =>
        view.edit([{ type: 'shape.setDefault', slideIndex: view.current, shapeId: String(shape.id), kind }]),
    },
  ],
  { menus: { object: ['shape.setDefault'] } },
);
