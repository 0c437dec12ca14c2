// What is asked about PivotTables: where they take their data from, which items count, and how values are summed up.
import { Checkbox, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { ListedItem } from '#xlsx/edit/pivots/fields/change-items.ts';
import { rangeText } from '#xlsx/model/address.ts';

/** With a chart of it, where one is asked for. */
export async function openInsertPivot(view: SheetEditor, hasChart = false): Promise<void> {
  const { client, panes, sheet } = view;
  // Fetched before the form opens, since its range is the first proposal for the source where the
  // sheet state names no table.
  const list = await client.run('sortableList');
  const source = sheet?.table?.name ?? rangeText(list.range);
  openForm(
    view,
    tr('PivotTable from Table or Range'),
    [
      {
        fields: [
          { id: 'source', label: tr('Table or range'), kind: 'range', value: source, isWide: true },
          {
            id: 'where',
            label: tr('Where the PivotTable goes'),
            kind: 'choice',
            value: 'new',
            choices: [
              { value: 'new', label: tr('New worksheet') },
              { value: 'here', label: tr('Existing worksheet') },
            ],
          },
          {
            id: 'place',
            label: tr('Location'),
            kind: 'range',
            value: '',
            // Tied to the choice above: the location matters only for an existing worksheet, and
            // the handler below ignores it otherwise.
            when: ({ where }) => where === 'here',
          },
        ],
      },
    ],
    async changed => {
      // A source missing from the answers means the proposed one.
      const from = String(changed.source ?? source);
      // Undefined stands for a new worksheet. An existing one without a location gives an empty
      // text instead, so the two cases stay apart.
      const place = changed.where === 'here' ? String(changed.place ?? '') : undefined;
      // The first try doesn't allow replacing. Only if it gives nothing is the user asked, and
      // only after a yes is it tried again with true. A no, or a second failure, leaves isThere
      // false.
      const isThere =
        (await client.run('insertPivot', from, place)) ||
        ((await view.mayReplace()) && (await client.run('insertPivot', from, place, true)));
      if (!isThere) return;
      // The PivotTable has to be there before its chart, so this waits for the insertion above.
      if (hasChart) await view.charts.host.insert('column');
      panes.show('pivot');
    },
  );
}

export async function openItemFilter(view: SheetEditor, field: string): Promise<void> {
  // The items are read first because ItemFilter takes its ticks from them when it is first drawn.
  const items = await view.client.run('pivotItems', field);
  view.openDialog(() => <ItemFilter view={view} field={field} items={items} />);
}

/** More than anybody reads would only make the dialog slow. */
const mostShown = 1000;

/**
 * Case and outer spaces don't count, and an empty text finds every item.
 */
const itemsNamed = (items: readonly ListedItem[], text: string) =>
  items.filter(({ label }) => label.toLowerCase().includes(text.trim().toLowerCase()));

function ItemFilter({
  view,
  field,
  items,
}: {
  readonly view: SheetEditor;
  readonly field: string;
  readonly items: readonly ListedItem[];
}) {
  // A function, so that React calls it for the first state only, and so that search can go back to
  // the same ticks later.
  const before = () => new Set(items.filter(({ isShown }) => isShown).map(({ label }) => label));
  const [shown, setShown] = useState<ReadonlySet<string>>(before);
  const [wanted, setWanted] = useState('');
  const found = itemsNamed(items, wanted);
  // What a search found is all that is wanted, as in the filters of lists.
  const search = (text: string) => {
    setWanted(text);
    // Clearing the search goes back to the ticks the report came with, so those changed by hand
    // since then are lost. The new text is passed on directly because wanted still holds the old
    // one during this call.
    setShown(text.trim() === '' ? before() : new Set(itemsNamed(items, text).map(({ label }) => label)));
  };
  // Counted against all items, not those found. Of 5 items, 2 found and ticked are sent as a list
  // of 2, while 5 ticked send null.
  const isAll = shown.size === items.length;
  // The set is built anew from items, which gives React a new object and keeps the labels in the
  // order of the items.
  const toggle = (label: string, on: boolean) =>
    setShown(new Set(items.map(each => each.label).filter(each => (each === label ? on : shown.has(each)))));
  // With nothing ticked the dialog isn't valid. The box for all compares with what was found: 3 of
  // 3 gives a tick, 1 of 3 the mixed state. It also ticks found items beyond the thousand that are
  // drawn.
  return (
    <AskedDialog
      view={view}
      title={tr('Filter {field}', { field })}
      width={360}
      valid={shown.size > 0}
      agree={() =>
        view.client.run('editPivot', { op: 'filter_pivot', field, items: isAll ? null : [...shown] })
      }
    >
      <Input
        type="search"
        placeholder={tr('Search')}
        aria-label={tr('Search')}
        value={wanted}
        onChange={(_, { value }) => search(value)}
      />
      <div className="column-list">
        <Checkbox
          label={tr('(Select All)')}
          checked={shown.size === found.length ? true : shown.size > 0 ? 'mixed' : false}
          onChange={(_, { checked }) =>
            setShown(new Set(checked === true ? found.map(({ label }) => label) : []))
          }
        />
        {found.slice(0, mostShown).map(({ label }) => (
          <Checkbox
            key={label}
            label={label}
            checked={shown.has(label)}
            onChange={(_, { checked }) => toggle(label, checked === true)}
          />
        ))}
        {found.length > mostShown && <p>{tr('Not all entries are shown. Search for the others.')}</p>}
      </div>
    </AskedDialog>
  );
}
