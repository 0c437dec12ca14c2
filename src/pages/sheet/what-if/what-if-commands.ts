// What-If Analysis and Consolidate in the Data tab.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { menu } from '#pages/shared/commands/ribbon-controls.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import { openConsolidate } from './consolidate-dialog.ts';
import { openScenarioManager } from './scenario-manager.tsx';

/**
 * The worker only searches. The sheet is written in a second step, after the answer to the
 * question, so cancelling leaves nothing to undo.
 */
function openGoalSeek(view: SheetEditor): void {
  // Without a sheet the form proposes A1. The same address stands in if the form hands over no
  // formula cell.
  const { row = 1, column = 1 } = view.sheet ?? {};
  const formula = cellAddress(row, column);
  openForm(
    view,
    tr('Goal Seek'),
    [
      {
        fields: [
          { id: 'formula', label: tr('Set cell'), kind: 'range', value: formula },
          { id: 'wanted', label: tr('To value'), kind: 'number', value: 0, least: -1e300, most: 1e300 },
          { id: 'changing', label: tr('By changing cell'), kind: 'range', value: '' },
        ],
      },
    ],
    async ({ formula: set = formula, wanted = 0, changing = '' }) => {
      const found = await view.client.run('seekGoal', String(set), Number(wanted), String(changing));
      const { isFound, texts } = found;
      // The message names the changing cell as it was typed, while the two numbers come as the
      // texts that the cells would show.
      const told = isFound
        ? tr('Found: {changing} = {input} gives {result}.', { changing: String(changing), ...texts })
        : tr('No solution was found. The nearest: {changing} = {input} gives {result}.', {
            changing: String(changing),
            ...texts,
          });
      const buttons = [tr('Keep'), tr('Cancel')];
      const chosen = await view.host.ask({ message: told, buttons, isExpected: isFound });
      // 0 is the place of Keep among the buttons, so their order matters here.
      if (chosen === 0) {
        // The worker's address is used, not the typed text, which may be a name. The number goes
        // in as it was found, without the rounding of the message.
        await view.client.edit({ op: 'set_cells', at: found.at, values: [[found.input]] });
      }
    },
  );
}

function openDataTable(view: SheetEditor): void {
  const input = (id: string, label: string) =>
    ({ id, label, kind: 'range', value: '', optional: true }) as const;
  const fields = [input('rowInput', tr('Row input cell')), input('columnInput', tr('Column input cell'))];
  // An empty field is left out of the edit instead of being sent as an empty text: with only B1 as
  // the column input, the record has no `rowInput` key.
  openForm(view, tr('Data Table'), [{ fields }], ({ rowInput, columnInput }) =>
    view.client.edit({
      op: 'create_data_table',
      ...(rowInput && { rowInput: String(rowInput) }),
      ...(columnInput && { columnInput: String(columnInput) }),
    }),
  );
}

/**
 * The commands share one context, whose `enabled` is false for a read-only view.
 */
export const whatIfCommands = commandTable(
  (view: SheetEditor) => ({ view, enabled: !view.readOnly }),
  [
    { id: 'whatIf.scenarios', label: tr('Scenario Manager…'), run: ({ view }) => openScenarioManager(view) },
    { id: 'whatIf.goal', label: tr('Goal Seek…'), run: ({ view }) => openGoalSeek(view) },
    { id: 'whatIf.table', label: tr('Data Table…'), run: ({ view }) => openDataTable(view) },
    {
      id: 'data.consolidate',
      label: tr('Consolidate…'),
      icon: 'Merge',
      run: ({ view }) => openConsolidate(view),
    },
  ],
);

/**
 * These ids have to match those of the table above; Consolidate is a command there but no entry of
 * this menu.
 */
export const whatIfMenu = menu(
  tr('What-If Analysis'),
  'Lightbulb',
  ['whatIf.scenarios', 'whatIf.goal', 'whatIf.table'],
  true,
);
