// Locked objects stay where they are until somebody unlocks them. Documents that know of that tell it of all objects.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { tr } from '#types/tr.ts';

export function lockObjects(editor: ObjectEditor, objects: readonly DrawnObject[], locked: boolean): void {
  const ids = objects.map(({ id }) => id);
  editor.format(locked ? tr('Lock') : tr('Unlock'), ids, { locked });
}

export const lockTable = commandTable(
  (editor: ObjectEditor) => {
    const selected = editor.selected();
    // A `locked` of false still counts as known, or an unlocked object could never be locked. One
    // object that has it is enough.
    if (!selected.some(({ format }) => format.locked !== undefined)) return undefined;
    return {
      editor,
      selected,
      isLocked: selected.every(({ format }) => format.locked),
      enabled: !editor.readOnly,
    };
  },
  [
    {
      id: 'object.lock',
      label: tr('Lock'),
      icon: 'LockClosed',
      // The label says what a click will do. A mixed selection counts as unlocked: it reads Lock
      // and locks all, and only when every object is locked does it offer Unlock.
      now: ({ isLocked }) => (isLocked ? { label: tr('Unlock') } : {}),
      run: ({ editor, selected, isLocked }) => lockObjects(editor, selected, !isLocked),
    },
  ],
);
