// The panes of presentations: one record each.
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { tr } from '#types/tr.ts';
import { FormatPane } from './format-pane.tsx';
import { SelectionPane } from './selection-pane.tsx';

export const slidePanes = (view: SlidesView): readonly SidePane[] => [
  {
    id: 'format',
    title: tr('Format Shape'),
    icon: 'Options',
    side: 'right',
    body: () => <FormatPane view={view} />,
  },
  {
    id: 'selection',
    title: tr('Selection'),
    label: tr('Selection Pane'),
    icon: 'SelectObject',
    shortcut: 'Alt+F10',
    side: 'right',
    body: () => <SelectionPane view={view} />,
  },
];
