// The form that changes how a table style draws its parts.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { together } from '#docx/edit/session/together.ts';
import type { BorderPreset } from '#docx/edit/tables/commands/borders.ts';
import type { SelectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { rowCells, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { applyTableStyle } from '#docx/edit/tables/styles/apply-table-style.ts';
import {
  changeTableStyle,
  type TablePartChange,
  type TableStylePart,
  tableStyleParts,
} from '#docx/edit/tables/styles/change-table-style.ts';
import {
  type FormField,
  type FormGroup,
  type FormValues,
  shownValue,
} from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { penStyles } from '#pages/word/commands/tables/cell-border-commands.ts';
import { type PartLook, TableStyleDraft } from '#pages/word/tables/style-draft.ts';
import { themeColors } from '#pages/word/view/theme-colors.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Changes the parts of a table style in a form with a live preview. `fieldsOf` makes the fields of
 * every part under ids that begin with the part, and `changeOf` reads the same ids back into a
 * change for that part. Both the preview and the final commands go through `changeOf`, so they
 * agree on what a value means. Changes to several parts become one edit, after which a notice may
 * tell that cells keep a look of their own.
 */
const partNames: Readonly<Record<TableStylePart, string>> = {
  whole: tr('Whole Table'),
  firstRow: tr('Header Row'),
  lastRow: tr('Total Row'),
  firstCol: tr('First Column'),
  lastCol: tr('Last Column'),
  band1Horz: tr('Odd banded rows'),
  band2Horz: tr('Even banded rows'),
  band1Vert: tr('Odd banded columns'),
  band2Vert: tr('Even banded columns'),
  nwCell: tr('Top left cell'),
  neCell: tr('Top right cell'),
  swCell: tr('Bottom left cell'),
  seCell: tr('Bottom right cell'),
};

/**
 * The empty value leaves the lines alone, while 'none' is a real change that removes them;
 * `changeOf` tells them apart by truth.
 */
const lineChoices: readonly { readonly value: '' | BorderPreset; readonly label: string }[] = [
  { value: '', label: tr('As they are') },
  { value: 'all', label: tr('All Borders') },
  { value: 'outside', label: tr('Outside Borders') },
  { value: 'inside', label: tr('Inside Borders') },
  { value: 'top', label: tr('Top Border') },
  { value: 'bottom', label: tr('Bottom Border') },
  { value: 'left', label: tr('Left Border') },
  { value: 'right', label: tr('Right Border') },
  { value: 'none', label: tr('No Border') },
];

/** What tables without a style look like. */
const plainStyle = 'TableGrid';

/** By the id of the style; `cells` are those of the table in which the person is. One without a style gets the plain one. */
export function openTableStyle(view: WordEditor, cells: SelectedCells, called: string | undefined): void {
  const style = called ?? plainStyle;
  const { model } = view.session.document;
  const draft = new TableStyleDraft(model, style);
  const theme = themeColors(model);
  // The fields of all parts are made up front, and their `when` shows those of the chosen part. So
  // one form can gather changes to several parts.
  const initial = new Map(tableStyleParts.map(part => [part, fieldsOf(part, draft.look(part), theme)]));
  const fields = [...initial.values()].flat().flatMap(group => group.fields);
  const changesOf = (values: FormValues) =>
    tableStyleParts.flatMap(part => {
      // Parts without a change are left out, so no command is made for them.
      const change = changeOf(part, values);
      return change ? [[part, change] as const] : [];
    });
  // The preview is given all values of the form, but `changeOf` must see only those that were
  // changed, or it would take every starting value for a wish. Both sides are compared as text, so
  // 0.5 and '0.5' count as the same.
  const isChanged = ([id, value]: readonly [string, FormValues[string]]) => {
    const field = fields.find(each => each.id === id);
    return field !== undefined && String(value) !== shownValue(field);
  };
  const head: FormGroup = {
    fields: [
      {
        id: 'part',
        label: tr('Part of the table'),
        kind: 'choice',
        value: 'whole',
        choices: tableStyleParts.map(value => ({ value, label: partNames[value] })),
      },
      {
        id: 'picture',
        label: tr('Preview'),
        kind: 'picture',
        isWide: true,
        value: '',
        // The filter also drops 'part', which isn't among `fields`; that is why the part is read
        // from the unfiltered values.
        draw: values =>
          draft.picture(
            changesOf(Object.fromEntries(Object.entries(values).filter(isChanged))),
            values.part as TableStylePart,
          ),
      },
    ],
  };
  openForm(
    view,
    tr('Modify Table Style: {name}', { name: draft.name }),
    [head, ...[...initial.values()].flat()],
    changed => {
      const changes = changesOf(changed);
      if (changes.length === 0) return;
      const commands = changes.map(([part, change]) => changeTableStyle(style, part, change));
      // A table without a style is given the plain one first; otherwise the changed style wouldn't
      // be the one it uses.
      const first = called === undefined ? [applyTableStyle(style)] : [];
      view.edit(tr('Modify Table Style'), together(...first, ...commands));
      // What cells set themselves wins over the style, so a change could seem to do nothing. Only
      // the kinds that were changed, fill or lines, are looked for.
      const isHidden =
        called !== undefined &&
        changes.some(([, { fill, lines }]) => hasOwnLook(cells, fill !== undefined, lines !== undefined));
      if (isHidden)
        view.host.notify(tr('Cells of this table have a fill or lines of their own, which stay.'));
    },
  );
}

/** Shown while their part is chosen. */
function fieldsOf(
  part: TableStylePart,
  look: PartLook,
  theme: ReturnType<typeof themeColors>,
): readonly FormGroup[] {
  // For example 'firstRow bold'. `changeOf` builds the same ids, so both must change together.
  const id = (name: string) => `${part} ${name}`;
  const when = (values: FormValues) => values.part === part;
  // Style, weight and color of lines are asked only when there are lines to draw, not for '' or
  // 'none'.
  const hasLines = (values: FormValues) =>
    when(values) && !['', 'none'].includes(String(values[id('lines')]));
  const letters: readonly FormField[] = [
    { id: id('bold'), label: tr('Bold'), kind: 'switch', value: look.bold, when },
    { id: id('italic'), label: tr('Italic'), kind: 'switch', value: look.italic, when },
    { id: id('color'), label: tr('Font color'), kind: 'color', value: look.color, theme, when },
  ];
  const ground: readonly FormField[] = [
    { id: id('filled'), label: tr('Filled'), kind: 'switch', value: look.fill !== undefined, when },
    {
      id: id('fill'),
      label: tr('Fill'),
      kind: 'color',
      value: look.fill ?? '#DDEBF7',
      theme,
      // The color shows only while the part is filled. Its starting value for a part without a
      // fill is the one `changeOf` uses when the switch is turned on and no color is picked.
      when: values => when(values) && values[id('filled')] === true,
    },
  ];
  // The choice starts with 'As they are' whatever lines the style has, as they aren't read from
  // `look`.
  const lines: readonly FormField[] = [
    { id: id('lines'), label: tr('Lines'), kind: 'choice', value: '', choices: lineChoices, when },
    {
      id: id('style'),
      label: tr('Line Style'),
      kind: 'choice',
      value: 'single',
      choices: penStyles,
      when: hasLines,
    },
    {
      id: id('width'),
      label: tr('Line Weight'),
      kind: 'number',
      value: 0.5,
      unit: 'pt',
      least: 0.25,
      most: 12,
      when: hasLines,
    },
    { id: id('line'), label: tr('Line Color'), kind: 'color', value: '#000000', theme, when: hasLines },
  ];
  return [
    { label: tr('Letters'), fields: letters },
    { label: tr('Cells'), fields: [...ground, ...lines] },
  ];
}

/** What the values that a person changed mean for a part; nothing where they mean nothing. */
function changeOf(part: TableStylePart, values: FormValues): TablePartChange | undefined {
  const of = (name: string) => values[`${part} ${name}`];
  // The names must stand in the same order as the variables on the left.
  const [bold, italic, color, filled, fill, lines] = [
    'bold',
    'italic',
    'color',
    'filled',
    'fill',
    'lines',
  ].map(of);
  // Turning the switch off gives 'none', whatever the color. Turning it on gives the picked color,
  // or '#DDEBF7' if none was picked. A new color alone is taken as it is, and with neither changed
  // the fill stays out of the change.
  const ground = filled === false ? 'none' : (fill ?? (filled ? '#DDEBF7' : undefined));
  // Untouched fields aren't among the values, so style and width repeat their starting values
  // here. The width goes from points to eighths of a point: 0.5 becomes 4, and the most, 12,
  // becomes 96.
  const line = {
    style: String(of('style') ?? 'single'),
    sz: Math.round(Number(of('width') ?? 0.5) * 8),
    color: String(of('line') ?? 'auto'),
  };
  // The pen goes along only with chosen lines: another weight or color by itself changes nothing.
  const change = {
    ...(bold !== undefined && { bold: bold === true }),
    ...(italic !== undefined && { italic: italic === true }),
    ...(color !== undefined && { color: String(color) }),
    ...(ground !== undefined && { fill: String(ground) }),
    ...(lines && { lines: lines as BorderPreset, line }),
  };
  // An empty change counts as none, so that callers can skip the part.
  return Object.keys(change).length > 0 ? change : undefined;
}

/** Whether the table wouldn't show a change, since it was told otherwise by hand. */
function hasOwnLook({ table }: SelectedCells, inFills: boolean, inLines: boolean): boolean {
  // An element that is there but has neither children nor a `val` says nothing, so it doesn't
  // count. Borders are found by their children, shading by its `val`.
  const hasOwn = (holder: Parameters<typeof first>[0], name: string) => {
    const own = first(holder, name);
    return own !== undefined && (elements(own).length > 0 || attribute(own, 'val') !== undefined);
  };
  // Lines may be set on the table as a whole or on a cell, whereas a fill is looked for in cells
  // only. One such cell is enough.
  return (
    (inLines && hasOwn(first(table, 'tblPr'), 'tblBorders')) ||
    tableRows(table)
      .flatMap(rowCells)
      .map(cell => first(cell, 'tcPr'))
      .some(own => (inFills && hasOwn(own, 'shd')) || (inLines && hasOwn(own, 'tcBorders')))
  );
}
