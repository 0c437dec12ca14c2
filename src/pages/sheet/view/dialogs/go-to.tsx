// Go To: cells by their address or name, or all cells of a kind.

import { Button, Field, Input, Radio, RadioGroup } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { NothingChosen } from '#pages/shared/dialogs/nothing-chosen.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { tr } from '#types/tr.ts';
import type { SpecialCells } from '#xlsx/edit/data/find/find-cells.ts';

/**
 * Passes a function that renders the dialog, not a finished element.
 */
export const openGoTo = (view: SheetRooms): void => view.openDialog(() => <GoTo view={view} />);

/**
 * Also reached from the button in the Go To dialog.
 */
export const openGoToSpecial = (view: SheetRooms): void => view.openDialog(() => <GoToSpecial view={view} />);

/** What is being typed belongs to the cell that is left, and keys behind that to those which are found. */
const leaveFor = ({ typing }: SheetRooms, go: () => Promise<unknown>): Promise<void> =>
  typing.leave(() =>
    go().catch(error => {
      // When going fails there are no found cells for the waiting keys, so they are dropped. The
      // error is thrown again so that the failure still reaches whoever waits for the result.
      typing.pending.forgetKeys();
      throw error;
    }),
  );

/**
 * The list of names and the text field share `place`: picking a name fills the field, and typing
 * one exactly selects it in the list. A reference of blanks alone is not valid, and blanks around
 * it are cut off before it is sent, so ' B5 ' goes out as 'B5'.
 */
function GoTo({ view }: { readonly view: SheetRooms }) {
  const [place, setPlace] = useState('');
  // Without a sheet, or without names, the list is left out and just the field remains.
  const names = view.sheet?.names ?? [];
  return (
    <AskedDialog
      view={view}
      title={tr('Go To')}
      width={380}
      valid={place.trim() !== ''}
      agree={() => leaveFor(view, () => view.client.run('openPlace', place.trim()))}
      others={<Button onClick={() => openGoToSpecial(view)}>{tr('Special…')}</Button>}
    >
      {names.length > 0 && (
        <Field label={tr('Names')}>
          <select
            className="named-places"
            aria-label={tr('Names')}
            size={6}
            value={place}
            onChange={event => setPlace(event.target.value)}
          >
            <NothingChosen />
            {names.map(name => (
              <option key={name}>{name}</option>
            ))}
          </select>
        </Field>
      )}
      <Field label={tr('Reference')}>
        <Input autoFocus value={place} onChange={(_, { value }) => setPlace(value)} />
      </Field>
    </AskedDialog>
  );
}

/**
 * The first entry is sent to `selectSpecial` as it stands. The radio buttons take their values
 * from here, which is what the cast to `SpecialCells` in the dialog relies on.
 */
const specialKinds: readonly (readonly [SpecialCells, string])[] = [
  ['notes', tr('Notes and comments')],
  ['constants', tr('Constants')],
  ['formulas', tr('Formulas')],
  ['blanks', tr('Blanks')],
  ['visible', tr('Visible cells only')],
];

function GoToSpecial({ view }: { readonly view: SheetRooms }) {
  // One kind is chosen from the start, so this dialog needs no `valid` check as Go To does.
  const [kind, setKind] = useState<SpecialCells>('notes');
  return (
    <AskedDialog
      view={view}
      title={tr('Go To Special')}
      width={340}
      agree={() => leaveFor(view, () => view.client.run('selectSpecial', kind))}
    >
      <RadioGroup value={kind} onChange={(_, { value }) => setKind(value as SpecialCells)}>
        {specialKinds.map(([id, label]) => (
          <Radio key={id} value={id} label={label} />
        ))}
      </RadioGroup>
    </AskedDialog>
  );
}
