// What is done with pictures on sheets alone: cropped, and moved between a cell and the room over the cells.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button } from '#pages/shared/commands/ribbon-controls.ts';
import { pickPictures } from '#pages/shared/pictures/picked-pictures.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * The first function gathers the state that the commands below pick from, so none of them looks at
 * the editor itself. A mixed selection counts: one picture among several selected objects is
 * enough for isPicture, while isInCell is false where no sheet is there yet.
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
      run: async ({ client }) => {
        const pictures = await pickPictures(true);
        // An empty list means nothing was picked, and then no command is sent. Just the bytes and
        // the type of each picture go along.
        if (pictures.length > 0)
          await client.run(
            'insertInCells',
            pictures.map(({ bytes, type }) => ({ bytes, type })),
          );
      },
    },
    {
      id: 'picture.crop',
      label: tr('Crop'),
      icon: 'Crop',
      // Absent follows the selection and enabled also the right to edit: with a picture selected
      // in a read-only sheet the command stays present but disabled.
      now: ({ enabled, isPicture, objects }) => ({
        enabled: enabled && isPicture,
        absent: !isPicture,
        checked: objects.cropped !== undefined,
      }),
      run: ({ objects }) => objects.toggleCrop(),
    },
    {
      id: 'picture.toCell',
      label: tr('Place in Cell'),
      now: ({ enabled, isPicture }) => ({ enabled: enabled && isPicture, absent: !isPicture }),
      run: ({ client }) => client.run('placeInCells'),
    },
    {
      id: 'picture.overCells',
      label: tr('Place over Cells'),
      // This one looks at the cell rather than at the selected objects, so it can be offered with
      // no object selected.
      now: ({ enabled, isInCell }) => ({ enabled: enabled && isInCell, absent: !isInCell }),
      run: ({ client }) => client.run('placeOverCells'),
    },
  ],
  {
    ribbon: { insert: [{ label: tr('Illustrations'), controls: [button('picture.insertInCell', true)] }] },
    menus: { object: ['picture.crop', 'picture.toCell'], cells: ['picture.overCells'] },
  },
);
