// Asks for the groups of a list, and what is calculated of each.
import { Button, Checkbox, Field, Select } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { ChoiceField } from '#pages/shared/dialogs/choices.tsx';
import { summaries } from '#pages/sheet/pivots/summaries.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import type { SortableList } from '#pages/sheet/worker/actions/lists/sort-and-filter.ts';
import { tr } from '#types/tr.ts';
import { columnName } from '#xlsx/model/address.ts';
import type { SummaryKind } from '#xlsx/pivots/model/definition.ts';

/**
 * The list is fetched once, before opening. The dialog works on that range until it closes.
 */
export async function openSubtotalDialog(view: SheetRooms): Promise<void> {
  const list = await view.client.run('sortableList');
  view.openDialog(() => <SubtotalDialog view={view} list={list} />);
}

/** What is ticked from the beginning may be below many other columns. */
const showChosen = (list: HTMLElement | null) =>
  list?.querySelector('input:checked')?.scrollIntoView({ block: 'nearest' });

function SubtotalDialog({ view, list }: { readonly view: SheetRooms; readonly list: SortableList }) {
  const { range, headers } = list;
  // The sheet's column number goes with each name, because the worker is told columns by number. A
  // list from column 3 gives its second header the number 4. Empty headers fall back to the
  // column's name.
  const columns = headers.map((header, at) => {
    const column = range.left + at;
    return { column, name: header || tr('Column {name}', { name: columnName(column) }) };
  });
  // The dialog begins by grouping by the first column of the list and calculating the last one.
  const [by, setBy] = useState(range.left);
  const [kind, setKind] = useState<SummaryKind>('sum');
  const [chosen, setChosen] = useState<readonly number[]>([range.right]);
  const [replaces, setReplaces] = useState(true);
  const [breaksPages, setBreaksPages] = useState(false);
  const [below, setBelow] = useState(true);
  // The checkbox may also report "mixed", so only a real true counts as ticked.
  const flag = (label: string, on: boolean, set: (on: boolean) => void) => (
    <Checkbox label={label} checked={on} onChange={(_, { checked }) => set(checked === true)} />
  );
  // The subtotals must be in place before the question about charts, since the notice speaks of
  // what the charts show now. If adding them fails, neither the question nor the notice follows.
  const add = async () => {
    const { client, host } = view;
    await client.run('subtotal', range, { by, kind, columns: chosen, replaces, breaksPages, below });
    if (await client.run('isListCharted'))
      host.notify(tr('Charts of this list now show its subtotals as well.'));
  };
  // Does not go through `agree`, so it closes the dialog itself. The choices made in the dialog
  // play no part; only the range is sent.
  const remove = () => {
    view.openDialog(undefined);
    view.do(view.client.run('dropSubtotals', range));
  };
  // At least one column must be ticked. Each tick rebuilds the choice from all columns, so it
  // keeps their order and has no duplicates: with 6 chosen, ticking 4 gives 4, 6. `showChosen` is
  // given as the ref directly, since it is the same function in each render and React calls it
  // only when the element comes or goes. A function written inline would scroll the list back
  // after each tick.
  return (
    <AskedDialog
      view={view}
      title={tr('Subtotal')}
      valid={chosen.length > 0}
      agree={add}
      others={
        <Button onClick={remove} style={{ whiteSpace: 'nowrap' }}>
          {tr('Remove All')}
        </Button>
      }
    >
      <Field label={tr('At each change in')}>
        <Select value={String(by)} onChange={(_, { value }) => setBy(Number(value))}>
          {columns.map(({ column, name }) => (
            <option key={column} value={column}>
              {name}
            </option>
          ))}
        </Select>
      </Field>
      <ChoiceField label={tr('Use function')} choices={summaries} value={kind} choose={setKind} />
      <fieldset className="plain-fieldset">
        <legend>{tr('Add subtotal to')}</legend>
        <div className="column-list" ref={showChosen}>
          {columns.map(({ column, name }) => (
            <Checkbox
              key={column}
              label={name}
              checked={chosen.includes(column)}
              onChange={(_, { checked }) =>
                setChosen(
                  columns
                    .map(each => each.column)
                    .filter(each => (each === column ? checked === true : chosen.includes(each))),
                )
              }
            />
          ))}
        </div>
      </fieldset>
      {flag(tr('Replace current subtotals'), replaces, setReplaces)}
      {flag(tr('Page break between groups'), breaksPages, setBreaksPages)}
      {flag(tr('Summary below data'), below, setBelow)}
    </AskedDialog>
  );
}
