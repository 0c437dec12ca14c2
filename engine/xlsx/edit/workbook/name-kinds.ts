// The edits of defined names.
import { optional, optionalString, requireBoolean, requireString } from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import type { EditPlace } from '#xlsx/edit/records/record-place.ts';
import type { DefinedName, Workbook } from '#xlsx/model/workbook.ts';
import { changeName, defineName, deleteName } from './names.ts';

/**
 * Turns edit requests about defined names into calls of `defineName`, `changeName` and
 * `deleteName`. A request says which name it means by its text and by whether it belongs to the
 * sheet of the edit's place; changing and deleting first look that name up in the editor's current
 * book and fail with a message to the user if it isn't there.
 */
interface NameKey {
  readonly name: string;
  /** It belongs to the sheet alone, and not to the whole workbook. */
  readonly ofSheet?: boolean;
}

const key = { name: requireString, ofSheet: optional(requireBoolean) };
/**
 * For a name of the whole workbook the result has no `sheet` at all, so spreading it into the
 * arguments of `defineName` adds nothing.
 */
const homeOf = ({ sheet }: EditPlace, { ofSheet }: NameKey) => (ofSheet ? { sheet: sheet.id } : {});

function nameOf({ names }: Workbook, place: EditPlace, wanted: NameKey): DefinedName {
  const { sheet } = { sheet: undefined, ...homeOf(place, wanted) };
  // Both must match: without `ofSheet` the wanted sheet is undefined, so a sheet's own “Rate”
  // isn't found in place of the workbook's. The text is compared exactly, capitals included.
  const found = names.find(each => each.sheet === sheet && each.name === wanted.name);
  if (found) return found;
  throw new UserFacingError(tr('There is no name “{name}”.', { name: wanted.name }));
}

export const nameKinds = {
  define_name: kind<NameKey & { readonly refersTo: string; readonly comment?: string }>({
    fields: { ...key, refersTo: requireString, comment: optionalString },
    step: () => tr('Define Name'),
    run: (editor, place, { name, refersTo, comment, ofSheet }) =>
      defineName(editor, { name, refersTo, comment, ...homeOf(place, { name, ofSheet }) }),
    help: 'Names cells or a formula, such as "=Sales!$B$2:$B$9".',
    anywhere: always,
  }),
  change_name: kind<NameKey & { readonly to: string; readonly refersTo: string; readonly comment?: string }>({
    fields: { ...key, to: requireString, refersTo: requireString, comment: optionalString },
    step: () => tr('Edit Name'),
    // What is left in `old` after the new values are taken out is the key, `name` and `ofSheet`,
    // by which the present name is found; `to` becomes its new text.
    run: (editor, place, { to, refersTo, comment, ...old }) =>
      changeName(editor, nameOf(editor.book, place, old), { name: to, refersTo, comment }),
    anywhere: always,
    help: 'Gives a defined name another text, or has it mean other cells.',
  }),
  delete_name: kind<NameKey>({
    fields: key,
    step: () => tr('Delete Name'),
    run: (editor, place, old) => deleteName(editor, nameOf(editor.book, place, old)),
    help: 'Takes a defined name away.',
    anywhere: always,
  }),
};
