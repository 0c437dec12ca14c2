// What notes pages and handouts show at their edge, as a dialog asks for it.
import { dateFieldText } from '#formats/dates/date-field-text.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { FooterDate } from '#pptx/edit/slides/footers.ts';

/**
 * Translates between the fields stored for handouts and notes pages and the answers of a dialog.
 * pageFootersOf reads them, the dialog changes the result, and pageFooterEdit makes one operation
 * of it. A part that is undefined is switched off, and an empty text is kept as a part that is on.
 */
export interface PageFooters {
  readonly date?: FooterDate | undefined;
  readonly header?: string | undefined;
  readonly number: boolean;
  readonly text?: string | undefined;
}

export function pageFootersOf({ deck, slide }: SlideEditor): PageFooters {
  // Handout fields win over the notes of the slide in front, even if the list is empty. With
  // neither, only the number is on.
  const fields = deck.handoutFields ?? slide?.notes?.fields;
  if (!fields) return { number: true };
  const [date, header, footer] = ['dt', 'hdr', 'ftr'].map(type => fields.find(each => each.type === type));
  const { field: type, lang, text = '' } = date ?? {};
  return {
    ...(date && { date: type ? { updates: true, type, lang } : { updates: false, text } }),
    ...(header && { header: header.text ?? '' }),
    ...(footer && { text: footer.text ?? '' }),
    number: fields.some(each => each.type === 'sldNum'),
  };
}

/**
 * Parts that are switched off are left out of the operation, while an empty header or footer is
 * still sent.
 */
export const pageFooterEdit = ({ date, header, number, text }: PageFooters): DeckOperation => ({
  type: 'presentation.pageFooters',
  slideIndex: 0,
  ...(date && { date: storedDate(date) }),
  ...(header !== undefined && { header }),
  ...(text !== undefined && { footer: text }),
  number,
});

function storedDate(date: FooterDate) {
  if (!date.updates) return { text: date.text };
  const { type: field, lang } = date;
  // An updating date is stored with its text as of now beside the field it is made from.
  return { text: dateFieldText(field, lang, new Date()), field, ...(lang && { lang }) };
}
