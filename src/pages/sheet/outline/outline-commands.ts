// Grouped rows and columns, in the ribbon and by keys.
import { command } from '#pages/shared/commands/command.ts';
import type { RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { large, menu } from '#pages/shared/commands/ribbon-controls.ts';
import type { CommandArea } from '#pages/sheet/view/commands/command-list.ts';
import { tr } from '#types/tr.ts';

export const outlineCommands: CommandArea = ({ client }, { view: { summaries } }) => [
  command('outline.group', tr('Group'), () => client.run('changeGroups', 'group'), {
    shortcut: 'Alt+Shift+ArrowRight',
    icon: 'GroupList',
  }),
  command('outline.groupColumns', tr('Group Columns'), () => client.run('changeGroups', 'group', 'column')),
  command('outline.ungroup', tr('Ungroup'), () => client.run('changeGroups', 'ungroup'), {
    shortcut: 'Alt+Shift+ArrowLeft',
  }),
  command('outline.ungroupColumns', tr('Ungroup Columns'), () =>
    client.run('changeGroups', 'ungroup', 'column'),
  ),
  command('outline.show', tr('Show Detail'), () => client.run('showDetail', true)),
  command('outline.hide', tr('Hide Detail'), () => client.run('showDetail', false)),
  command(
    'outline.below',
    tr('Summary Rows Below Detail'),
    () => client.run('placeSummaries', { summaryBelow: !summaries.summaryBelow }),
    { checked: summaries.summaryBelow },
  ),
  command(
    'outline.right',
    tr('Summary Columns to the Right of Detail'),
    () => client.run('placeSummaries', { summaryRight: !summaries.summaryRight }),
    { checked: summaries.summaryRight },
  ),
  command('outline.clear', tr('Clear Outline'), () => client.edit({ op: 'clear_outline' })),
];

export const outlineGroup: RibbonTab['groups'][number] = {
  label: tr('Outline'),
  controls: [
    large('outline.group'),
    menu(
      tr('Outline'),
      'ChevronDown',
      [
        'outline.groupColumns',
        'outline.ungroup',
        'outline.ungroupColumns',
        'outline.show',
        'outline.hide',
        'outline.below',
        'outline.right',
        'outline.clear',
      ],
      true,
    ),
  ],
};
