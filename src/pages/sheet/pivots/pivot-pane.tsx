// The pane that says which fields a PivotTable shows: they are ticked, or dragged into one of four areas.
import { type DragEvent, useEffect, useRef, useState } from 'react';
import { command } from '#pages/shared/commands/command.ts';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import { useStore } from '#pages/shared/store.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import { type Arrangement, valuesName } from '#xlsx/edit/pivots/report/arrange.ts';
import { type Area, areas, movedTo, namesIn, placeOf, ticked, without } from './arranging.ts';
import { openItemFilter } from './pivot-dialogs.tsx';
import type { PivotState } from './pivot-state.ts';
import { openValueSettings } from './value-settings.ts';

const labels: Readonly<Record<Area, string>> = {
  filters: tr('Filters'),
  columns: tr('Columns'),
  rows: tr('Rows'),
  values: tr('Values'),
};

/**
 * Travels as JSON in the drag data, so it may hold nothing but plain values.
 */
interface Dragged {
  readonly field: string;
  /**
   * Missing when the field comes from the list of all fields and not from an area.
   */
  readonly from?: Area;
  /**
   * The place within that area, which tells apart two values made from the same field.
   */
  readonly at?: number;
}

/** What was asked for holds until the sheet shows it: a quick second click goes on from there. */
function useArrangement(view: SheetEditor, shown: Arrangement | undefined) {
  // While this is set it is shown instead of the sheet's own arrangement.
  const [asked, setAsked] = useState<Arrangement>();
  // How many edits are under way. A ref, because the callbacks below need the count of the moment
  // and not that of the render they were made in.
  const running = useRef(0);
  // A change of state that comes while no edit runs, such as an undo, makes what was asked for
  // outdated. During an edit it is kept, or the pane would jump back between two quick clicks.
  useEffect(
    () => view.client.state.subscribe(() => running.current === 0 && setAsked(undefined)),
    [view.client],
  );
  const arrange = (next: Arrangement) => {
    running.current++;
    setAsked(next);
    // A failed edit goes back to the sheet's arrangement at once, even if others still run. The
    // error is thrown on so that view.do gets it too.
    const done = view.client.run('editPivot', { op: 'arrange_pivot', ...next }).catch(error => {
      setAsked(undefined);
      throw error;
    });
    // The sheet's own state has come by then: it knows what new values are called.
    view.do(
      done.finally(() => {
        // Only the last edit to finish clears it. After two quick clicks the first brings the
        // count from 2 to 1, and the second click's arrangement stays in view.
        if (--running.current === 0) setAsked(undefined);
      }),
    );
  };
  return { arrangement: asked ?? shown, arrange };
}

function PivotPane({ view }: { readonly view: SheetEditor }) {
  useStore(view);
  const { sheet } = view;
  const shown = sheet?.pivot;
  const { arrangement, arrange } = useArrangement(view, shown?.arrangement);
  const [wanted, setWanted] = useState('');
  // This has to come after all the hooks, since React needs them in the same order on each render.
  if (!shown || !arrangement) return null;
  // The arrangement asked for takes the place of the sheet's, so that the areas and their menus go
  // on from it as well.
  const pivot = { ...shown, arrangement };
  const { fields, limit } = pivot;
  const isFixed = limit !== undefined || view.readOnly;
  // The search goes by the name in the source, not by the caption in the report.
  const found = fields.filter(({ name }) => name.toLowerCase().includes(wanted.toLowerCase()));
  return (
    <div className="pivot-pane">
      {limit !== undefined && (
        <p className="pivot-hint">
          {tr('This PivotTable can only be looked at: {reason}.', { reason: limit })}
        </p>
      )}
      <input
        type="search"
        placeholder={tr('Search fields')}
        aria-label={tr('Search fields')}
        value={wanted}
        onChange={event => setWanted(event.target.value)}
      />
      <ul
        className="pivot-fields"
        aria-label={tr('Fields')}
        onDragOver={allowDrop}
        onDrop={event => {
          // Back from an area: it doesn't show any more.
          const { field, from, at } = dropped(event);
          // A field dragged within the list has no from, and nothing happens. For values the index
          // goes along, so that only the dragged value is taken out and not another one of the
          // same field.
          if (from) arrange(without(arrangement, field, from === 'values' ? at : undefined));
        }}
      >
        {found.map(field => (
          <li key={field.name} draggable={!isFixed} onDragStart={event => drag(event, { field: field.name })}>
            <label>
              <input
                type="checkbox"
                disabled={isFixed}
                checked={placeOf(arrangement, field.name) !== undefined}
                onChange={({ target }) =>
                  arrange(target.checked ? ticked(arrangement, field) : without(arrangement, field.name))
                }
              />
              {field.name}
            </label>
            {field.isFiltered && <span title={tr('Some items are left out')}>▾</span>}
          </li>
        ))}
      </ul>
      <div className="pivot-areas">
        {areas.map(area => (
          <PivotArea key={area} view={view} area={area} pivot={pivot} isFixed={isFixed} arrange={arrange} />
        ))}
      </div>
    </div>
  );
}

interface AreaProps {
  readonly view: SheetEditor;
  readonly area: Area;
  readonly pivot: PivotState;
  readonly isFixed: boolean;
  readonly arrange: (next: Arrangement) => void;
}

function PivotArea({ view, area, pivot, isFixed, arrange }: AreaProps) {
  const { arrangement } = pivot;
  const names = namesIn(arrangement, area);
  // At is where the field goes, and before is where it was. The latter is passed on for values
  // alone, as elsewhere the field's name is enough to find it.
  const drop = (event: DragEvent, at: number) => {
    const { field, from, at: before } = dropped(event);
    arrange(movedTo(arrangement, field, area, at, from === 'values' ? before : undefined));
  };
  // Browsers refuse a drop unless dragover is cancelled, so leaving that out is what keeps a fixed
  // PivotTable as it is.
  const allow = (event: DragEvent) => {
    if (!isFixed) allowDrop(event);
  };
  // A drop on the free part of the area appends the field, and one on an entry inserts before it.
  // Dropped stops the event at the entry, or the area would handle the same drop a second time.
  return (
    <fieldset className="pivot-area" onDragOver={allow} onDrop={event => drop(event, names.length)}>
      <legend>{labels[area]}</legend>
      <ul aria-label={labels[area]}>
        {names.map((name, at) => {
          // In the values area a name is that of the sum, while moving and removing need the field
          // behind it. This relies on namesIn keeping the order of arrangement.values.
          const field = area === 'values' ? arrangement.values[at]!.field : name;
          return (
            <li
              key={name}
              draggable={!isFixed}
              onDragStart={event => drag(event, { field, from: area, at })}
              onDragOver={allow}
              onDrop={event => drop(event, at)}
            >
              <button
                type="button"
                disabled={isFixed}
                onClick={({ currentTarget }) => {
                  // The menu opens right below the button, at its left edge.
                  const { left, bottom } = currentTarget.getBoundingClientRect();
                  openFieldMenu(
                    { view, area, pivot, isFixed, arrange },
                    currentTarget,
                    { x: left, y: bottom },
                    at,
                    field,
                  );
                }}
              >
                <span className="pivot-field-name" title={name === valuesName ? undefined : name}>
                  {name === valuesName ? tr('Σ Values') : name}
                </span>
                <span aria-hidden="true">▾</span>
              </button>
            </li>
          );
        })}
      </ul>
    </fieldset>
  );
}

/**
 * A type of its own, so that dragged text or files are not taken for fields.
 */
const dragType = 'application/x-pivot-field';

function allowDrop(event: DragEvent): void {
  // During dragover browsers tell only the types and keep the data back, so the type is all that
  // can be tested here.
  if (event.dataTransfer.types.includes(dragType)) event.preventDefault();
}

function dropped(event: DragEvent): Dragged {
  event.preventDefault();
  // An entry lies inside its area, and both listen for drops.
  event.stopPropagation();
  return JSON.parse(event.dataTransfer.getData(dragType)) as Dragged;
}

function drag(event: DragEvent, dragged: Dragged): void {
  event.dataTransfer.setData(dragType, JSON.stringify(dragged));
  event.dataTransfer.effectAllowed = 'move';
}

/** All that dragging does, and what belongs to one field. */
function openFieldMenu(
  { view, area, pivot: { arrangement }, arrange }: AreaProps,
  button: HTMLElement,
  place: { readonly x: number; readonly y: number },
  at: number,
  field: string,
): void {
  const { length } = namesIn(arrangement, area);
  const valueAt = area === 'values' ? at : undefined;
  // Without an index the field goes to the end of the other area. Up and down pass the
  // neighbouring index: from place 2, up asks for 1 and down for 3.
  const to = (next: Area, index = namesIn(arrangement, next).length) =>
    arrange(movedTo(arrangement, field, next, index, valueAt));
  // Values and the placeholder for them have no items, so there is nothing to filter or sort.
  const isItems = area !== 'values' && field !== valuesName;
  const sort = (descending: boolean) => view.client.run('editPivot', { op: 'sort_pivot', field, descending });
  // The commands for other areas have the area's name as id, which is how entries finds them. The
  // placeholder of the values can go only to rows or columns.
  const commands = [
    command('up', tr('Move Up'), () => to(area, at - 1), { enabled: at > 0 }),
    command('down', tr('Move Down'), () => to(area, at + 1), { enabled: at < length - 1 }),
    ...areas
      .filter(each => each !== area && (field !== valuesName || each === 'rows' || each === 'columns'))
      .map(each => command(each, tr('Move to {area}', { area: labels[each] }), () => to(each))),
    ...(isItems
      ? [
          command('filter', tr('Filter…'), () => openItemFilter(view, field)),
          command('ascending', tr('Sort A to Z'), () => sort(false)),
          command('descending', tr('Sort Z to A'), () => sort(true)),
        ]
      : []),
    ...(area === 'values'
      ? [command('settings', tr('Value Field Settings…'), () => openValueSettings(view, arrangement, at))]
      : []),
    command('remove', tr('Remove Field'), () => arrange(without(arrangement, field, valueAt))),
  ];
  const byId = new Map(commands.map(each => [each.id, each]));
  // The order is fixed and names every possible id, though commands holds only those that apply.
  // In the rows area, for example, there is neither a command rows nor settings.
  const entries = [
    'up',
    'down',
    '',
    ...areas,
    '',
    'filter',
    'ascending',
    'descending',
    'settings',
    '',
    'remove',
  ];
  const host = button.closest<HTMLElement>('.pivot-pane')!;
  // Some commands return a promise and others nothing, so the result is wrapped to give view.do a
  // promise in both cases.
  openPopupMenu(host, place, entries, byId, id => view.do(Promise.resolve(byId.get(id)!.run())));
}

/** It shows whenever a cell of a PivotTable is selected, until somebody closes it: the workbook keeps that. */
export function pivotPane(view: SheetEditor): SidePane {
  /** What was asked for last: until the workbook says so itself, and where it may only be looked at. */
  let asked: boolean | undefined;
  return {
    id: 'pivot',
    title: tr('PivotTable Fields'),
    label: tr('Field List'),
    icon: 'TaskListLtr',
    side: 'right',
    suits: () => view.sheet?.pivot !== undefined,
    kept: {
      // The user's last wish wins over the workbook. Without one, only an explicit false opens the
      // pane: a sheet that says nothing about it keeps it closed.
      isOpen: () => asked ?? view.sheet?.hidesPivotFields === false,
      show: on => {
        // Set before anything is sent, so that the pane reacts at once. In a read-only view it
        // stays set, as nothing can be written to the workbook.
        asked = on;
        if (view.readOnly) return;
        // The workbook stores the opposite, whether the list is hidden. Afterwards its own state
        // counts again, also when the command failed.
        const done = view.client.run('hidePivotFields', !on).finally(() => {
          asked = undefined;
        });
        view.do(done);
      },
    },
    body: () => <PivotPane view={view} />,
  };
}
