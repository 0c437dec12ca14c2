// Conditional formats.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openRuleDialog } from '#pages/sheet/view/data/rules/rule-dialog.tsx';
import { openRuleList } from '#pages/sheet/view/data/rules/rule-list.tsx';
import { tr } from '#types/tr.ts';
import { cellsNow, edit, type SheetNow } from './command-list.ts';

/**
 * Makes the commands for conditional formats and the menu that lists them. Both draw on this one
 * list, so a kind added here gets its command and its menu entry together: "bar" becomes
 * "rules.bar" and opens the dialog for "bar". The three commands for clearing and managing are
 * written out in both places, so a new one of that sort must be added twice.
 */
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

export const ruleCommands = commandTable(cellsNow, [
  ...kinds.map(([kind, label]) => ({
    id: `rules.${kind}`,
    label,
    // The kind reaches the dialog as a literal type, thanks to the "as const" of the list, and not
    // as just some string.
    run: ({ view }: SheetNow) => openRuleDialog(view, kind),
  })),
  {
    id: 'rules.clear',
    label: tr('Clear Rules From Selection'),
    run: edit({ op: 'clear_rules', everywhere: false }),
  },
  {
    id: 'rules.clearAll',
    label: tr('Clear Rules From Sheet'),
    run: edit({ op: 'clear_rules', everywhere: true }),
  },
  { id: 'rules.manage', label: tr('Manage Rules…'), run: ({ view }) => openRuleList(view) },
]);

/** In the order of the ribbon's menu. */
export const ruleMenu: readonly string[] = [
  ...kinds.map(([kind]) => `rules.${kind}`),
  'rules.clear',
  'rules.clearAll',
  'rules.manage',
];
