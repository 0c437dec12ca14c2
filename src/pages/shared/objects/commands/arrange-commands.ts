// How objects lie over each other, beside each other and together.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { alignSides } from '#pages/shared/commands/usual-choices.ts';
import type { DrawnObject, ObjectEditor, StackMove } from '#pages/shared/objects/object-editor.ts';
import { aligned, distributed, mirrored, reframed, turnedBy } from '#shapes/place/arranged.ts';
import { tr } from '#types/tr.ts';
import { formerGroup, rememberGroup } from './former-groups.ts';

/**
 * Ids of rows in `arrangeTable`. The sides come from the same `alignSides` as the rows; the others
 * are written out and have to match by hand.
 */
export const alignCommands = [
  ...alignSides.map(([side]) => `arrange.${side}`),
  'arrange.distributeX',
  'arrange.distributeY',
  'arrange.toRoom',
  'arrange.toPage',
  'arrange.toObjects',
];
export const orderCommands = ['arrange.front', 'arrange.forward', 'arrange.backward', 'arrange.back'];
export const groupCommands = ['arrange.group', 'arrange.ungroup', 'arrange.regroup'];
/**
 * These ids belong to `turnTable`, not to `arrangeTable`.
 */
export const rotateCommands = ['rotate.right', 'rotate.left', 'flip.vertical', 'flip.horizontal'];

/** What several objects are aligned to; stays for all documents until somebody changes it. */
let alignsTo: 'room' | 'page' | 'objects' = 'objects';

/**
 * `alignsTo` outlives the document, so it can say `page` in an editor that has none; the room then
 * takes its place.
 */
const roomOf = ({ room, page }: ObjectEditor) => (alignsTo === 'page' && page ? page : room);

/** Keyboards without brackets have no keys for them. */
const orders: readonly (readonly [StackMove, string, icon: string, shortcut: string])[] = [
  ['front', tr('Bring to Front'), 'PositionToFront', tr('Mod+Shift+] Mod+Shift+} ¦keys')],
  ['forward', tr('Bring Forward'), 'PositionForward', tr('Mod+] ¦keys to order')],
  ['backward', tr('Send Backward'), 'PositionBackward', tr('Mod+[ ¦keys to order')],
  ['back', tr('Send to Back'), 'PositionToBack', tr('Mod+Shift+[ Mod+Shift+{ ¦keys')],
];

/**
 * The first entry ends the command's id, as in `arrange.distributeX`; the second is the axis
 * handed to `distributed`.
 */
const distributions = [
  ['X', 'x', tr('Distribute Horizontally'), 'AlignSpaceEvenlyHorizontal'],
  ['Y', 'y', tr('Distribute Vertically'), 'AlignSpaceEvenlyVertical'],
] as const;

/**
 * One selected object that may be moved is enough to enable; an empty selection gives false.
 */
function arrangeFacts(editor: ObjectEditor) {
  const selected = editor.selected();
  return { editor, selected, enabled: !editor.readOnly && selected.some(({ locks }) => !locks?.move) };
}

const isGroup = ({ kind }: DrawnObject) => kind === 'group';

/** The selected groups, and those with a selected member. */
const groupsOf = (selected: readonly DrawnObject[]): readonly string[] => [
  ...new Set(selected.flatMap(object => (isGroup(object) ? object.id : (object.group ?? [])))),
];

type Row = CommandRow<ReturnType<typeof arrangeFacts>>;

/**
 * Stricter than `arrangeFacts`: a single locked object forbids the step for all. The length is
 * checked because `every` is true for an empty selection.
 */
const isFree = ({ editor, selected }: ReturnType<typeof arrangeFacts>, lock: 'turn' | 'order') =>
  !editor.readOnly && selected.length > 0 && selected.every(({ locks }) => !locks?.[lock]);

const alignTo = (id: string, label: string, to: typeof alignsTo): Row => ({
  id,
  label,
  // Follows `roomOf`: where the editor has no page, the row for the page is absent and the room's
  // row is checked in its stead. The room also brings its own label, which replaces the one given
  // here.
  now: ({ editor }) => ({
    checked: alignsTo === to || (to === 'room' && alignsTo === 'page' && !editor.page),
    ...(to === 'room' && { label: editor.room.label }),
    ...(to === 'page' && { absent: !editor.page }),
  }),
  // The choice lives in this module and not in the editor, so the editor has to be told that
  // something changed.
  run({ editor }) {
    alignsTo = to;
    editor.changed();
  },
});

export const arrangeTable = commandTable(arrangeFacts, [
  ...alignSides.map(
    ([side, label, icon]): Row => ({
      id: `arrange.${side}`,
      label,
      icon,
      run({ editor, selected }) {
        // The editor may take the alignment over itself. If it has no `alignForGood`, or that
        // answers false, the objects are placed once. The last argument of `aligned` is false when
        // they are aligned to each other, though the room is passed even then.
        if (!editor.alignForGood?.(label, side, alignsTo === 'page'))
          editor.place(label, aligned(selected, side, roomOf(editor), alignsTo !== 'objects'));
      },
    }),
  ),
  ...distributions.map(
    ([id, along, label, icon]): Row => ({
      id: `arrange.distribute${id}`,
      label,
      icon,
      run: ({ editor, selected }) =>
        editor.place(label, distributed(selected, along, roomOf(editor), alignsTo !== 'objects')),
    }),
  ),
  alignTo('arrange.toRoom', tr('Align to Page'), 'room'),
  alignTo('arrange.toPage', tr('Align to Page'), 'page'),
  alignTo('arrange.toObjects', tr('Align Selected Objects'), 'objects'),
  ...orders.map(
    ([move, label, icon, shortcut]): Row => ({
      id: `arrange.${move}`,
      label,
      icon,
      shortcut,
      // Order has a lock of its own, so an object that can't be moved may still be brought
      // forward.
      now: facts => ({ enabled: isFree(facts, 'order') }),
      run: ({ editor }) => editor.order(label, move),
    }),
  ),
  {
    id: 'arrange.group',
    label: tr('Group'),
    icon: 'Group',
    shortcut: 'Mod+G',
    // Which kinds of objects can't be part of one, the editor says when it is asked to.
    now({ editor, selected }) {
      // Members of a group can't be grouped again from here: two objects of which one has a group
      // leave the command disabled.
      const areSeveral = selected.length > 1 && selected.every(({ group }) => !group);
      return { enabled: editor.group !== undefined && !editor.readOnly && areSeveral };
    },
    run: ({ editor }) => editor.group?.(),
  },
  {
    id: 'arrange.ungroup',
    label: tr('Ungroup'),
    icon: 'GroupReturn',
    shortcut: 'Mod+Shift+G',
    // A selected member is enough, as `groupsOf` finds its group.
    now: ({ editor, selected }) => ({
      enabled: editor.ungroup !== undefined && !editor.readOnly && groupsOf(selected).length > 0,
    }),
    // With two members of one group selected, `groupsOf` gives that one id and the group itself is
    // selected before it is taken apart. The ids are collected first because the selection may
    // change on the way. Only a single group is remembered for Regroup, and only once `ungroup`
    // has finished.
    async run({ editor, selected }) {
      const groups = groupsOf(selected);
      if (!selected.some(isGroup)) editor.select(groups);
      await editor.ungroup?.();
      if (groups.length === 1) rememberGroup(editor);
    },
  },
  {
    id: 'arrange.regroup',
    label: tr('Regroup'),
    icon: 'Group',
    now: ({ editor }) => ({
      enabled: editor.group !== undefined && !editor.readOnly && formerGroup(editor).length > 1,
    }),
    // `group` takes no objects and works on the selection, so the former members have to be
    // selected first.
    run({ editor }) {
      editor.select(formerGroup(editor).map(({ id }) => id));
      return editor.group?.();
    },
  },
]);

/**
 * The fourth entry is the name handed to `place`: both rotations share one, and so do both flips.
 */
const turns = [
  ['rotate.right', tr('Rotate Right 90°'), 'RotateRight', tr('Rotate'), turnedBy(90)],
  ['rotate.left', tr('Rotate Left 90°'), 'RotateLeft', tr('Rotate'), turnedBy(-90)],
  ['flip.vertical', tr('Flip Vertical'), 'FlipVertical', tr('Flip'), mirrored('y')],
  ['flip.horizontal', tr('Flip Horizontal'), 'FlipHorizontal', tr('Flip'), mirrored('x')],
] as const;

export const turnTable = commandTable(
  (editor: ObjectEditor) => {
    // Replaces the rule about moving with the one about turning: every selected object must be
    // free to turn.
    const facts = arrangeFacts(editor);
    return { ...facts, enabled: isFree(facts, 'turn') };
  },
  turns.map(([id, label, icon, step, change]) => ({
    id,
    label,
    icon,
    run: ({ editor, selected }) => editor.place(step, reframed(selected, change)),
  })),
);
