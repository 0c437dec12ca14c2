// The ribbon's tab while a header or footer is edited.
import type { RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { headerBlockCommands, pageNumberCommands } from '#pages/word/commands/header-commands.ts';
import { tr } from '#types/tr.ts';

/**
 * A constant, since nothing in it depends on the document. `opens` is always true here, while the
 * table and object tabs set it only for something just inserted: entering a header or footer is
 * enough to bring this tab forward. `contextTabs` adds it for as long as a header story is open,
 * and `header.close` is offered in the text's menu as well.
 */
export const headerTab: RibbonTab = {
  id: 'header',
  label: tr('Header & Footer'),
  contextual: true,
  opens: true,
  groups: [
    {
      label: tr('Insert'),
      controls: [
        menu(tr('Page Number'), 'DocumentPageNumber', pageNumberCommands, true),
        menu(tr('Ready-Made'), 'DocumentHeaderFooter', headerBlockCommands, true),
      ],
    },
    {
      label: tr('Navigation'),
      controls: [
        large('header.edit'),
        large('footer.edit'),
        button('header.previous', true),
        rows,
        button('header.next', true),
        toggle('header.linked', true),
      ],
    },
    {
      label: tr('Options'),
      controls: [toggle('header.firstPage', true), rows, toggle('header.evenPages', true)],
    },
    { label: tr('Close'), controls: [large('header.close')] },
  ],
};
