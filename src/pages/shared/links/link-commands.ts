// What is done with the files that a document reads, in all editors.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { tr } from '#types/tr.ts';
import type { LinkDesk } from './link-desk.ts';

/** Where nothing comes from other files, it does nothing: looking for links at each letter would cost more. */
export const linkUpdateCommands = commandTable(
  (view: { readonly links: LinkDesk }) => ({ view }),
  [
    {
      id: 'links.update',
      label: tr('Update Links'),
      icon: 'LinkMultiple',
      run: ({ view }) => view.links.updateAll(),
    },
  ],
);
