// Stored fields: texts that programs bring up to date, with what they showed last.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { dateFieldText, isDateField } from '#formats/dates/date-field-text.ts';

/** Without its text and look. */
export const newField = (type: string): LosslessNode => create('a:fld', { id: newGuid(), type });

/** Has a date field say today's date in the language of its text; other fields stay as they are. */
export function dateInItsLanguage(field: LosslessNode): void {
  const type = attribute(field, 'type')?.toLowerCase();
  if (type === undefined || !isDateField(type)) return;
  const text = dateFieldText(type, attribute(first(field, 'rPr'), 'lang'), new Date());
  setChild(field, create('a:t', {}, [escapeText(text)]));
}
