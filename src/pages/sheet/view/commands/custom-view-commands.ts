// Custom Views: kept under a name, shown again and deleted.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button } from '#pages/shared/commands/ribbon-controls.ts';
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { tr } from '#types/tr.ts';
import { type SheetNow, sheetNow } from './command-list.ts';

/**
 * Decides which of two fields applies: the name field uses it as it is, the list of known views
 * its opposite, so one of them shows at a time.
 */
const isNew = ({ what }: FormValues) => what === 'add';

/**
 * The names are fetched before the form is built, because they decide both its choices and what is
 * chosen beforehand.
 */
async function openCustomViews({ view, client }: SheetNow): Promise<void> {
  const names = await client.run('customViewNames');
  const [first = ''] = names;
  // With one view named 'Print' the form starts at 'show' and offers all three ways. With no views
  // first is '', so it starts at 'add', the only way left.
  const usual = first ? 'show' : 'add';
  const ways = [
    { value: 'show', label: tr('Show') },
    { value: 'add', label: tr('Add the present view') },
    { value: 'delete', label: tr('Delete') },
  ];
  const fields: readonly FormField[] = [
    {
      id: 'what',
      label: tr('What to do'),
      kind: 'choice',
      value: usual,
      choices: first ? ways : ways.filter(({ value }) => value === 'add'),
    },
    {
      id: 'known',
      label: tr('View'),
      kind: 'choice',
      value: first,
      choices: names.map(name => ({ value: name, label: name })),
      when: values => !isNew(values),
    },
    { id: 'name', label: tr('Name'), kind: 'text', value: '', when: isNew },
  ];
  // The defaults stand in for values that the form doesn't give. Adding takes the typed name, the
  // other two the chosen one; whatever is neither 'add' nor 'delete' shows the view.
  openForm(view, tr('Custom Views'), [{ fields }], ({ what = usual, known = first, name = '' }) => {
    if (what === 'add') return client.edit({ op: 'add_custom_view', name: String(name) });
    const op = what === 'delete' ? 'delete_custom_view' : 'show_custom_view';
    return client.edit({ op, name: String(known) });
  });
}

export const customViewCommands = commandTable(
  sheetNow,
  [{ id: 'view.custom', label: tr('Custom Views…'), icon: 'ContentView', run: openCustomViews }],
  {
    ribbon: {
      view: [
        { label: tr('Workbook Views'), controls: [button('view.custom', true), button('window.hide', true)] },
      ],
    },
  },
);
