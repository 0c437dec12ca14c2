// What is asked about slicers and timelines.
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { SlicerChange, TimelineChange } from '#xlsx/edit/slicers/frame-settings.ts';
import type { FrameState } from './frame-state.ts';

/** A slicer for each ticked column or field. */
export function openInsertSlicer(view: SheetEditor): void {
  // With no sheet open, both names come out undefined instead of the destructuring failing.
  const { table, pivot } = view.sheet ?? {};
  // A table wins over a PivotTable. Calculated fields are dropped, since flatMap gives an empty
  // list for them and so filters and maps in one pass. With neither object the list is empty.
  const names =
    table?.columns ?? pivot?.fields.flatMap(({ name, isCalculated }) => (isCalculated ? [] : [name])) ?? [];
  askNames(view, tr('Insert Slicers'), names, chosen => view.client.run('insertSlicers', chosen));
}

/** Only fields of dates are offered. */
export function openInsertTimeline(view: SheetEditor): void {
  const dates = view.sheet?.pivot?.fields.filter(({ isDate }) => isDate) ?? [];
  // Checked before the form opens, so nobody gets a form with nothing to tick.
  if (dates.length === 0)
    throw new UserFacingError(tr('We can’t create a timeline: the PivotTable has no field of dates.'));
  const names = dates.map(({ name }) => name);
  askNames(view, tr('Insert Timelines'), names, chosen => view.client.run('insertTimelines', chosen));
}

/**
 * Each name is both the id and the label of its switch, so the answers can be looked up by name
 * again.
 */
function askNames(
  view: SheetEditor,
  title: string,
  names: readonly string[],
  insert: (chosen: readonly string[]) => Promise<void>,
): void {
  const fields = names.map(id => ({ id, label: id, kind: 'switch', value: false }) as const);
  openForm(view, title, [{ fields }], changed => {
    // Going through `names` keeps the order of the columns or fields, whatever order they were
    // ticked in. With none ticked, no command is run.
    const chosen = names.filter(name => changed[name] === true);
    return chosen.length > 0 ? insert(chosen) : undefined;
  });
}

export async function openConnections(view: SheetEditor, { kind, name, caption }: FrameState): Promise<void> {
  // The list is fetched before the form opens, and the same list is used for the answer, so
  // positions in it stay valid as ids.
  const listed = await view.client.run('reportConnections', kind, name);
  // The position serves as the id because the name alone need not be unique: the label and the
  // answer both add the sheet to it.
  const fields = listed.map(
    (each, at) =>
      ({
        id: String(at),
        label: `${each.name} (${each.sheet})`,
        kind: 'switch',
        value: each.isConnected,
      }) as const,
  );
  openForm(view, tr('Report Connections ({name})', { name: caption }), [{ fields }], changed => {
    // `changed` lacks the switches nobody touched, so these fall back to their old state. The edit
    // gets the whole list of connected reports, not the difference: with the first connected and
    // the second just ticked, `changed` is { 1: true } and both are sent.
    const reports = listed.flatMap((each, at) =>
      (changed[at] ?? each.isConnected) ? [`${each.sheet}!${each.name}`] : [],
    );
    return view.client.edit({ op: 'connect_reports', slicer: name, reports });
  });
}

export function openFrameSettings(view: SheetEditor, frame: FrameState): void {
  const facts = [
    { id: 'source', label: tr('Source name'), kind: 'fact', value: frame.source, isWide: true },
    { id: 'caption', label: tr('Caption'), kind: 'text', value: frame.caption, isWide: true },
  ] as const;
  // The name tells the edit which frame is meant; the caption is only one of the settings and may
  // change in the same form.
  const { name } = frame;
  if (frame.kind === 'timeline') {
    // The ids are the keys of the change itself, because the answers are spread into the edit as
    // they are. Renaming one here would send a setting under the wrong key.
    const switches = [
      ['showsHeader', tr('Header'), frame.showsHeader],
      ['showsSelection', tr('Selection label'), frame.showsSelection],
      ['showsLevel', tr('Time level'), frame.showsLevel],
      ['showsScrollBar', tr('Scroll bar'), frame.showsScrollBar],
    ] as const;
    const shown = switches.map(([id, label, value]) => ({ id, label, kind: 'switch', value }) as const);
    openForm(
      view,
      tr('Timeline Settings'),
      [{ fields: facts }, { label: tr('Show'), fields: shown }],
      changed => view.client.edit({ op: 'change_timeline', timeline: name, ...(changed as TimelineChange) }),
    );
    // Past this point `frame` is narrowed to a slicer, which the fields below rely on.
    return;
  }
  const header = {
    id: 'showsCaption',
    label: tr('Display header'),
    kind: 'switch',
    value: frame.showsCaption,
  } as const;
  const order = [
    {
      id: 'order',
      label: tr('Order'),
      kind: 'choice',
      value: frame.descending ? 'descending' : 'ascending',
      choices: [
        { value: 'ascending', label: tr('Ascending (A to Z)') },
        { value: 'descending', label: tr('Descending (Z to A)') },
      ],
    },
    {
      id: 'byLists',
      label: tr('Sort days and months by the calendar'),
      kind: 'switch',
      value: frame.byLists,
    },
    {
      id: 'emptyItems',
      label: tr('Items with no data'),
      kind: 'choice',
      value: frame.emptyItems,
      choices: [
        { value: 'last', label: tr('Grey, behind the others') },
        { value: 'marked', label: tr('Grey, in their place') },
        { value: 'plain', label: tr('Like all others') },
        { value: 'hidden', label: tr('Hidden') },
      ],
    },
  ] as const;
  const groups = [{ fields: [...facts, header] }, { label: tr('Item Sorting and Filtering'), fields: order }];
  // The form offers the order as a choice of two words, but the edit takes a boolean, so `order`
  // is taken out of the other answers. Picking Z to A sends descending: true; an untouched order
  // adds no key at all, and the slicer's own order stands.
  openForm(view, tr('Slicer Settings'), groups, ({ order: sorted, ...changed }) =>
    view.client.edit({
      op: 'change_slicer',
      slicer: name,
      ...(changed as SlicerChange),
      ...(sorted !== undefined && { descending: sorted === 'descending' }),
    }),
  );
}
