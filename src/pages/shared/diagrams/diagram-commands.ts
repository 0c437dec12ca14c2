// What can be done with diagrams, alike in every editor.
import { type CommandRow, type CommandTable, commandTable } from '#pages/shared/commands/command-table.ts';
import type { Branch, ItemPlace } from '#smartart/data/move-items.ts';
import { diagramLayout, diagramLayouts } from '#smartart/gallery/layouts.ts';
import { tr } from '#types/tr.ts';
import type { DiagramDesk } from './diagram-desk.ts';
import { canMove } from './item-moves.ts';

/**
 * Gives `undefined` when no diagram is selected, so the rows of the design table can count on
 * `facts`. `item` may still be missing, as in a diagram without items, and each row that needs one
 * has to check for it or be disabled without it.
 */
function factsOf(desk: DiagramDesk) {
  const { host, item } = desk;
  const facts = desk.facts();
  return facts && { desk, host, facts, item, enabled: !host.readOnly };
}

type Facts = NonNullable<ReturnType<typeof factsOf>>;
type Row = CommandRow<Facts>;

/**
 * The order here is the order in the menu. `addMenu` and the rows of the design table are both
 * made from this list, so their ids can't drift apart; the same goes for `branches`.
 */
const places: readonly (readonly [ItemPlace, string])[] = [
  ['after', tr('Add Shape After')],
  ['before', tr('Add Shape Before')],
  ['above', tr('Add Shape Above')],
  ['below', tr('Add Shape Below')],
  ['assistant', tr('Add Assistant')],
];

const moves = [
  ['promote', tr('Promote'), 'TextIndentDecrease'],
  ['demote', tr('Demote'), 'TextIndentIncrease'],
  ['up', tr('Move Up'), 'ArrowUp'],
  ['down', tr('Move Down'), 'ArrowDown'],
] as const;

/**
 * The factors are reciprocals: larger and then smaller multiplies by 1.1 and by 1 / 1.1, which is
 * 1 again but for rounding.
 */
const sizes = [
  ['larger', tr('Larger'), 'ZoomIn', 1.1],
  ['smaller', tr('Smaller'), 'ZoomOut', 1 / 1.1],
] as const;

const branches: readonly (readonly [Branch, string])[] = [
  ['std', tr('Standard')],
  ['hang', tr('Both')],
  ['l', tr('Left Hanging')],
  ['r', tr('Right Hanging')],
];

export const addMenu: readonly string[] = places.map(([place]) => `smartArt.add.${place}`);
export const branchMenu: readonly string[] = branches.map(([branch]) => `smartArt.branch.${branch}`);
export const convertMenu: readonly string[] = ['smartArt.toText', 'smartArt.toShapes'];

/**
 * Has facts of its own, because a diagram is inserted when none is selected. With `factsOf` there
 * would be no facts at that moment.
 */
const insertTable = commandTable(
  (desk: DiagramDesk) => ({ desk, enabled: !desk.host.readOnly }),
  [
    {
      id: 'insert.smartArt',
      label: tr('SmartArt'),
      icon: 'Organization',
      // An id that no layout has, or none at all, gives the first layout of the gallery.
      run: ({ desk }, id) => desk.insert(diagramLayout(id ?? '') ? id! : diagramLayouts[0]!.id),
    },
  ],
);

const designTable = commandTable(
  factsOf,
  [
    ...places.map(
      ([place, label]): Row => ({
        id: `smartArt.add.${place}`,
        label,
        // The adding is awaited because it chooses the new item when it is done. `writeItem` goes
        // to the chosen item, so called earlier it would lead the keyboard to the old one. Without
        // an item the edit carries no `item` key at all, rather than one that is `undefined`.
        async run({ desk, item }) {
          await desk.add(label, { do: 'add', ...(item && { item: item.id }), place });
          desk.writeItem();
        },
      }),
    ),
    ...moves.map(
      ([what, label, icon]): Row => ({
        id: `smartArt.${what}`,
        label,
        icon,
        // Asks for the item first, since `canMove` needs its id, and then whether this very move
        // is possible among the items as they are now.
        now: ({ facts, item, enabled }) => ({
          enabled: enabled && item !== undefined && canMove(facts.items, item.id, what),
        }),
        // `item!` leans on `now` above, which enables the row only when there is an item.
        run: ({ desk, item }) => desk.edit(label, { do: what, item: item!.id }),
      }),
    ),
    ...branches.map(
      ([branch, label]): Row => ({
        id: `smartArt.branch.${branch}`,
        label,
        // An item without a `branch` has no arrangement to choose, so all four rows are disabled
        // for it. The value "init" is in no row of its own and is shown as Standard.
        now: ({ item, enabled }) => ({
          enabled: enabled && item?.branch !== undefined,
          checked: item?.branch === branch || (branch === 'std' && item?.branch === 'init'),
        }),
        run: ({ desk, item }) => desk.edit(label, { do: 'branch', item: item!.id, branch }),
      }),
    ),
    {
      id: 'smartArt.form',
      label: tr('Change Shape'),
      icon: 'Shapes',
      // Does nothing until both a form and an item are known; the command may come without a form.
      run: ({ desk, item }, autoShapeType) =>
        autoShapeType && item
          ? desk.edit(tr('Change Shape'), { do: 'look', item: item.id, look: { autoShapeType } })
          : undefined,
    },
    {
      id: 'smartArt.fill',
      label: tr('Shape Fill'),
      icon: 'ColorFill',
      // Called without a color it takes the fill away, just as for "none". A color such as
      // "#FF0000" becomes `{ type: 'solid', color: '#FF0000' }`.
      run({ desk, item }, color = 'none') {
        const fill = color === 'none' ? ({ type: 'none' } as const) : ({ type: 'solid', color } as const);
        return item && desk.edit(tr('Shape Fill'), { do: 'look', item: item.id, look: { fill } });
      },
    },
    {
      id: 'smartArt.outline',
      label: tr('Shape Outline'),
      icon: 'BorderOutside',
      // Works like the fill, but an outline has no `type`: its absence is said by `none: true`.
      run({ desk, item }, color = 'none') {
        const outline = color === 'none' ? { none: true as const } : { color };
        return item && desk.edit(tr('Shape Outline'), { do: 'look', item: item.id, look: { outline } });
      },
    },
    ...sizes.map(
      ([id, label, icon, by]): Row => ({
        id: `smartArt.${id}`,
        label,
        icon,
        run: ({ desk, item }) => item && desk.edit(label, { do: 'scale', item: item.id, by }),
      }),
    ),
    {
      id: 'smartArt.fromRight',
      label: tr('Right to Left'),
      icon: 'ArrowSwap',
      now: ({ facts }) => ({ checked: facts.fromRight }),
      // Sends the opposite of what the diagram has now, so the same command switches there and
      // back.
      run: ({ desk, facts }) =>
        desk.edit(tr('Right to Left'), { do: 'direction', fromRight: !facts.fromRight }),
    },
    {
      id: 'smartArt.layout',
      label: tr('Layouts'),
      icon: 'Grid',
      // `value` is the id that the diagram has now. Layouts, styles and colors all work this way,
      // and without an id their `run` changes nothing.
      now: ({ facts }) => ({ value: facts.layoutId }),
      run: ({ desk }, id) => (id ? desk.edit(tr('Change Layout'), { do: 'layout', id }) : undefined),
    },
    {
      id: 'smartArt.style',
      label: tr('SmartArt Styles'),
      icon: 'PaintBrush',
      now: ({ facts }) => ({ value: facts.styleId }),
      run: ({ desk }, id) => (id ? desk.edit(tr('SmartArt Styles'), { do: 'style', id }) : undefined),
    },
    {
      id: 'smartArt.colors',
      label: tr('Change Colors'),
      icon: 'ColorBackground',
      now: ({ facts }) => ({ value: facts.colorsId }),
      run: ({ desk }, id) => (id ? desk.edit(tr('Change Colors'), { do: 'colors', id }) : undefined),
    },
    {
      id: 'smartArt.text',
      label: tr('Text Pane'),
      run: ({ desk }) => desk.write(),
    },
    {
      id: 'smartArt.reset',
      label: tr('Reset Graphic'),
      icon: 'ArrowReset',
      run: ({ desk }) => desk.edit(tr('Reset Graphic'), { do: 'reset' }),
    },
    ...(['text', 'shapes'] as const).map(
      (to): Row => ({
        id: to === 'text' ? 'smartArt.toText' : 'smartArt.toShapes',
        label: to === 'text' ? tr('Convert to Text') : tr('Convert to Shapes'),
        icon: to === 'text' ? 'TextBulletList' : 'Shapes',
        // Converting is optional for a host. Where it has no `convert`, both rows are reported as
        // absent instead of disabled.
        now: ({ host }) => ({ absent: host.convert === undefined }),
        run: ({ host }) => host.convert?.(to),
      }),
    ),
  ],
  {
    menus: {
      object: ['smartArt.text', 'smartArt.add.after', 'smartArt.add.below', '', ...convertMenu],
    },
  },
);

/**
 * Two tables, since each has its own facts: the first needs only a desk, the second a selected
 * diagram.
 */
export const diagramTables: readonly CommandTable<DiagramDesk>[] = [insertTable, designTable];
