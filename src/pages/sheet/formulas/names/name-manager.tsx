// The Name Manager: all defined names with what they stand for, to be added, changed and deleted.
import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { DialogFrame } from '#pages/shared/dialogs/dialog-frame.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { ListedName, NameList } from './name-actions.ts';
import { openNameDialog } from './name-dialog.tsx';

export async function openNameManager(view: SheetEditor, chosen?: string): Promise<void> {
  const list = await view.client.run('listNames');
  view.openDialog(() => <NameManager view={view} list={list} first={chosen} />);
}

const keyOf = ({ name, sheet }: ListedName) => `${sheet ?? ''}!${name}`;

function NameManager({
  view,
  list,
  first,
}: {
  readonly view: SheetEditor;
  readonly list: NameList;
  readonly first: string | undefined;
}) {
  const [names, setNames] = useState(list.names);
  const [chosenKey, choose] = useState(first);
  const chosen = names.find(each => keyOf(each) === chosenKey);
  const close = () => view.openDialog(undefined);
  const remove = async ({ name, sheet }: ListedName) => {
    await view.client.run('removeName', { name, ...(sheet !== undefined && { sheet }) });
    setNames((await view.client.run('listNames')).names);
  };
  const edit = (name?: ListedName) =>
    openNameDialog(view, list, name, saved => openNameManager(view, saved && keyOf(saved)));
  const scopeOf = ({ sheet }: ListedName) =>
    sheet === undefined ? tr('Workbook') : list.sheets.find(({ id }) => id === sheet)?.name;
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
          <Button disabled={!chosen} onClick={() => chosen && view.do(remove(chosen))}>
            {tr('Delete')}
          </Button>
          <Button appearance="primary" onClick={close}>
            {tr('Close')}
          </Button>
        </>
      }
    >
      <table>
        <thead>
          <tr>
            <th>{tr('Name')}</th>
            <th>{tr('Value')}</th>
            <th>{tr('Refers to')}</th>
            <th>{tr('Scope')}</th>
            <th>{tr('Comment')}</th>
          </tr>
        </thead>
        <tbody>
          {names.map(each => (
            <tr
              key={keyOf(each)}
              aria-selected={each === chosen}
              onClick={() => choose(keyOf(each))}
              onDoubleClick={() => edit(each)}
            >
              <td>
                <button type="button" onFocus={() => choose(keyOf(each))}>
                  {each.name}
                </button>
              </td>
              <td>{each.value}</td>
              <td>{each.refersTo}</td>
              <td>{scopeOf(each)}</td>
              <td>{each.comment}</td>
            </tr>
          ))}
        </tbody>
      </table>
      {names.length === 0 && <p>{tr('The workbook has no names yet.')}</p>}
    </DialogFrame>
  );
}
