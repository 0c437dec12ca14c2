// The dialogs for the look of paragraphs and their tabs.
import { createElement } from 'react';
import { styleLook, stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';
import { changedParagraphs, paragraphGroups } from './paragraph-fields.ts';
import { TabsDialog } from './tabs-dialog.tsx';

export function openParagraphDialog(view: WordEditor, style: ParagraphStyle): void {
  openForm(view, tr('Paragraph'), paragraphGroups(style), changed => {
    // Nothing comes back when no field asks for a new look, and then the document isn't touched.
    const look = changedParagraphs(style, changed);
    if (look) view.apply({ op: 'format_paragraphs', ...look });
  });
}

export function openTabs(view: WordEditor, { styleId, tabs }: ParagraphStyle): void {
  // These are the stops that come from the paragraph's style, apart from those in effect on the
  // paragraph, which the dialog starts with.
  const inherited = styleLook(stylesOf(view.session.document.model), styleId).style.tabs;
  const positions = inherited.map(stop => stop.position);
  view.openDialog(() =>
    createElement(TabsDialog, {
      view,
      stops: tabs,
      // The inherited positions go along with the chosen stops, so that the command knows both
      // what is wanted and what the style brings by itself.
      take: stops => view.apply({ op: 'format_paragraphs', tabs: { stops, inherited: positions } }),
    }),
  );
}
