// Lines around cells, and the pen that draws them.
import type { BorderPreset } from '#docx/edit/tables/commands/borders.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import { tr } from '#types/tr.ts';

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
  label: `${size / 8} pt`,
}));

export const cellBorderCommands: CommandArea = view => {
  const { tables, session, selection } = view;
  const enabled = !view.readOnly && tableAt(session.document, selection.focus.paragraph) !== undefined;
  const { pen } = tables;
  const choose = (change: Partial<typeof pen>) => {
    tables.pen = { ...pen, ...change };
    view.changed();
    view.focus();
  };
  return [
    ...borders.map(([preset, label, icon]) =>
      command(
        `table.borders.${preset}`,
        label,
        () => view.apply({ op: 'border_cells', preset, line: tables.pen }),
        {
          enabled,
          icon,
        },
      ),
    ),
    command('table.pen.style', tr('Line Style'), style => choose({ style: style ?? 'single' }), {
      enabled,
      value: pen.style,
    }),
    command(
      'table.pen.width',
      tr('Line Weight'),
      text => {
        const points = Number.parseFloat((text ?? '').replace(',', '.'));
        if (points > 0) choose({ sz: Math.min(96, Math.max(2, Math.round(points * 8))) });
      },
      { enabled, value: `${pen.sz / 8} pt` },
    ),
    command(
      'table.pen.color',
      tr('Pen Color'),
      value => choose({ color: value?.match(/#(\w{6})$/)?.[1]?.toUpperCase() ?? 'auto' }),
      { enabled, icon: 'InkStroke', value: pen.color === 'auto' ? 'auto' : `#${pen.color}` },
    ),
  ];
};
