// Asks in which columns rows have to be equal to count as doubles.
import { Checkbox } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import type { SortableList } from '#pages/sheet/worker/actions/lists/sort-and-filter.ts';
import { tr } from '#types/tr.ts';
import { columnName } from '#xlsx/model/address.ts';
import { meantList } from './meant-list.ts';

/**
 * Has the worker remove rows that repeat within a list. The list comes from meantList, and nothing
 * opens when there is none. The dialog keeps two answers, whether the top row holds headers and
 * which columns count, and both shape the request sent on agreement. Columns are handled as sheet
 * column numbers throughout, so the request needs no conversion. The counts that come back decide
 * which message is shown.
 */
export async function openDuplicatesDialog(view: SheetRooms): Promise<void> {
  const list = await meantList(view);
  if (list) view.openDialog(() => <DuplicatesDialog view={view} list={list} />);
}

function DuplicatesDialog({ view, list }: { readonly view: SheetRooms; readonly list: SortableList }) {
  // A list without a selection of its own counts as wholly selected, so all its columns start out
  // checked.
  const { range, headers, selected = range } = list;
  // With range.left 2 and three headers this gives 2, 3 and 4; an index into headers is therefore
  // not a column number.
  const all = headers.map((_, at) => range.left + at);
  const [hasHeader, setHasHeader] = useState(list.hasHeader);
  const [columns, setColumns] = useState<readonly number[]>(() =>
    all.filter(column => column >= selected.left && column <= selected.right),
  );
  const remove = async () => {
    // A header row is left out of the comparison: top 4 becomes 5, while the other edges stay.
    const rows = { ...range, top: range.top + (hasHeader ? 1 : 0) };
    const { removed, remaining } = await view.client.run('removeDoubles', rows, columns);
    view.host.notify(
      removed === 0
        ? tr('No duplicates were found.')
        : tr('Duplicates removed: {removed}. Rows that remain: {remaining}.', { removed, remaining }),
    );
  };
  // Each change filters `all` anew, so the chosen columns stay in sheet order whatever the order
  // of the clicks.
  return (
    <AskedDialog view={view} title={tr('Remove Duplicates')} valid={columns.length > 0} agree={remove}>
      <Checkbox
        label={tr('My list has headers')}
        checked={hasHeader}
        onChange={(_, { checked }) => setHasHeader(checked === true)}
      />
      <div className="column-list">
        <Checkbox
          label={tr('(Select All)')}
          checked={columns.length === all.length ? true : columns.length > 0 ? 'mixed' : false}
          onChange={(_, { checked }) => setColumns(checked === true ? all : [])}
        />
        {all.map((column, at) => (
          <Checkbox
            key={column}
            label={(hasHeader && headers[at]) || tr('Column {name}', { name: columnName(column) })}
            checked={columns.includes(column)}
            onChange={(_, { checked }) =>
              setColumns(all.filter(each => (each === column ? checked === true : columns.includes(each))))
            }
          />
        ))}
      </div>
    </AskedDialog>
  );
}
