// Asks which columns of a list hold the parts of an address. Those that nobody names are found by what they are called.
import type { AddressColumns, AddressPart } from '#docx/edit/merge/address-parts.ts';
import { columnFor } from '#docx/edit/merge/recipients.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';

/**
 * Builds a form with one choice for each part of an address and hands the answers to the view's
 * merge. The keys here serve both as ids of the form's fields and as keys of the saved match, and
 * their order is the order in the form.
 */
const parts: Readonly<Record<AddressPart, string>> = {
  TITLE: tr('Courtesy Title'),
  FIRST: tr('First Name'),
  MIDDLE: tr('Middle Name'),
  LAST: tr('Last Name'),
  SUFFIX: tr('Suffix'),
  NICK: tr('Nickname'),
  COMPANY: tr('Company'),
  STREET1: tr('Address 1'),
  STREET2: tr('Address 2'),
  CITY: tr('City'),
  STATE: tr('State'),
  POSTAL: tr('Postal Code'),
  COUNTRY: tr('Country or Region'),
};

export async function openMatch(view: WordRooms): Promise<void> {
  const { fields: columns, columns: chosen = {} } = await view.merge.needList();
  const listed = columns.map(column => ({ value: column, label: column }));
  const fields = Object.entries(parts).map(([id, label]): FormField => {
    const part = id as AddressPart;
    const found = columnFor(part, columns);
    // The empty choice tells what happens without a decision: the column found by its name, or
    // none.
    const usual = found ? tr('{column} (found by its name)', { column: found }) : tr('(not there)');
    const choices = [{ value: '', label: usual }, ...listed];
    return { id, label, kind: 'choice', value: chosen[part] ?? '', choices };
  });
  openForm(view, tr('Match Fields'), [{ fields }], changed => {
    // Answers go over earlier choices, and empty ones are dropped: { CITY: 'Town' } changed to {
    // CITY: '' } leaves no entry for CITY.
    const all = Object.entries({ ...chosen, ...changed }).filter(([, column]) => column !== '');
    view.merge.match(Object.fromEntries(all) as AddressColumns);
  });
}
