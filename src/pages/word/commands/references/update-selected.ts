// Fields brought up to date: those at the selection, or all where the document asks for it.
import { isCaret } from '#docx/edit/document/positions.ts';
import { countCaptions } from '#docx/edit/references/captions/insert-caption.ts';
import { contentsIn } from '#docx/edit/references/contents/find-contents.ts';
import { referencesBeside } from '#docx/edit/references/fields/references-beside.ts';
import { settleFormulas, updateFields } from '#docx/edit/references/fields/update-fields.ts';
import { switchSetting } from '#docx/edit/review/track-setting.ts';
import { selectedLinks } from '#pages/word/objects/links/word-links.ts';
import { keepInView } from '#pages/word/view/kept-place.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { fieldValues } from './field-values.ts';
import { renewCitations } from './renew-citations.ts';
import { updateTables } from './table-commands.ts';

/**
 * Tables of contents get their entries anew, other fields their results; all is one step. What comes from a workbook
 * follows later: it has to be read.
 */
export function updateSelected(view: WordWriting): void {
  const name = tr('Update Field');
  const step = { joins: 'contents' };
  const { document, selection } = view.session;
  const hasTables = contentsIn(document, selection).length > 0;
  const hasOthers = !hasTables || !isCaret(selection);
  const stay = hasOthers ? keepInView(view.pages, document) : undefined;
  if (hasOthers) {
    // References say what their captions say by then.
    view.editOnce(name, countCaptions, step);
    view.editOnce(name, updateFields(fieldValues(view)), step);
    settleFormulas(only => {
      const before = view.session.document;
      view.editOnce(name, updateFields(fieldValues(view), only), step);
      return view.session.document !== before;
    });
  }
  if (selection.whole && view.stories.isBody)
    view.editStories(name, referencesBeside(view.session.document.model, fieldValues(view)), step.joins);
  renewCitations(view, name, step.joins);
  if (hasTables) updateTables(view, name);
  // Tables that have grown move the text to other pages.
  if (hasTables && hasOthers) view.editOnce(name, updateFields(fieldValues(view), /PAGE/i), step);
  stay?.(view.session.document);
  const linked = selectedLinks(view);
  if (linked.size > 0) view.do(view.links.updateOnly(linked));
}

/** Programs that write documents often leave contents and references to the first one that opens them. */
export async function updateAsAsked(view: WordWriting): Promise<void> {
  if (view.readOnly) return;
  const answer = await view.host.ask({
    message: tr('This document asks for its fields to be updated.'),
    detail: tr('Until then its table of contents, references and numbers may be empty or out of date.'),
    buttons: [tr('Update ¦what is old'), tr('Not Now')],
  });
  if (answer !== 0) return;
  const { selection } = view;
  view.selectAll();
  updateSelected(view);
  view.editOnce(tr('Update Field'), switchSetting('updateFields', false), { joins: 'contents' });
  view.session.closeStep();
  view.select(selection);
}
