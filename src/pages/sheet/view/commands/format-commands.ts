// How the selected cells look: fonts, colors, alignment, borders, number formats.
import { command } from '#pages/shared/commands/command.ts';
import { sessionWriting } from '#pages/sheet/formulas/writing.ts';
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
import type { ColorChoice, HorizontalAlignment, StylePatch, VerticalAlignment } from '#xlsx/model/style.ts';
import type { CommandArea } from './command-list.ts';

/** Colors of the theme travel as `theme:SLOT:TINT`. */
export function colorChoice(value: string): ColorChoice {
  if (value === 'auto') return 'automatic';
  const [, slot, tint] = /^theme:(\d+):(-?[\d.]+)$/.exec(value) ?? [];
  return slot === undefined ? value : { theme: Number(slot), tint: Number(tint) };
}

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

export const formatCommands: CommandArea = (view, { style, merged }) => {
  const { client, typing } = view;
  const { font } = style;
  // While somebody types, fonts are those of the letters that are selected.
  const format = (patch: StylePatch) => async () => {
    if (!typing.format(patch)) await client.edit({ op: 'format_cells', ...patch });
  };
  const align = (horizontal: HorizontalAlignment, label: string, icon: string) =>
    command(
      `align.${horizontal}`,
      label,
      format({ horizontal: style.horizontal === horizontal ? 'general' : horizontal }),
      { icon, checked: style.horizontal === horizontal },
    );
  const stand = (vertical: VerticalAlignment, label: string, icon: string) =>
    command(`align.${vertical === 'center' ? 'middle' : vertical}`, label, format({ vertical }), {
      icon,
      checked: style.vertical === vertical,
    });
  const merge = async (kind: MergeKind) => {
    const question = {
      message: tr('Merging cells only keeps the first value and discards the others.'),
      buttons: [tr('Merge'), tr('Cancel')],
    };
    const loses = await client.run('mergeLoses', kind);
    if (!loses || (await view.host.ask(question)) === 0) await client.edit({ op: 'merge_cells', how: kind });
  };
  const size = (points: number) => ({ font: { size: Math.min(Math.max(points, 1), 409) } });
  return [
    command('cell.format', tr('Format Cells…'), () => openFormatCells(view), {
      shortcut: 'Mod+1',
      icon: 'TableSettings',
    }),
    command('font.family', tr('Font'), family => format({ font: { family: family ?? font.family } })(), {
      value: font.family,
    }),
    command('font.size', tr('Font Size'), text => format(size(Number(text) || font.size))(), {
      value: String(font.size),
    }),
    command('font.grow', tr('Increase Font Size'), format(size(font.size + (font.size < 12 ? 1 : 2))), {
      icon: 'FontIncrease',
    }),
    command('font.shrink', tr('Decrease Font Size'), format(size(font.size - (font.size <= 12 ? 1 : 2))), {
      icon: 'FontDecrease',
    }),
    command('font.bold', tr('Bold'), format({ font: { bold: !font.bold } }), {
      shortcut: 'Mod+B Mod+2',
      icon: 'TextBold',
      checked: font.bold === true,
    }),
    command('font.italic', tr('Italic'), format({ font: { italic: !font.italic } }), {
      shortcut: 'Mod+I Mod+3',
      icon: 'TextItalic',
      checked: font.italic === true,
    }),
    command(
      'font.underline',
      tr('Underline'),
      format({ font: { underline: font.underline ? null : 'single' } }),
      { shortcut: 'Mod+U Mod+4', icon: 'TextUnderline', checked: font.underline !== undefined },
    ),
    command('font.strike', tr('Strikethrough'), format({ font: { strike: !font.strike } }), {
      shortcut: 'Mod+5',
      icon: 'TextStrikethrough',
      checked: font.strike === true,
    }),
    command(
      'font.color',
      tr('Font Color'),
      value => format({ font: { color: colorChoice(value ?? 'auto') } })(),
      { icon: 'TextColor', value: font.color ?? 'auto' },
    ),
    command(
      'cell.fill',
      tr('Fill Color'),
      value =>
        client.edit({ op: 'format_cells', fill: value === 'none' || !value ? null : colorChoice(value) }),
      { icon: 'PaintBucket', value: style.fill?.kind === 'solid' ? style.fill.color : 'none' },
    ),
    ...borders.map(([preset, label, icon]) =>
      command(`border.${preset}`, label, () => client.edit({ op: 'draw_borders', preset: preset }), { icon }),
    ),
    align('left', tr('Align Left'), 'TextAlignLeft'),
    align('center', tr('Center'), 'TextAlignCenter'),
    align('right', tr('Align Right'), 'TextAlignRight'),
    stand('top', tr('Top Align'), 'AlignTop'),
    stand('center', tr('Middle Align'), 'AlignCenterVertical'),
    stand('bottom', tr('Bottom Align'), 'AlignBottom'),
    command('align.wrap', tr('Wrap Text'), format({ wrap: !style.wrap }), {
      icon: 'TextWrap',
      checked: style.wrap,
    }),
    command('align.indent', tr('Increase Indent'), format({ indent: Math.min(style.indent + 1, 15) }), {
      icon: 'TextIndentIncrease',
    }),
    command('align.outdent', tr('Decrease Indent'), format({ indent: Math.max(style.indent - 1, 0) }), {
      icon: 'TextIndentDecrease',
      enabled: style.indent > 0,
    }),
    command(
      'align.turnUp',
      tr('Rotate Text Up'),
      format({ textRotation: style.textRotation === 90 ? 0 : 90 }),
      {
        icon: 'TextDirectionRotate270Right',
        checked: style.textRotation === 90,
      },
    ),
    command(
      'align.slant',
      tr('Angle Counterclockwise'),
      format({ textRotation: style.textRotation === 45 ? 0 : 45 }),
    ),
    command(
      'align.turnDown',
      tr('Rotate Text Down'),
      format({ textRotation: style.textRotation === -90 ? 0 : -90 }),
    ),
    command(
      'merge.center',
      tr('Merge & Center'),
      () => (merged ? client.edit({ op: 'merge_cells', how: 'unmerge' }) : merge('center')),
      {
        icon: 'TableCellsMerge',
        checked: merged,
      },
    ),
    command('merge.across', tr('Merge Across'), () => merge('across')),
    command('merge.cells', tr('Merge Cells'), () => merge('plain')),
    command('merge.split', tr('Unmerge Cells'), () => client.edit({ op: 'merge_cells', how: 'unmerge' }), {
      icon: 'TableCellsSplit',
    }),
    command(
      'number.format',
      tr('Number Format'),
      code =>
        code === customFormat
          ? view.host.run('cell.format')
          : client.edit({ op: 'format_cells', numberFormat: code ?? 'General' }),
      { value: listedFormat(style.numberFormat, sessionWriting().locale) },
    ),
    command('number.currency', tr('Accounting Format'), format({ numberFormat: accountingFormat }), {
      icon: 'Money',
    }),
    command('number.percent', tr('Percent Style'), format({ numberFormat: '0%' }), {
      shortcut: 'Mod+Shift+5',
      icon: 'TextPercent',
    }),
    command('number.comma', tr('Comma Style'), format({ numberFormat: commaFormat }), {
      icon: 'Comma',
    }),
    command('number.more', tr('Increase Decimal'), () => client.run('changeDecimals', 1), {
      icon: 'DecimalArrowRight',
    }),
    command('number.fewer', tr('Decrease Decimal'), () => client.run('changeDecimals', -1), {
      icon: 'DecimalArrowLeft',
    }),
  ];
};
