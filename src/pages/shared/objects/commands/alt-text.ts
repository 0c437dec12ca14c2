// What an object shows, for someone who can't see it: asked in a dialog of its own, for one object or several alike.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { tr } from '#types/tr.ts';
import type { PictureDesk } from './picture-tools.ts';

/**
 * Without a selection, or in a read-only document, the command is disabled.
 */
export const altTextTable = commandTable(
  ({ view, editor }: PictureDesk) => ({
    view,
    editor,
    enabled: editor.selected().length > 0 && !editor.readOnly,
  }),
  [
    {
      id: 'object.altText',
      label: tr('Alt Text…'),
      icon: 'ImageAltText',
      // The selection is taken when the dialog opens; the form later formats these objects by id,
      // whatever is selected by then.
      run: ({ view, editor }) => openAltText({ view, editor }, editor.selected()),
    },
  ],
);

/**
 * For several objects the form starts with the text of the first, and the switch is on only if all
 * of them are decorative.
 */
export function openAltText({ view, editor }: PictureDesk, objects: readonly DrawnObject[]): void {
  const [first] = objects;
  const fields = [
    {
      id: 'text',
      label: tr('What this object shows, for someone who can’t see it'),
      kind: 'text',
      value: first?.format.altText ?? '',
      optional: true,
      lines: 3,
    },
    {
      id: 'ornament',
      label: tr('Mark as decorative'),
      kind: 'switch',
      value: objects.every(({ format }) => format.decorative),
    },
  ] as const;
  // A field that comes back undefined is left out of the change, so that property stays as it is
  // on every object. An emptied text is sent as null, which differs from leaving it out.
  openForm(view, tr('Alt Text'), [{ fields }], ({ text, ornament }) =>
    editor.format(
      tr('Alternative Text'),
      objects.map(({ id }) => id),
      {
        ...(text !== undefined && { altText: String(text) || null }),
        ...(ornament !== undefined && { decorative: ornament === true }),
      },
    ),
  );
}
