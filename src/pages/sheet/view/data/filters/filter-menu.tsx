// The menu of a filter button: sorting, colors, conditions, and a list of what the column holds.
import {
  Button,
  Input,
  Menu,
  MenuDivider,
  MenuItem,
  MenuList,
  MenuPopover,
  MenuTrigger,
  Popover,
  PopoverSurface,
} from '@fluentui/react-components';
import { type FormEvent, type KeyboardEvent, useMemo, useState } from 'react';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { IconSample } from '#pages/sheet/view/data/rules/icon-sample.tsx';
import type { FilterMenu } from '#pages/sheet/worker/actions/lists/sort-and-filter.ts';
import { tr } from '#types/tr.ts';
import type { SortedLook } from '#xlsx/edit/data/sorting/sort-keys.ts';
import type { ColumnFilter } from '#xlsx/filters/column-filter.ts';
import type { Position } from '#xlsx/model/address.ts';
import { offeredConditions, openCustomFilter } from './custom-filter.tsx';
import {
  checkedKeys,
  filterOfKeys,
  foundEntries,
  type ListEntry,
  leavesOf,
  listEntries,
} from './filter-list.ts';
import { periodFilters, repeatedPeriods } from './period-filters.ts';
import { openTopFilter } from './top-filter.tsx';

/** Opens below the header of the active cell's column, or of the given one. Answers whether there is a filter. */
export async function openFilterMenu(view: SheetRooms, place?: Position): Promise<boolean> {
  // Without a place the worker is left to find the column; an empty answer leaves the screen as it
  // was.
  const menu = await view.client.run('filterMenu', place);
  if (!menu) return false;
  const close = () => view.openDialog(undefined);
  view.openDialog(() => <FilterPopover view={view} menu={menu} close={close} />);
  return true;
}

/**
 * `close` takes the whole menu away, so the parts call it before they start anything that opens
 * another dialog.
 */
interface PartProps {
  readonly view: SheetRooms;
  readonly menu: FilterMenu;
  readonly close: () => void;
}

function FilterPopover({ view, menu, close }: PartProps) {
  const { client } = view;
  const { place, title, filter, holds } = menu;
  // The request is already under way when it arrives here, since the argument is evaluated first.
  // The menu therefore goes at once, and view.do is handed the promise of the result.
  const then = (done: Promise<unknown>) => {
    close();
    view.do(done);
  };
  // Applies a filter to the column and closes the menu; undefined takes the column's filter away.
  const set = (next: ColumnFilter | undefined) => then(client.run('filterColumn', place, next));
  const box = view.clientBox(menu.box);
  // The menu hangs on a rectangle instead of an element, so this object offers the one method that
  // the positioning needs to measure it.
  const target = { getBoundingClientRect: () => box };
  // The first label of each pair sorts ascending and the second descending, matching the false and
  // true sent with sortFilter below.
  const labels = {
    texts: [tr('Sort A to Z'), tr('Sort Z to A')],
    numbers: [tr('Sort Smallest to Largest'), tr('Sort Largest to Smallest')],
    dates: [tr('Sort Oldest to Newest'), tr('Sort Newest to Oldest')],
  }[holds];
  // The popover is open as long as it is drawn. A click outside or Escape merely reports a wish to
  // close, and `close` has to remove the dialog for it to vanish.
  return (
    <Popover
      open
      trapFocus
      positioning={{ target, position: 'below', align: 'start' }}
      onOpenChange={(_, { open }) => !open && close()}
    >
      <PopoverSurface className="filter-menu" aria-label={tr('Filter {column}', { column: title })}>
        <MenuList>
          <MenuItem onClick={() => then(client.run('sortFilter', place, false))}>{labels[0]}</MenuItem>
          <MenuItem onClick={() => then(client.run('sortFilter', place, true))}>{labels[1]}</MenuItem>
          <MenuDivider />
          <MenuItem disabled={!filter} onClick={() => set(undefined)}>
            {title ? tr('Clear Filter From “{column}”', { column: title }) : tr('Clear Filter')}
          </MenuItem>
          <LookMenus view={view} menu={menu} close={close} set={set} />
          <ConditionMenu view={view} menu={menu} close={close} set={set} />
        </MenuList>
        <Checklist menu={menu} close={close} set={set} />
      </PopoverSurface>
    </Popover>
  );
}

/** Colors and icons of the column, to be filtered by or to come first. */
function LookMenus({ view, menu, close, set }: PartProps & { readonly set: (filter: ColumnFilter) => void }) {
  const { looks, place } = menu;
  // A column without colors or icons gets neither of the two submenus.
  if (looks.length === 0) return null;
  const { client } = view;
  // An icon look serves as a filter just as it is and goes through `set`. A color needs a request
  // of its own, which says whether the cell's fill or its font is meant.
  const filter = (look: SortedLook) => {
    if (look.kind === 'icon') {
      set(look);
      return;
    }
    // This path does not pass through `set`, which would have closed the menu.
    close();
    view.do(client.run('filterByColor', place, look.kind === 'fill', look.color));
  };
  const sort = (look: SortedLook) => {
    close();
    // The direction is a fixed false here; the look passed along is what the rows are sorted by.
    view.do(client.run('sortFilter', place, false, look));
  };
  return (
    <>
      <LookMenu label={tr('Sort by Color')} looks={looks} choose={sort} />
      <LookMenu label={tr('Filter by Color')} looks={looks} choose={filter} />
    </>
  );
}

/**
 * General names, used where nameOf finds no special case; the sample beside each tells the colors
 * apart.
 */
const lookNames = { fill: tr('Cell color'), font: tr('Font color'), icon: tr('Icon') } as const;

function LookMenu({
  label,
  looks,
  choose,
}: {
  readonly label: string;
  readonly looks: readonly SortedLook[];
  readonly choose: (look: SortedLook) => void;
}) {
  // A missing value is a choice too: an icon look without an index means cells with no icon, and a
  // fill without a color means cells with no fill. A font look keeps its general name either way.
  const nameOf = (look: SortedLook) => {
    if (look.kind === 'icon' && look.index === undefined) return tr('No Icon');
    return look.kind === 'fill' && !look.color ? tr('No Fill') : lookNames[look.kind];
  };
  // Looks carry no id, so their whole content serves as the key; two equal looks in one list would
  // clash.
  return (
    <Menu>
      <MenuTrigger disableButtonEnhancement>
        <MenuItem>{label}</MenuItem>
      </MenuTrigger>
      <MenuPopover>
        <MenuList>
          {looks.map(look => (
            <MenuItem
              key={JSON.stringify(look)}
              icon={<LookSample look={look} />}
              onClick={() => choose(look)}
            >
              {nameOf(look)}
            </MenuItem>
          ))}
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}

function LookSample({ look }: { readonly look: SortedLook }) {
  if (look.kind !== 'icon') return <span className="filter-color" style={{ background: look.color }} />;
  // Compared with undefined because 0 is a valid index, that of the first icon in the set.
  return look.index === undefined ? <span /> : <IconSample set={look.set} place={look.index} />;
}

function ConditionMenu({
  view,
  menu,
  close,
  set,
}: PartProps & { readonly set: (filter: ColumnFilter | undefined) => void }) {
  const { holds, place, filter, title } = menu;
  const label = { texts: tr('Text Filters'), numbers: tr('Number Filters'), dates: tr('Date Filters') }[
    holds
  ];
  // The menu closes first because closing empties the place where dialogs open; in the other order
  // the new dialog would be taken away again. Called without `first`, the dialog begins with the
  // conditions of the present filter.
  const ask = (first?: readonly string[]) => {
    close();
    openCustomFilter(view, { title, place, filter, holds, first });
  };
  // What is offered depends on what the column holds: periods for dates, top and average for
  // numbers, and for texts just the named conditions. The custom filter closes the list for all
  // three.
  return (
    <Menu>
      <MenuTrigger disableButtonEnhancement>
        <MenuItem>{label}</MenuItem>
      </MenuTrigger>
      <MenuPopover>
        <MenuList className="filter-conditions">
          {offeredConditions(holds).map(({ name, first }) => (
            <MenuItem key={name} onClick={() => ask(first)}>
              {name}
            </MenuItem>
          ))}
          {holds !== 'texts' && <MenuDivider />}
          {holds === 'dates' && (
            <>
              <PeriodItems periods={periodFilters} set={set} />
              <Menu>
                <MenuTrigger disableButtonEnhancement>
                  <MenuItem>{tr('All Dates in the Period')}</MenuItem>
                </MenuTrigger>
                <MenuPopover>
                  <MenuList className="filter-conditions">
                    <PeriodItems periods={repeatedPeriods()} set={set} />
                  </MenuList>
                </MenuPopover>
              </Menu>
            </>
          )}
          {holds === 'numbers' && (
            <>
              <MenuItem
                onClick={() => {
                  // As in `ask`, closing has to come before the next dialog opens.
                  close();
                  openTopFilter(view, menu);
                }}
              >
                {tr('Top 10…')}
              </MenuItem>
              <MenuItem onClick={() => set({ kind: 'average', above: true })}>{tr('Above Average')}</MenuItem>
              <MenuItem onClick={() => set({ kind: 'average', above: false })}>
                {tr('Below Average')}
              </MenuItem>
            </>
          )}
          <MenuItem onClick={() => ask()}>{tr('Custom Filter…')}</MenuItem>
        </MenuList>
      </MenuPopover>
    </Menu>
  );
}

/**
 * Serves both the periods near today and the repeated ones. The type goes into the filter
 * unchanged and is also the key, so it must be unique within a list.
 */
const PeriodItems = ({
  periods,
  set,
}: {
  readonly periods: typeof periodFilters;
  readonly set: (filter: ColumnFilter) => void;
}) =>
  periods.map(({ type, name }) => (
    <MenuItem key={type} onClick={() => set({ kind: 'date', type })}>
      {name}
    </MenuItem>
  ));

/** More than anybody reads would only make the menu slow; a search finds the rest. */
const mostShown = 1000;

/**
 * The checks are kept as keys of entries without parts. Years and months derive their state from
 * these, so the two can't disagree.
 */
function Checklist({
  menu,
  close,
  set,
}: Omit<PartProps, 'view'> & { readonly set: (filter: ColumnFilter | undefined) => void }) {
  // Grouping the dates is done once per menu and not at each keystroke of a search.
  const entries = useMemo(() => listEntries(menu), [menu]);
  const [checked, setChecked] = useState(() => checkedKeys(menu));
  const [search, setSearch] = useState('');
  // Found entries can be copies with fewer parts: a search for a month leaves a year holding that
  // month alone, and checking the year then touches just those days.
  const shown = useMemo(() => foundEntries(entries, search), [entries, search]);
  // Checking a year or month means checking all the days or times in it. The set is copied first,
  // because React would ignore a change made inside the old one.
  const check = (changed: readonly ListEntry[], on: boolean) => {
    const next = new Set(checked);
    for (const { key } of changed.flatMap(leavesOf)) on ? next.add(key) : next.delete(key);
    setChecked(next);
  };
  const [adds, setAdds] = useState(false);
  const isSearch = search.trim() !== '';
  // What a search found is all that is wanted, unless it is added to what shows already.
  const chosen = isSearch ? checkedOf(shown, checked) : checked;
  // What is added is what the column showed when the menu opened, not later clicks. If it showed a
  // and b, and the search leaves c checked, the result is a, b and c; without adding, it is c
  // alone.
  const found = isSearch && adds ? new Set([...chosen, ...checkedKeys(menu)]) : chosen;
  // The keys are weighed against all entries, not just the found ones. So a search that finds a
  // part gives a filter, and a choice that covers everything gives undefined, which clears it.
  const agree = () => set(filterOfKeys(entries, found));
  // Serves both the OK button and Enter in the search field. The default is prevented because the
  // browser would otherwise submit the form and load a page; an empty choice sends nothing.
  const agreeByKey = (event: FormEvent) => {
    event.preventDefault();
    if (found.size > 0) agree();
  };
  // "(Select All)" is a row whose parts are the shown entries, including those beyond the number
  // drawn. Each new search text checks all that it finds and drops earlier clicks; emptying the
  // field returns to what the column shows.
  return (
    <form className="filter-form" onSubmit={agreeByKey}>
      <Input
        placeholder={tr('Search')}
        aria-label={tr('Search')}
        value={search}
        onChange={(_, { value }) => {
          // The code below works with `value`, since `search` still holds the previous text during
          // this handler.
          setSearch(value);
          setChecked(
            value.trim() === ''
              ? checkedKeys(menu)
              : new Set(
                  foundEntries(entries, value)
                    .flatMap(leavesOf)
                    .map(({ key }) => key),
                ),
          );
        }}
      />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: arrows go from entry to entry, Tab past them all */}
      <div className="filter-list" onKeyDown={moveAmongEntries}>
        <Row
          entry={{ key: 'all', label: tr('(Select All)'), parts: shown }}
          checked={checked}
          check={check}
          flat
        />
        {shown.slice(0, mostShown).map(entry => (
          <Row key={entry.key} entry={entry} checked={checked} check={check} />
        ))}
        {shown.length > mostShown && <p>{tr('Not all entries are shown. Search for the others.')}</p>}
      </div>
      {isSearch && menu.filter && (
        <label className="filter-adds">
          <input type="checkbox" checked={adds} onChange={({ target }) => setAdds(target.checked)} />
          {tr('Add current selection to filter')}
        </label>
      )}
      <div className="filter-buttons">
        <Button onClick={close}>{tr('Cancel')}</Button>
        <Button type="submit" appearance="primary" disabled={found.size === 0}>
          {tr('OK')}
        </Button>
      </div>
    </form>
  );
}

/**
 * Narrows the checks to entries within the given ones, looking at those without parts.
 */
const checkedOf = (entries: readonly ListEntry[], checked: ReadonlySet<string>): ReadonlySet<string> =>
  new Set(
    entries
      .flatMap(leavesOf)
      .map(({ key }) => key)
      .filter(key => checked.has(key)),
  );

/** Right and left open and close the months of a year. */
function moveAmongEntries(event: KeyboardEvent<HTMLElement>): void {
  // Read from the page at each key press, so the order is the visible one. Parts of closed entries
  // are not drawn and are passed over.
  const boxes = [...event.currentTarget.querySelectorAll<HTMLElement>('input')];
  const box = event.target as HTMLElement;
  // This is -1 when the key was pressed on something other than a checkbox, such as a plus button.
  const at = boxes.indexOf(box);
  const next = { ArrowUp: at - 1, ArrowDown: at + 1, Home: 0, End: boxes.length - 1 }[event.key];
  // The value is the state that the button must have now: Right looks for a closed one, Left for
  // an open one. An entry already in the wanted state has no match and stays as it is.
  const opens = { ArrowRight: 'false', ArrowLeft: 'true' }[event.key];
  // Other keys keep their usual effect, so Space still checks and Tab leaves the list. The test is
  // for undefined, as 0 is a valid target.
  if (at < 0 || (next === undefined && !opens)) return;
  // Keeps the arrows, Home and End from scrolling the list. Past either end there is no box to
  // focus, so the focus stays put.
  event.preventDefault();
  if (next === undefined)
    box.closest('.filter-entry')?.querySelector<HTMLElement>(`:scope > [aria-expanded="${opens}"]`)?.click();
  else boxes[next]?.focus();
}

function Row({
  entry,
  checked,
  check,
  flat = false,
}: {
  readonly entry: ListEntry;
  readonly checked: ReadonlySet<string>;
  readonly check: (entries: readonly ListEntry[], on: boolean) => void;
  readonly flat?: boolean;
}) {
  // Each row remembers by itself whether it is open, and begins closed. The state lasts as long as
  // a row with the same key stays drawn.
  const [open, setOpen] = useState(false);
  const leaves = leavesOf(entry);
  // Gives the three states of the box: with 3 days in a month, 3 checked ones make it checked, 2
  // make it mixed and 0 leave it empty.
  const count = leaves.filter(({ key }) => checked.has(key)).length;
  // The row for all entries needs its parts for counting but must not draw them, as they follow it
  // in the list.
  const parts = flat ? undefined : entry.parts;
  return (
    <div className={flat ? undefined : 'filter-entry'}>
      {parts && (
        <button
          type="button"
          tabIndex={-1}
          aria-expanded={open}
          aria-label={entry.label}
          onClick={() => setOpen(!open)}
        >
          {open ? '−' : '+'}
        </button>
      )}
      {/* A long list of the component library's checkboxes would take seconds to appear. */}
      <label>
        <input
          type="checkbox"
          tabIndex={flat ? 0 : -1}
          checked={count === leaves.length}
          ref={box => {
            // The mixed state can be set on the element only, not by an attribute. The ref is a
            // new function at each render, so React calls it again and the state keeps up with the
            // count.
            if (box) box.indeterminate = count > 0 && count < leaves.length;
          }}
          onChange={({ target }) => check([entry], target.checked)}
        />
        {entry.label}
      </label>
      {open && parts?.map(part => <Row key={part.key} entry={part} checked={checked} check={check} />)}
    </div>
  );
}
