// Asks where a sheet goes, or a copy of it.
import { Checkbox, Field } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { OptionList } from '#pages/shared/dialogs/option-list.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';

export function openMoveSheet(view: SheetEditor): void {
  view.openDialog(() => <MoveSheet view={view} />);
}

/**
 * The sheet to move is `front`, the one in front when the dialog was last drawn. Without a sheet
 * there are no tabs, and the end is the only place offered.
 */
function MoveSheet({ view }: { readonly view: SheetEditor }) {
  const { tabs = [], front = 0 } = view.sheet ?? {};
  // This holds the id of the sheet to go before, not its position. `undefined` means the end,
  // which is also the start value when no tab is visible.
  const [before, setBefore] = useState<number | undefined>(tabs.find(tab => tab.state === 'visible')?.id);
  const [copies, setCopies] = useState(false);
  // Hidden sheets aren't offered. The last entry has no id, so its button needs the key `end`, and
  // it matches `before` when that is `undefined`.
  const places = [
    ...tabs.filter(tab => tab.state === 'visible').map(({ id, name }) => ({ id, name })),
    { id: undefined, name: tr('(move to end)') },
  ];
  return (
    <AskedDialog
      view={view}
      title={tr('Move or Copy')}
      width={360}
      agree={() => view.client.run('moveSheetBefore', front, before, copies)}
    >
      <Field label={tr('Before sheet')}>
        <OptionList className="format-list">
          {places.map(({ id, name }) => (
            <button
              key={id ?? 'end'}
              type="button"
              role="option"
              aria-selected={id === before}
              onClick={() => setBefore(id)}
            >
              {name}
            </button>
          ))}
        </OptionList>
      </Field>
      <Checkbox
        label={tr('Create a copy')}
        checked={copies}
        onChange={(_, { checked }) => setCopies(checked === true)}
      />
    </AskedDialog>
  );
}
