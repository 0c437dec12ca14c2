// Value Field Settings: how a value is summed up, what it is set against, and how it looks.
import { choicesOf, type FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { usualNumberFormats } from '#pages/sheet/view/dialogs/number-formats.ts';
import { tr } from '#types/tr.ts';
import { type Arrangement, valuesName } from '#xlsx/edit/pivots/report/arrange.ts';
import { type ArrangedValue, besideItems } from '#xlsx/edit/pivots/report/write-values.ts';
import { comparedAs, comparedToItem } from '#xlsx/pivots/layout/show-as.ts';
import type { SummaryKind } from '#xlsx/pivots/model/definition.ts';
import { summaries } from './summaries.ts';

/**
 * Lets somebody change one value of a PivotTable in a form with two tabs, then sends the whole
 * arrangement back with just that value replaced. `openValueSettings` fills the form from the
 * value, `baseFields` adds the questions on what to compare with, and `pickedValue` turns the
 * answers into properties. The answers are read as changes: a missing key means that a question
 * was left as it was. These ids are what the form stores as `showAs`, and they have to match those
 * in `comparedAs` and `comparedToItem`, which decide about the base.
 */
const waysToShow = [
  ['normal', tr('No calculation')],
  ['percentOfTotal', tr('% of grand total')],
  ['percentOfCol', tr('% of column total')],
  ['percentOfRow', tr('% of row total')],
  ['percent', tr('% of')],
  ['percentOfParentRow', tr('% of parent row total')],
  ['percentOfParentCol', tr('% of parent column total')],
  ['percentOfParent', tr('% of parent total')],
  ['difference', tr('Difference from')],
  ['percentDiff', tr('% difference from')],
  ['runTotal', tr('Running total in')],
  ['percentOfRunningTotal', tr('% running total in')],
  ['rankAscending', tr('Rank smallest to largest')],
  ['rankDescending', tr('Rank largest to smallest')],
  ['index', tr('Index')],
] as const;

/** `at` is the value's place among those of the report. */
export async function openValueSettings(
  view: SheetEditor,
  arrangement: Arrangement,
  at: number,
): Promise<void> {
  // A place outside the list finds no value, and then no dialog opens.
  const value = arrangement.values[at];
  if (!value) return;
  const { name = '', summary = 'sum', showAs = 'normal' } = value;
  const tabs = [
    {
      label: tr('Summarize Values By'),
      groups: [
        {
          fields: [
            { id: 'source', label: tr('Source'), kind: 'fact', value: value.field, isWide: true },
            { id: 'name', label: tr('Custom name'), kind: 'text', value: name, isWide: true },
            {
              id: 'summary',
              label: tr('Summarize value field by'),
              kind: 'choice',
              value: summary,
              choices: choicesOf(summaries),
            },
            {
              id: 'numberFormat',
              label: tr('Number format'),
              kind: 'choice',
              value: '',
              choices: [
                { value: '', label: tr('As it is') },
                ...usualNumberFormats.map(({ code, label }) => ({ value: code, label })),
              ],
            },
          ] as const,
        },
      ],
    },
    {
      label: tr('Show Values As'),
      groups: [
        {
          fields: [
            {
              id: 'showAs',
              label: tr('Show values as'),
              kind: 'choice',
              value: showAs,
              choices: choicesOf(waysToShow),
              isWide: true,
            } as const,
            ...(await baseFields(view, arrangement, value)),
          ],
        },
      ],
    },
  ];
  openForm(view, tr('Value Field Settings'), tabs, changed => {
    const { name: _, ...unnamed } = value;
    // Another way to sum up brings its usual name, unless somebody chose one.
    const kept = changed.summary === undefined || changed.name !== undefined ? value : unnamed;
    // The picked properties come last and so win over the kept ones. The proposed base field is
    // filled in first because a proposal that somebody accepts untouched is not among the changes:
    // with Region as the outermost field, choosing only "Difference from" still stores Region as
    // base field and the previous item as base item.
    const next = { ...kept, ...pickedValue({ ...value, baseField: usualBase(arrangement, value) }, changed) };
    return view.client.run('editPivot', {
      op: 'arrange_pivot',
      ...arrangement,
      values: arrangement.values.with(at, next),
    });
  });
}

/** What the dialog proposes: the outermost field that shows. */
const usualBase = ({ rows, columns }: Arrangement, { baseField }: ArrangedValue): string =>
  baseField ?? [...rows, ...columns].find(each => each !== valuesName) ?? '';

/** Each field has items of its own, and so a list of its own. */
const itemsId = (field: string) => `items:${field}`;

/**
 * Gives one choice of the base field and, for each field on rows and columns, a hidden or shown
 * choice of its items. With Region and Year that makes three form fields.
 */
async function baseFields(
  view: SheetEditor,
  { rows, columns }: Arrangement,
  value: ArrangedValue,
): Promise<readonly FormField[]> {
  const names = [...rows, ...columns].filter(each => each !== valuesName);
  // Without a field on either axis there is nothing to compare with, so the tab keeps only its
  // first question.
  if (names.length === 0) return [];
  // The lists are fetched together and keep the order of `names`, so `lists[at]` belongs to the
  // field at `at`. If one request fails, the form doesn't open.
  const lists = await Promise.all(names.map(field => view.client.run('pivotItems', field)));
  // `usualBase` reads only rows and columns, so the other two parts can stay empty.
  const usual = usualBase({ rows, columns, filters: [], values: [] }, value);
  const isCompared = (ways: readonly string[], form: Readonly<Record<string, unknown>>) =>
    ways.includes(String(form.showAs));
  return [
    {
      id: 'baseField',
      label: tr('Base field'),
      kind: 'choice',
      value: usual,
      choices: names.map(each => ({ value: each, label: each })),
      when: form => isCompared(comparedAs, form),
    },
    ...names.map(
      (field, at): FormField => ({
        id: itemsId(field),
        label: tr('Base item'),
        kind: 'choice',
        value: besideItems.previous,
        choices: [
          { value: besideItems.previous, label: tr('(previous)') },
          { value: besideItems.next, label: tr('(next)') },
          ...lists[at]!.map(({ label }) => ({ value: label, label })),
        ],
        // Follows the base field chosen in the form at that moment: with Year chosen, the list of
        // Year shows and that of Region hides.
        when: form => isCompared(comparedToItem, form) && form.baseField === field,
      }),
    ),
  ];
}

/**
 * Properties that weren't answered are left out instead of set to undefined, since the caller
 * spreads the result over the old value and undefined would wipe out what is there. An empty
 * number format is left out too and so keeps the present one.
 */
function pickedValue(
  value: ArrangedValue,
  changed: Readonly<Record<string, string | number | boolean>>,
): Partial<ArrangedValue> {
  const { name, summary, showAs = value.showAs ?? 'normal', numberFormat, baseField } = changed;
  const field = baseField ?? value.baseField;
  // Somebody may pick an item of Region and then switch to Year, so that changes for both lists
  // arrive. Only the list of the field that counts in the end is read.
  const item = Object.entries(changed).find(([id]) => id === itemsId(String(field)))?.[1];
  // The form starts every item list at "(previous)", whatever is stored. So a base item is written
  // only if the way to show, the field or the item changed: a value compared with East keeps East
  // when just its name is edited, while a new base field without a chosen item goes back to the
  // previous one.
  const isNew = changed.showAs !== undefined || baseField !== undefined || item !== undefined;
  return {
    showAs: String(showAs),
    ...(name !== undefined && { name: String(name) }),
    ...(summary !== undefined && { summary: summary as SummaryKind }),
    ...(numberFormat && { numberFormat: String(numberFormat) }),
    ...(comparedAs.includes(String(showAs)) && field && { baseField: String(field) }),
    ...(comparedToItem.includes(String(showAs)) &&
      isNew && { baseItem: String(item ?? besideItems.previous) }),
  };
}
