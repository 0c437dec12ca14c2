// Fills in what a form asks for: fields of older forms and content controls alike.
import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { OrderedSelection } from '#docx/edit/document/positions.ts';
import { withResult } from '#docx/edit/references/fields/write-result.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { recalculate } from './calculation.ts';
import { setControlValue } from './control-values.ts';
import { controlIn } from './controls.ts';
import { cutTo } from './fill-text.ts';
import { EMPTY_RESULT, type FormField, formData, formFields, type PlacedFormField } from './form-fields.ts';
import { settledText } from './typed-results.ts';

/** The form field whose result holds a selection, or the first one in it. */
export function formFieldAt(
  { paragraphs }: Pick<WordEditingDocument, 'paragraphs'>,
  { start, end }: OrderedSelection,
): PlacedFormField | undefined {
  if (start.paragraph !== end.paragraph) return undefined;
  const fields = formFields(paragraphs[start.paragraph]!.node);
  const field =
    fields.find(each => each.start <= start.offset && end.offset <= each.end) ??
    fields.find(each => each.start >= start.offset && each.end <= end.offset);
  return field && { ...field, paragraph: start.paragraph };
}

/** One of the fields of the paragraph with the selection; the only one there where none is named. */
function chosenField(
  { paragraphs }: WordEditingDocument,
  { start, end }: OrderedSelection,
  place: number | undefined,
): PlacedFormField | undefined {
  const { paragraph } = start;
  const fields = formFields(paragraphs[paragraph]!.node);
  if (place !== undefined) {
    const field = fields[place];
    if (!field) throw new Error(`Paragraph ${paragraph} has ${fields.length} form fields, counted from 0.`);
    return { ...field, paragraph };
  }
  const chosen = fields.filter(each => each.start >= start.offset && each.end <= end.offset);
  if (chosen.length > 1 && end.paragraph === paragraph)
    throw new Error(`Paragraph ${paragraph} has several form fields: name one by its number, as “field”.`);
  return formFieldAt({ paragraphs }, { start, end });
}

/**
 * Gives the field or control at the selection a value: a text, a date as `yyyy-MM-dd`, the name of a choice, or whether a
 * box is ticked. Text fields take it as if it had been typed and the field left. `place` is the number of a form field in
 * the paragraph.
 */
export const fillIn =
  (value: string | boolean, place?: number): WordCommand =>
  edit => {
    const field = chosenField(edit.document, edit.range, place);
    const control = field ? undefined : controlIn(edit.document, edit.range);
    const room = field?.kind === 'text' ? field.maxLength : 0;
    if (field) writeField(edit, field, room > 0 ? cutTo(String(value), room) : value);
    else if (control) setControlValue(edit, control, value);
    else throw new UserFacingError(tr('There is no form field here.'));
    return undefined;
  };

/** A field that writes in its own format what was typed, once it is left: a form's own, or a date. */
export function formattedFieldAt(
  document: WordEditingDocument,
  range: OrderedSelection,
): { readonly paragraph: number; readonly start: number } | undefined {
  const field = formFieldAt(document, range);
  const control = field ? undefined : controlIn(document, range);
  return field ?? (control?.info.kind === 'date' ? control : undefined);
}

/** A text or date that is left shows its value in the field's own format; what can't be one is told. */
export const leaveField: WordCommand = edit => {
  const field = formFieldAt(edit.document, edit.range);
  if (field?.kind === 'text' && field.enabled) writeField(edit, field, field.shown);
  const control = field ? undefined : controlIn(edit.document, edit.range);
  if (control?.info.kind === 'date' && control.info.date) setControlValue(edit, control, control.info.date);
  return undefined;
};

function writeField(edit: WordEdit, field: PlacedFormField, value: string | boolean): void {
  if (!field.enabled)
    throw new UserFacingError(tr('This field can’t be filled in. Change its properties first.'));
  const change = changeOf(field, value, edit);
  if (change) {
    const node = edit.paragraph(field.paragraph);
    const items = flattenInline(node);
    items[field.item] = change(items[field.item]!);
    rebuildInline(node, items, edit.nextId);
  }
  if (field.calcOnExit) recalculate(edit);
}

type Change = (item: InlineItem) => InlineItem;

function changeOf(field: FormField, value: string | boolean, edit: WordEdit): Change | undefined {
  const { prefix, document } = edit;
  const { textType: type, format, shown, checked, entries, selected } = field;
  if (field.kind === 'text') {
    const { defaultLanguage: language, decimalSymbol: decimal } = document.model;
    const typed = { text: String(value), type, format };
    const text = settledText(typed, new Date(), { decimal, ...(language && { language }) });
    const written = text === '' ? EMPTY_RESULT : text;
    return written === shown ? undefined : item => withResult(item, written, prefix);
  }
  if (field.kind === 'checkbox') {
    const isTicked = value === true || value === 'true';
    return isTicked === checked ? undefined : item => withSetting(item, 'checked', Number(isTicked), prefix);
  }
  const chosen = entries.indexOf(String(value));
  if (chosen < 0) throw new UserFacingError(tr('Choose one of the list.'));
  if (chosen === selected) return undefined;
  return item => {
    const set = withSetting(item, 'result', chosen, prefix);
    return shown === '' ? set : withResult(set, entries[chosen]!, prefix);
  };
}

/** `item` is the edit's own: its settings may be written in their place. */
function withSetting(item: InlineItem, name: string, value: number, prefix: string): InlineItem {
  const own = elements(formData(item)!).find(each => /^(?:checkBox|ddList)$/.test(localName(each)))!;
  setChild(own, create(`${prefix}:${name}`, { [`${prefix}:val`]: value }));
  return item;
}

/** Lists whose shown entry was changed by other means, such as a rejected change, note it as the chosen one. */
export function matchLists(paragraph: LosslessNode, prefix: string): void {
  if (walkShared(paragraph, 'ddList').length === 0) return;
  for (const item of flattenInline(paragraph)) {
    const list = first(formData(item), 'ddList');
    const at = list
      ? elements(list, 'listEntry').findIndex(each => attribute(each, 'val') === item.text)
      : -1;
    if (at >= 0 && at !== (Number(attribute(first(list, 'result'), 'val')) || 0))
      withSetting(item, 'result', at, prefix);
  }
}
