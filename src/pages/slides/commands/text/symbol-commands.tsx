// Characters that keyboards don't have.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { symbolChoices } from '#pages/shared/dialogs/symbol-choices.ts';
import { SymbolDialog } from '#pages/shared/dialogs/symbol-dialog.tsx';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { tr } from '#types/tr.ts';

const insert = (view: SlideRooms, text: string) => view.typing.insert(text, tr('Insert Symbol'), undefined);

export const symbolCommands = commandTable(
  (view: SlideRooms) => ({ view, enabled: !view.readOnly && view.typing.open !== undefined }),
  [
    {
      id: 'insert.symbol',
      label: tr('Symbol'),
      icon: 'Symbols',
      run: ({ view }, text) => (text ? insert(view, text) : undefined),
    },
    {
      id: 'symbol.more',
      label: tr('More Symbols…'),
      icon: 'MoreHorizontal',
      run: ({ view }) =>
        view.openDialog(() => (
          <SymbolDialog view={view} hasFonts={false} take={({ text }) => insert(view, text)} />
        )),
    },
  ],
  {
    ribbon: {
      insert: [
        {
          label: tr('Text'),
          controls: [
            {
              kind: 'gallery',
              command: 'insert.symbol',
              choices: symbolChoices,
              button: tr('Symbol'),
              smallTiles: true,
              more: ['symbol.more'],
            },
          ],
        },
      ],
    },
  },
);
