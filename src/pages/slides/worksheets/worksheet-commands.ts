// Putting worksheets on slides, and opening them.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { large, menu } from '#pages/shared/commands/ribbon-controls.ts';
import { blankWorksheet, copiedWorksheet } from '#pages/sheet/embedded/new-worksheets.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { tr } from '#types/tr.ts';
import { insertWorksheet, openEmbedded } from './held-worksheets.ts';
import { pasteAsLink } from './linked-worksheets.ts';

/**
 * Inserts first and opens second, because the tab is tied to the shape's place in the deck.
 * Without a slide, or when no worksheet shape is found after the edit, nothing is answered and no
 * tab opens.
 */
async function insertBlank(view: SlideTools): Promise<void> {
  const made = await insertWorksheet(view, tr('Insert Worksheet'), await blankWorksheet());
  if (made) await openEmbedded(view, made);
}

/**
 * Unlike a blank worksheet, a pasted one stays closed; the shape that insertWorksheet answers is
 * dropped.
 */
const pasteWorksheet = async (view: SlideTools): Promise<void> =>
  void (await insertWorksheet(view, tr('Paste'), await copiedWorksheet()));

/**
 * One state serves all three commands: they need a slide and are off in a read-only view or while
 * masters are shown. What the clipboard holds plays no part in it.
 */
export const insertWorksheetTable = commandTable(
  (view: SlideTools) => ({
    view,
    enabled: view.slide !== undefined && !view.readOnly && !view.showsMasters,
  }),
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
      run: ({ view }) => pasteWorksheet(view),
    },
    {
      id: 'edit.pasteLink',
      label: tr('Paste Link'),
      icon: 'ClipboardLink',
      // Unsuitable clipboard content comes to light only here, as an error that asks for cells or
      // a chart of a saved workbook.
      run: ({ view }) => pasteAsLink(view),
    },
  ],
  {
    ribbon: {
      insert: [{ label: tr('Tables'), controls: [large('insert.worksheet')] }],
      home: [
        {
          label: tr('Clipboard'),
          controls: [
            menu(tr('Paste Special'), 'ClipboardMore', [
              'edit.pasteDesign',
              'edit.pasteText',
              'edit.pasteWorksheet',
              'edit.pasteLink',
            ]),
          ],
        },
      ],
    },
  },
);

export const worksheetTable = commandTable(
  (view: SlideTools) => {
    // Two selected shapes leave one in others, so there is no state even if both are embedded
    // objects.
    const [shape, ...others] = view.selected;
    return shape?.ole && others.length === 0 ? { view, shape } : undefined;
  },
  [
    {
      id: 'object.open',
      label: tr('Open Object'),
      icon: 'Open',
      // A linked object has its file opened, a worksheet gets a tab that leads back to the slide,
      // and other embedded content is handed on as a file.
      run: ({ view, shape }) => openEmbedded(view, shape),
    },
  ],
  { menus: { object: ['object.open'] } },
);
