// PivotTable Options: everything that holds for a PivotTable as a whole.
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { StoredOptions } from '#xlsx/edit/pivots/report/stored-options.ts';
import type { PivotState } from './pivot-state.ts';

/**
 * Two sorts of settings share this form: name and grand totals come from `pivot`, the rest from
 * the stored options. They are told apart again when the form is accepted and go out as separate
 * records.
 */
export async function openPivotOptions(view: SheetEditor, pivot: PivotState): Promise<void> {
  const options = await view.client.run('pivotOptions');
  // There are no options when the active cell lies in no PivotTable, and then no form opens.
  if (!options) return;
  // The id is at once the key read from the options and the key written to the record, so it must
  // be spelled as in `StoredOptions`. An option that is missing shows as off.
  const flag = (id: keyof StoredOptions, label: string): FormField => ({
    id,
    label,
    kind: 'switch',
    value: options[id] === true,
  });
  /** A switch, and what is written instead where it is on. */
  const replaced = (id: 'emptyCells' | 'errorValues', label: string): readonly FormField[] => [
    { id: `${id}On`, label, kind: 'switch', value: options[id] !== null },
    {
      id,
      label: tr('Show'),
      kind: 'text',
      value: options[id] ?? '',
      optional: true,
      // The switch stands for null or not null, since an empty string is a setting of its own:
      // replace, but with nothing. The text is asked for while the switch is on, and its id
      // without `On` is the real option.
      when: form => form[`${id}On`] === true,
    },
  ];
  // Ids that are not keys of the stored options are `name`, `totalRow`, `totalColumn` and the two
  // switches ending in `On`; the handler below has to take out each of them. Choices carry
  // strings, which is why `reportFilterOverThenDown` is turned into text here and back into a
  // boolean there.
  const tabs = [
    {
      label: tr('Layout'),
      groups: [
        {
          fields: [
            { id: 'name', label: tr('Name'), kind: 'text', value: pivot.name, isWide: true },
            flag('mergeLabels', tr('Merge and center cells with labels')),
            {
              id: 'indent',
              label: tr('Indent of inner labels'),
              kind: 'number',
              value: options.indent,
              least: 1,
              most: 127,
            },
            {
              id: 'reportFilterOverThenDown',
              label: tr('Report filters run'),
              kind: 'choice',
              value: String(options.reportFilterOverThenDown),
              choices: [
                { value: 'false', label: tr('Down, then over') },
                { value: 'true', label: tr('Over, then down') },
              ],
            },
            {
              id: 'reportFilterColumns',
              label: tr('Report filters in each column (0: all)'),
              kind: 'number',
              value: options.reportFilterColumns,
              most: 255,
            },
          ] as const,
        },
        {
          label: tr('Format'),
          fields: [
            ...replaced('errorValues', tr('For error values')),
            ...replaced('emptyCells', tr('For empty cells')),
            flag('autofitColumns', tr('Autofit column widths on update')),
            flag('preserveFormatting', tr('Preserve cell formatting on update')),
          ],
        },
      ],
    },
    {
      label: tr('Totals & Filters'),
      groups: [
        {
          fields: [
            {
              id: 'totalColumn',
              label: tr('Show grand totals for rows'),
              kind: 'switch',
              value: pivot.totalColumn,
            },
            {
              id: 'totalRow',
              label: tr('Show grand totals for columns'),
              kind: 'switch',
              value: pivot.totalRow,
            },
            flag('multipleFilters', tr('Allow multiple filters per field')),
            flag('customLists', tr('Use custom lists when sorting')),
          ] as const,
        },
      ],
    },
    {
      label: tr('Display'),
      groups: [
        {
          fields: [
            flag('expandButtons', tr('Show expand/collapse buttons')),
            flag('contextualTooltips', tr('Show contextual tooltips')),
            flag('fieldCaptions', tr('Display field captions and filter drop downs')),
            flag('classicLayout', tr('Classic PivotTable layout')),
          ],
        },
      ],
    },
    {
      label: tr('Print & Data'),
      groups: [
        {
          label: tr('Print'),
          fields: [
            flag('printExpandButtons', tr('Print expand/collapse buttons')),
            flag('repeatRowLabels', tr('Repeat row labels on each printed page')),
            flag('printTitles', tr('Set print titles')),
          ],
        },
        {
          label: tr('Data'),
          fields: [
            flag('saveSourceData', tr('Save source data with file')),
            flag('enableShowDetails', tr('Enable show details')),
            flag('refreshOnOpen', tr('Refresh data when opening the file')),
          ],
        },
      ],
    },
  ];
  // Receives just what was changed, and keeps it that way: an option nobody touched must not be
  // written.
  openForm(view, tr('PivotTable Options'), tabs, async changed => {
    // What is left in `stored` is named like the options themselves and can go into the record
    // almost as it is.
    const { name, totalRow, totalColumn, emptyCellsOn, errorValuesOn, ...stored } = changed;
    // Each part is tested against undefined and not for truth, because false is a real answer:
    // totals switched off must be sent as false.
    const report = {
      ...(name !== undefined && { name: String(name) }),
      ...(totalRow !== undefined && { totalRow: totalRow === true }),
      ...(totalColumn !== undefined && { totalColumn: totalColumn === true }),
    };
    // Arrives as the text "true" or "false". Both are truthy, so it is compared below instead of
    // being cast.
    const { reportFilterOverThenDown: over } = stored;
    // The later spreads win over `stored`, which settles text and switch together. With "n/a"
    // typed and the switch then turned off, null replaces the text. Turned on without typing, the
    // option becomes an empty string. If the switch was on before and just the text changed,
    // neither spread applies and the text in `stored` stands.
    const next = {
      ...stored,
      ...(over !== undefined && { reportFilterOverThenDown: over === 'true' }),
      ...(emptyCellsOn === true && { emptyCells: String(stored.emptyCells ?? '') }),
      ...(emptyCellsOn === false && { emptyCells: null }),
      ...(errorValuesOn === true && { errorValues: String(stored.errorValues ?? '') }),
      ...(errorValuesOn === false && { errorValues: null }),
    };
    // Awaited, so that the second edit starts from a finished first one. If this one fails, the
    // options are not sent.
    if (Object.keys(report).length > 0) await view.client.run('editPivot', { op: 'change_pivot', ...report });
    // Skipped when nothing is left, so accepting an untouched form makes no edit.
    if (Object.keys(next).length > 0) await view.client.run('editPivot', { op: 'option_pivot', ...next });
  });
}
