// The document that pages are made of: the read one as the chosen view shows it.
import { sameContent } from '#docx/equality/content-equality.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { withTextFields } from './computed-fields.ts';
import { withEntryMarks, withFieldCodes } from './field-views.ts';
import { withHiddenTextMarked, withHiddenTextPrinted, withoutHiddenText } from './hidden-text.ts';
import type { MarkupOptions } from './markup-options.ts';
import { applyMarkupView, withoutRemovedText } from './markup-view.ts';
import { withUsualEquations } from './usual-equations.ts';

export interface ViewOptions {
  /** Without it, the document reads as it was saved, less its tracked deletions. */
  readonly markup?: MarkupOptions;
  /** Fields show their codes. */
  readonly fieldCodes?: boolean;
  /** Entries for indexes and tables show by their codes, as they do with hidden text. */
  readonly entryCodes?: boolean;
  /** `shown` with its mark, `printed` like any other text; hidden text is left out when absent. */
  readonly hiddenText?: 'shown' | 'printed';
  /** The region as which charts write their numbers; each goes by its own language without it. */
  readonly locale?: string;
}

/**
 * The same record for the same document and options. What the view leaves alone is the document's own, and whatever it
 * copies it copies once, so that layout finds its work again.
 */
export function preparedDocument(doc: WordDocumentModel, options: ViewOptions = {}): WordDocumentModel {
  const last = prepared.get(doc);
  if (last && sameContent(last.options, options)) return last.shown;
  const whole = withUsualEquations(doc);
  const showsEntries = options.entryCodes || options.hiddenText === 'shown';
  const fields = options.fieldCodes
    ? withFieldCodes(whole)
    : withTextFields(showsEntries ? withEntryMarks(whole) : whole);
  const reviewed = options.markup ? applyMarkupView(fields, options.markup) : withoutRemovedText(fields);
  const shown =
    options.hiddenText === 'shown'
      ? withHiddenTextMarked(reviewed)
      : options.hiddenText === 'printed'
        ? withHiddenTextPrinted(reviewed)
        : withoutHiddenText(reviewed);
  prepared.set(doc, { options, shown });
  return shown;
}

const prepared = new WeakMap<
  WordDocumentModel,
  { readonly options: ViewOptions; readonly shown: WordDocumentModel }
>();
