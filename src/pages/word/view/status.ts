// What the status bar says of the document.
import { isCaret } from '#docx/edit/document/positions.ts';
import { tracksChanges } from '#docx/edit/review/track-setting.ts';
import type { StatusItem } from '#pages/shared/document-view.ts';
import { tr } from '#types/tr.ts';
import { countWords, wordsOf } from './word-count.ts';
import type { WordView } from './word-view.ts';

export function wordStatus(view: WordView): readonly StatusItem[] {
  const { pages } = view.pages;
  const { model } = view.session.document;
  const all = wordsOf(model);
  const count = all.toLocaleString();
  const selected = isCaret(view.selection) ? 0 : countWords(view.typing.selectedText());
  const words = selected
    ? tr('{selected} of {count} words', { selected: selected.toLocaleString(), count })
    : all === 1
      ? tr('1 word')
      : tr('{count} words', { count });
  return [
    {
      id: 'page',
      text: tr('Page {page} of {count}', { page: view.caretPage + 1, count: pages.count }),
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
