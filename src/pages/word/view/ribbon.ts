// The ribbon of Word documents.
import type { RibbonTab } from '#pages/workbench/commands.ts';
import { tr } from '#types/tr.ts';

export const wordRibbon: readonly RibbonTab[] = [
  {
    id: 'home',
    label: tr('Home'),
    groups: [
      {
        label: tr('Clipboard'),
        controls: [
          { kind: 'button', command: 'edit.paste', large: true },
          { kind: 'button', command: 'edit.cut', text: true },
          { kind: 'button', command: 'edit.copy', text: true },
        ],
      },
    ],
  },
];
