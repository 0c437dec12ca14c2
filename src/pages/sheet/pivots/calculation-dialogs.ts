// Fields and items that a PivotTable calculates: made, changed and deleted in one dialog each.
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { PivotState } from './pivot-state.ts';

/**
 * The name also serves as the key: the choice, the formula's field and the edits all find an entry
 * by it.
 */
interface Calculated {
  readonly name: string;
  readonly formula: string;
}

/** The chosen one's formula stands in a field of its own, since each has another one. */
const formulaId = (name: string) => `formula:${name}`;

/**
 * Builds one form for making and changing. The empty choice stands for a new entry, and each
 * formula field shows only while its own entry is chosen. With nothing known yet there is no
 * choice to make, so `which` is missing and counts as empty.
 */
function calculatedFields(
  known: readonly Calculated[],
  newName: string,
  hint: FormField,
  more: readonly FormField[] = [],
): readonly FormField[] {
  const choices = [
    { value: '', label: tr('New…') },
    ...known.map(({ name }) => ({ value: name, label: name })),
  ];
  // Shows one equals sign whether or not the stored formula has it: A*2 and =A*2 both appear as
  // =A*2. A new entry starts with the sign alone.
  const formula = ({ name, formula: written }: Calculated): FormField => ({
    id: formulaId(name),
    label: tr('Formula'),
    kind: 'text',
    value: written === '' ? '=' : `=${written.replace(/^=/, '')}`,
    isWide: true,
    when: form => (form.which ?? '') === name,
  });
  return [
    ...(known.length > 0
      ? [{ id: 'which', label: tr('Change'), kind: 'choice', value: '', choices, isWide: true } as const]
      : []),
    {
      id: 'name',
      label: tr('Name'),
      kind: 'text',
      value: newName,
      isWide: true,
      // Only a new entry can be named; known ones keep their name here.
      when: form => !form.which,
    },
    formula({ name: '', formula: '' }),
    ...known.map(formula),
    ...more,
    hint,
  ];
}

/** What the form says of the chosen one; nothing where nobody changed its formula. */
function written(changed: FormValues, newName: string): Calculated | undefined {
  const which = String(changed.which ?? '');
  const formula = changed[formulaId(which)];
  // A known entry with an untouched formula yields nothing, so that no needless edit is sent. A
  // new one goes on, with the proposed name and an empty formula where nothing was typed.
  if (which !== '' && formula === undefined) return undefined;
  return { name: which || String(changed.name ?? newName), formula: String(formula ?? '') };
}

const deleting = (remove: (name: string) => Promise<void>) => ({
  label: tr('Delete'),
  run: ({ which }: FormValues) => {
    // The empty choice means a new entry, so there is nothing to delete yet.
    if (!which) throw new UserFacingError(tr('Choose what to delete first.'));
    return remove(String(which));
  },
});

/**
 * The proposed name counts on from the known fields: with two of them it is number 3.
 */
export async function openCalculatedField(view: SheetEditor, { fields }: PivotState): Promise<void> {
  const { fields: known } = await view.client.run('pivotCalculations');
  const newName = tr('Field{number}', { number: known.length + 1 });
  const names = fields.map(({ name }) => name).join(', ');
  const hint = { id: 'names', label: tr('Fields'), kind: 'fact', value: names, isWide: true } as const;
  // The same edit serves for deleting, with null in place of a formula.
  const edit = (name: string, formula: string | null) =>
    view.client.run('editPivot', { op: 'calculate_pivot', name, formula });
  openForm(
    view,
    tr('Calculated Field'),
    [{ fields: calculatedFields(known, newName, hint) }],
    changed => {
      const next = written(changed, newName);
      // Without a change this gives undefined and sends nothing.
      return next && edit(next.name, next.formula);
    },
    known.length > 0 ? deleting(name => edit(name, null)) : undefined,
  );
}

/**
 * Calculated items of every field are fetched, though only those of `field` can be chosen, because
 * the solve order runs through all of them together.
 */
export async function openCalculatedItem(view: SheetEditor, field: string): Promise<void> {
  const [{ items }, listed] = await Promise.all([
    view.client.run('pivotCalculations'),
    view.client.run('pivotItems', field),
  ]);
  const known = items.filter(each => each.field === field);
  const newName = tr('Formula{number}', { number: items.length + 1 });
  const names = listed.map(({ label }) => label).join(', ');
  const hint = { id: 'names', label: tr('Items'), kind: 'fact', value: names, isWide: true } as const;
  // One order field for each known item, counted from 1 across all fields: the third item overall
  // shows 3, even if it is the first of its own field.
  const order = known.map(
    ({ name }): FormField => ({
      id: `order:${name}`,
      label: tr('Solve order'),
      kind: 'number',
      value: items.findIndex(each => each.field === field && each.name === name) + 1,
      least: 1,
      most: items.length,
      when: form => form.which === name,
    }),
  );
  const edit = (name: string, formula: string | null) =>
    view.client.run('editPivot', { op: 'calculate_pivot_item', field, name, formula });
  openForm(
    view,
    tr('Calculated Item ({field})', { field }),
    [{ fields: calculatedFields(known, newName, hint, order) }],
    async changed => {
      const next = written(changed, newName);
      // Awaited so that the formula is dealt with before the order; both may have changed in one
      // go.
      if (next) await edit(next.name, next.formula);
      const which = String(changed.which ?? '');
      // A new item has no order field, so `to` is undefined for it and nothing is moved.
      const to = changed[`order:${which}`];
      // Places in the edit count from 0, so an order of 3 is sent as 2.
      const from = items.findIndex(each => each.field === field && each.name === which);
      if (to !== undefined)
        await view.client.run('editPivot', { op: 'order_pivot_items', from, to: Number(to) - 1 });
    },
    known.length > 0 ? deleting(name => edit(name, null)) : undefined,
  );
}
