// Putting worksheets on slides, and opening them.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { large, menu } from '#pages/shared/commands/ribbon-controls.ts';
import { readyUserName, userName } from '#pages/shared/user-name.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { CreatedBy } from '#xlsx/embedded/copied-workbook.ts';
import { insertWorksheet, openWorksheet } from './held-worksheets.ts';

async function createdHere(): Promise<CreatedBy> {
  await readyUserName();
  return { author: userName(), at: new Date() };
}

async function insertBlank(view: SlidesView): Promise<void> {
  const { blankWorkbook } = await import('#xlsx/embedded/copied-workbook.ts');
  const made = await insertWorksheet(view, tr('Insert Worksheet'), blankWorkbook(await createdHere()));
  if (made) await openWorksheet(view, made);
}

/** Copied cells with their formulas and formats, and tables of other programs. */
async function pasteWorksheet(view: SlidesView): Promise<void> {
  const [{ cellsOnClipboard }, { workbookOfCells }] = await Promise.all([
    import('#pages/sheet/view/clipboard/sheet-clipboard.ts'),
    import('#xlsx/embedded/copied-workbook.ts'),
  ]);
  const cells = await cellsOnClipboard();
  if (!cells) throw new UserFacingError(tr('Copy some cells first.'));
  await insertWorksheet(view, tr('Paste'), workbookOfCells(cells, await createdHere()));
}

export const insertWorksheetTable = commandTable(
  (view: SlidesView) => ({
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
            ]),
          ],
        },
      ],
    },
  },
);

export const worksheetTable = commandTable(
  (view: SlidesView) => {
    const [shape, ...others] = view.selected;
    return shape?.ole && others.length === 0 ? { view, shape } : undefined;
  },
  [
    {
      id: 'object.open',
      label: tr('Open Object'),
      icon: 'Open',
      run: ({ view, shape }) => openWorksheet(view, shape),
    },
  ],
  { menus: { object: ['object.open'] } },
);
