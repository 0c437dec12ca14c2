// What the status bar says of the document.

import { tracksChanges } from '#docx/edit/review/track-setting.ts';
import type { StatusItem } from '#pages/shared/document-view.ts';
import { region } from '#pages/shared/settings/settings.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';
import { countWords, selectedTexts, wordsOf } from './word-count.ts';

/** `isExtending` tells that F8 has moves of the caret select. */
export function wordStatus(view: WordEditor, isExtending = false): readonly StatusItem[] {
  const { pages } = view.pages;
  const { document } = view.session;
  const { model } = document;
  const all = wordsOf(model);
  // A selected picture is one sign of the text, but no word.
  const selected = view.objects.shown ? 0 : countWords(selectedTexts(view).join('\n'));
  // The words of headers and notes aren't among those of the document.
  const isOfAll = selected > 0 && document.story.address === 'body';
  const words = isOfAll
    ? tr('{selected} of {count} words', {
        selected: selected.toLocaleString(region()),
        count: all.toLocaleString(region()),
      })
    : wordsText(selected || all);
  return [
    {
      id: 'page',
      text: tr('Page {page} of {count}', {
        page: view.pages.seenPage(view.caretPage) + 1,
        count: pages.count,
      }),
      command: 'go.page',
    },
    { id: 'words', text: words, command: 'view.wordCount' },
    ...(isExtending ? [{ id: 'extend', text: tr('Extend Selection: On (F8)') }] : []),
    ...(tracksChanges(model)
      ? [{ id: 'track', text: tr('Track Changes: On'), command: 'review.track' }]
      : []),
    ...(model.diagnostics.length > 0
      ? [{ id: 'notShown', text: tr('Not everything is shown'), command: 'view.notShown' }]
      : []),
  ];
}

const wordsText = (count: number) =>
  count === 1 ? tr('1 word') : tr('{count} words', { count: count.toLocaleString(region()) });
