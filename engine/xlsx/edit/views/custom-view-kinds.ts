// The edits of custom views, which are meant by their names.
import { requireString } from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { addCustomView, customViews, deleteCustomView, showCustomView } from './custom-views.ts';

interface Named {
  readonly name: string;
}

/**
 * Shared by all three kinds, as a name is their whole input.
 */
const fields = { name: requireString };

/**
 * The name must match exactly, case included, and the first match counts. An unknown name ends in
 * a message for the user before any view is shown or deleted.
 */
function idOf(book: Workbook, wanted: string): string {
  const found = customViews(book).find(({ name }) => name === wanted);
  if (!found) throw new UserFacingError(tr('There is no view “{name}”.', { name: wanted }));
  return found.id;
}

export const customViewKinds = {
  add_custom_view: kind<Named>({
    fields,
    // A function, so that the text is translated when it is asked for and not when the module
    // loads.
    step: () => tr('Add Custom View'),
    anywhere: always,
    // Passes the name itself, as a new view has no id to look up yet.
    run: (editor, _place, { name }) => addCustomView(editor, name),
    help: 'Keeps hidden rows and columns, selections and print settings of all sheets under a name.',
  }),
  show_custom_view: kind<Named>({
    fields,
    step: () => tr('Show Custom View'),
    anywhere: always,
    // Looks the id up in the editor's present book, so views added by earlier edits are found as
    // well.
    run: (editor, _place, { name }) => showCustomView(editor, idOf(editor.book, name)),
    help: 'Shows a kept view of the workbook: its hidden rows and columns, filters and print settings.',
  }),
  delete_custom_view: kind<Named>({
    fields,
    step: () => tr('Delete Custom View'),
    anywhere: always,
    run: (editor, _place, { name }) => deleteCustomView(editor, idOf(editor.book, name)),
    help: 'Deletes a kept view.',
  }),
};
