// What the ribbon's Review tab holds of protection.
import { button, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import type { RibbonGroup } from '#pages/workbench/commands.ts';
import { tr } from '#types/tr.ts';

export const protectionGroup: RibbonGroup = {
  label: tr('Protect'),
  controls: [
    { kind: 'toggle', command: 'protect.sheet', large: true },
    toggle('protect.workbook', true),
    { kind: 'break' },
    button('protect.unlock', true),
  ],
};
