// What the status bar says of the document.
import type { WordView } from '#pages/word/view/word-view.ts';
import type { StatusItem } from '#pages/workbench/document-view.ts';
import { tr } from '#types/tr.ts';

export function wordStatus(view: WordView): readonly StatusItem[] {
  const { pages } = view.pages;
  const page = view.caretPage + 1;
  return [{ id: 'page', text: tr('Page {page} of {count}', { page, count: pages.count }) }];
}
