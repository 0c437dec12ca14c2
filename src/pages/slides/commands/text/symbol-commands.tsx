// Characters that keyboards don't have.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { specialCharacters, symbolChoices } from '#pages/shared/dialogs/symbol-choices.ts';
import { SymbolDialog } from '#pages/shared/dialogs/symbol-dialog.tsx';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { replaceText } from '#pages/slides/typing/edit-lines.ts';
import { ordered } from '#pages/slides/typing/text-range.ts';
import { codeOrCharacter } from '#types/character-codes.ts';
import { tr } from '#types/tr.ts';

/**
 * Puts characters into the text being typed, whether they come from the gallery, the special
 * characters or the dialog; all three end in this one function and share its label. The exchange
 * of codes goes another way: it reads the lines around the caret, builds an edit and writes it
 * itself. The commands need an open text and a presentation that isn't read-only.
 */
const insert = (view: SlideRooms, text: string) => view.typing.insert(text, tr('Insert Symbol'), undefined);

/** What stands before the caret becomes its character, and a character its number. */
function exchangeCode(view: SlideRooms): void {
  const { open } = view.typing;
  if (!open) return;
  const { start, end } = ordered(open.range);
  // Cut at the end of the range but not at its start, so `start.offset` still counts from the
  // beginning of the paragraph below.
  const text = open.lines[end.paragraph]!.text.slice(0, end.offset);
  // A bare caret or a range over several paragraphs gives an empty string, and then everything
  // before the end of the range is searched instead.
  const selected = start.paragraph === end.paragraph ? text.slice(start.offset) : '';
  const found = codeOrCharacter(selected || text);
  if (!found) return;
  // Only the characters that were recognized are replaced. With the end at offset 6 and a found
  // length of 4, that is offsets 2 to 6.
  const from = { ...end, offset: end.offset - found.length };
  const edit = replaceText(open.lines, { anchor: from, focus: end }, found.text);
  view.typing.write(tr('Insert Symbol'), open, edit);
}

export const symbolCommands = commandTable(
  (view: SlideRooms) => ({ view, enabled: !view.readOnly && view.typing.open !== undefined }),
  [
    {
      id: 'insert.symbol',
      label: tr('Symbol'),
      icon: 'Symbols',
      // Run without a chosen character, the command inserts nothing.
      run: ({ view }, text) => (text ? insert(view, text) : undefined),
    },
    ...specialCharacters.map(({ text, ...row }) => ({
      ...row,
      // `text` is taken out of the row above and kept by this closure, so the command's entry
      // itself doesn't carry it.
      run: ({ view }: { readonly view: SlideRooms }) => insert(view, text),
    })),
    {
      id: 'symbol.exchange',
      label: tr('Number to Character and Back'),
      shortcut: 'Alt+X',
      run: ({ view }) => exchangeCode(view),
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
              more: [...specialCharacters.map(({ id }) => id), 'symbol.exchange', 'symbol.more'],
            },
          ],
        },
      ],
    },
  },
);
