// What is asked about tables.
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { parseRange, rangeText } from '#xlsx/model/address.ts';
import type { TableState } from './table-state.ts';

/** The cells of the sheet in front that a field names. */
function cellsHere(text: string): string {
  // An equals sign in front is accepted, so “ =A1:C9 ” is read as A1:C9. Whatever the parser
  // throws becomes one message that tells what to enter.
  try {
    return rangeText(parseRange(text.trim().replace(/^=/, '')));
  } catch {
    throw new UserFacingError(tr('Enter cells of this sheet, such as A1:C9.'));
  }
}

/** Without a style, the table gets the usual one. */
export async function openCreateTable(view: SheetEditor, style?: string): Promise<void> {
  // The worker proposes the cells and whether they have headers, so the form opens only after its
  // answer.
  const list = await view.client.run('sortableList');
  // A single row, such as A1:C1, is proposed as headers whatever the worker says of it, since it
  // would otherwise be the data.
  const [range, headers] = [rangeText(list.range), list.hasHeader || list.range.top === list.range.bottom];
  const cells = {
    id: 'range',
    label: tr('Where is the data for your table?'),
    kind: 'range',
    value: range,
  } as const;
  const named = { id: 'headers', label: tr('My table has headers'), kind: 'switch', value: headers } as const;
  openForm(view, tr('Create Table'), [{ fields: [cells, named] }], async changed => {
    // Only the fields that were changed arrive here; the others keep what was proposed.
    const { range: at = range, headers: hasHeaders = headers } = changed;
    const made = { at: cellsHere(String(at)), hasHeaders: hasHeaders === true };
    // Asked before the edit, so that Cancel leaves the cells and their tie to the file as they
    // were.
    if (!(await mayPartFromFile(view, made.at))) return;
    // An empty style is sent along, as it means “None”; only an undefined one is left out.
    await view.client.edit({ op: 'create_table', ...made, ...(style !== undefined && { style }) });
  });
}

/** Cells of a table can't be filled from a file again. */
async function mayPartFromFile({ client, host }: SheetEditor, cells: string): Promise<boolean> {
  // The question names the first file, even if the cells come from several.
  const [name] = await client.run('filesBehind', cells);
  if (name === undefined) return true;
  const chosen = await host.ask({
    message: tr('These cells come from the file “{name}”.', { name }),
    detail: tr('As a table they can’t be refreshed from it any more: what you change stays.'),
    buttons: [tr('Create Table'), tr('Cancel')],
    isExpected: true,
  });
  // The answer is the position of the button in the list above, so the order of the buttons must
  // stay in step with this number.
  return chosen === 0;
}

export function openResizeTable(view: SheetEditor, { range }: TableState): void {
  const field = {
    id: 'range',
    label: tr('New range, headers included'),
    kind: 'range',
    value: range,
  } as const;
  // A range that wasn't touched sends no edit. One that can't be read throws in cellsHere before
  // anything is sent.
  openForm(view, tr('Resize Table'), [{ fields: [field] }], changed =>
    changed.range === undefined
      ? undefined
      : view.client.edit({ op: 'resize_table', range: cellsHere(String(changed.range)) }),
  );
}

export function openTableText(view: SheetEditor, { title, description }: TableState): void {
  const fields = [
    { id: 'title', label: tr('Title'), kind: 'text', value: title, optional: true },
    {
      id: 'description',
      label: tr('Description'),
      kind: 'text',
      value: description,
      optional: true,
      lines: 4,
    },
  ] as const;
  // The ids of the fields are also the names in the operation, so the changed ones can be spread
  // into it; a text that was left alone isn't sent.
  openForm(view, tr('Alternative Text'), [{ fields }], changed =>
    Object.keys(changed).length > 0 ? view.client.edit({ op: 'change_table', ...changed }) : undefined,
  );
}

export async function convertToRange(view: SheetEditor): Promise<void> {
  const chosen = await view.host.ask({
    message: tr('Do you want to convert the table to a normal range?'),
    buttons: [tr('Convert'), tr('Cancel')],
    isExpected: true,
  });
  // Only the first button converts; any other answer leaves the table alone.
  if (chosen === 0) await view.client.edit({ op: 'convert_table' });
}
