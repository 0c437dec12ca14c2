// Compare and Combine: two documents become a new one with tracked changes.

import { createElement } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { withProgress } from '#pages/output/with-progress.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { large } from '#pages/shared/commands/ribbon-controls.ts';
import { userName } from '#pages/shared/settings/settings.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { type ChosenDocuments, CompareDialog } from './compare-dialog.tsx';

/**
 * Only the last extension goes: “Report.v2.docx” becomes “Report.v2”. The lookbehind wants a
 * character before the dot, so a name such as “.docx” stays whole instead of becoming empty.
 */
const stem = (name: string) => name.replace(/(?<=.)\.[^.]*$/, '');

/**
 * Runs when the dialog is agreed to: builds one order from the two documents and the answers, then
 * sends it and waits under a progress dialog. The id ties the order, its progress news and its
 * stop message together.
 */
async function compare(view: WordRooms, combines: boolean, chosen: ChosenDocuments): Promise<void> {
  const { original, revised, values } = chosen;
  // The author travels beside the options, so what remains in them is the level and the switches.
  const { author, ...options } = values;
  const id = crypto.randomUUID();
  const name = combines
    ? tr('{name} (combined)', { name: stem(original.name) })
    : tr('{name} (compared)', { name: stem(original.name) });
  // Both contents are read here, one after the other, before progress is shown; if a read fails,
  // nothing has been requested yet. An author left empty falls back to the user's name.
  const order = {
    id,
    name: `${name}.docx`,
    beside: original.path,
    author: String(author || userName()),
    combines,
    options,
    original: await original.read(),
    revised: await revised.read(),
  };
  const label = tr('Comparing “{original}” with “{revised}”', {
    original: original.name,
    revised: revised.name,
  });
  const outcome = await withProgress(
    dialog => view.openDialog(dialog),
    label,
    async (tell, signal) => {
      const stopListening = kestro().on(IPC.comparisonProgress, news => news.id === id && tell(news.share));
      // Stopping only sends a message; the request below is still awaited until it settles.
      signal.addEventListener('abort', () => kestro().message(IPC.stopComparison, { id }));
      try {
        return await kestro().request(IPC.compareDocuments, order);
      } finally {
        // The listener goes whether the request succeeds or fails; otherwise one more would stay
        // behind with each comparison.
        stopListening();
      }
    },
  );
  // Other outcomes need no word from here.
  if (outcome === 'same')
    view.host.notify(
      tr('No differences between “{original}” and “{revised}”', {
        original: original.name,
        revised: revised.name,
      }),
    );
}

const open = (view: WordRooms, title: string, combines: boolean) =>
  view.openDialog(() =>
    createElement(CompareDialog, { view, title, take: chosen => compare(view, combines, chosen) }),
  );

export const compareCommands = commandTable(
  (view: WordRooms) => ({ view, enabled: true }),
  [
    {
      id: 'review.compare',
      label: tr('Compare…'),
      icon: 'BranchCompare',
      run: ({ view }) => open(view, tr('Compare Documents'), false),
    },
    {
      id: 'review.combine',
      label: tr('Combine…'),
      icon: 'Merge',
      run: ({ view }) => open(view, tr('Combine Documents'), true),
    },
  ],
  {
    ribbon: {
      review: [
        { label: tr('Compare'), rank: 2, controls: [large('review.compare'), large('review.combine')] },
      ],
    },
  },
);
