// What a presentation says of itself.
import { readDocumentProperties } from '#core/document-properties/package-properties.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { withLastSave } from '#core/save-stamp/document-stamps.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openDocumentProperties } from '#pages/shared/dialogs/document-properties.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export const fileCommands = commandTable(
  (view: SlideEditor) => ({ view }),
  [
    {
      id: 'file.properties',
      label: tr('Properties…'),
      icon: 'Info',
      run: ({ view }) => openProperties(view),
    },
    {
      // The File menu has it.
      id: 'always-open-read-only',
      label: tr('Always Open Read-Only'),
      icon: 'EyeTracking',
      // The deck may leave the mark undefined, which shows as unchecked just like false.
      now: ({ view }) => ({
        enabled: !view.readOnly,
        checked: view.deck.readOnlyRecommended === true,
      }),
      // The new value is the opposite of what the deck says at the time of the click, so an
      // undefined mark becomes true.
      run: ({ view }) =>
        view.edit([
          {
            type: 'presentation.readOnlyRecommended',
            slideIndex: 0,
            enabled: !view.deck.readOnlyRecommended,
          },
        ]),
    },
  ],
);

/**
 * Each name is a key in the counts of the session, and the order here is the order in the dialog.
 * A new row needs a key that the session really counts, or `openProperties` leaves it out.
 */
const countLabels = (): readonly (readonly [name: string, label: string])[] => [
  ['Slides', tr('Slides')],
  ['HiddenSlides', tr('Hidden slides')],
  ['Notes', tr('Notes')],
  ['Words', tr('Words')],
  ['Paragraphs', tr('Paragraphs')],
  ['MMClips', tr('Films and sounds')],
];

/**
 * Gathers all that the dialog shows before opening it, and gives it a function that turns its
 * changes into an edit of the deck.
 */
async function openProperties(view: SlideEditor): Promise<void> {
  const { session, editor } = view;
  // The page has no package of its own: one without slides tells what the deck says after all edits.
  const kept = await editor.applied();
  // None of the three needs another's result, so they run side by side. The first two share
  // `kept`, so properties and counts describe the same state. The counts are asked for separately
  // because the copied file has no slides to count.
  const [file, counts, saved] = await Promise.all([
    session.copySlides(kept, []),
    session.counts(kept),
    session.lastSave(),
  ]);
  // Without a file there is nothing to read the properties from, so this must come before the
  // package is opened.
  if (!file) throw new UserFacingError(tr('The properties couldn’t be read. Try again.'));
  // The last save is laid over the properties read from the file. A count that is undefined gets
  // no row, while a count of 0 is shown as such.
  openDocumentProperties(
    view,
    withLastSave(readDocumentProperties(new OfficePackage(file)), saved),
    countLabels().flatMap(([name, label]) =>
      counts[name] === undefined ? [] : [[label, String(counts[name])] as const],
    ),
    edit => view.edit([{ type: 'presentation.properties', slideIndex: 0, ...edit }]),
  );
}
