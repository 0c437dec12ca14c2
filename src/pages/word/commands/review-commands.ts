// Tracked changes: on and off, and how pages show them.
import { trackChanges, tracksChanges } from '#docx/edit/review/track-setting.ts';
import type { MarkupOptions } from '#docx/views/markup-options.ts';
import { tr } from '#types/tr.ts';
import { type CommandArea, command } from './command-list.ts';

export const markupViews: readonly { readonly value: MarkupOptions['view']; readonly label: string }[] = [
  { value: 'all', label: tr('All Markup') },
  { value: 'simple', label: tr('Simple Markup') },
  { value: 'none', label: tr('No Markup') },
  { value: 'original', label: tr('Original') },
];

export const reviewCommands: CommandArea = view => {
  const isTracking = tracksChanges(view.session.document.model);
  return [
    command(
      'review.track',
      tr('Track Changes'),
      () => view.edit(tr('Track Changes'), trackChanges(!isTracking)),
      {
        icon: 'DocumentEdit',
        shortcut: 'Mod+Shift+E',
        checked: isTracking,
        enabled: !view.readOnly,
      },
    ),
    command(
      'review.view',
      tr('Display for Review'),
      value =>
        view.show({ markup: { ...view.options.markup, view: (value ?? 'all') as MarkupOptions['view'] } }),
      { value: view.options.markup?.view ?? 'none' },
    ),
  ];
};
