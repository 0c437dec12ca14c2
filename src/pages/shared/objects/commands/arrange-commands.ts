// How objects lie over each other, beside each other and together.
import { type Command, command } from '#pages/shared/commands/command.ts';
import { alignSides } from '#pages/shared/commands/usual-choices.ts';
import type { ObjectEditor, StackMove } from '#pages/shared/objects/object-editor.ts';
import { aligned, distributed, mirrored, reframed, turnedBy } from '#shapes/place/arranged.ts';
import { tr } from '#types/tr.ts';

export const alignCommands = [
  ...alignSides.map(([side]) => `arrange.${side}`),
  'arrange.distributeX',
  'arrange.distributeY',
  'arrange.toRoom',
  'arrange.toObjects',
];
export const orderCommands = ['arrange.front', 'arrange.forward', 'arrange.backward', 'arrange.back'];
export const groupCommands = ['arrange.group', 'arrange.ungroup'];
export const rotateCommands = ['rotate.right', 'rotate.left', 'flip.vertical', 'flip.horizontal'];

/** Whether several objects are aligned to what they stand on; stays for all documents until somebody changes it. */
let alignsToRoom = false;

const orders: readonly (readonly [StackMove, string, icon: string, shortcut: string])[] = [
  ['front', tr('Bring to Front'), 'PositionToFront', 'Mod+Shift+] Mod+Shift+}'],
  ['forward', tr('Bring Forward'), 'PositionForward', 'Mod+]'],
  ['backward', tr('Send Backward'), 'PositionBackward', 'Mod+['],
  ['back', tr('Send to Back'), 'PositionToBack', 'Mod+Shift+[ Mod+Shift+{'],
];

const distributions = [
  ['X', 'x', tr('Distribute Horizontally'), 'AlignSpaceEvenlyHorizontal'],
  ['Y', 'y', tr('Distribute Vertically'), 'AlignSpaceEvenlyVertical'],
] as const;

export function arrangeCommands(editor: ObjectEditor): readonly Command[] {
  const selected = editor.selected();
  const isFree = (lock: 'turn' | 'order' | 'group') =>
    !editor.readOnly && selected.length > 0 && selected.every(({ locks }) => !locks?.[lock]);
  const [turns, stacks] = [isFree('turn'), isFree('order')];
  const moves = !editor.readOnly && selected.some(({ locks }) => !locks?.move);
  return [
    ...alignSides.map(([side, label, icon]) =>
      command(
        `arrange.${side}`,
        label,
        () => editor.place(label, aligned(selected, side, editor.room, alignsToRoom)),
        { icon, enabled: moves },
      ),
    ),
    ...distributions.map(([id, along, label, icon]) =>
      command(
        `arrange.distribute${id}`,
        label,
        () => editor.place(label, distributed(selected, along, editor.room, alignsToRoom)),
        { icon, enabled: moves },
      ),
    ),
    ...(
      [
        ['arrange.toRoom', editor.room.label, true],
        ['arrange.toObjects', tr('Align Selected Objects'), false],
      ] as const
    ).map(([id, label, toRoom]) =>
      command(
        id,
        label,
        () => {
          alignsToRoom = toRoom;
          editor.changed();
        },
        { enabled: moves, checked: alignsToRoom === toRoom },
      ),
    ),
    ...orders.map(([move, label, icon, shortcut]) =>
      command(`arrange.${move}`, label, () => editor.order(label, move), { icon, shortcut, enabled: stacks }),
    ),
    command('arrange.group', tr('Group'), () => editor.group?.(), {
      icon: 'Group',
      shortcut: 'Mod+G',
      enabled:
        editor.group !== undefined &&
        selected.length > 1 &&
        isFree('group') &&
        selected.every(({ group }) => !group),
    }),
    command('arrange.ungroup', tr('Ungroup'), () => editor.ungroup?.(), {
      icon: 'GroupReturn',
      shortcut: 'Mod+Shift+G',
      enabled:
        editor.ungroup !== undefined && !editor.readOnly && selected.some(({ kind }) => kind === 'group'),
    }),
    ...(
      [
        ['rotate.right', tr('Rotate Right 90°'), 'RotateRight', tr('Rotate'), turnedBy(90)],
        ['rotate.left', tr('Rotate Left 90°'), 'RotateLeft', tr('Rotate'), turnedBy(-90)],
        ['flip.vertical', tr('Flip Vertical'), 'FlipVertical', tr('Flip'), mirrored('y')],
        ['flip.horizontal', tr('Flip Horizontal'), 'FlipHorizontal', tr('Flip'), mirrored('x')],
      ] as const
    ).map(([id, label, icon, step, change]) =>
      command(id, label, () => editor.place(step, reframed(selected, change)), { icon, enabled: turns }),
    ),
  ];
}
