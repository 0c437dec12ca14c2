// Conditional formats.
import { command } from '#pages/shared/commands/command.ts';
import { openRuleDialog } from '#pages/sheet/view/data/rules/rule-dialog.tsx';
import { openRuleList } from '#pages/sheet/view/data/rules/rule-list.tsx';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

const kinds = [
  ['cell', tr('Highlight by Value…')],
  ['text', tr('Highlight by Text…')],
  ['period', tr('Highlight by Date…')],
  ['content', tr('Duplicates, Blanks, Errors…')],
  ['top', tr('Top and Bottom…')],
  ['average', tr('Above and Below Average…')],
  ['bar', tr('Data Bars…')],
  ['scale', tr('Color Scales…')],
  ['icons', tr('Icon Sets…')],
  ['formula', tr('By Formula…')],
] as const;

export const ruleCommands: CommandArea = view => [
  ...kinds.map(([kind, label]) => command(`rules.${kind}`, label, () => openRuleDialog(view, kind))),
  command('rules.clear', tr('Clear Rules From Selection'), () =>
    view.client.edit({ op: 'clear_rules', everywhere: false }),
  ),
  command('rules.clearAll', tr('Clear Rules From Sheet'), () =>
    view.client.edit({ op: 'clear_rules', everywhere: true }),
  ),
  command('rules.manage', tr('Manage Rules…'), () => openRuleList(view)),
];

/** In the order of the ribbon's menu. */
export const ruleMenu: readonly string[] = [
  ...kinds.map(([kind]) => `rules.${kind}`),
  'rules.clear',
  'rules.clearAll',
  'rules.manage',
];
