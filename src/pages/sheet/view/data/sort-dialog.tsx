// Asks by which columns a list is sorted.
import { Button, Checkbox, Select } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/asked-dialog.tsx';
import type { SortableList } from '#pages/sheet/actions/data.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import { columnName } from '#xlsx/model/address.ts';

export async function openSortDialog(view: SheetView): Promise<void> {
  const list = await view.client.run('sortableList');
  view.openDialog(() => <SortDialog view={view} list={list} />);
}

const mostLevels = 64;

function SortDialog({ view, list }: { readonly view: SheetView; readonly list: SortableList }) {
  const { range, headers } = list;
  const [hasHeader, setHasHeader] = useState(list.hasHeader);
  const first = Math.min(Math.max(list.column, range.left), range.right);
  const [levels, setLevels] = useState([{ id: 0, column: first, descending: false }]);
  const set = (id: number, next: { readonly column?: number; readonly descending?: boolean }) =>
    setLevels(levels.map(level => (level.id === id ? { ...level, ...next } : level)));
  const add = () =>
    setLevels([...levels, { id: levels.at(-1)!.id + 1, column: range.left, descending: false }]);
  const rows = { ...range, top: range.top + (hasHeader ? 1 : 0) };
  return (
    <AskedDialog
      view={view}
      title={tr('Sort')}
      agree={() =>
        view.client.run(
          'sortBy',
          rows,
          levels.map(({ column, descending }) => ({ line: column, descending })),
        )
      }
    >
      {levels.map(({ id, column, descending }, at) => (
        <div key={id} className="condition-row">
          <span>{at === 0 ? tr('Sort by') : tr('Then by')}</span>
          <Select
            aria-label={tr('Column')}
            value={String(column)}
            onChange={(_, { value }) => set(id, { column: Number(value) })}
          >
            {headers.map((header, index) => {
              const name = columnName(range.left + index);
              return (
                <option key={name} value={range.left + index}>
                  {(hasHeader && header) || tr('Column {name}', { name })}
                </option>
              );
            })}
          </Select>
          <Select
            aria-label={tr('Order')}
            value={descending ? 'down' : 'up'}
            onChange={(_, { value }) => set(id, { descending: value === 'down' })}
          >
            <option value="up">{tr('Smallest first, A to Z')}</option>
            <option value="down">{tr('Largest first, Z to A')}</option>
          </Select>
          {levels.length > 1 && (
            <Button onClick={() => setLevels(levels.filter(level => level.id !== id))}>{tr('Remove')}</Button>
          )}
        </div>
      ))}
      <Button disabled={levels.length >= mostLevels} onClick={add}>
        {tr('Add Level')}
      </Button>
      <Checkbox
        label={tr('My list has headers')}
        checked={hasHeader}
        onChange={(_, { checked }) => setHasHeader(checked === true)}
      />
    </AskedDialog>
  );
}
