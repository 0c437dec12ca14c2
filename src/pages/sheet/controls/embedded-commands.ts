// Objects of other programs on a sheet, such as documents: opened by a double click, and saved as files.
import { fileOf, openFile, saveFile } from '#pages/output/embedded-file.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { InnerObjects } from '#pages/shared/objects/place/inner-handles.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import { isEmbeddedObject } from '#xlsx/drawings/controls/control-objects.ts';

/** The id of the only selected object, where another program made it. */
function selectedEmbedded({ objects }: SheetEditor): string | undefined {
  const [only, ...others] = objects.selected();
  return only && others.length === 0 && isEmbeddedObject(only.id) ? only.id : undefined;
}

const fileBehind = async ({ client }: SheetEditor, id: string) =>
  fileOf(await client.run('embeddedContent', id));

const openEmbedded = async (view: SheetEditor, id: string) => openFile(view, await fileBehind(view, id));

/** A double click opens what another program made; on all else it does what it did. */
export function opensEmbedded(view: SheetEditor, inner: InnerObjects): InnerObjects {
  const { open } = inner;
  inner.open = () => {
    const id = selectedEmbedded(view);
    if (id === undefined) open?.();
    else view.do(openEmbedded(view, id));
  };
  return inner;
}

export const embeddedCommands = commandTable(
  (view: SheetEditor) => {
    const id = selectedEmbedded(view);
    return id === undefined ? undefined : { view, id };
  },
  [
    {
      id: 'object.open',
      label: tr('Open Object'),
      icon: 'Open',
      run: ({ view, id }) => openEmbedded(view, id),
    },
    {
      id: 'object.saveEmbedded',
      label: tr('Save Embedded File…'),
      icon: 'ArrowDownload',
      run: async ({ view, id }) => saveFile(view, await fileBehind(view, id)),
    },
  ],
  { menus: { object: ['object.open', 'object.saveEmbedded'] } },
);
