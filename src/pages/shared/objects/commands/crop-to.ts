// Crops the selected picture to fill or fit its frame, or to usual proportions.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { RibbonControl } from '#pages/shared/commands/ribbon.ts';
import { menu } from '#pages/shared/commands/ribbon-controls.ts';
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import {
  cropBetween,
  cropCommandIds,
  cropProportions,
  fittedPicture,
  framedAt,
  type Sides,
  wholeIn,
} from '#pages/shared/pictures/crop-frames.ts';
import { readImageHeaderFields } from '#painting/pictures/picture-headers.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { pointOnSlide } from '#shapes/place/placed-points.ts';
import { tr } from '#types/tr.ts';

/**
 * There are facts only for a single picture in an editor that can crop. A read-only editor or a
 * locked size still gives facts, but disabled ones.
 */
const cropFacts = (editor: ObjectEditor) => {
  const [object, ...others] = editor.selected();
  return object?.kind === 'picture' && others.length === 0 && editor.cropTo
    ? { editor, object, enabled: !editor.readOnly && !object.locks?.resize }
    : undefined;
};

type Row = CommandRow<NonNullable<ReturnType<typeof cropFacts>>>;

/**
 * Measured from the upper left corner of the object itself, before it is turned or mirrored. All
 * sides below are in these coordinates.
 */
const ownSides = ({ frame: { width, height } }: DrawnObject): Sides => ({
  left: 0,
  top: 0,
  right: width,
  bottom: height,
});

/**
 * Where the uncropped picture would lie: if a frame 40 wide shows a fifth of it, with 0.8 cut off
 * on the right, it reaches from 0 to 200.
 */
const wholeOf = ({ frame: { width, height }, format }: DrawnObject) =>
  wholeIn(width, height, format.imageCrop);

/** Where a part of the object's own box lies, turned and mirrored with it. */
function frameAround({ frame, format }: DrawnObject, { left, top, right, bottom }: Sides): ObjectFrame {
  const [width, height] = [right - left, bottom - top];
  const { x: from, y: above, width: cx, height: cy, rotation } = frame;
  const { flipH = false, flipV = false } = format;
  const box = { x: from, y: above, cx, cy, rotation, flipH, flipV };
  // The middle of the part is what is carried to the slide, and the new frame is laid around it
  // unturned, as `rotation` is kept beside it. Adding `left` and `top` to the old corner would
  // misplace a turned or mirrored picture.
  const [x, y] = pointOnSlide(box, [left + width / 2, top + height / 2]);
  return { ...frame, x: x - width / 2, y: y - height / 2, width, height };
}

/**
 * Leaves the frame alone and changes only the crop. The proportions come from the file, since the
 * frame may show the picture stretched. Without a file or a readable size nothing happens.
 */
async function fit({ editor, object }: Parameters<Row['run']>[0], covers: boolean): Promise<void> {
  const file = await editor.picture?.(object.id);
  const size = file && readImageHeaderFields(new Uint8Array(await file.arrayBuffer())).imagePixelSize;
  if (!size) return;
  const sides = ownSides(object);
  editor.cropTo?.(
    object,
    object.frame,
    cropBetween(sides, fittedPicture(sides, size.width / size.height, covers)),
  );
}

export const cropToCommands = commandTable(cropFacts, [
  { id: 'picture.cropFill', label: tr('Fill ¦a frame'), run: about => fit(about, true) },
  { id: 'picture.cropFit', label: tr('Fit'), run: about => fit(about, false) },
  ...cropProportions.map((each): Row => {
    const [width, height] = each.split(':').map(Number) as [number, number];
    return {
      id: `picture.crop.${each}`,
      label: each,
      run({ editor, object }) {
        // The new part is sought in the whole picture, so what was cut off before can come back:
        // with 40 of 200 showing at a height of 100, 1:1 widens the part to 100 and the right crop
        // falls from 0.8 to 0.5.
        const whole = wholeOf(object);
        const sides = framedAt(width / height, ownSides(object), whole);
        editor.cropTo?.(object, frameAround(object, sides), cropBetween(sides, whole));
      },
    };
  }),
]);

export const cropToMenu = (large = false): RibbonControl =>
  menu(tr('Crop To'), 'CropInterim', cropCommandIds, large);
