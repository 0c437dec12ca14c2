// Grouped rows and columns, in the ribbon and by keys.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { large, menu } from '#pages/shared/commands/ribbon-controls.ts';
import { does, edit, sheetNow } from '#pages/sheet/view/commands/command-list.ts';
import { tr } from '#types/tr.ts';

/**
 * Each command has an id, and the ribbon below refers to commands by these ids, so a renamed id
 * must change in both places. The words after the method's name in `does` are its arguments
 * without the session: 'group' alone leaves the axis to the selection, while 'group', 'column'
 * forces columns whatever is selected.
 */
export const outlineCommands = commandTable(
  sheetNow,
  [
    {
      id: 'outline.group',
      label: tr('Group'),
      icon: 'GroupList',
      shortcut: 'Alt+Shift+ArrowRight',
      run: does('changeGroups', 'group'),
    },
    {
      id: 'outline.groupColumns',
      label: tr('Group Columns'),
      run: does('changeGroups', 'group', 'column'),
    },
    {
      id: 'outline.ungroup',
      label: tr('Ungroup'),
      shortcut: 'Alt+Shift+ArrowLeft',
      run: does('changeGroups', 'ungroup'),
    },
    {
      id: 'outline.ungroupColumns',
      label: tr('Ungroup Columns'),
      run: does('changeGroups', 'ungroup', 'column'),
    },
    { id: 'outline.show', label: tr('Show Detail'), run: does('showDetail', true) },
    { id: 'outline.hide', label: tr('Hide Detail'), run: does('showDetail', false) },
    {
      id: 'outline.below',
      label: tr('Summary Rows Below Detail'),
      // The tick is read from the sheet's view each time, so the command keeps no state of its
      // own.
      now: ({ sheet }) => ({ checked: sheet.view.summaries.summaryBelow }),
      // Sends the opposite of what the view shows now, and only this key, so that the setting for
      // columns isn't part of the change.
      run: ({ client, sheet }) =>
        client.run('placeSummaries', { summaryBelow: !sheet.view.summaries.summaryBelow }),
    },
    {
      id: 'outline.right',
      label: tr('Summary Columns to the Right of Detail'),
      // Independent of the setting for rows: either can be ticked without the other.
      now: ({ sheet }) => ({ checked: sheet.view.summaries.summaryRight }),
      run: ({ client, sheet }) =>
        client.run('placeSummaries', { summaryRight: !sheet.view.summaries.summaryRight }),
    },
    {
      id: 'outline.symbols',
      label: tr('Outline Symbols'),
      shortcut: 'Mod+8',
      // The view read here calls the setting `outline`, while the change sent below names it
      // `showOutline`.
      now: ({ sheet }) => ({ checked: sheet.view.outline }),
      // This goes through changeView, not placeSummaries, since it concerns what is shown and not
      // where summaries stand. Making a group turns the same setting on by itself.
      run: ({ client, sheet }) => client.run('changeView', { showOutline: !sheet.view.outline }),
    },
    { id: 'outline.clear', label: tr('Clear Outline'), run: edit({ op: 'clear_outline' }) },
  ],
  {
    ribbon: {
      data: [
        {
          label: tr('Outline ¦of rows'),
          controls: [
            large('outline.group'),
            menu(
              tr('Outline ¦of rows'),
              'TextBulletListTree',
              [
                'outline.groupColumns',
                'outline.ungroup',
                'outline.ungroupColumns',
                'outline.show',
                'outline.hide',
                'outline.below',
                'outline.right',
                'outline.symbols',
                'outline.clear',
              ],
              true,
            ),
          ],
        },
      ],
    },
  },
);
