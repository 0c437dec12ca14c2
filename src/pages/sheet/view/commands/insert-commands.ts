// Shapes and pictures that are put on a sheet.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { AttachingObject, PulledPlace, PulledShape } from '#pages/shared/objects/place/shape-pulling.ts';
import { galleryShape, usualSizeOf } from '#pages/shared/objects/shape-gallery.ts';
import {
  newPicture,
  type PickedPicture,
  pickPictures,
  putReadable,
} from '#pages/shared/pictures/picked-pictures.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { longestWaitMs } from '#pages/sheet/typing/send-entry.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { tr } from '#types/tr.ts';

/** Where the pointer pulls up a shape; nothing where nobody does. */
async function pulledPlace(view: SheetEditor, shape: PulledShape): Promise<PulledPlace | undefined> {
  // Who knows the way pulls at once.
  const [place, isTaken] = await Promise.all([view.pulling.pull(shape), view.typing.taken()]);
  if (!place || !isTaken) return undefined;
  return { ...place, from: view.gridPoint(place.from), to: view.gridPoint(place.to) };
}

/** Where the ends of a line can be attached, as the window shows it. */
async function attachingObjects(view: SheetEditor): Promise<readonly AttachingObject[]> {
  const objects = await view.client.run('shownSites');
  return objects.map(({ box, sites }) => ({
    box: view.clientBox(box),
    sites: sites.map(({ x, y }) => view.clientBox({ x, y, width: 0, height: 0 })),
  }));
}

/** What is typed before the object is there is for that, and not for the cell behind it. */
function onceShown(
  { typing, client }: SheetEditor,
  inserted: Promise<void>,
  then: () => unknown,
): Promise<void> {
  const shown = inserted.then(() => client.told);
  return typing.pending.bring(shown, then, longestWaitMs);
}

async function insertShape(view: SheetEditor, name: string): Promise<void> {
  const shape = galleryShape(name);
  if (!shape) return;
  const { label, preset, ratio, arrows } = shape;
  const isLine = ratio === undefined;
  const size = usualSizeOf(shape);
  // A straight line lies level until somebody pulls its end.
  const isFlat = isLine && !/^(?:bent|curved)/.test(preset);
  const sites = isLine ? { sites: attachingObjects(view) } : {};
  const place = await pulledPlace(view, { ...size, ...(isFlat && { height: 0 }), isLine, ...sites });
  const object = isLine ? ({ kind: 'line', ...arrows } as const) : ({ kind: 'shape' } as const);
  if (!place) return;
  const inserted = view.client.run('insertPulled', tr('Insert Shape'), { ...object, label, preset }, place);
  await onceShown(view, inserted, () => {});
}

/** Opened for typing at once. */
async function insertTextBox(view: SheetEditor): Promise<void> {
  const place = await pulledPlace(view, { width: 144, height: 54, isLine: false });
  if (!place) return;
  const box = { kind: 'textBox', label: tr('TextBox') } as const;
  const inserted = view.client.run('insertPulled', tr('Insert Text Box'), box, place);
  await onceShown(view, inserted, () => view.shapeText.open());
}

interface PictureStep {
  readonly step?: string;
  readonly label?: string;
  /** Where they go, in device pixels of the grid; without it, over the active cell. */
  readonly at?: Point | undefined;
}

/** None is larger than the cells in view. */
async function insertPictures(
  view: SheetEditor,
  pictures: readonly (PickedPicture & { readonly altText?: string })[],
  { step = tr('Insert Picture'), label = tr('Picture'), at }: PictureStep = {},
): Promise<void> {
  if (!(await view.typing.taken())) return;
  const { room } = view.objects;
  const placed = pictures.map(({ width, height, ...stored }) => {
    const scale = Math.min(1, room.width / width, room.height / height) || 1;
    const object = { kind: 'picture', label, ...stored } as const;
    return { object, size: { width: width * scale, height: height * scale } };
  });
  await view.client.run('insertSeveral', step, placed, at);
}

/** Puts pictures on the sheet, each a little beside the one before it; `size` is that of a single one. */
export const putPictures = (
  view: SheetEditor,
  pictures: readonly Blob[],
  { size, at }: { readonly size?: PictureSize | undefined; readonly at?: Point } = {},
): Promise<void> =>
  putReadable(
    pictures,
    picture => newPicture(picture, size),
    read => insertPictures(view, read, { at }),
  );

/** The name is what those hear who don't see it. */
export const putIcon = async (view: SheetEditor, icon: Blob, name: string): Promise<void> =>
  insertPictures(view, [{ ...(await newPicture(icon)), altText: name }], {
    step: tr('Insert Icon'),
    label: tr('Graphic'),
  });

export const insertCommands = commandTable(
  (view: SheetEditor) => ({ view, enabled: !view.objects.readOnly }),
  [
    {
      id: 'insert.picture',
      label: tr('Pictures…'),
      icon: 'ImageAdd',
      run: ({ view }) => pickPictures(newPicture, pictures => insertPictures(view, pictures)),
    },
    {
      id: 'insert.textBox',
      label: tr('Text Box'),
      icon: 'Textbox',
      run: ({ view }) => view.do(insertTextBox(view)),
    },
    {
      id: 'insert.shape',
      label: tr('Shapes'),
      icon: 'Shapes',
      run: ({ view }, name) => view.do(insertShape(view, name || 'rect')),
    },
  ],
);
