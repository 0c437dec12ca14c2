// How shapes lie over each other, beside each other and together.
import { command } from '#pages/shared/commands/command.ts';
import { alignSides } from '#pages/shared/commands/usual-choices.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import {
  boundsOf,
  type FrameMove,
  frameOf,
  placeOperations,
  unionOf,
  withMoved,
} from '#pages/slides/shapes/frames.ts';
import { topLevelShapes } from '#pages/slides/shapes/selection.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';

/**
 * The first entry of each row in alignSides, so a side added there widens this type too.
 */
type Side = (typeof alignSides)[number][0];

/**
 * These ids must match those that arrangeCommands gives its commands below; the sides come from
 * the same list in both places, the other four are written twice.
 */
export const alignCommands = [
  ...alignSides.map(([side]) => `arrange.${side}`),
  'arrange.distributeX',
  'arrange.distributeY',
  'arrange.toSlide',
  'arrange.toShapes',
];

/** Whether several shapes are aligned to the slide; stays for all presentations until somebody changes it. */
let alignsToSlide = false;
export const orderCommands = ['arrange.front', 'arrange.forward', 'arrange.backward', 'arrange.back'];
export const groupCommands = ['arrange.group', 'arrange.ungroup'];
export const rotateCommands = ['rotate.right', 'rotate.left', 'flip.vertical', 'flip.horizontal'];

/** Moves shapes by the distance that is given for each. */
function moveEach(
  view: SlidesView,
  name: string,
  distances: ReadonlyMap<SlideShape, { readonly x: number; readonly y: number }>,
): void {
  const { slide } = view;
  if (!slide) return;
  // Keyed by shape id, as withMoved and placeOperations expect.
  const moves = new Map<number, FrameMove>();
  for (const [shape, { x, y }] of distances) {
    const from = frameOf(shape);
    // Shapes that already stand right get no move and so no operation.
    if (x !== 0 || y !== 0) moves.set(shape.id, { from, to: { ...from, x: from.x + x, y: from.y + y } });
  }
  place(view, name, slide, moves);
}

/**
 * The slide is first changed in memory. The operations come from comparing it with the slide
 * before, and the same result goes along with the edit as the foreseen state.
 */
function place(view: SlidesView, name: string, slide: Slide, moves: ReadonlyMap<number, FrameMove>): void {
  const after = withMoved(slide, moves);
  void view.edit(name, placeOperations(slide, after, [...moves.keys()]), { foreseen: view.withSlide(after) });
}

/** A single shape is aligned to the slide, several to the box around them unless somebody chose otherwise. */
function align(view: SlidesView, name: string, side: Side): void {
  const { width, height } = view.deck.dimensions;
  const shapes = view.selected;
  const boxes = shapes.map(shape => boundsOf(frameOf(shape)));
  const room = shapes.length === 1 || alignsToSlide ? { x: 0, y: 0, width, height } : unionOf(boxes);
  const distance = (box: Box) => {
    // Each side is found in only one table; the other gives undefined, and that direction stays
    // unmoved. The casts only satisfy the type checker. On a slide 960 wide, a box 160 wide at x
    // 100 goes right by 0 + 1 × (960 − 160) − 100 = 700, and to the center by 300.
    const across = { left: 0, center: 0.5, right: 1 }[side as 'left'];
    const down = { top: 0, middle: 0.5, bottom: 1 }[side as 'top'];
    return {
      x: across === undefined ? 0 : room.x + across * (room.width - box.width) - box.x,
      y: down === undefined ? 0 : room.y + down * (room.height - box.height) - box.y,
    };
  };
  moveEach(view, name, new Map(shapes.map((shape, index) => [shape, distance(boxes[index]!)])));
}

/** The same gap between all neighbors; up to two shapes share the slide. */
function distribute(view: SlidesView, name: string, along: 'x' | 'y'): void {
  const size = along === 'x' ? 'width' : 'height';
  const { width, height } = view.deck.dimensions;
  // The mapping makes a new array, so sorting it leaves the selection in its own order.
  const placed = view.selected
    .map(shape => ({ shape, box: boundsOf(frameOf(shape)) }))
    .sort((one, other) => one.box[along] - other.box[along]);
  // Aligning to the slide treats any number of shapes like a few: the slide is the room, with a
  // gap at both ends as well.
  const isFew = placed.length < 3 || alignsToSlide;
  const room = isFew ? { x: 0, y: 0, width, height } : unionOf(placed.map(({ box }) => box));
  const filled = placed.reduce((sum, { box }) => sum + box[size], 0);
  // Two shapes of 100 and 200 on a slide 900 wide get gaps of (900 − 300) / 3 = 200 and start at
  // 200 and 500. Three shapes filling 300 of a box of 500 get 200 / 2 = 100 between them, and the
  // outer ones define the ends. If the shapes fill more than the room, the gap is negative and
  // they overlap evenly.
  const gap = (room[size] - filled) / (isFew ? placed.length + 1 : placed.length - 1);
  let at = room[along] + (isFew ? gap : 0);
  const distances = placed.map(({ shape, box }) => {
    // `at` moves on from shape to shape, so this step depends on the sorted order.
    const by = at - box[along];
    at += box[size] + gap;
    return [shape, along === 'x' ? { x: by, y: 0 } : { x: 0, y: by }] as const;
  });
  moveEach(view, name, new Map(distances));
}

function turn(view: SlidesView, name: string, by: number): void {
  const { slide, selected } = view;
  if (!slide) return;
  const moves = selected.map((shape): [number, FrameMove] => {
    const from = frameOf(shape);
    // Adding 360 keeps the remainder from being negative: 0 turned by −90 gives 270, and 300
    // turned by 90 gives 30.
    return [shape.id, { from, to: { ...from, rotation: (from.rotation + by + 360) % 360 } }];
  });
  place(view, name, slide, new Map(moves));
}

/** A turned shape is mirrored on the slide, not in itself. */
function flip(view: SlidesView, name: string, along: 'x' | 'y'): void {
  const { slide, selected } = view;
  if (!slide) return;
  const moves = selected.map((shape): [number, FrameMove] => {
    const from = frameOf(shape);
    const flips = along === 'x' ? { flippedX: true } : { flippedY: true };
    // Mirroring reverses the sense of a rotation: 30 becomes 330. The remainder keeps an unturned
    // shape at 0 instead of 360.
    return [shape.id, { from, to: { ...from, ...flips, rotation: (360 - from.rotation) % 360 } }];
  });
  place(view, name, slide, new Map(moves));
}

/** Several shapes keep their order among themselves. */
function restack(view: SlidesView, name: string, move: 'front' | 'forward' | 'backward' | 'back'): void {
  const { slide, selected } = view;
  if (!slide) return;
  // Shapes move one after the other, so the order decides the outcome. With A, B, C from bottom to
  // top and A, B selected, forward takes B first, giving A, C, B, then C, A, B. Starting with A
  // would only swap the two and swap them back.
  const ordered = move === 'back' || move === 'forward' ? selected.toReversed() : selected;
  const operations = ordered.map(
    ({ id }): DeckOperation => ({
      type: 'shape.arrange',
      slideIndex: slide.index,
      shapeId: String(id),
      move,
    }),
  );
  void view.edit(name, operations);
}

async function group(view: SlidesView): Promise<void> {
  const { slide, selected } = view;
  if (!slide) return;
  const shapeIds = selected.map(({ id }) => String(id));
  // The ids from before the edit, to tell the new group from those that were already on the slide.
  const known = new Set(slide.shapes.map(({ id }) => id));
  await view.edit(tr('Group'), [{ type: 'shape.group', slideIndex: slide.index, shapeIds }]);
  // Reads the slide from the view again, because the captured one still shows the state before the
  // edit. If no new group is found, the selection stays.
  const made = view.slide?.shapes.find(({ id, shapeType }) => shapeType === 'GROUP' && !known.has(id));
  if (made) view.select({ shapes: [made.id] });
}

async function ungroup(view: SlidesView): Promise<void> {
  const { slide, selected } = view;
  if (!slide) return;
  const groups = selected.filter(({ shapeType }) => shapeType === 'GROUP');
  // Collected before the edit, while the shapes still name their group as parent. Only direct
  // members count, so a group within the group is selected as a whole.
  const members = slide.shapes.filter(shape => groups.some(({ id }) => id === shape.parentGroupId));
  await view.edit(
    tr('Ungroup'),
    groups.map(({ id }) => ({ type: 'shape.ungroup', slideIndex: slide.index, shapeId: String(id) })),
  );
  view.select({ shapes: members.map(({ id }) => id) });
}

export const arrangeCommands: CommandArea = view => {
  const { selected, slide, readOnly } = view;
  const count = selected.length;
  const enabled = count > 0 && !readOnly;
  // Without a slide this is false. An empty selection passes, but the group command also asks for
  // more than one shape.
  const isTop = slide !== undefined && selected.every(shape => topLevelShapes(slide).includes(shape));
  // The label also serves as the name of the edit.
  const order = (
    move: 'front' | 'forward' | 'backward' | 'back',
    label: string,
    icon: string,
    shortcut: string,
  ) => command(`arrange.${move}`, label, () => restack(view, label, move), { icon, shortcut, enabled });
  return [
    ...alignSides.map(([side, label, icon]) =>
      command(`arrange.${side}`, label, () => align(view, label, side), { icon, enabled }),
    ),
    command(
      'arrange.distributeX',
      tr('Distribute Horizontally'),
      () => distribute(view, tr('Distribute Horizontally'), 'x'),
      { icon: 'AlignSpaceEvenlyHorizontal', enabled },
    ),
    command(
      'arrange.distributeY',
      tr('Distribute Vertically'),
      () => distribute(view, tr('Distribute Vertically'), 'y'),
      { icon: 'AlignSpaceEvenlyVertical', enabled },
    ),
    ...(
      [
        ['arrange.toSlide', tr('Align to Slide'), true],
        ['arrange.toShapes', tr('Align Selected Objects'), false],
      ] as const
    ).map(([id, label, toSlide]) =>
      command(
        id,
        label,
        () => {
          // No edit is made here, so the view has to be told; the check marks are worked out from
          // the flag when the commands are built.
          alignsToSlide = toSlide;
          view.changed();
        },
        { enabled, checked: alignsToSlide === toSlide },
      ),
    ),
    order('front', tr('Bring to Front'), 'PositionToFront', 'Mod+Shift+] Mod+Shift+}'),
    order('forward', tr('Bring Forward'), 'PositionForward', 'Mod+]'),
    order('backward', tr('Send Backward'), 'PositionBackward', 'Mod+['),
    order('back', tr('Send to Back'), 'PositionToBack', 'Mod+Shift+[ Mod+Shift+{'),
    command('arrange.group', tr('Group'), () => group(view), {
      icon: 'Group',
      shortcut: 'Mod+G',
      enabled:
        enabled && count > 1 && isTop && selected.every(shape => !shape.isPlaceholder && !shape.tableData),
    }),
    command('arrange.ungroup', tr('Ungroup'), () => ungroup(view), {
      icon: 'GroupReturn',
      shortcut: 'Mod+Shift+G',
      enabled: enabled && selected.some(({ shapeType }) => shapeType === 'GROUP'),
    }),
    command('rotate.right', tr('Rotate Right 90°'), () => turn(view, tr('Rotate'), 90), {
      icon: 'RotateRight',
      enabled,
    }),
    command('rotate.left', tr('Rotate Left 90°'), () => turn(view, tr('Rotate'), -90), {
      icon: 'RotateLeft',
      enabled,
    }),
    command('flip.vertical', tr('Flip Vertical'), () => flip(view, tr('Flip'), 'y'), {
      icon: 'FlipVertical',
      enabled,
    }),
    command('flip.horizontal', tr('Flip Horizontal'), () => flip(view, tr('Flip'), 'x'), {
      icon: 'FlipHorizontal',
      enabled,
    }),
  ];
};
