// Who of a list gets a letter, and in which order.
import { Checkbox, Input } from '@fluentui/react-components';
import { useState } from 'react';
import type { Recipients } from '#docx/edit/merge/recipients.ts';
import type { SortColumn } from '#docx/edit/merge/source-query.ts';
import { AskedDialog, type AskingView } from '#pages/shared/dialogs/asked-dialog.tsx';
import { tr } from '#types/tr.ts';

/** More rows than these are found by searching. */
const mostShown = 200;

/**
 * Rows are known by their index in list.rows throughout. The order state holds the index of each
 * row, checked only the ticked ones, and agreeing hands over order filtered by checked. Sorting
 * and searching therefore never change who is ticked. The records passed in only give the starting
 * state: later values of that prop don't reach it while the dialog stays mounted.
 */
export function RecipientsDialog({
  view,
  list,
  records,
  take,
}: {
  readonly view: AskingView;
  readonly list: Recipients;
  readonly records: readonly number[];
  readonly take: (records: readonly number[], sorted?: SortColumn) => void;
}) {
  // Rows that were left out follow the included ones in list order. With five rows and records [3,
  // 1], order starts as [3, 1, 0, 2, 4].
  const left = list.rows.map((_, at) => at).filter(at => !records.includes(at));
  const [order, setOrder] = useState<readonly number[]>([...records, ...left]);
  const [checked, setChecked] = useState<ReadonlySet<number>>(new Set(records));
  // Stays undefined until a heading is clicked, and take then gets no sort column.
  const [sorted, setSorted] = useState<{ readonly column: number; readonly down: boolean }>();
  const [sought, setSought] = useState('');
  // A row is found when one of its fields contains the words, whatever their case and without the
  // spaces around them.
  const isFound = (at: number) =>
    list.rows[at]!.some(field => field.toLowerCase().includes(sought.trim().toLowerCase()));
  const found = sought.trim() === '' ? order : order.filter(isFound);
  const sort = (column: number) => {
    // The first click on a column sorts upwards, a second one on the same column downwards, a
    // third upwards again. Another column starts upwards.
    const down = sorted?.column === column && !sorted.down;
    // With numeric set, "9" comes before "10", where plain text order would put it after.
    const compare = new Intl.Collator(undefined, { numeric: true }).compare;
    const value = (at: number) => list.rows[at]![column] ?? '';
    setSorted({ column, down });
    // Sorts all rows, also those that the search hides. toSorted leaves the old state array alone,
    // and equal values keep their order, so sorting by first name and then by last name orders
    // namesakes by first name.
    setOrder(order.toSorted((a, b) => compare(value(a), value(b)) * (down ? -1 : 1)));
  };
  /** The box above the list means all that is found. */
  const checkAll = (isOn: boolean) => {
    // Ticks outside the search survive. With 0 and 5 ticked and 5 and 6 found, switching off
    // leaves 0, and switching on gives 0, 5 and 6. Found rows beyond the shown ones count too.
    const others = [...checked].filter(at => !found.includes(at));
    setChecked(new Set(isOn ? [...others, ...found] : others));
  };
  const check = (at: number, isOn: boolean) =>
    setChecked(new Set(isOn ? [...checked, at] : [...checked].filter(each => each !== at)));
  return (
    <AskedDialog
      view={view}
      title={tr('Mail Merge Recipients')}
      width={720}
      valid={checked.size > 0}
      agree={() => {
        // The state knows the column by its index, while take gets the field's name.
        const by = sorted && { column: list.fields[sorted.column]!, isDown: sorted.down };
        take(
          order.filter(at => checked.has(at)),
          by,
        );
      }}
    >
      <Input
        autoFocus
        aria-label={tr('Search')}
        placeholder={tr('Search')}
        value={sought}
        onChange={(_, { value }) => setSought(value)}
      />
      <div className="recipients">
        <table>
          <thead>
            <tr>
              <th>
                <Checkbox
                  aria-label={tr('All')}
                  checked={found.length > 0 && found.every(at => checked.has(at))}
                  onChange={(_, { checked: isOn }) => checkAll(isOn === true)}
                />
              </th>
              {list.fields.map((field, column) => (
                <th
                  key={field}
                  aria-sort={sorted?.column === column ? (sorted.down ? 'descending' : 'ascending') : 'none'}
                >
                  <button type="button" onClick={() => sort(column)}>
                    {field}
                  </button>
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {found.slice(0, mostShown).map(at => (
              <tr key={at}>
                <td>
                  <Checkbox
                    aria-label={list.rows[at]!.join(' ')}
                    checked={checked.has(at)}
                    onChange={(_, { checked: isOn }) => check(at, isOn === true)}
                  />
                </td>
                {list.fields.map((field, column) => (
                  <td key={field}>{list.rows[at]![column]}</td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      <p>
        {tr('{count} of {all} recipients', { count: checked.size, all: list.rows.length })}
        {found.length > mostShown
          ? ` · ${tr('Search to see more than the first {count}.', { count: mostShown })}`
          : ''}
      </p>
    </AskedDialog>
  );
}
