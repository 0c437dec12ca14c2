// Going to a page, and what the document counts.

import { samePosition } from '#docx/edit/document/positions.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { countsOf, documentCounts, selectedTexts } from '#pages/word/view/word-count.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

function askForPage(view: WordEditor): void {
  // Pages count from 0 in the view and from 1 in the form. With the caret on page index 4 the form
  // shows 5; an entry of 7 goes to index 6.
  const value = view.caretPage + 1;
  const page = { id: 'page', label: tr('Page'), kind: 'number', value, least: 1, most: 100_000 } as const;
  // An untouched field falls back to the page shown, and a fraction is rounded before the step
  // back to counting from 0.
  openForm(view, tr('Go To'), [{ fields: [page] }], ({ page = value }) =>
    view.goToPage(Math.round(Number(page)) - 1),
  );
}

/** Of the selected text, where there is any. */
async function tellCounts(view: WordEditor): Promise<void> {
  const { document } = view.session;
  const texts = selectedTexts(view);
  // This also holds for an empty list, so a bare caret and a selection of nothing but blanks both
  // count the whole document.
  const isOfAll = texts.every(text => text.trim() === '');
  // The condition never asks to stop, so the layout runs to the end. It must come before
  // `pages.count` is read below, which could otherwise cover only the pages laid out so far.
  if (isOfAll) view.pages.layOutUntil(() => false);
  const counts = isOfAll ? documentCounts(document.model) : countsOf(texts);
  const { words, characters, withBlanks, paragraphs } = counts;
  const lines: readonly (readonly [string, number])[] = [
    ...(isOfAll ? [[tr('Pages'), view.pages.pages.count] as const] : []),
    [tr('Words'), words],
    [tr('Characters (no spaces)'), characters],
    [tr('Characters (with spaces)'), withBlanks],
    [tr('Paragraphs'), paragraphs],
  ];
  await view.host.ask({
    message: isOfAll ? tr('Word Count') : tr('Word Count of the Selected Text'),
    detail: lines.map(([label, count]) => `${label}: ${count.toLocaleString(region())}`).join('\n'),
    buttons: [tr('Close')],
  });
}

/** From the place of the last edit to the one before it, and so on; from the oldest back to the last. */
function goToEdit(view: WordEditor): void {
  // Neighboring entries in the same paragraph shrink to the first of them, so one press leaves the
  // paragraph. The same paragraph may still turn up again later in the list.
  const places = view.session.editedPlaces.filter(
    (place, at, all) => all[at - 1]?.paragraph !== place.paragraph,
  );
  const { focus } = view.selection;
  const now = places.findIndex(place => samePosition(place, focus));
  // With three places, a caret at index 1 goes to 2, and one at 2 wraps to 0. A caret at none of
  // them gives -1 and so starts at 0. The lower bound of 1 avoids a remainder by zero when nothing
  // has been edited; `next` is then undefined and only the focus is set.
  const next = places[(now + 1) % Math.max(places.length, 1)];
  if (next) view.select({ anchor: next, focus: next });
  view.focus();
}

export const goCommands = commandTable(
  (view: WordEditor) => ({ view }),
  [
    { id: 'go.edit', label: tr('Go to Last Edit'), shortcut: 'Shift+F5', run: ({ view }) => goToEdit(view) },
    {
      id: 'go.page',
      label: tr('Go To Page…'),
      icon: 'DocumentArrowRight',
      shortcut: 'Mod+G F5',
      run: ({ view }) => askForPage(view),
    },
    {
      id: 'view.wordCount',
      label: tr('Word Count'),
      icon: 'TextWordCount',
      shortcut: 'Mod+Shift+G',
      run: ({ view }) => tellCounts(view),
    },
    {
      id: 'view.notShown',
      label: tr('What Isn’t Shown'),
      icon: 'Info',
      // Off when reading the document left no diagnostics, so the message never opens with an
      // empty list.
      now: ({ view }) => ({ enabled: view.session.document.model.diagnostics.length > 0 }),
      run: ({ view }) => tellWhatIsMissing(view),
    },
  ],
);

/** What the reader had to leave out or repair; the file keeps it all. */
async function tellWhatIsMissing(view: WordEditor): Promise<void> {
  // Repeated messages are told once: the set below drops equal lines and keeps the order in which
  // they first came.
  const said = view.session.document.model.diagnostics.map(({ message }) => `${message}.`);
  await view.host.ask({
    message: tr('Some of this document can’t be shown as it was made. The file keeps it.'),
    detail: [...new Set(said)].join('\n'),
    buttons: [tr('OK')],
  });
}
