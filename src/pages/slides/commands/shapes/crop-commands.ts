// Crops the selected picture to fill or fit its frame, or to usual proportions.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import { fittedPicture, framedAt } from '#pages/slides/handles/crop-frames.ts';
import { canBeCropped, cropped, editCrop, frameOf, pictureOf } from '#pages/slides/handles/cropping.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { base64ImageHeaderBytes, readImageHeaderFields } from '#painting/pictures/picture-headers.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';

const proportions = '1:1 2:3 3:4 3:5 4:5 3:2 4:3 5:3 5:4 16:9 16:10'.split(' ');

export const cropCommandIds: readonly string[] = [
  'picture.cropFill',
  'picture.cropFit',
  '',
  ...proportions.map(each => `picture.crop.${each}`),
];

export const cropCommands: CommandArea = view => {
  const [shape, ...others] = view.selected;
  if (!shape || others.length > 0 || view.readOnly || !canBeCropped(shape)) return [];
  return [
    command('picture.cropFill', tr('Fill'), () => fit(view, shape, true)),
    command('picture.cropFit', tr('Fit'), () => fit(view, shape, false)),
    ...proportions.map(each => {
      const [width, height] = each.split(':').map(Number) as [number, number];
      return command(`picture.crop.${each}`, each, () => {
        const picture = pictureOf(shape);
        editCrop(view, cropped(shape, framedAt(width / height, frameOf(shape), picture), picture));
      });
    }),
  ];
};

async function fit(view: SlidesView, shape: SlideShape, covers: boolean): Promise<void> {
  const uri = await view.session.pictureData(shape.imageData!);
  const header = uri && base64ImageHeaderBytes(uri);
  const size = header && readImageHeaderFields(header).imagePixelSize;
  if (!size) return;
  const frame = frameOf(shape);
  editCrop(view, cropped(shape, frame, fittedPicture(frame, size.width / size.height, covers)));
}
