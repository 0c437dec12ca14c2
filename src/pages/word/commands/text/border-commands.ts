// Lines around paragraphs. With cells selected, the same buttons draw the lines of cells.
import { type EdgeLine, type ParagraphEdge, usualLine } from '#docx/edit/format/paragraph-changes.ts';
import type { BorderPreset } from '#docx/edit/tables/commands/borders.ts';
import { selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import type { ParagraphBorders } from '#docx/model/borders.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { editable } from '#pages/word/commands/command-list.ts';
import { themeColors } from '#pages/word/view/theme-colors.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';

/**
 * Draws and removes the lines around paragraphs, by preset buttons or by a dialog for look and
 * edges. Both ways read the borders at the selection through `bordersAt` and end in one
 * `format_paragraphs` edit, in which an edge maps to a line or to null for removal. When cells are
 * selected, the presets go to the cells instead, but the dialog still works on paragraphs.
 */
const outside = ['top', 'left', 'bottom', 'right'] as const;

/**
 * The last item lists the paragraph edges that a preset touches. No Border names `between` as
 * well, or lines between paragraphs would outlast it.
 */
const presets: readonly (readonly [BorderPreset, string, string, readonly ParagraphEdge[]])[] = [
  ['bottom', tr('Bottom Border'), 'BorderBottom', ['bottom']],
  ['top', tr('Top Border'), 'BorderTop', ['top']],
  ['left', tr('Left Border'), 'BorderLeft', ['left']],
  ['right', tr('Right Border'), 'BorderRight', ['right']],
  ['none', tr('No Border'), 'BorderNone', [...outside, 'between']],
  ['all', tr('All Borders'), 'BorderAll', [...outside, 'between']],
  ['outside', tr('Outside Borders'), 'BorderOutside', outside],
  ['inside', tr('Inside Borders'), 'BorderInside', ['between']],
];

/**
 * The cut after four sets the single edges apart from the presets that follow, so the order of
 * `presets` matters: one put in among the first four would push another across the gap.
 */
export const paragraphBorderCommands = [
  ...presets.slice(0, 4).map(([id]) => `border.${id}`),
  '',
  ...presets.slice(4).map(([id]) => `border.${id}`),
  '',
  'border.dialog',
];

const styles = [
  { value: 'single', label: tr('Single') },
  { value: 'double', label: tr('Double') },
  { value: 'dotted', label: tr('Dotted') },
  { value: 'dashed', label: tr('Dashed') },
  { value: 'thick', label: tr('Thick') },
  { value: 'wave', label: tr('Wavy') },
];

const edges: readonly (readonly [ParagraphEdge, string])[] = [
  ['top', tr('Top')],
  ['bottom', tr('Bottom')],
  ['left', tr('Left')],
  ['right', tr('Right')],
  ['between', tr('Between paragraphs')],
];

/**
 * An edge can be missing or present with the kind `none`; both count as not drawn.
 */
const isDrawn = (borders: ParagraphBorders | undefined, edge: ParagraphEdge) => {
  const border = borders?.[edge];
  return Boolean(border && border.kind !== 'none');
};

/**
 * `all(['top', 'left'], null)` gives `{ top: null, left: null }`. Edges that aren't listed are
 * absent, so the edit says nothing about them.
 */
const all = (sides: readonly ParagraphEdge[], line: EdgeLine | null) =>
  Object.fromEntries(sides.map(side => [side, line]));

function openBorderDialog(view: WordRooms, borders: ParagraphBorders | undefined): void {
  // Edges may differ in look, but the form has room for one. The first drawn edge in the order of
  // `edges` supplies it, so top wins over bottom.
  const drawn = edges.map(([edge]) => borders?.[edge]).find(border => border && border.kind !== 'none');
  const line = drawn && drawn.kind !== 'none' ? drawn : undefined;
  // The color field starts at black for a line such as `auto`. That is for show: if the color
  // isn't changed, the line's own value is used below.
  const color = line?.color.startsWith('#') ? line.color : '#000000';
  const look: readonly FormField[] = [
    {
      id: 'style',
      label: tr('Style ¦of a line'),
      kind: 'choice',
      value: line?.style ?? 'single',
      choices: styles,
    },
    {
      id: 'width',
      label: tr('Width'),
      kind: 'number',
      value: line?.width ?? 0.5,
      unit: 'pt',
      least: 0.25,
      most: 12,
    },
    {
      id: 'color',
      label: tr('Color'),
      kind: 'color',
      value: color,
      theme: themeColors(view.session.document.model),
    },
  ];
  const sides = edges.map(
    ([edge, label]): FormField => ({ id: edge, label, kind: 'switch', value: isDrawn(borders, edge) }),
  );
  const groups = [
    { label: tr('Line'), fields: look },
    { label: tr('Edges'), fields: sides },
  ];
  openForm(view, tr('Borders'), groups, changed => {
    const now: EdgeLine = {
      style: String(changed.style ?? line?.style ?? 'single'),
      width: Number(changed.width ?? line?.width ?? 0.5),
      color: String(changed.color ?? line?.color ?? 'auto'),
    };
    // An edge that wasn't switched goes by its present state. Edges already drawn are thus drawn
    // again with the chosen look, even if only the width was changed.
    const shown = edges.filter(([edge]) => changed[edge] ?? isDrawn(borders, edge)).map(([edge]) => edge);
    // Just the edges switched off in the form are removed. One that was never drawn and not
    // touched stays out of the edit.
    const gone = edges.filter(([edge]) => changed[edge] === false).map(([edge]) => edge);
    view.apply({ op: 'format_paragraphs', borders: { ...all(shown, now), ...all(gone, null) } });
  });
}

function drawBorders(view: WordRooms, preset: BorderPreset, sides: readonly ParagraphEdge[]): void {
  // Cells come first, and here no line is passed along, unlike in the table's own border commands,
  // which send the pen.
  if (selectedCells(view.session.document, view.selection)) {
    view.apply({ op: 'border_cells', preset });
    return;
  }
  const borders = bordersAt(view);
  // A single line goes at the second click, as it came.
  const goes = preset === 'none' || (sides.length === 1 && isDrawn(borders, sides[0]!));
  // With a bottom line present, Bottom Border sends null for it. Outside Borders names four edges,
  // so it draws them again even when all four are there.
  view.apply({ op: 'format_paragraphs', borders: all(sides, goes ? null : usualLine) });
}

/**
 * May be undefined, which `isDrawn` and the dialog treat as no lines at all.
 */
const bordersAt = (view: WordRooms) => view.format.now.paragraph?.borders;

export const borderCommands = commandTable(editable, [
  ...presets.map(([preset, label, icon, sides]) => ({
    id: `border.${preset}`,
    label,
    icon,
    run: ({ view }: { readonly view: WordRooms }) => drawBorders(view, preset, sides),
  })),
  {
    id: 'border.dialog',
    label: tr('Borders…'),
    // The borders are read as the dialog opens, and its answer is later compared with these.
    run: ({ view }) => openBorderDialog(view, bordersAt(view)),
  },
]);
