// The ribbon's tab for masters and layouts, which stands first while they are shown.
import type { RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import { placeholderCommands } from './master-commands.ts';

/**
 * Plain data in two groups: most controls name a command by its id, and the tab itself runs
 * nothing. Slide commands stand beside the master ones, since masters and layouts are shown as
 * slides here, and the closing toggle names the normal view.
 */
export const masterTab: RibbonTab = {
  id: 'masters',
  label: tr('Slide Master'),
  opens: true,
  groups: [
    {
      label: tr('Edit Master'),
      controls: [
        large('master.new'),
        large('slide.new'),
        menu(tr('Insert Placeholder'), 'SlideAdd', placeholderCommands, true),
        button('slide.duplicate', true),
        button('master.rename', true),
        rows,
        button('slide.delete', true),
        toggle('slide.graphics', true),
      ],
    },
    { label: tr('Close'), controls: [{ kind: 'toggle', command: 'view.normal', large: true }] },
  ],
};
