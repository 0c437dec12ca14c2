// What is done with pictures on sheets alone: cropped, and moved between a cell and the room over the cells.
import { toBase64 } from '#core/bytes/base64.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button } from '#pages/shared/commands/ribbon-controls.ts';
import { changedSize } from '#pages/shared/pictures/changed-size.ts';
import { newPicture, pickPicture, pickPictures } from '#pages/shared/pictures/picked-pictures.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * The selection is read after the picking has ended, so what is selected by then is replaced, not
 * what was selected when the command began. With nothing picked or nothing selected it ends
 * quietly.
 */
async function changePicture({ client, objects }: Pick<SheetEditor, 'client' | 'objects'>): Promise<void> {
  const picture = await pickPicture();
  const [object] = objects.selected();
  if (!picture || !object) return;
  const { id, frame, format } = object;
  const { imageCrop: crop, pictureRoom } = format;
  // The new size is worked out from the present frame, room and crop. Spread after the frame, it
  // overrides the fields both have, and the rest of the frame stays as it was.
  const { size, room } = changedSize(picture, { now: frame, room: pictureRoom, crop });
  const image = { imageData: toBase64(picture.bytes), imageContentType: picture.type };
  await client.run('replacePicture', id, { ...frame, ...size }, { image, pictureRoom: room });
}

/**
 * Each command takes what it needs from this state. isPicture holds as soon as one selected object
 * is a picture; commands that need exactly one check the count themselves.
 */
export const pictureCommands = commandTable(
  (view: SheetEditor) => ({
    client: view.client,
    objects: view.objects,
    enabled: !view.objects.readOnly,
    isPicture: view.objects.selected().some(({ kind }) => kind === 'picture'),
    isInCell: view.sheet?.holdsPicture === true,
  }),
  [
    {
      id: 'picture.insertInCell',
      label: tr('Picture in Cell…'),
      icon: 'ImageTable',
      // The pictures arrive through the callback, already made by newPicture, and are sent from
      // there with their bytes and type alone.
      run: ({ client }) =>
        pickPictures(newPicture, pictures =>
          client.run(
            'insertInCells',
            pictures.map(({ bytes, type }) => ({ bytes, type })),
          ),
        ),
    },
    {
      id: 'picture.crop',
      label: tr('Crop'),
      icon: 'Crop',
      // Without a picture the command is absent. With one in a read-only sheet it is present but
      // disabled, and it is checked for as long as an object is being cropped.
      now: ({ enabled, isPicture, objects }) => ({
        enabled: enabled && isPicture,
        absent: !isPicture,
        checked: objects.cropped !== undefined,
      }),
      run: ({ objects }) => objects.toggleCrop(),
    },
    {
      id: 'picture.change',
      label: tr('Change Picture…'),
      icon: 'ImageEdit',
      // changePicture replaces the first selected object only, so the command needs a selection of
      // exactly one. With two pictures selected it is present but disabled.
      now: ({ enabled, isPicture, objects }) => ({
        enabled: enabled && isPicture && objects.selected().length === 1,
        absent: !isPicture,
      }),
      run: changePicture,
    },
    {
      id: 'picture.toCell',
      label: tr('Place in Cell'),
      // Several objects may be selected here, and one picture among them is enough.
      now: ({ enabled, isPicture }) => ({ enabled: enabled && isPicture, absent: !isPicture }),
      run: ({ client }) => client.run('placeInCells'),
    },
    {
      id: 'picture.overCells',
      label: tr('Place over Cells'),
      // Depends on the sheet's state about the cell, not on selected objects.
      now: ({ enabled, isInCell }) => ({ enabled: enabled && isInCell, absent: !isInCell }),
      run: ({ client }) => client.run('placeOverCells'),
    },
  ],
  {
    ribbon: { insert: [{ label: tr('Illustrations'), controls: [button('picture.insertInCell', true)] }] },
    menus: { object: ['picture.crop', 'picture.change', 'picture.toCell'], cells: ['picture.overCells'] },
  },
);
