// A cell style: its name, how each part of it looks, and of which parts it says anything.
import { Button, Checkbox, Field, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import type { DescribedStyle } from '#pages/sheet/worker/session/told-to-page/own-styles.ts';
import { tr } from '#types/tr.ts';
import type { BorderBox } from '#xlsx/edit/cells/looks/borders.ts';
import type { StyleParts } from '#xlsx/edit/cells/looks/cell-style.ts';
import type { CellStyle, StylePatch } from '#xlsx/model/style.ts';
import { cellStyleName } from './cell-style-names.ts';
import { openFormat } from './format-cells.tsx';

/**
 * Edits a cell style as a draft and sends it to the worker only when the person agrees. Both
 * openers give `show` the style as it is known, a first draft and a `take` that makes the edit.
 * Format… leads to another dialog, and its result comes back by showing this one again with a
 * changed draft. The draft holds only changes in `look`; what the person sees is worked out from
 * the known style and those changes each time it is drawn.
 */
interface Draft {
  readonly name: string;
  readonly includes: StyleParts;
  /** What Format… changed. */
  readonly look: StylePatch;
}

/**
 * `known` stays the same while the dialog is shown again and again; only `draft` moves on. `take`
 * gets the draft as it is, with the name untrimmed.
 */
interface StyleDialogProps {
  readonly view: SheetRooms;
  readonly title: string;
  readonly known: DescribedStyle;
  readonly draft: Draft;
  readonly take: (draft: Draft) => Promise<unknown>;
}

/** By the name that the gallery has. */
export async function openStyle(view: SheetRooms, style: string): Promise<void> {
  const known = await view.client.run('describeStyle', style);
  const name = known.isBuiltIn ? cellStyleName(style) : known.name;
  show({
    view,
    title: tr('Modify Cell Style'),
    known,
    draft: { name, includes: known.includes, look: {} },
    // `style` names the style to change, whatever was typed. A new name is sent only for styles
    // that are not built in; for the others the field is disabled and the edit has no `name`.
    take: ({ name: wanted, includes, look }) =>
      view.client.edit({
        op: 'change_cell_style',
        style,
        includes,
        look,
        ...(!known.isBuiltIn && { name: wanted.trim() }),
      }),
  });
}

/** It begins with the look of the active cell. */
export function openNewStyle(view: SheetRooms): void {
  // Needs a sheet that is already there.
  const { style } = view.sheet!;
  // Protection is left out, so its box starts unticked and the new style says nothing of it unless
  // the person ticks it.
  const includes = { numberFormat: true, alignment: true, font: true, border: true, fill: true };
  show({
    view,
    title: tr('New Cell Style'),
    known: { name: '', isBuiltIn: false, style, includes },
    draft: { name: '', includes, look: {} },
    take: ({ name, ...draft }) => view.client.edit({ op: 'create_cell_style', name: name.trim(), ...draft }),
  });
}

const show = (props: StyleDialogProps): void => props.view.openDialog(() => <StyleDialog {...props} />);

const parts: readonly (readonly [keyof StyleParts, string])[] = [
  ['numberFormat', tr('Number')],
  ['alignment', tr('Alignment')],
  ['font', tr('Font')],
  ['border', tr('Border')],
  ['fill', tr('Fill')],
  ['protection', tr('Protection')],
];

function StyleDialog(props: StyleDialogProps) {
  const { view, title, known, take } = props;
  const [draft, set] = useState(props.draft);
  const { name, includes, look } = draft;
  const now = lookedAt(known.style, look);
  // The state of this dialog starts from `props.draft`, so the present draft has to travel in the
  // props to outlast a visit to Format… or a refused edit.
  const again = (changed: Partial<Draft> = {}) => show({ ...props, draft: { ...draft, ...changed } });
  const format = () =>
    openFormat(view, {
      style: now,
      single: true,
      // The new patch is laid over the earlier one, so that a second visit to Format… keeps what
      // the first one changed.
      take: (patch, box) => again({ look: joined(look, { ...patch, ...bordersOf(box) }) }),
      cancel: again,
    });
  return (
    <AskedDialog
      view={view}
      title={title}
      valid={name.trim() !== ''}
      agree={() => take(draft)}
      refused={again}
      others={<Button onClick={format}>{tr('Format…')}</Button>}
    >
      <Field label={tr('Style name')}>
        <Input
          autoFocus
          disabled={known.isBuiltIn}
          value={name}
          onChange={(_, { value }) => set({ ...draft, name: value })}
        />
      </Field>
      <span>{tr('The style includes')}</span>
      {parts.map(([part, label]) => (
        <Checkbox
          key={part}
          label={`${label}: ${summaries[part](now)}`}
          checked={includes[part] === true}
          onChange={(_, { checked }) =>
            set({ ...draft, includes: { ...includes, [part]: checked === true } })
          }
        />
      ))}
    </AskedDialog>
  );
}

/**
 * The later patch wins, but font, borders and protection are merged one level deep: `{ font: {
 * bold: true } }` and then `{ font: { italic: true } }` gives both. A plain spread would lose the
 * bold.
 */
const joined = (one: StylePatch, other: StylePatch): StylePatch => ({
  ...one,
  ...other,
  ...(other.font && { font: { ...one.font, ...other.font } }),
  ...(other.borders && { borders: { ...one.borders, ...other.borders } }),
  ...(other.protection && { protection: { ...one.protection, ...other.protection } }),
});

/**
 * The lines between cells are dropped, for a style describes a single cell.
 */
function bordersOf({
  diagonalUp,
  diagonalDown,
  horizontal: _,
  vertical: __,
  ...edges
}: BorderBox): StylePatch {
  // `undefined` means that a diagonal was not touched, while `null` counts as a change. The style
  // has one diagonal line and two flags: with up `null` and down a line, `diagonal` is that line,
  // `diagonalUp` false and `diagonalDown` true.
  const turned = diagonalUp !== undefined || diagonalDown !== undefined;
  // Without a `borders` key, `joined` leaves the earlier borders alone.
  if (Object.keys(edges).length === 0 && !turned) return {};
  return {
    borders: {
      ...edges,
      ...(turned && {
        diagonal: diagonalUp ?? diagonalDown ?? null,
        diagonalUp: Boolean(diagonalUp),
        diagonalDown: Boolean(diagonalDown),
      }),
    },
  };
}

/** As the dialogs show it: colors of the theme are looked up once the style is there. */
function lookedAt(
  style: CellStyle,
  { font, borders, fill, pattern, gradient, ...look }: StylePatch,
): CellStyle {
  // `null` in a patch takes a line away. It becomes an explicit `undefined`, which overwrites the
  // old line in the spread below; leaving the side out would keep it.
  const lines = Object.fromEntries(
    Object.entries(borders ?? {}).map(([side, line]) => [side, line === null ? undefined : line]),
  );
  const given = Object.fromEntries(
    Object.entries(font ?? {}).map(([name, value]) => [name, value === null ? undefined : value]),
  );
  const painted =
    typeof fill === 'string'
      ? { fill: { kind: 'solid', color: fill } }
      : fill === null || pattern || gradient
        ? { fill: pattern && { kind: 'pattern', ...pattern } }
        : {};
  // `look` still holds the bare patch of the protection, so the merged one must come after it.
  return {
    ...style,
    ...look,
    font: { ...style.font, ...given },
    borders: { ...style.borders, ...lines },
    protection: { ...style.protection, ...look.protection },
    ...painted,
  } as CellStyle;
}

/**
 * Drops what is false, undefined or empty, so callers can write `bold && …` in the list.
 */
const listed = (words: readonly (string | false | undefined)[]) => words.filter(Boolean).join(', ');

const summaries: Readonly<Record<keyof StyleParts, (style: CellStyle) => string>> = {
  numberFormat: ({ numberFormat }) => (numberFormat === 'General' ? tr('General') : numberFormat),
  // A horizontal value without a name reads as General, a vertical one is left out. Center,
  // bottom, wrapped and no indent gives "Center, Bottom, Wrap text".
  alignment: ({ horizontal, vertical, wrap, indent }) =>
    listed([
      sideNames[horizontal] ?? tr('General'),
      sideNames[vertical],
      wrap && tr('Wrap text'),
      indent > 0 && tr('Indent {count}', { count: indent }),
    ]),
  font: ({ font: { family, size, bold, italic, color } }) =>
    listed([`${family} ${size}`, bold && tr('Bold'), italic && tr('Italic'), color]),
  // Only the four edges are named; without any of them the empty text gives way to None.
  border: ({ borders }) =>
    listed((['left', 'right', 'top', 'bottom'] as const).map(side => borders[side] && sideNames[side])) ||
    tr('None'),
  fill: ({ fill }) => (fill?.kind === 'solid' ? fill.color : fill ? tr('Pattern') : tr('None')),
  protection: ({ protection: { locked, hidden } }) =>
    listed([locked ? tr('Locked') : tr('Not locked'), hidden && tr('Formulas hidden')]),
};

/**
 * Serves both the alignment and the border summaries.
 */
const sideNames: Readonly<Record<string, string>> = {
  left: tr('Left'),
  right: tr('Right'),
  center: tr('Center'),
  top: tr('Top'),
  bottom: tr('Bottom'),
  fill: tr('Fill'),
  justify: tr('Justify'),
  distributed: tr('Distributed'),
  centerContinuous: tr('Center Across Selection'),
};
