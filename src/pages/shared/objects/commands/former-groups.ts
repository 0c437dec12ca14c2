// Groups that were parted, so that one of their members is enough to put them together again.
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';

type Editor = Pick<ObjectEditor, 'objects' | 'selected'>;

/** Of each editor, the newest first. Another slide or sheet may have objects of the same ids, but of other names. */
const parted = new WeakMap<Editor, readonly ReadonlySet<string>[]>();

const keyOf = ({ id, name }: DrawnObject) => `${id} ${name}`;

/** Call it when a group was just parted: its members are selected then. */
export function rememberGroup(editor: Editor): void {
  const members = new Set(editor.selected().map(keyOf));
  if (members.size > 1) parted.set(editor, [members, ...(parted.get(editor) ?? [])]);
}

/** What is still there, by itself, of the last parted group to which a selected object belonged. */
export function formerGroup(editor: Editor): readonly DrawnObject[] {
  const selected = editor.selected();
  const members = parted.get(editor)?.find(group => selected.some(object => group.has(keyOf(object))));
  return members ? editor.objects().filter(object => !object.group && members.has(keyOf(object))) : [];
}
