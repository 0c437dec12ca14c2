// Asks by which columns, or rows, a list is sorted, and in which order.
import { Button, Checkbox, Input, Select } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import type { SortableList } from '#pages/sheet/worker/actions/lists/sort-and-filter.ts';
import { tr } from '#types/tr.ts';
import type { SortedLook, SortLevel } from '#xlsx/edit/data/sorting/sort-keys.ts';
import { columnName } from '#xlsx/model/address.ts';
import { meantList } from './meant-list.ts';

/**
 * Waits for the list that is meant before anything opens. Where `meantList` gives none, no dialog
 * appears.
 */
export async function openSortDialog(view: SheetRooms): Promise<void> {
  const list = await meantList(view);
  if (list) view.openDialog(() => <SortDialog view={view} list={list} />);
}

/**
 * Add Level is disabled from this count on, so adding in the dialog cannot go beyond it.
 */
const mostLevels = 64;

interface Level {
  /**
   * Tells the rows of the dialog apart. The line cannot do that, as two levels may name the same
   * one.
   */
  readonly id: number;
  /**
   * The number of the column or row in the sheet, not its offset within the list.
   */
  readonly line: number;
  /** A place in `orders`, or behind them one of the column's looks. */
  readonly order: string;
  /** The values of an order that somebody wrote, such as "High, Medium, Low". */
  readonly written?: string;
}

/**
 * Stands in the same select as the ids of `orders` and the keys of looks, so it must equal none of
 * them. Keys of looks begin with a plus or minus.
 */
const written = 'written';
/**
 * "High, Medium; Low" gives three values. Empty parts are dropped, so text of commas and blanks
 * alone gives an empty list, which keeps the dialog from being valid.
 */
const valuesOf = (text = '') =>
  text
    .split(/[,;]/)
    .map(value => value.trim())
    .filter(Boolean);

/** The names of days and months, as the person writes them. */
const namesOf = (options: Intl.DateTimeFormatOptions, count: number, date: (at: number) => Date) => {
  // The dates below are midnights in UTC. Formatted in a time zone west of it, each would fall on
  // the day before and get the wrong name.
  const format = new Intl.DateTimeFormat(navigator.language, { ...options, timeZone: 'UTC' });
  return Array.from({ length: count }, (_, at) => format.format(date(at)));
};
/**
 * 4 January 1970 was a Sunday, so 0 gives Sunday and 6 gives Saturday, the 10th.
 */
const day = (at: number) => new Date(Date.UTC(1970, 0, 4 + at));
const month = (at: number) => new Date(Date.UTC(1970, at, 1));
/**
 * The position of a list here becomes part of its id in `orders`, from `list0` to `list3`. Where
 * the short and long names of a language are the same, `idOf` finds the short list first.
 */
const lists = [
  namesOf({ weekday: 'short' }, 7, day),
  namesOf({ weekday: 'long' }, 7, day),
  namesOf({ month: 'short' }, 12, month),
  namesOf({ month: 'long' }, 12, month),
] as const;

/**
 * Each entry has the id used in the select, its label, and what a sort level gets from it.
 * `orderOf` searches by id, `idOf` by the content of the list. In English the first list is
 * labelled "Sun, Mon, Tue…".
 */
const orders: readonly (readonly [string, string, Omit<SortLevel, 'line'>])[] = [
  ['up', tr('Smallest first, A to Z'), { descending: false }],
  ['down', tr('Largest first, Z to A'), { descending: true }],
  ...lists.map(
    (list, at) => [`list${at}`, `${list.slice(0, 3).join(', ')}…`, { descending: false, list }] as const,
  ),
];

/**
 * For a look, descending means that its cells go to the end, ascending that they come first.
 */
const lookName = (look: SortedLook, descending: boolean) => {
  const place = descending ? tr('last') : tr('first');
  if (look.kind === 'icon') return tr('Icon {place}', { place });
  if (!look.color) return tr('Cells without a fill {place}', { place });
  return look.kind === 'fill'
    ? tr('Cell color {color} {place}', { color: look.color, place })
    : tr('Font color {color} {place}', { color: look.color, place });
};

function SortDialog({ view, list }: { readonly view: SheetRooms; readonly list: SortableList }) {
  const { range } = list;
  const [hasHeader, setHasHeader] = useState(list.hasHeader);
  const { last } = list;
  // The settings of the last sort are offered again if the list has one. Otherwise the sort goes
  // by columns, from top to bottom, and ignores case.
  const [columns, setColumns] = useState(last?.columns ?? false);
  const [caseSensitive, setCaseSensitive] = useState(last?.caseSensitive ?? false);
  // The column of the list is kept within its range: with columns 3 to 6, a 9 becomes 6 and a 1
  // becomes 3.
  const first = Math.min(Math.max(list.column, range.left), range.right);
  // Passed as a function, so that the levels of the last sort are translated for the first render
  // only. Their positions serve as ids, and `idOf` finds the option that each order belongs to.
  const [levels, setLevels] = useState<readonly Level[]>(
    () =>
      last?.levels.map((level, id) => ({
        id,
        line: level.line,
        order: idOf(level),
        written: level.list?.join(', '),
      })) ?? [{ id: 0, line: first, order: 'up' }],
  );
  const start = columns ? range.top : range.left;
  // Replaces only the properties given, and only in the level with this id. The others keep their
  // place, which is their rank in the sort.
  const set = (id: number, next: Partial<Level>) =>
    setLevels(levels.map(level => (level.id === id ? { ...level, ...next } : level)));
  const add = () => {
    // Takes the first line that no level uses yet: with columns 3 to 6 and levels on 3 and 4, that
    // is 5. Once all are used, it is the start of the list again. `lines` is declared further
    // down, which works because this runs on a click, after the render.
    const next = lines.find(({ line }) => levels.every(level => level.line !== line))?.line ?? start;
    // Levels are only appended or removed, so ids ascend and the last one is the greatest. One
    // more than it is free among the levels shown.
    setLevels([...levels, { id: levels.at(-1)!.id + 1, line: next, order: 'up' }]);
  };
  // Numbers of columns mean nothing as numbers of rows, so turning the direction drops all levels
  // and begins with a single one.
  const turn = (across: boolean) => {
    setColumns(across);
    setLevels([{ id: 0, line: across ? range.top : first, order: 'up' }]);
  };
  // The range without its headers, which must not be sorted along with the data. From top to
  // bottom the headers are the first row, so a list from row 2 starts at 3; from left to right
  // they are the first column.
  const sorted = columns
    ? { ...range, left: range.left + (hasHeader ? 1 : 0) }
    : { ...range, top: range.top + (hasHeader ? 1 : 0) };
  const lines = linesOf(list, columns, hasHeader);
  // Choosing another line sets its order back to `up`, because a color or icon chosen before
  // belonged to the old column. Sorting left to right passes no line to `OrderSelect`, which then
  // offers no looks. Remove is shown only while there are several levels, so one stays. On
  // agreement `orderOf` turns each level into what the worker sorts by.
  return (
    <AskedDialog
      view={view}
      title={tr('Sort')}
      width={680}
      valid={levels.every(level => level.order !== written || valuesOf(level.written).length > 0)}
      agree={() =>
        view.client.run(
          'sortBy',
          sorted,
          levels.map(level => ({ line: level.line, ...orderOf(level) })),
          { caseSensitive, columns },
        )
      }
    >
      {levels.map(({ id, line, order, written: text }, at) => (
        <div key={id} className="condition-row">
          <span>{at === 0 ? tr('Sort by') : tr('Then by')}</span>
          <Select
            aria-label={columns ? tr('Row') : tr('Column ¦of cells')}
            value={String(line)}
            onChange={(_, { value }) => set(id, { line: Number(value), order: 'up' })}
          >
            {lines.map(each => (
              <option key={each.line} value={each.line}>
                {each.name}
              </option>
            ))}
          </Select>
          <OrderSelect
            view={view}
            list={sorted}
            line={columns ? undefined : line}
            order={order}
            choose={next => set(id, { order: next })}
          />
          {order === written && (
            <Input
              aria-label={tr('Values in their order')}
              placeholder={tr('High, Medium, Low')}
              value={text ?? ''}
              onChange={(_, { value }) => set(id, { written: value })}
            />
          )}
          {levels.length > 1 && (
            <Button onClick={() => setLevels(levels.filter(level => level.id !== id))}>{tr('Remove')}</Button>
          )}
        </div>
      ))}
      <Button disabled={levels.length >= mostLevels} onClick={add}>
        {tr('Add Level')}
      </Button>
      <Checkbox
        label={columns ? tr('The first column holds headers') : tr('My list has headers')}
        checked={hasHeader}
        onChange={(_, { checked }) => setHasHeader(checked === true)}
      />
      <Checkbox
        label={tr('Case sensitive')}
        checked={caseSensitive}
        onChange={(_, { checked }) => setCaseSensitive(checked === true)}
      />
      <Checkbox
        label={tr('Sort left to right')}
        checked={columns}
        onChange={(_, { checked }) => turn(checked === true)}
      />
    </AskedDialog>
  );
}

/**
 * Limits the options of the select when rows are chosen, as a list may have far more rows than a
 * select can usefully show.
 */
const mostRows = 1000;

function linesOf({ range, headers }: SortableList, columns: boolean, hasHeader: boolean) {
  if (!columns) {
    // Headers stand in the order of the columns, so the one at 2 in a list from column 3 belongs
    // to column 5. An empty header, or a list without headers, shows the column's name instead.
    return headers.map((header, at) => {
      const line = range.left + at;
      return { line, name: (hasHeader && header) || tr('Column {name}', { name: columnName(line) }) };
    });
  }
  const count = Math.min(range.bottom - range.top + 1, mostRows);
  return Array.from({ length: count }, (_, at) => {
    const line = range.top + at;
    return { line, name: tr('Row {number}', { number: line }) };
  });
}

/** Looks travel as their JSON, behind a sign that tells whether they come first or last. */
function orderOf({ order, written: text }: Level): Omit<SortLevel, 'line'> {
  // Comes before the search, since the own order has no entry in `orders`: its values are in the
  // level itself.
  if (order === written) return { descending: false, list: valuesOf(text) };
  const known = orders.find(([id]) => id === order);
  if (known) return known[2];
  // What is neither written nor in `orders` can only be a key made by `keyOf`: the sign goes into
  // `descending`, the rest is parsed back into the look.
  return { descending: order.startsWith('-'), look: JSON.parse(order.slice(1)) as SortedLook };
}

/**
 * Used for the options as well as for levels of the last sort. The two match only if their JSON is
 * equal to the character, including the order of properties.
 */
const keyOf = (look: SortedLook, descending: boolean) => `${descending ? '-' : '+'}${JSON.stringify(look)}`;

/** The order that `orderOf` makes a level of. */
function idOf({ descending, list, look }: SortLevel): string {
  // A look is tested first, as its key holds all that `orderOf` needs.
  if (look) return keyOf(look, descending);
  // Lists are compared by content. A list equal to the names of days or months is shown under
  // their entry, any other as an own order with its values in the input.
  const listed = orders.find(([, , each]) => list && each.list?.join(',') === list.join(','));
  return listed?.[0] ?? (list ? written : descending ? 'down' : 'up');
}

/** The colors and icons of a column are offered once they are known. */
function OrderSelect({
  view,
  list,
  line,
  order,
  choose,
}: {
  readonly view: SheetRooms;
  readonly list: SortableList['range'];
  /**
   * Undefined when rows are the keys of the sort; then no looks are asked for.
   */
  readonly line: number | undefined;
  readonly order: string;
  readonly choose: (order: string) => void;
}) {
  // Empty until the worker answers. A look taken over from the last sort has no option of its own
  // until then.
  const [looks, setLooks] = useState<readonly SortedLook[]>([]);
  // Taken out as numbers for the effect below. The range is a new object with each render of the
  // dialog, and as a dependency it would ask the worker again each time.
  const { top, bottom } = list;
  useEffect(() => {
    if (line === undefined) setLooks([]);
    else view.do(view.client.run('columnLooks', { top, bottom, left: line, right: line }).then(setLooks));
  }, [view, top, bottom, line]);
  // Each look gives two options, first and last, with the same keys that `orderOf` reads.
  return (
    <Select aria-label={tr('Order')} value={order} onChange={(_, { value }) => choose(value)}>
      {orders.map(([id, name]) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
      <option value={written}>{tr('Own order…')}</option>
      {looks.flatMap(look =>
        [false, true].map(descending => (
          <option key={keyOf(look, descending)} value={keyOf(look, descending)}>
            {lookName(look, descending)}
          </option>
        )),
      )}
    </Select>
  );
}
