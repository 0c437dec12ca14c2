// Bends the text of selected shapes.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { paintedObjects } from '#shapes/place/frames.ts';
import { tr } from '#types/tr.ts';

/**
 * The command works on the shapes and text boxes of a selection alone: lines or pictures chosen
 * with them are left as they are and don't switch it off.
 */
export const bendTable = commandTable(
  (editor: ObjectEditor) => {
    const selected = editor.selected();
    const holders = selected.length === 0 ? [] : paintedObjects(editor.objects(), selected);
    return { editor, shapes: holders.filter(({ kind }) => kind === 'shape' || kind === 'textBox') };
  },
  [
    {
      id: 'letters.bend',
      label: tr('Transform'),
      icon: 'TextWholeWord',
      // The first shape speaks for all, so its preset is shown even where others differ. One shape
      // with locked effects disables the command for the whole selection. The length is checked
      // too, as `every` is true of an empty list.
      now: ({ editor, shapes }) => ({
        value: shapes[0]?.format.prstTxWarp?.preset ?? 'textNoShape',
        enabled: shapes.length > 0 && !editor.readOnly && shapes.every(({ locks }) => !locks?.effects),
      }),
      run({ editor, shapes }, preset) {
        if (!preset) return;
        const ids = shapes.map(({ id }) => id);
        // Also where it is straight: a placeholder would else be bent as on its layout.
        editor.format(tr('Transform'), ids, { prstTxWarp: { preset } });
      },
    },
  ],
);
