// The Name Manager: all defined names with what they stand for, to be added, changed and deleted, and those of tables.
import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { DialogFrame } from '#pages/shared/dialogs/dialog-frame.tsx';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { ListTable } from '#pages/sheet/view/dialogs/list-table.tsx';
import { tr } from '#types/tr.ts';
import type { ListedName, ListedTable, NameList } from './name-actions.ts';
import { openNameDialog } from './name-dialog.tsx';

/**
 * `chosen` is a key as `keyOf` makes it, not a plain name. Edits and renames end by calling this
 * again, which replaces their dialog with a manager built from a fresh list.
 */
export async function openNameManager(view: SheetEditor, chosen?: string): Promise<void> {
  const list = await view.client.run('listNames');
  view.openDialog(() => <NameManager view={view} list={list} first={chosen} />);
}

type Listed = ListedName | ListedTable;

/**
 * The sheet's id in front keeps equal names of different scopes apart: Tax of the workbook gives
 * !Tax, that of the sheet with id 3 gives 3!Tax. Tables use their part, which doesn't depend on
 * their name.
 */
const keyOf = (listed: Listed) => ('table' in listed ? listed.table : `${listed.sheet ?? ''}!${listed.name}`);

/** What a table stands for is changed on its sheet. */
function openTableName(view: SheetEditor, { table, name }: ListedTable): void {
  const field = { kind: 'text', id: 'name', label: tr('Table Name'), value: name } as const;
  openForm(view, tr('Rename Table'), [{ fields: [field] }], async ({ name }) => {
    // An emptied field renames nothing, but the manager still comes back. It finds the table again
    // by its part, even under a new name.
    if (name) await view.client.run('renameTable', table, String(name).trim());
    await openNameManager(view, table);
  });
}

function NameManager({
  view,
  list,
  first,
}: {
  readonly view: SheetEditor;
  readonly list: NameList;
  readonly first: string | undefined;
}) {
  // Held as state because deleting refreshes the names while the dialog stays open. Tables can't
  // be deleted here, so theirs stay as loaded.
  const [names, setNames] = useState(list.names);
  const all: readonly Listed[] = [...names, ...list.tables];
  const [chosenKey, choose] = useState(first);
  // Looked up anew at each rendering: once the chosen name is deleted its key finds nothing, and
  // Edit and Delete are disabled.
  const chosen = all.find(each => keyOf(each) === chosenKey);
  const close = () => view.openDialog(undefined);
  const remove = async ({ name, sheet }: ListedName) => {
    await view.client.run('removeName', { name, ...(sheet !== undefined && { sheet }) });
    // The whole list is read again, since other names may refer to the deleted one and show
    // another value now.
    setNames((await view.client.run('listNames')).names);
  };
  // Without an argument this asks for a new name. A saved name's key goes back to the manager, so
  // that its row is the chosen one.
  const edit = (listed?: Listed) =>
    listed && 'table' in listed
      ? openTableName(view, listed)
      : openNameDialog(view, list, listed, saved => openNameManager(view, saved && keyOf(saved)));
  const scopeOf = (listed: Listed) =>
    'table' in listed || listed.sheet === undefined
      ? tr('Workbook')
      : list.sheets.find(({ id }) => id === listed.sheet)?.name;
  // Stays undefined for a table, which keeps Delete disabled for it.
  const removed = chosen && !('table' in chosen) ? chosen : undefined;
  return (
    <DialogFrame
      title={tr('Name Manager')}
      width={780}
      look="name-list"
      close={close}
      actions={
        <>
          <Button onClick={() => edit()}>{tr('New…')}</Button>
          <Button disabled={!chosen} onClick={() => chosen && edit(chosen)}>
            {tr('Edit…')}
          </Button>
          <Button disabled={!removed} onClick={() => removed && view.do(remove(removed))}>
            {tr('Delete')}
          </Button>
          <Button appearance="primary" onClick={close}>
            {tr('Close')}
          </Button>
        </>
      }
    >
      <ListTable
        heads={[tr('Name'), tr('Value'), tr('Refers to'), tr('Scope'), tr('Comment')]}
        rows={all.map(each => ({
          key: keyOf(each),
          cells: [each.name, each.value, each.refersTo, scopeOf(each), each.comment],
          open: () => edit(each),
        }))}
        chosen={chosenKey}
        choose={choose}
      />
      {all.length === 0 && <p>{tr('The workbook has no names yet.')}</p>}
    </DialogFrame>
  );
}
