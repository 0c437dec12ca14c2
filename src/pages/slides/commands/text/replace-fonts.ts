// Replaces one of the fonts that a presentation shows.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { editable } from '#pages/slides/commands/command-list.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { fitsTexts } from '#pages/slides/typing/text-target.ts';
import { tr } from '#types/tr.ts';
import { fontsOfDeck } from './fonts-of-deck.ts';

/**
 * Asks for a font of the deck and its replacement, then sends one `deck.replaceFonts` operation to
 * the editor. Both fields start with the theme's body font, so agreeing without a choice changes
 * nothing.
 */
function openReplaceFonts(view: SlideEditor): void {
  const fonts = fontsOfDeck(view.deck);
  const from = view.deck.theme.fonts.body.name;
  openForm(
    view,
    tr('Replace Fonts'),
    [
      {
        fields: [
          {
            id: 'from',
            label: tr('Replace'),
            kind: 'choice',
            value: from,
            choices: fonts.map(value => ({ value, label: value })),
          },
          { id: 'to', label: tr('With'), kind: 'font', value: from },
        ],
      },
    ],
    changed => {
      // The start values come first and `changed` is spread over them, so a field that the form
      // doesn't report keeps the body font. If only `to` is reported, the body font is the one
      // replaced.
      const fonts = { from, to: from, ...changed } as { readonly from: string; readonly to: string };
      // Replacing a font by itself would be an edit without effect, so none is made.
      if (fonts.from === fonts.to) return;
      return view.edit([{ type: 'deck.replaceFonts', slideIndex: 0, ...fonts }], {
        completedBy: fitsTexts(view),
      });
    },
  );
}

export const replaceFontCommands = commandTable(editable, [
  {
    id: 'font.replace',
    label: tr('Replace Fonts…'),
    icon: 'TextFont',
    run: ({ view }) => openReplaceFonts(view),
  },
]);
