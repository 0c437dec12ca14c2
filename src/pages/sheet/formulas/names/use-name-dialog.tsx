// Puts a defined name into the formula that is typed, or the list of all names into the sheet.
import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { ListedName } from './name-actions.ts';

export async function openUseName(view: SheetEditor): Promise<void> {
  const names = await view.client.run('usableNames');
  // The dialog takes its first choice from `names[0]`, so it must not open with an empty list.
  if (names.length === 0) {
    view.host.notify(tr('No formula of this sheet can use a name yet.'));
    return;
  }
  view.openDialog(() => <UseNameDialog view={view} names={names} />);
}

function UseNameDialog({
  view,
  names,
}: {
  readonly view: SheetEditor;
  readonly names: readonly ListedName[];
}) {
  const [chosen, choose] = useState(names[0].name);
  const insert = (name: string) => {
    // The dialog is closed before the name goes to the entry, whether chosen by button or double
    // click.
    view.openDialog(undefined);
    // An entry that is open gets the name added to it; otherwise a new formula starts, such as
    // =Tax.
    if (view.typing.active) view.typing.insert(name);
    else view.typing.start(`=${name}`);
  };
  // This ignores the chosen name and writes the whole list from the active cell on, names in one
  // column and references in the next. Three names pasted at B4 fill B4:C6, replacing what those
  // cells hold.
  const pasteList = () => {
    view.openDialog(undefined);
    view.do(view.client.run('pasteNames'));
  };
  return (
    <AskedDialog
      view={view}
      title={tr('Use in Formula')}
      valid={chosen !== ''}
      agree={() => insert(chosen)}
      others={<Button onClick={pasteList}>{tr('Paste List')}</Button>}
    >
      <select
        className="use-name"
        size={Math.min(Math.max(names.length, 4), 12)}
        aria-label={tr('Names')}
        value={chosen}
        onChange={event => choose(event.target.value)}
        onDoubleClick={() => insert(chosen)}
      >
        {names.map(({ name, refersTo }) => (
          <option key={`${name} ${refersTo}`} value={name} title={refersTo}>
            {name}
          </option>
        ))}
      </select>
    </AskedDialog>
  );
}
