// Asks where cells go that make room for blank ones, or which ones take the place of deleted cells.
import { Radio, RadioGroup } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { tr } from '#types/tr.ts';

/**
 * Asks one question with radio buttons and runs the edit that belongs to the answer. Each opener
 * builds a list of labels with functions, and `ShiftCells` shows it; nothing is edited until the
 * person agrees, when the `run` of the chosen entry is called. The chosen entry is known by its
 * index alone, so the order of a list matters.
 */
interface Choice {
  readonly label: string;
  readonly run: () => Promise<unknown>;
}

export function openInsertCells(view: SheetRooms): void {
  const { client } = view;
  const choices = [
    { label: tr('Shift cells right'), run: () => client.edit({ op: 'insert_cells', move: 'right' }) },
    { label: tr('Shift cells down'), run: () => client.edit({ op: 'insert_cells', move: 'down' }) },
    { label: tr('Entire row'), run: () => client.edit({ op: 'insert_lines', axis: 'row' }) },
    { label: tr('Entire column'), run: () => client.edit({ op: 'insert_lines', axis: 'column' }) },
  ];
  view.openDialog(() => <ShiftCells view={view} title={tr('Insert')} choices={choices} />);
}

/** Copied cells go between those that are there. */
export function openInsertCopied(view: SheetRooms): void {
  // These go through the clipboard, not through `client.edit`, because the copied cells have to be
  // put into the room that is made. Whole rows and columns are not offered here.
  const choices = [
    { label: tr('Shift cells right'), run: () => view.clipboard.insert('right') },
    { label: tr('Shift cells down'), run: () => view.clipboard.insert('down') },
  ];
  view.openDialog(() => <ShiftCells view={view} title={tr('Insert Paste')} choices={choices} />);
}

export function openDeleteCells(view: SheetRooms): void {
  const { client } = view;
  const choices = [
    { label: tr('Shift cells left'), run: () => client.edit({ op: 'delete_cells', move: 'left' }) },
    { label: tr('Shift cells up'), run: () => client.edit({ op: 'delete_cells', move: 'up' }) },
    { label: tr('Entire row'), run: () => client.edit({ op: 'delete_lines', axis: 'row' }) },
    { label: tr('Entire column'), run: () => client.edit({ op: 'delete_lines', axis: 'column' }) },
  ];
  view.openDialog(() => <ShiftCells view={view} title={tr('Delete')} choices={choices} />);
}

function ShiftCells({
  view,
  title,
  choices,
}: {
  readonly view: SheetRooms;
  readonly title: string;
  readonly choices: readonly Choice[];
}) {
  // The second entry is chosen at first: down when inserting, up when deleting. A list therefore
  // needs at least two entries, or `choices[chosen]` is undefined while the dialog is drawn.
  const [chosen, setChosen] = useState(1);
  return (
    <AskedDialog view={view} title={title} width={300} agree={choices[chosen].run}>
      <RadioGroup value={String(chosen)} onChange={(_, { value }) => setChosen(Number(value))}>
        {choices.map(({ label }, index) => (
          <Radio key={label} value={String(index)} label={label} />
        ))}
      </RadioGroup>
    </AskedDialog>
  );
}
