// Putting worksheets and files into the text, and opening what is embedded there.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button } from '#pages/shared/commands/ribbon-controls.ts';
import { blankWorksheet, copiedWorksheet } from '#pages/sheet/embedded/new-worksheets.ts';
import { editable } from '#pages/word/commands/command-list.ts';
import { pasteAsLink } from '#pages/word/objects/links/linked-paste.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { insertEmbeddedFile, openEmbedded, saveEmbedded, selectedEmbedded } from './embedded-files.ts';
import { putWorksheet } from './word-worksheets.ts';

/**
 * The order matters: `putWorksheet` leaves the new object selected, and that selection is how the
 * object is found again to open it. Calling `selectedEmbedded` before the await ends would find
 * whatever was selected earlier.
 */
async function insertBlank(view: WordRooms): Promise<void> {
  await putWorksheet(view, tr('Insert Worksheet'), await blankWorksheet());
  // Gives nothing unless exactly one embedded object is selected; the worksheet then stays in the
  // text without being opened.
  const made = selectedEmbedded(view);
  if (made) await openEmbedded(view, made);
}

/**
 * The ribbon names its commands by id, so an id changed in the list must change there too. The two
 * paste commands have no button in this layout.
 */
export const insertEmbeddedCommands = commandTable(
  editable,
  [
    {
      id: 'insert.worksheet',
      label: tr('Worksheet'),
      icon: 'TableSimple',
      run: ({ view }) => insertBlank(view),
    },
    {
      id: 'edit.pasteWorksheet',
      label: tr('Paste as Worksheet'),
      icon: 'ClipboardTask',
      // The copied workbook is read to its end before the text is touched, so a failure in reading
      // leaves the document as it was.
      run: async ({ view }) => putWorksheet(view, tr('Paste'), await copiedWorksheet()),
    },
    {
      id: 'edit.pasteLink',
      label: tr('Paste Link'),
      icon: 'ClipboardLink',
      run: ({ view }) => pasteAsLink(view),
    },
    {
      id: 'insert.object',
      label: tr('Embed File…'),
      icon: 'Attach',
      run: ({ view }) => insertEmbeddedFile(view),
    },
  ],
  {
    ribbon: {
      insert: [
        { label: tr('Tables'), controls: [button('insert.worksheet', true)] },
        { label: tr('Text'), controls: [button('insert.object', true)] },
      ],
    },
  },
);

/**
 * The first function turns the view into what each `run` receives, so both commands get the object
 * already found and needn't look for it or check it.
 */
export const embeddedCommands = commandTable(
  (view: WordRooms) => {
    const object = selectedEmbedded(view);
    // With no object, several, or a picture of the document's own selected, this is undefined
    // instead of a pair.
    return object && { view, object };
  },
  [
    {
      id: 'object.open',
      label: tr('Open Object'),
      icon: 'Open',
      run: ({ view, object }) => openEmbedded(view, object),
    },
    {
      id: 'object.saveEmbedded',
      label: tr('Save Embedded File…'),
      icon: 'ArrowDownload',
      run: ({ view, object }) => saveEmbedded(view, object),
    },
  ],
  { menus: { object: ['object.open', 'object.saveEmbedded'] } },
);
