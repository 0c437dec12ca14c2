// How the selected cells look: fonts, colors, alignment, borders, number formats.
import { chartLetters } from '#pages/charts/elements/chart-letters.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { FontSource } from '#pages/shared/commands/font-commands.ts';
import type { AlignSource } from '#pages/shared/commands/paragraph-commands.ts';
import { diagramLetters } from '#pages/shared/diagrams/diagram-letters.ts';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
import { shapeAlign, shapeLetters } from '#pages/sheet/objects/shape-letters.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { openFormatCells } from '#pages/sheet/view/dialogs/format-cells.tsx';
import {
  accountingFormat,
  commaFormat,
  customFormat,
  listedFormat,
} from '#pages/sheet/view/dialogs/number-formats.ts';
import { tr } from '#types/tr.ts';
import type { BorderPreset } from '#xlsx/edit/cells/looks/borders.ts';
import type { MergeKind } from '#xlsx/edit/cells/merge.ts';
import type { ColorChoice, StylePatch } from '#xlsx/model/style.ts';
import { cellsNow, does, edit, meansCells } from './command-list.ts';

/** Colors of the theme travel as `theme:SLOT:TINT`. */
export function colorChoice(value: string): ColorChoice {
  // Three forms are told apart: 'auto' becomes 'automatic', 'theme:4:-0.25' becomes theme 4 with
  // tint -0.25, and any other text, such as '#FF0000', passes unchanged.
  if (value === 'auto') return 'automatic';
  // Without a match exec gives null; the empty list then leaves slot undefined, which the next
  // line tests.
  const [, slot, tint] = /^theme:(\d+):(-?[\d.]+)$/.exec(value) ?? [];
  return slot === undefined ? value : { theme: Number(slot), tint: Number(tint) };
}

/**
 * Each entry holds the preset, label and icon. The presets also make the ids below and the rows of
 * formatCommands, so a new entry here appears in both.
 */
const borders: readonly (readonly [BorderPreset, string, string])[] = [
  ['bottom', tr('Bottom Border'), 'BorderBottom'],
  ['top', tr('Top Border'), 'BorderTop'],
  ['left', tr('Left Border'), 'BorderLeft'],
  ['right', tr('Right Border'), 'BorderRight'],
  ['none', tr('No Border'), 'BorderNone'],
  ['all', tr('All Borders'), 'BorderAll'],
  ['outside', tr('Outside Borders'), 'BorderOutside'],
  ['thickOutside', tr('Thick Outside Borders'), 'BorderOutsideThick'],
  ['topBottom', tr('Top and Bottom Border'), 'BorderTopBottom'],
  ['doubleBottom', tr('Bottom Double Border'), 'BorderBottomDouble'],
];

export const borderCommands = borders.map(([preset]) => `border.${preset}`);

/** While somebody types, fonts are those of the letters that are selected. */
async function format({ typing, client }: SheetRooms, patch: StylePatch): Promise<void> {
  // A truthy answer means that the text being typed took the patch; the cells are then left alone.
  // Otherwise the patch becomes an edit of the selected cells.
  if (!typing.format(patch)) await client.edit({ op: 'format_cells', ...patch });
}

/**
 * For rows with a fixed patch. Unlike edit, which goes straight to the session, this gives typing
 * the first chance.
 */
const formats =
  (patch: StylePatch) =>
  ({ view }: { readonly view: SheetRooms }) =>
    format(view, patch);

/**
 * A missing color counts as 'auto' and so ends up as 'automatic'.
 */
const colorOf = (value = 'auto') => ({ color: colorChoice(value) });

/** Digits mean the same as letters. */
export const fontKeys = {
  'font.bold': tr('Mod+B Mod+2 ¦keys'),
  'font.italic': tr('Mod+I Mod+3 ¦keys'),
  'font.underline': tr('Mod+U Mod+4 ¦keys'),
  'font.strike': 'Mod+5',
};

/**
 * Answers for whatever holds the letters now: chart, diagram, equation, then shape. The first that
 * has any wins, and only if none has does the font of the cells count.
 */
export function fontSource(view: SheetRooms): FontSource {
  const letters =
    chartLetters(view.charts) ??
    diagramLetters(view.diagrams) ??
    view.equations.letters ??
    shapeLetters(view);
  if (letters) return letters;
  // Without a sheet or a font, the size counts as 11 and the rest stays undefined.
  const { family, size = 11, bold, italic, underline, strike, color } = view.sheet?.style.font ?? {};
  const change = (font: StylePatch['font']) => format(view, { font });
  // Steps are 1 up to size 12 and 2 beyond it. Growing goes 11, 12, 14 and shrinking 14, 12, 11:
  // the two comparisons differ at 12 itself so that both ways meet the same sizes.
  const step = (by: 1 | -1) => ((by > 0 ? size < 12 : size <= 12) ? by : 2 * by);
  return {
    enabled: !view.readOnly,
    font: { family, size, bold, italic, underline: underline !== undefined, strike, color: color ?? 'auto' },
    // Only what look names gets into the patch, so other traits of the font stay. Switches are
    // compared with undefined because false is a real value: it turns bold off, and for underline
    // it becomes null. Sizes stop at 409.
    change: (_step, look) =>
      change({
        ...(look.family && { family: look.family }),
        ...(look.size && { size: Math.min(look.size, 409) }),
        ...(look.bold !== undefined && { bold: look.bold }),
        ...(look.italic !== undefined && { italic: look.italic }),
        ...(look.underline !== undefined && { underline: look.underline ? 'single' : null }),
        ...(look.strike !== undefined && { strike: look.strike }),
        ...(look.color && colorOf(look.color)),
      }),
    // Keeps the size from 1 to 409: 408 grows to 409 instead of 410, and 1 stays 1 when shrunk.
    resize: by => change({ size: Math.min(Math.max(size + step(by), 1), 409) }),
  };
}

/**
 * Shapes go first, as with fonts; for cells it is enabled only while the selection means them.
 */
export const alignSource = (view: SheetRooms): AlignSource => {
  const now = view.sheet?.style.horizontal;
  const shapes = shapeAlign(view);
  if (shapes) return shapes;
  return {
    enabled: !view.readOnly && meansCells(view),
    align: now,
    // Choosing the alignment that is already set takes it back to 'general'.
    setAlign: (_step, align) => format(view, { horizontal: now === align ? 'general' : align }),
  };
};

/**
 * Id, stored value, label and icon. The id and the value differ for the middle one, which the
 * cell's style calls 'center'.
 */
const verticals = [
  ['top', 'top', tr('Top Align'), 'AlignTop'],
  ['middle', 'center', tr('Middle Align'), 'AlignCenterVertical'],
  ['bottom', 'bottom', tr('Bottom Align'), 'AlignBottom'],
] as const;

/**
 * One row for each fixed angle. Running it again at the same angle sets 0, so at 90 "Rotate Text
 * Up" makes the text level, while at 45 it turns it to 90.
 */
const turns = (id: string, label: string, textRotation: number, icon?: string): Row => ({
  id: `align.${id}`,
  label,
  icon,
  now: ({ style }) => ({ checked: style.textRotation === textRotation }),
  run: ({ view, style }) =>
    format(view, { textRotation: style.textRotation === textRotation ? 0 : textRotation }),
});

/**
 * Merging asks the person only if the session says that values would be lost. The answer 0 is the
 * first button; any other leaves the cells as they are.
 */
async function merge({ host, client }: SheetRooms, how: MergeKind): Promise<void> {
  const question = {
    message: tr('Merging cells only keeps the first value and discards the others.'),
    buttons: [tr('Merge'), tr('Cancel')],
    isExpected: true,
  };
  const loses = await client.run('mergeLoses', how);
  if (!loses || (await host.ask(question)) === 0) await client.edit({ op: 'merge_cells', how });
}

/**
 * Adds the style of the selected cells to cellsNow, so rows can read it directly. It is undefined
 * whenever there is no sheet.
 */
function styleFacts(view: SheetRooms) {
  const now = cellsNow(view);
  return now && { ...now, style: now.sheet.style };
}

type Row = CommandRow<NonNullable<ReturnType<typeof styleFacts>>>;

export const formatCommands = commandTable(styleFacts, [
  {
    id: 'cell.format',
    label: tr('Format Cells…'),
    icon: 'TableSettings',
    shortcut: 'Mod+1',
    // The same keys open what formats a selected object.
    now: ({ view }) => ({ enabled: !view.readOnly }),
    // With an object or chart in use the pane for formatting it opens, which is why the row's
    // enabled looks at readOnly alone and not at meansCells.
    run: ({ view }) => (meansCells(view) ? openFormatCells(view) : view.host.run('pane.format')),
  },
  {
    id: 'cell.fill',
    label: tr('Fill Color'),
    icon: 'PaintBucket',
    // Only a solid fill has one color to show; other kinds, and no fill, read as 'none'. Choosing
    // 'none' sends null, which removes the fill.
    now: ({ style }) => ({ value: style.fill?.kind === 'solid' ? style.fill.color : 'none' }),
    run: ({ client }, color = 'none') =>
      client.edit({ op: 'format_cells', fill: color === 'none' ? null : colorChoice(color) }),
  },
  ...borders.map(([preset, label, icon]) => ({
    id: `border.${preset}`,
    label,
    icon,
    run: edit({ op: 'draw_borders', preset }),
  })),
  ...verticals.map(
    ([id, vertical, label, icon]): Row => ({
      id: `align.${id}`,
      label,
      icon,
      now: ({ style }) => ({ checked: style.vertical === vertical }),
      run: formats({ vertical }),
    }),
  ),
  {
    id: 'align.wrap',
    label: tr('Wrap Text'),
    icon: 'TextWrap',
    now: ({ style }) => ({ checked: style.wrap }),
    // Turns over the state that the selection reports, the same that the check mark shows.
    run: ({ view, style }) => format(view, { wrap: !style.wrap }),
  },
  {
    id: 'indent.more',
    label: tr('Increase Indent'),
    icon: 'TextIndentIncrease',
    // Stops at 15: an indent of 14 becomes 15, and 15 stays.
    run: ({ view, style }) => format(view, { indent: Math.min(style.indent + 1, 15) }),
  },
  {
    id: 'indent.less',
    label: tr('Decrease Indent'),
    icon: 'TextIndentDecrease',
    // Off at zero; the lower bound in run keeps the indent from going negative as well.
    now: ({ style }) => ({ enabled: style.indent > 0 }),
    run: ({ view, style }) => format(view, { indent: Math.max(style.indent - 1, 0) }),
  },
  turns('turnUp', tr('Rotate Text Up'), 90, 'TextDirectionRotate270Right'),
  turns('slant', tr('Angle Counterclockwise'), 45),
  turns('turnDown', tr('Rotate Text Down'), -90),
  {
    id: 'merge.center',
    label: tr('Merge & Center'),
    icon: 'TableCellsMerge',
    now: ({ sheet }) => ({ checked: sheet.merged }),
    // On merged cells this splits them without a question, as splitting drops no values. Otherwise
    // it takes the path through merge, which may ask.
    run: ({ view, client, sheet }) =>
      sheet.merged ? client.edit({ op: 'merge_cells', how: 'unmerge' }) : merge(view, 'center'),
  },
  { id: 'merge.across', label: tr('Merge Across'), run: ({ view }) => merge(view, 'across') },
  { id: 'merge.cells', label: tr('Merge Cells'), run: ({ view }) => merge(view, 'plain') },
  {
    id: 'merge.split',
    label: tr('Unmerge Cells'),
    icon: 'TableCellsSplit',
    run: edit({ op: 'merge_cells', how: 'unmerge' }),
  },
]);

export const numberCommands = commandTable(styleFacts, [
  {
    id: 'number.format',
    label: tr('Number Format'),
    // The cell's format is matched to an entry of the list by the locale of the session's writing.
    now: ({ style }) => ({ value: listedFormat(style.numberFormat, sessionWriting().locale) }),
    // The entry for custom formats isn't a format to write: it opens the dialog for cells instead.
    // Any other value is set as it is, and a missing one means 'General'.
    run: ({ view, client }, numberFormat = 'General') =>
      numberFormat === customFormat
        ? view.host.run('cell.format')
        : client.edit({ op: 'format_cells', numberFormat }),
  },
  {
    id: 'number.currency',
    label: tr('Accounting Format'),
    icon: 'Money',
    run: formats({ numberFormat: accountingFormat }),
  },
  {
    id: 'number.percent',
    label: tr('Percent Style'),
    icon: 'TextPercent',
    shortcut: 'Mod+Shift+5',
    run: formats({ numberFormat: '0%' }),
  },
  {
    id: 'number.comma',
    label: tr('Comma Style'),
    icon: 'Comma',
    run: formats({ numberFormat: commaFormat }),
  },
  {
    id: 'number.more',
    label: tr('Increase Decimal'),
    icon: 'DecimalArrowRight',
    run: does('changeDecimals', 1),
  },
  {
    id: 'number.fewer',
    label: tr('Decrease Decimal'),
    icon: 'DecimalArrowLeft',
    run: does('changeDecimals', -1),
  },
]);
