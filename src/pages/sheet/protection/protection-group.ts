// What the ribbon's Review tab holds of protection.
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';

/**
 * Controls refer to commands by id, so an id changed in the command table, such as
 * 'protect.unlock', has to change here as well.
 */
export const protectionGroup: RibbonGroup = {
  label: tr('Protect'),
  controls: [
    { kind: 'toggle', command: 'protect.sheet', large: true },
    toggle('protect.workbook', true),
    { kind: 'break' },
    button('protect.unlock', true),
  ],
};
