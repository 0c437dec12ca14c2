// Asks for the cells that hold the conditions of a filter, and where the matching rows go.

import { Checkbox, Field, Radio, RadioGroup } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { RangeInput } from '#pages/shared/dialogs/range-input.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import type { AskedFilter } from '#pages/sheet/worker/actions/lists/advanced-filter.ts';
import { tr } from '#types/tr.ts';

/**
 * Asks for a list, its criteria and a target, and has the worker filter by them. The worker
 * proposes the first entries, and the dialog begins with filtering in place and with repeated
 * records kept. Each field then lives in the state of the dialog until it is agreed to. On refusal
 * the current entries travel back through `again` to `open`, which builds a new dialog from them.
 */
export async function openAdvancedFilter(view: SheetRooms): Promise<void> {
  const found = await view.client.run('advancedFilterDefaults');
  open(view, { ...found, copies: false, copyTo: '', unique: false });
}

/**
 * The choice between the two radio buttons exists for the dialog alone; the request expresses it
 * by a filled or an empty copyTo.
 */
interface Entries extends AskedFilter {
  readonly copies: boolean;
}

/** What was refused opens again as it was typed. */
const open = (view: SheetRooms, first: Entries) =>
  view.openDialog(() => (
    <AdvancedFilterDialog view={view} first={first} again={entries => open(view, entries)} />
  ));

function AdvancedFilterDialog({
  view,
  first,
  again,
}: {
  readonly view: SheetRooms;
  readonly first: Entries;
  readonly again: (entries: Entries) => void;
}) {
  // The values of `first` count at the first render only; later changes to it would not reach
  // these states.
  const [list, setList] = useState(first.list);
  const [criteria, setCriteria] = useState(first.criteria);
  const [copies, setCopies] = useState(first.copies);
  const [copyTo, setCopyTo] = useState(first.copyTo);
  const [unique, setUnique] = useState(first.unique);
  // Called as a plain function, not used as a component: a component defined in here would be a
  // new type at each render, and its input would lose focus while typing.
  const area = (label: string, value: string, set: (value: string) => void, hint?: string) => (
    <Field label={label} hint={hint}>
      <RangeInput value={value} set={set} />
    </Field>
  );
  // The target typed stays in the state when the choice goes back to "in place", but an empty one
  // is sent. Criteria may be left blank, as `valid` looks at the list and the target alone.
  return (
    <AskedDialog
      view={view}
      title={tr('Advanced Filter')}
      valid={list.trim() !== '' && (!copies || copyTo.trim() !== '')}
      agree={() => view.client.run('filterByCells', { list, criteria, copyTo: copies ? copyTo : '', unique })}
      refused={() => again({ list, criteria, copies, copyTo, unique })}
    >
      <RadioGroup value={copies ? 'copy' : 'place'} onChange={(_, { value }) => setCopies(value === 'copy')}>
        <Radio value="place" label={tr('Filter the list, in place')} />
        <Radio value="copy" label={tr('Copy to another location')} />
      </RadioGroup>
      {area(tr('List range'), list, setList)}
      {area(
        tr('Criteria range'),
        criteria,
        setCriteria,
        tr('Headers of the list, with conditions such as >10 below them. Each row is an alternative.'),
      )}
      {copies && area(tr('Copy to'), copyTo, setCopyTo)}
      <Checkbox
        label={tr('Unique records only')}
        checked={unique}
        onChange={(_, { checked }) => setUnique(checked === true)}
      />
    </AskedDialog>
  );
}
