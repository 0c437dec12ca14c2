// Ready-made pieces: cover pages, and the person's own AutoText.
import type { CoverDesign } from '#docx/edit/blocks/cover-designs.ts';
import { hasCoverPage } from '#docx/edit/blocks/cover-page.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button, menu } from '#pages/shared/commands/ribbon-controls.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { coverChoices } from './cover-choices.ts';
import { expandAutoText, saveAutoText } from './insert-auto-text.ts';
import { cutToSpike, emptySpike } from './spike.ts';

/**
 * Ids only: whoever renames a command in the table below has to rename it here too.
 */
const pieces = ['pane.autoText', 'autoText.save', 'autoText.expand', 'spike.cut', 'spike.empty'];

/**
 * The first function makes what each `now` and `run` below is given. `enabled` starts as the
 * view's `mayEdit`, and a `now` may only narrow it.
 */
export const blockCommands = commandTable(
  (view: WordRooms) => ({ view, enabled: view.mayEdit }),
  [
    {
      id: 'cover.insert',
      label: tr('Cover Page'),
      icon: 'DocumentOnePageSparkle',
      // `design` is the `value` of one of `coverChoices`; without a choice the plain design is
      // taken.
      run: ({ view }, design) => {
        // A cover page goes into the body, so an open header or footer is closed before the
        // change, just as `insertPiece` does it.
        view.stories.close();
        view.apply({ op: 'set_cover_page', design: (design || 'plain') as CoverDesign });
      },
    },
    {
      id: 'cover.remove',
      label: tr('Remove Cover Page'),
      icon: 'DocumentDismiss',
      // There has to be a cover page to remove. Removing is the same operation as inserting, with
      // `null` for the design.
      now: ({ view, enabled }) => ({ enabled: enabled && hasCoverPage(view.session.document) }),
      run: ({ view }) => view.apply({ op: 'set_cover_page', design: null }),
    },
    {
      id: 'autoText.save',
      label: tr('Save Selection as AutoText…'),
      icon: 'Save',
      shortcut: 'Alt+F3',
      // A mere caret has nothing to keep. `saveAutoText` checks this once more and tells the
      // person.
      now: ({ view, enabled }) => ({ enabled: enabled && !isCaret(view.selection) }),
      run: ({ view }) => saveAutoText(view),
    },
    {
      id: 'autoText.expand',
      label: tr('Insert AutoText by Its Name'),
      shortcut: 'F3',
      // The promise is returned, so that an error such as an unknown name reaches whoever runs the
      // command.
      run: ({ view }) => expandAutoText(view),
    },
    {
      id: 'spike.cut',
      label: tr('Cut to the Spike'),
      icon: 'Cut',
      shortcut: 'Mod+F3',
      // `cutToSpike` doesn't ask for a selection itself; this condition does.
      now: ({ view, enabled }) => ({ enabled: enabled && !isCaret(view.selection) }),
      run: ({ view }) => cutToSpike(view),
    },
    {
      id: 'spike.empty',
      label: tr('Insert All of the Spike'),
      shortcut: 'Mod+Shift+F3',
      // Whether the Spike holds anything is known only after an asynchronous read, so the command
      // doesn't depend on it here, and `emptySpike` tells when there is nothing.
      run: ({ view }) => emptySpike(view),
    },
  ],
  {
    ribbon: {
      insert: [
        {
          label: tr('Pages'),
          controls: [
            {
              kind: 'gallery',
              command: 'cover.insert',
              choices: coverChoices,
              button: tr('Cover Page'),
              large: true,
            },
            button('cover.remove'),
          ],
        },
        {
          label: tr('Text'),
          controls: [menu(tr('AutoText'), 'TextQuote', pieces, true)],
        },
      ],
    },
  },
);
