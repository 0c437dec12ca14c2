// What is done to the pixels of pictures: fewer of them, none for the background, or artistic effects.
import { toBase64 } from '#core/bytes/base64.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { RibbonControl, RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import type { FormGroup } from '#pages/shared/dialogs/forms/form.ts';
import { type OpeningView, openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { artisticEffects } from '#pages/shared/pictures/artistic/effects.ts';
import { effectSample } from '#pages/shared/pictures/artistic/samples.ts';
import {
  compressed,
  hasOwnPixels,
  type ReworkedPicture,
  withArtisticEffect,
  withoutBackground,
} from '#pages/shared/pictures/reworked-picture.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { tr } from '#types/tr.ts';
import { pictureColorControls } from './picture-colors.ts';

const pixelsPerInch = 96;

/** Where the tools ask, and whose pictures they change. */
export interface PictureDesk {
  readonly view: OpeningView;
  readonly editor: ObjectEditor;
}

export const pictureTools = commandTable(
  ({ view, editor }: PictureDesk) => {
    const pictures = editor.selected().filter(({ kind }) => kind === 'picture');
    return { view, editor, pictures, enabled: pictures.length > 0 && !editor.readOnly };
  },
  [
    {
      id: 'picture.compress',
      label: tr('Compress Pictures…'),
      icon: 'ArrowMinimize',
      run: ({ view, editor }) => openCompress(editor, view),
    },
    {
      id: 'picture.background',
      label: tr('Remove Background…'),
      icon: 'ImageOff',
      run: ({ view, editor, pictures }) => openBackground(editor, view, pictures),
    },
    {
      id: 'picture.artistic',
      label: tr('Artistic Effects'),
      icon: 'PaintBrush',
      async run({ editor, pictures }, value) {
        const effect = artisticEffects.find(({ id }) => id === value);
        if (!effect) return;
        for (const object of pictures) {
          const picture = await editor.picture!(object.id);
          if (picture)
            await put(editor, tr('Artistic Effect'), object, await withArtisticEffect(picture, effect));
        }
      },
    },
  ],
);

let gallery: RibbonControl | undefined;

function artisticGallery(): RibbonControl {
  gallery ??= {
    kind: 'gallery',
    command: 'picture.artistic',
    choices: artisticEffects.map(effect => ({
      value: effect.id,
      label: effect.label,
      picture: effectSample(effect),
    })),
    button: tr('Artistic Effects'),
  };
  return gallery;
}

export const pictureToolGroup = (colors: ColorsBySlot): RibbonGroup => ({
  label: tr('Adjust'),
  controls: [
    ...pictureColorControls(colors),
    artisticGallery(),
    button('picture.background', true),
    rows,
    toggle('picture.transparentColor', true),
    button('picture.compress', true),
  ],
});

const resolutions = [
  { value: '330', label: tr('High fidelity (330 pixels per inch)') },
  { value: '220', label: tr('Print (220 pixels per inch)') },
  { value: '150', label: tr('Screen (150 pixels per inch)') },
  { value: '96', label: tr('Email (96 pixels per inch)') },
];

function openCompress(editor: ObjectEditor, view: OpeningView): void {
  const groups: readonly FormGroup[] = [
    {
      fields: [
        { id: 'only', label: tr('Only the selected pictures'), kind: 'switch', value: true },
        { id: 'cut', label: tr('Delete what is cropped away'), kind: 'switch', value: true },
        { id: 'density', label: tr('Resolution'), kind: 'choice', value: '220', choices: resolutions },
      ],
    },
  ];
  openForm(view, tr('Compress Pictures'), groups, async ({ only = true, cut = true, density = '220' }) => {
    const all = only ? editor.selected() : editor.objects();
    for (const object of all.filter(({ kind }) => kind === 'picture')) {
      const picture = await editor.picture!(object.id);
      const crop = cut ? object.format.imageCrop : undefined;
      const inches = object.frame.width / pixelsPerInch;
      const shown = cut
        ? 1
        : 1 - (object.format.imageCrop?.left ?? 0) - (object.format.imageCrop?.right ?? 0);
      const most = Math.ceil((inches * Number(density)) / Math.max(shown, 0.01));
      const smaller = picture && hasOwnPixels(picture) && (await compressed(picture, most, crop));
      if (smaller) await put(editor, tr('Compress Pictures'), object, smaller, crop && { imageCrop: null });
    }
  });
}

function openBackground(editor: ObjectEditor, view: OpeningView, pictures: readonly DrawnObject[]): void {
  const field = {
    id: 'tolerance',
    label: tr('How much colors may differ'),
    kind: 'number',
    value: 12,
    most: 100,
    unit: '%',
  } as const;
  openForm(view, tr('Remove Background'), [{ fields: [field] }], async ({ tolerance = field.value }) => {
    for (const object of pictures) {
      const picture = await editor.picture!(object.id);
      if (!picture) continue;
      await put(
        editor,
        tr('Remove Background'),
        object,
        await withoutBackground(picture, Number(tolerance) / 100),
      );
    }
  });
}

async function put(
  editor: ObjectEditor,
  step: string,
  { id }: DrawnObject,
  { blob }: ReworkedPicture,
  more: FormatChange = {},
): Promise<void> {
  const imageData = toBase64(new Uint8Array(await blob.arrayBuffer()));
  editor.format(step, [id], { image: { imageData, imageContentType: blob.type }, ...more });
}
