// What the status bar says of the document.
import { isCaret } from '#docx/edit/document/positions.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import { tracksChanges } from '#docx/edit/review/track-setting.ts';
import type { StatusItem } from '#pages/shared/document-view.ts';
import { shownText } from '#pages/word/typing/resting-places.ts';
import { tr } from '#types/tr.ts';
import { countWords, wordsOf } from './word-count.ts';
import type { WordView } from './word-view.ts';

export function wordStatus(view: WordView): readonly StatusItem[] {
  const { pages } = view.pages;
  const { document } = view.session;
  const { model } = document;
  const all = wordsOf(model);
  const count = all.toLocaleString();
  const parts = isCaret(view.selection) ? [] : selectedParts(document, view.selection);
  const selected = countWords(parts.map(part => shownText(view, part)).join('\n'));
  const words = selected
    ? tr('{selected} of {count} words', { selected: selected.toLocaleString(), count })
    : all === 1
      ? tr('1 word')
      : tr('{count} words', { count });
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
    ...(tracksChanges(model)
      ? [{ id: 'track', text: tr('Track Changes: On'), command: 'review.track' }]
      : []),
    ...(model.diagnostics.length > 0
      ? [{ id: 'notShown', text: tr('Not everything is shown'), command: 'view.notShown' }]
      : []),
  ];
}
