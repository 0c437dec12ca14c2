// How the cells of the selected table look: their lines, margins and text direction.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import { pointsText } from '#pages/shared/settings/lengths.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { CellPlace } from '#pages/slides/typing/text-target.ts';
import type { SlideTable, SlideTableCell } from '#pptx/deck-model/table.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { CellArea } from '#pptx/edit/tables/cell-area.ts';
import type { TableCellBorder, TableCellBorders, TableCellStyle } from '#pptx/edit/tables/cell-style.ts';
import { tr } from '#types/tr.ts';
import { emuPerPixel } from '#types/units.ts';

const sides = ['left', 'right', 'top', 'bottom'] as const;
type Side = (typeof sides)[number];

/** Which lines a choice draws, by where a cell lies in the selected area. */
type Drawn = (place: CellPlace, area: CellArea) => readonly (Side | 'diagDown' | 'diagUp')[];

/**
 * Compares a cell with the edges of the area. For an area at row 1, column 0 with 2 rows and 3
 * columns, the cell at row 2, column 2 gets bottom (1 + 2 - 1) and right (0 + 3 - 1). In an area
 * of one cell all four sides are outer.
 */
const outer: Drawn = ({ row, column }, area) => [
  ...(row === area.row ? (['top'] as const) : []),
  ...(row === area.row + area.rows - 1 ? (['bottom'] as const) : []),
  ...(column === area.column ? (['left'] as const) : []),
  ...(column === area.column + area.columns - 1 ? (['right'] as const) : []),
];

/**
 * The sides inside are those that `outer` leaves over, so a single cell has none. The choices for
 * one side draw at the edge of the area, not on each of its cells.
 */
const choices: readonly (readonly [id: string, label: string, icon: string, drawn: Drawn])[] = [
  ['none', tr('No Border'), 'BorderNone', () => []],
  ['all', tr('All Borders'), 'BorderAll', () => sides],
  ['outside', tr('Outside Borders'), 'BorderOutside', outer],
  [
    'inside',
    tr('Inside Borders'),
    'BorderInside',
    (place, area) => sides.filter(side => !outer(place, area).includes(side)),
  ],
  ...(
    [
      ['top', tr('Top Border'), 'BorderTop'],
      ['bottom', tr('Bottom Border'), 'BorderBottom'],
      ['left', tr('Left Border'), 'BorderLeft'],
      ['right', tr('Right Border'), 'BorderRight'],
    ] as const
  ).map(([side, label, icon]) => {
    // With two rows selected, the top border is drawn on the cells of the first row only. The
    // others get an empty list.
    const drawn: Drawn = (place, area) => outer(place, area).filter(each => each === side);
    return [side, label, icon, drawn] as const;
  }),
  ['diagDown', tr('Diagonal Down Border'), 'Line', () => ['diagDown']],
  ['diagUp', tr('Diagonal Up Border'), 'Line', () => ['diagUp']],
];
/**
 * Made from the same list as the commands in `cellCommands`, so the ids agree. The same holds for
 * the pens and margins below.
 */
export const borderCommands = choices.map(([id]) => `border.${id}`);

const weights = [0.5, 1, 1.5, 2.25, 3, 6];
export const penCommands = weights.map(weight => `pen.${weight}`);

/**
 * The first number is for left and right, the second for top and bottom.
 */
const margins: readonly (readonly [
  id: string,
  label: string,
  points: readonly [across: number, down: number],
])[] = [
  ['none', tr('No Margins'), [0, 0]],
  ['narrow', tr('Narrow Margins'), [4.8, 4.8]],
  ['normal', tr('Normal Margins'), [9.6, 4.8]],
  ['wide', tr('Wide Margins'), [14.4, 14.4]],
];
export const marginCommands = margins.map(([id]) => `cells.${id}`);

/** The selected cells, the one with the caret, or all. */
function areaOf({ selection }: SlideEditor, table: SlideTable): CellArea {
  if (selection.cells) return selection.cells;
  if (selection.cell) return { ...selection.cell, rows: 1, columns: 1 };
  // Neither cells nor a caret means that the table is selected as a whole.
  return { row: 0, column: 0, rows: table.rowData.length, columns: table.columnWidths.length };
}

/** What a cell has already, as an edit states it. */
function ownLines(cell: SlideTableCell): TableCellBorders {
  const { borderLeft, borderRight, borderTop, borderBottom, borderNone } = cell;
  return {
    ...(borderLeft && { left: borderLeft }),
    ...(borderRight && { right: borderRight }),
    ...(borderTop && { top: borderTop }),
    ...(borderBottom && { bottom: borderBottom }),
    ...(borderNone.left && { noneLeft: true }),
    ...(borderNone.right && { noneRight: true }),
    ...(borderNone.top && { noneTop: true }),
    ...(borderNone.bottom && { noneBottom: true }),
  };
}

/**
 * States all four sides as having no line, whatever the cell had before.
 */
const noLines: TableCellBorders = { noneLeft: true, noneRight: true, noneTop: true, noneBottom: true };

/**
 * Sends one operation for each cell in the area, since the style may depend on the cell and where
 * it lies. All go into a single named edit. Without a slide or a table nothing happens, and
 * nothing is set to be repeated.
 */
function styleCells(
  view: SlideEditor,
  name: string,
  styleOf: (cell: SlideTableCell, place: CellPlace, area: CellArea) => TableCellStyle,
): void {
  const { slide, selected } = view;
  const [shape] = selected;
  const table = shape?.tableData;
  if (!slide || !table) return;
  // A repetition reads the selection anew and so styles the cells selected by then. What `styleOf`
  // has taken in, such as the pen, stays as it was the first time.
  view.repeatBy(name, () => styleCells(view, name, styleOf));
  const area = areaOf(view, table);
  const operations = table.rowData.slice(area.row, area.row + area.rows).flatMap(({ cells }, down) =>
    cells.slice(area.column, area.column + area.columns).map((cell, across): DeckOperation => {
      // `down` and `across` count from the corner of the area, so its own row and column are added
      // to get the place in the table.
      const place = { row: area.row + down, column: area.column + across };
      const style = styleOf(cell, place, area);
      return {
        type: 'table.cellStyle',
        slideIndex: slide.index,
        frameId: String(shape.id),
        cells: [place],
        style,
      };
    }),
  );
  void view.edit(operations, { name });
}

/**
 * Later entries win: the pen replaces the line a cell had on a drawn side, and for "left" the key
 * `noneLeft` is set to undefined, which overrides a true from `ownLines`. Sides that are not drawn
 * keep what they had.
 */
const withLines = (
  cell: SlideTableCell,
  drawn: ReturnType<Drawn>,
  pen: TableCellBorder,
): TableCellBorders => ({
  ...ownLines(cell),
  ...Object.fromEntries(
    drawn.flatMap(side => [
      [side, pen],
      [`none${side[0]!.toUpperCase()}${side.slice(1)}`, undefined],
    ]),
  ),
});

/**
 * `styleCells` looks at the first selected shape alone, so this is what keeps the commands from
 * running when several are selected.
 */
const tableOf = ({ selected }: SlideEditor) => (selected.length === 1 ? selected[0]!.tableData : undefined);

/**
 * The pen is taken from the view together with the facts, so a border is drawn with the pen set at
 * that time.
 */
function cellFacts(view: SlideEditor) {
  return tableOf(view) && { view, pen: view.pen, enabled: !view.readOnly };
}

type Row = CommandRow<NonNullable<ReturnType<typeof cellFacts>>>;

export const cellCommands = commandTable(cellFacts, [
  {
    id: 'table.shading',
    label: tr('Shading'),
    icon: 'PaintBucket',
    now: () => ({ value: 'none' }),
    // Without a color the fill is taken away, as if "none" had been chosen.
    run: ({ view }, color = 'none') =>
      styleCells(view, tr('Shading'), () => ({
        fill: color === 'none' ? { type: 'none' } : { type: 'solid', color },
      })),
  },
  ...choices.map(
    ([id, label, icon, drawn]): Row => ({
      id: `border.${id}`,
      label,
      icon,
      // "No Border" cannot go through `withLines`: its empty list of sides would leave each cell's
      // own lines in place.
      run: ({ view, pen }) =>
        styleCells(view, label, (cell, place, area) => ({
          borders: id === 'none' ? noLines : withLines(cell, drawn(place, area), pen),
        })),
    }),
  ),
  {
    id: 'table.pen.color',
    label: tr('Pen Color'),
    icon: 'ColorLine',
    now: ({ pen }) => ({ value: pen.color ?? '' }),
    // An empty choice leaves the pen as it is.
    run({ view, pen }, color) {
      if (color) view.setPen({ ...pen, color });
    },
  },
  ...weights.map(
    (widthPt): Row => ({
      id: `pen.${widthPt}`,
      // A getter, so that the text is made when the label is read and not when this row is
      // created.
      get label() {
        return pointsText(widthPt);
      },
      now: ({ pen }) => ({ checked: pen.widthPt === widthPt }),
      // Changes the view's pen and no cell. The new width shows in borders drawn from then on.
      run: ({ view, pen }) => view.setPen({ ...pen, widthPt }),
    }),
  ),
  ...margins.map(([id, label, [across, down]]): Row => {
    // Rounded, so that the edit gets whole numbers. One pair serves all cells, and the style does
    // not depend on where a cell lies.
    const [x, y] = [Math.round(across * emuPerPixel), Math.round(down * emuPerPixel)];
    const style = { marginLeftEmu: x, marginRightEmu: x, marginTopEmu: y, marginBottomEmu: y };
    return {
      id: `cells.${id}`,
      label,
      run: ({ view }) => styleCells(view, tr('Cell Margins'), () => style),
    };
  }),
]);
