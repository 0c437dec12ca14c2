// What is done with pictures, shapes and charts beyond what all editors have for them.
import { savePicture } from '#pages/output/pictures/pages-as-pictures.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { setDefaultNames } from '#pages/shared/objects/commands/default-names.ts';
import { selectNext } from '#pages/shared/objects/object-keys.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import type { DefaultKind } from '#shapes/format/object-defaults.ts';
import { tr } from '#types/tr.ts';

/** What new ones it could be the model for. */
function kindToSet({ objects }: SheetEditor): DefaultKind | undefined {
  // `only` is undefined when nothing is selected, and `others` is empty then too, which is why the
  // kind is read with `?.` below.
  const [only, ...others] = objects.selected();
  // Two or more selected objects give no kind, even if they are alike, because a model has to be a
  // single object.
  const kind = others.length === 0 ? only?.kind : undefined;
  // Other kinds, such as pictures, end as undefined, and that turns the command for defaults off.
  return kind === 'shape' || kind === 'textBox' || kind === 'line' ? kind : undefined;
}

/**
 * The selection and its kind are worked out once here and handed to `now` and `run`, so both judge
 * by the same rule.
 */
export const objectCommands = commandTable(
  (view: SheetEditor) => ({ view, selected: view.objects.selected(), kind: kindToSet(view) }),
  [
    {
      id: 'object.next',
      label: tr('Select Next Object'),
      shortcut: 'Mod+Alt+5',
      run: ({ view }) => selectNext(view.objects, 1),
    },
    {
      id: 'shape.editText',
      label: tr('Edit Text'),
      icon: 'TextEditStyle',
      // Needs a text among what the sheet tells of its objects; `view.sheet` may still be
      // undefined, and then the command is off.
      now: ({ view }) => ({ enabled: view.sheet?.objects.text !== undefined && !view.objects.readOnly }),
      run: ({ view }) => view.shapeText.open(),
    },
    {
      id: 'shape.savePicture',
      label: tr('Save as Picture…'),
      icon: 'ImageArrowForward',
      now: ({ selected }) => ({ enabled: selected.length > 0 }),
      run: ({ view }) => saveObjects(view),
    },
    {
      id: 'shape.setDefault',
      label: setDefaultNames.shape,
      // The label names the kind that would be set. Without a kind it falls back to the one for
      // shapes, so the disabled command still has a name.
      now: ({ view, kind }) => ({
        enabled: kind !== undefined && !view.objects.readOnly,
        label: setDefaultNames[kind ?? 'shape'],
      }),
      // Both `!` rest on `enabled` above: a defined kind means that exactly one object is
      // selected. Loosening that condition would break this line.
      run: ({ view, selected: [object], kind }) =>
        view.client.run('setDefaultObject', object!.id, setDefaultNames[kind!]),
    },
  ],
);

async function saveObjects({ client, docId, host }: SheetEditor): Promise<void> {
  // The client may have no picture to give; then nothing is saved and nobody is told anything.
  const shown = await client.run('selectedPicture');
  if (!shown) return;
  // Handed over as a function, so the picture is decoded and drawn only if a canvas is asked for.
  const canvas = async () => {
    const picture = await createImageBitmap(shown.picture);
    // Exactly as large as the decoded picture, so it is drawn from the corner without scaling.
    const made = new OffscreenCanvas(picture.width, picture.height);
    made.getContext('2d')!.drawImage(picture, 0, 0);
    return made;
  };
  await tellSaved(host, savePicture(docId, tr('Picture'), { canvas, scene: async () => shown.scene }));
}

/** In the order of their menu. */
export const objectMenu: readonly string[] = [
  'edit.cut',
  'edit.copy',
  'edit.copyPicture',
  'edit.paste',
  'shape.editText',
  '',
  'arrange.front',
  'arrange.forward',
  'arrange.backward',
  'arrange.back',
  '',
  'arrange.group',
  'arrange.ungroup',
  '',
  'rotate.right',
  'rotate.left',
  'flip.horizontal',
  'flip.vertical',
  '',
  'object.delete',
  'insert.link',
  'object.altText',
  '',
  'shape.savePicture',
  'shape.setDefault',
  'pane.format',
];
