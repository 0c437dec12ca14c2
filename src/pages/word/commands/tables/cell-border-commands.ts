// Lines around cells, and the pen that draws them.
import type { BorderPreset } from '#docx/edit/tables/commands/borders.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { pointsText } from '#pages/shared/settings/lengths.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';

/**
 * Builds the commands that draw lines around cells and those that choose the style, width and
 * color of the pen. The pen is shared state in `view.tables.pen`: the pen commands replace it
 * through `choosePen`, and the border commands read it when they run. Choosing a pen therefore
 * edits no cells by itself; it shows in the next border that is drawn. All of them get their facts
 * from `penFacts`, which gives none outside a table.
 */
const borders: readonly (readonly [BorderPreset, string, string])[] = [
  ['bottom', tr('Bottom Border'), 'BorderBottom'],
  ['top', tr('Top Border'), 'BorderTop'],
  ['left', tr('Left Border'), 'BorderLeft'],
  ['right', tr('Right Border'), 'BorderRight'],
  ['none', tr('No Border'), 'BorderNone'],
  ['all', tr('All Borders'), 'BorderAll'],
  ['outside', tr('Outside Borders'), 'BorderOutside'],
  ['inside', tr('Inside Borders'), 'BorderInside'],
  ['insideH', tr('Inside Horizontal Borders'), 'BorderInside'],
  ['insideV', tr('Inside Vertical Borders'), 'BorderInside'],
];

/**
 * Made from the same list as the commands below, so a preset added there appears here under the
 * same id.
 */
export const cellBorderIds = borders.map(([preset]) => `table.borders.${preset}`);

export const penStyles: readonly Choice[] = [
  { value: 'single', label: tr('Line') },
  { value: 'dashed', label: tr('Dashes') },
  { value: 'dotted', label: tr('Dots') },
  { value: 'dotDash', label: tr('Dots and dashes') },
  { value: 'double', label: tr('Double line') },
  { value: 'thickThinSmallGap', label: tr('Thick and thin') },
  { value: 'wave', label: tr('Wave') },
];

/** In eighths of a point. */
export const penWidths: readonly Choice[] = [2, 4, 6, 8, 12, 18, 24, 36, 48].map(size => ({
  value: `${size / 8} pt`,
  // A getter, so the text is made on each read and not once when the module loads. The value
  // beside it keeps one fixed form, such as `0.25 pt` for size 2, which is also what
  // `table.pen.width` reports as its current value.
  get label() {
    return pointsText(size / 8);
  },
}));

/**
 * The focus end of the selection alone decides whether this counts as being in a table.
 */
function penFacts(view: WordRooms) {
  const isInTable = tableAt(view.session.document, view.selection.focus.paragraph) !== undefined;
  return isInTable ? { view, pen: view.tables.pen, enabled: view.mayEdit } : undefined;
}

function choosePen(view: WordRooms, change: Partial<WordRooms['tables']['pen']>): void {
  // A new object takes the place of the old one, and properties that `change` doesn't name keep
  // their values.
  view.tables.pen = { ...view.tables.pen, ...change };
  view.tellFrameSoon();
  view.focus();
}

export const cellBorderCommands = commandTable(penFacts, [
  ...borders.map(([preset, label, icon]) => ({
    id: `table.borders.${preset}`,
    label,
    icon,
    run: ({ view }: { readonly view: WordRooms }) =>
      view.apply({ op: 'border_cells', preset, line: view.tables.pen }),
  })),
  {
    id: 'table.pen.style',
    label: tr('Line Style'),
    now: ({ pen }) => ({ value: pen.style }),
    run: ({ view }, style = 'single') => choosePen(view, { style }),
  },
  {
    id: 'table.pen.width',
    label: tr('Line Weight'),
    now: ({ pen }) => ({ value: `${pen.sz / 8} pt` }),
    run({ view }, text = '') {
      // A decimal comma is read as a point, and a unit after the number is ignored: `1,5 pt` gives
      // 1.5.
      const points = Number.parseFloat(text.replace(',', '.'));
      // Text without a number gives NaN, which fails this test and leaves the pen alone. Otherwise
      // 1.5 points become size 12, and the limits hold the size between 2 and 96, a quarter of a
      // point to 12 points.
      if (points > 0) choosePen(view, { sz: Math.min(96, Math.max(2, Math.round(points * 8))) });
    },
  },
  {
    id: 'table.pen.color',
    label: tr('Pen Color'),
    icon: 'ColorLine',
    now: ({ pen }) => ({ value: pen.color === 'auto' ? 'auto' : `#${pen.color}` }),
    // The pen keeps its color in capitals and without the `#`: `#ff8800` is stored as `FF8800`. A
    // value that doesn't end in `#` and six such characters becomes `auto`.
    run: ({ view }, value = '') =>
      choosePen(view, { color: value.match(/#(\w{6})$/)?.[1]?.toUpperCase() ?? 'auto' }),
  },
]);
