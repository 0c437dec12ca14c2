// The Scenario Manager: sets of values for a few cells, to be shown, added, changed, merged and summed up.
import { Button } from '@fluentui/react-components';
import { useState } from 'react';
import { DialogFrame } from '#pages/shared/dialogs/dialog-frame.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { ListTable } from '#pages/sheet/view/dialogs/list-table.tsx';
import { tr } from '#types/tr.ts';
import { openMerge, openScenario, openSummary } from './scenario-dialogs.ts';
import type { ListedScenarios } from './what-if-actions.ts';

/**
 * Asks the worker for the scenarios and the selected address at the same time, and opens the
 * dialog once both have come. The dialog keeps its own copy of the list: showing or deleting a
 * scenario refreshes that copy in place, while adding, editing and merging go through other forms
 * that end by calling this function again.
 */
export async function openScenarioManager(view: SheetEditor): Promise<void> {
  const { client } = view;
  const [listed, selected] = await Promise.all([client.run('scenarios'), client.run('selectedText')]);
  view.openDialog(() => <ScenarioManager view={view} listed={listed} selected={selected} />);
}

interface ManagerProps {
  readonly view: SheetEditor;
  /**
   * Just the starting state: `ScenarioManager` copies it into its state and works from there.
   */
  readonly listed: ListedScenarios;
  /** The cells that a new scenario begins with. */
  readonly selected: string;
}

function ScenarioManager({ view, listed, selected }: ManagerProps) {
  const [{ scenarios, results, current }, setListed] = useState(listed);
  // The choice is kept by name, not by position, so it holds when the list is read again. If
  // `current` points at no scenario, nothing is chosen at first.
  const [chosenName, choose] = useState(scenarios[current]?.name);
  // Looked up on each render. After a deletion the old name finds nothing, so Edit, Delete and
  // Show are disabled until another row is chosen.
  const chosen = scenarios.find(({ name }) => name === chosenName);
  const close = () => view.openDialog(undefined);
  // Passed to the forms for adding, editing and merging. It reads the selection anew as well as
  // the list.
  const again = () => openScenarioManager(view);
  // The list is read only after the edit is done, or it would still hold a deleted scenario. A
  // failed edit leaves the list as it was.
  const run = async (op: 'show_scenario' | 'delete_scenario', name: string) => {
    await view.client.edit({ op, name });
    setListed(await view.client.run('scenarios'));
  };
  return (
    <DialogFrame
      title={tr('Scenario Manager')}
      width={840}
      look="name-list"
      close={close}
      actions={
        <>
          <Button onClick={() => openScenario(view, selected, again)}>{tr('Add…')}</Button>
          <Button disabled={!chosen} onClick={() => openScenario(view, chosen ?? selected, again)}>
            {tr('Edit…')}
          </Button>
          <Button disabled={!chosen} onClick={() => chosen && view.do(run('delete_scenario', chosen.name))}>
            {tr('Delete')}
          </Button>
          <Button onClick={() => openMerge(view, again)}>{tr('Merge…')}</Button>
          <Button disabled={scenarios.length === 0} onClick={() => openSummary(view, results)}>
            {tr('Summary…')}
          </Button>
          <Button disabled={!chosen} onClick={() => chosen && view.do(run('show_scenario', chosen.name))}>
            {tr('Show')}
          </Button>
          <Button appearance="primary" onClick={close}>
            {tr('Close')}
          </Button>
        </>
      }
    >
      <ListTable
        heads={[tr('Name'), tr('Changing cells'), tr('Comment')]}
        rows={scenarios.map(({ name, cells, comment }) => ({
          key: name,
          cells: [name, cells, comment],
          // Goes by the name of its own row, so it doesn't depend on which row is chosen.
          open: () => view.do(run('show_scenario', name)),
        }))}
        chosen={chosenName}
        choose={choose}
      />
      {scenarios.length === 0 && (
        <p>{tr('No scenarios defined. Choose Add to keep values for some cells under a name.')}</p>
      )}
    </DialogFrame>
  );
}
