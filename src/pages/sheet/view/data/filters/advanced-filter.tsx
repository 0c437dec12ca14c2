// Asks for the cells that hold the conditions of a filter, and where the matching rows go.
import { Checkbox, Field, Radio, RadioGroup } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { RangeInput } from '#pages/shared/dialogs/range-input.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { tr } from '#types/tr.ts';

export async function openAdvancedFilter(view: SheetRooms): Promise<void> {
  const first = await view.client.run('advancedFilterDefaults');
  view.openDialog(() => <AdvancedFilterDialog view={view} first={first} />);
}

function AdvancedFilterDialog({
  view,
  first,
}: {
  readonly view: SheetRooms;
  readonly first: { readonly list: string; readonly criteria: string };
}) {
  const [list, setList] = useState(first.list);
  const [criteria, setCriteria] = useState(first.criteria);
  const [copies, setCopies] = useState(false);
  const [copyTo, setCopyTo] = useState('');
  const [unique, setUnique] = useState(false);
  const area = (label: string, value: string, set: (value: string) => void, hint?: string) => (
    <Field label={label} hint={hint}>
      <RangeInput value={value} set={set} />
    </Field>
  );
  return (
    <AskedDialog
      view={view}
      title={tr('Advanced Filter')}
      valid={list.trim() !== '' && (!copies || copyTo.trim() !== '')}
      agree={() => view.client.run('filterByCells', { list, criteria, copyTo: copies ? copyTo : '', unique })}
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
