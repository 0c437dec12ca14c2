// The panes that every editor has for its objects.
import type { DocumentView } from '#pages/shared/document-view.ts';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { tr } from '#types/tr.ts';
import { FormatPane } from './format-pane.tsx';
import { SelectionPane } from './selection-pane.tsx';

function headingFor(editor: ObjectEditor): string {
  const selected = editor.selected();
  const arePictures = selected.length > 0 && selected.every(({ kind }) => kind === 'picture');
  return editor.formatName?.() ?? (arePictures ? tr('Format Picture') : tr('Format Shape'));
}

/** `editor` is asked when a pane shows: the view may still be in the making. */
export const objectPanes = (
  view: Pick<DocumentView, 'state' | 'subscribe'>,
  editor: () => ObjectEditor,
): readonly SidePane[] => [
  {
    id: 'format',
    title: tr('Format Shape'),
    heading: () => headingFor(editor()),
    icon: 'Options',
    side: 'right',
    body: () => <FormatPane view={view} editor={editor()} />,
  },
  {
    id: 'selection',
    title: tr('Selection'),
    label: tr('Selection Pane'),
    icon: 'SelectObject',
    shortcut: 'Alt+F10',
    side: 'right',
    body: () => <SelectionPane view={view} editor={editor()} />,
  },
];
