// The smaller dialogs of the Word editor, and what all of them open with.
import { createElement } from 'react';
import { formatParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { styleLook, stylesOf } from '#docx/edit/format/inherited-look.ts';
import { tabStops } from '#docx/edit/format/paragraph-changes.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import { FormDialog, type FormGroup, type FormValues } from './form-dialog.tsx';
import { paragraphChanges, paragraphGroups } from './paragraph-fields.ts';
import { TabsDialog } from './tabs-dialog.tsx';

/** Asks for values; `take` gets those that the person changed. */
export function openForm(
  view: WordView,
  title: string,
  groups: readonly FormGroup[],
  take: (changed: FormValues) => void,
): void {
  // The element is made inside the callback, so it comes into being when the view asks for it, not
  // when this function is called.
  view.openDialog(() => createElement(FormDialog, { view, title, groups, take }));
}

export function openParagraphDialog(view: WordView, style: ParagraphStyle): void {
  openForm(view, tr('Paragraph'), paragraphGroups(style), changed => {
    // Changes are worked out against the style the dialog opened with. When they come to nothing,
    // no edit is made, and so no step named for one.
    const changes = paragraphChanges(style, changed);
    if (changes.length > 0) view.edit(tr('Paragraph'), formatParagraphs(...changes));
  });
}

/**
 * Two sources of tab stops meet here: the dialog starts from the `tabs` passed in, while
 * `positions` are those of the named style. `tabStops` needs both, since the list from the dialog
 * doesn't say which stops the style has.
 */
export function openTabs(view: WordView, { styleId, tabs }: ParagraphStyle): void {
  const inherited = styleLook(stylesOf(view.session.document.model), styleId).style.tabs;
  const positions = inherited.map(stop => stop.position);
  view.openDialog(() =>
    createElement(TabsDialog, {
      view,
      stops: tabs,
      take: stops => view.edit(tr('Tabs'), formatParagraphs(tabStops(stops, positions))),
    }),
  );
}
