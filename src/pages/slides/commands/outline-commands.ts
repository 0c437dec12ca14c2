// What makes a text document of a presentation.
import { kestro } from '#bridge/kestro.ts';
import { withHiddenSlides } from '#pages/output/pictures/pages-as-pictures.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { deckOutline } from '#viewer/handouts/outline.ts';
import { outlineRichText } from '#viewer/handouts/outline-text.ts';

/**
 * Hidden slides count here too, unlike in the filter of saveOutline, because the person may choose
 * to include them.
 */
export const outlineCommands = commandTable(
  (view: SlideTools) => ({ view, enabled: view.session.deck.state().slides.length > 0 }),
  [
    {
      id: 'file.saveOutline',
      label: tr('Save Outline as Rich Text…'),
      icon: 'TextBulletListTree',
      run: ({ view }) =>
        withHiddenSlides(view, tr('Save Outline as Rich Text'), withHidden =>
          tellSaved(view.host, saveOutline(view, withHidden)),
        ),
    },
  ],
);

/**
 * Returns the pending answer of the export, which tellSaved receives as a promise.
 */
function saveOutline(view: SlideTools, withHidden: boolean) {
  const { docId, name } = view.pictures.document();
  const deck = view.session.deck.state();
  // Without hidden slides the list can end up empty, and the outline is then made from no slides.
  const slides = deck.slides.filter(({ hidden }) => withHidden || !hidden);
  // The copy of the deck carries the reduced list, so the state of the session keeps all its
  // slides.
  const data = outlineRichText(deckOutline({ ...deck, slides }));
  return kestro().request(IPC.exportFile, { docId, suggestedName: name, format: 'rtf', data });
}
