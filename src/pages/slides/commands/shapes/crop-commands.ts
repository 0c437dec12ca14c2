// Crops the selected picture to fill or fit its frame, or to usual proportions.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { cropProportions, fittedPicture, framedAt } from '#pages/shared/pictures/crop-frames.ts';
import { canBeCropped, cropped, editCrop, frameOf, pictureOf } from '#pages/slides/handles/cropping.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { base64ImageHeaderBytes, readImageHeaderFields } from '#painting/pictures/picture-headers.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';

/** The selected picture, or a shape filled with one. */
function cropFacts(view: SlideTools) {
  // Just one selected shape counts: with two or more, the rest array is not empty and the facts
  // are undefined. A read-only deck still yields facts, only with enabled false.
  const [shape, ...others] = view.selected;
  return shape && others.length === 0 && canBeCropped(shape)
    ? { view, shape, enabled: !view.readOnly }
    : undefined;
}

/**
 * Names the row type for the mapped proportions below, so that their run callbacks know view and
 * shape as present.
 */
type Row = CommandRow<NonNullable<ReturnType<typeof cropFacts>>>;

export const cropCommands = commandTable(cropFacts, [
  {
    id: 'picture.crop',
    label: tr('Crop'),
    icon: 'Crop',
    // The check mark follows the cropping mode itself, which the same command toggles, so no
    // second flag has to be kept in step.
    now: ({ view }) => ({ checked: view.cropping.isOn }),
    run: ({ view }) => view.cropping.toggle(),
  },
  { id: 'picture.cropFill', label: tr('Fill ¦a frame'), run: ({ view, shape }) => fit(view, shape, true) },
  { id: 'picture.cropFit', label: tr('Fit'), run: ({ view, shape }) => fit(view, shape, false) },
  ...cropProportions.map((each): Row => {
    // An entry written as 16:9 splits into 16 and 9, and its ratio below is 16 / 9, about 1.78.
    // The cast holds only while each entry is two numbers around one colon.
    const [width, height] = each.split(':').map(Number) as [number, number];
    return {
      id: `picture.crop.${each}`,
      label: each,
      run({ view, shape }) {
        // Read when the command runs, since both the new frame and the crop are worked out from
        // where the picture lies now.
        const picture = pictureOf(shape);
        editCrop(view, cropped(shape, framedAt(width / height, frameOf(shape), picture), picture));
      },
    };
  }),
]);

async function fit(view: SlideTools, shape: SlideShape, covers: boolean): Promise<void> {
  // The frame alone doesn't tell the picture's own proportions, so they are read from the header
  // of its data.
  const uri = await view.session.pictureData(shape.imageData!);
  const header = uri && base64ImageHeaderBytes(uri);
  const size = header && readImageHeaderFields(header).imagePixelSize;
  // Without a pixel size there is no ratio to fit by, so the crop stays as it was.
  if (!size) return;
  const frame = frameOf(shape);
  // The frame stays and the picture is laid out anew around it: 800 by 400 pixels gives a ratio of
  // 2.
  editCrop(view, cropped(shape, frame, fittedPicture(frame, size.width / size.height, covers)));
}
