// What is asked about small charts in cells.
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { SparklineChange } from '#xlsx/edit/data/sparklines/change-sparklines.ts';
import type { AxisLimit, PointKind, SparklineKind } from '#xlsx/grid/sparklines/sparkline-group.ts';
import type { SparklineState } from './sparkline-state.ts';

/**
 * Brings a typed range to the plain form that the edits are given: =Data!$B$2:$D$9 becomes
 * Data!B2:D9. A missing answer becomes an empty text instead of the word undefined.
 */
const cells = (text: string | number | boolean | undefined) =>
  String(text ?? '')
    .replaceAll('$', '')
    .replace(/^=/, '');

export async function openNewSparklines(view: SheetEditor, kind: SparklineKind): Promise<void> {
  const { client } = view;
  // Awaited before the form opens, because the places found from the selection are its first
  // values.
  const first = await client.run('sparklinePlaces');
  // One of the two places comes back filled and the other empty; the empty one gets the focus,
  // being what is left to type.
  const range = (id: 'source' | 'location', label: string) =>
    ({ id, label, kind: 'range', value: first[id], isWide: true, hasFocus: first[id] === '' }) as const;
  const fields = [range('source', tr('Data range')), range('location', tr('Location range'))];
  openForm(view, tr('Create Sparklines'), [{ fields }], async changed => {
    // `changed` holds only what was edited, so it is laid over the first values. If just the
    // location was typed, the source is still the one taken from the selection.
    const { source, location } = { ...first, ...changed };
    // A sheet before the cells is cut off: Data!F2:F9 becomes F2:F9. Splitting gives at least one
    // part even without an exclamation mark, so there is a last one.
    const at = cells(location).split('!').at(-1)!;
    // Awaited, so that the view moves to the new sparklines only once they are in. If the edit
    // fails, openPlace is not run.
    await client.edit({ op: 'insert_sparklines', kind, at, source: cells(source) });
    await client.run('openPlace', at);
  });
}

/**
 * For the data of one sparkline, so no location is asked or sent. That is what sets this edit
 * apart from the one in openGroupData, which has the same `op`. A range nobody changed sends
 * nothing.
 */
export function openSparklineData(view: SheetEditor, { source }: SparklineState): void {
  const data = { id: 'source', label: tr('Data range'), kind: 'range', value: source, isWide: true } as const;
  openForm(view, tr('Edit Sparkline Data'), [{ fields: [data] }], changed =>
    changed.source === undefined
      ? undefined
      : view.client.edit({ op: 'point_sparklines', source: cells(changed.source) }),
  );
}

export function openGroupData(view: SheetEditor): void {
  const fields = [
    { id: 'source', label: tr('Data range'), kind: 'range', value: '', isWide: true },
    { id: 'location', label: tr('Location range'), kind: 'range', value: '', isWide: true },
  ] as const;
  // Source and location go together in one edit. The location loses its sheet as it does for new
  // sparklines, while the source may keep one.
  openForm(view, tr('Edit Sparkline Group'), [{ fields }], ({ source, location }) =>
    view.client.edit({
      op: 'point_sparklines',
      source: cells(source),
      location: cells(location).split('!').at(-1)!,
    }),
  );
}

/**
 * The ids of the fields are the keys of the change, and the values of the choices are what gets
 * stored, so the answers can be spread into the edit unaltered.
 */
export function openEmptyCells(view: SheetEditor, { emptyCells, showsHidden }: SparklineState): void {
  const fields = [
    {
      id: 'emptyCells',
      label: tr('Show empty cells as'),
      kind: 'choice',
      value: emptyCells,
      choices: [
        { value: 'gap', label: tr('Gaps') },
        { value: 'zero', label: tr('Zero') },
        { value: 'span', label: tr('Connected with a line') },
      ],
    },
    {
      id: 'showsHidden',
      label: tr('Show data in hidden rows and columns'),
      kind: 'switch',
      value: showsHidden,
    },
  ] as const;
  openForm(view, tr('Hidden and Empty Cells'), [{ fields }], changed =>
    view.client.edit({ op: 'change_sparklines', ...(changed as SparklineChange) }),
  );
}

/** For each kind of point that can be set off, and for the axis. */
export function openMarkerColors(
  view: SheetEditor,
  { colors }: SparklineState,
  points: readonly (readonly [kind: PointKind, label: string])[],
): void {
  // The axis has a color but is no kind of point, so it is added only here and not to the shared
  // list. Each id is used to read the present color and comes back as the key of a changed one.
  const fields = [...points, ['axis', tr('Axis')] as const].map(
    ([id, label]) => ({ id, label, kind: 'color', value: colors[id] }) as const,
  );
  // Only the colors that were changed are sent, grouped under `colors` instead of being spread as
  // in the other forms.
  openForm(view, tr('Marker Colors'), [{ fields }], changed =>
    view.client.edit({ op: 'change_sparklines', colors: changed as Readonly<Record<string, string>> }),
  );
}

/**
 * Shared by both ends of the axis. The value `custom` is also what the number fields in
 * openSparklineAxis look for.
 */
const limits: readonly { readonly value: AxisLimit; readonly label: string }[] = [
  { value: 'individual', label: tr('Automatic for each sparkline') },
  { value: 'group', label: tr('Same for all sparklines') },
  { value: 'custom', label: tr('Custom value') },
];

export function openSparklineAxis(view: SheetEditor, sparkline: SparklineState): void {
  const limit = (id: 'least' | 'most', label: string) =>
    ({ id, label, kind: 'choice', value: sparkline[id], choices: limits, isWide: true }) as const;
  // `id` names the number and `of` the choice it belongs to, so each end of the axis has its own
  // pair.
  const own = (id: 'ownLeast' | 'ownMost', of: 'least' | 'most', label: string) =>
    ({
      id,
      label,
      kind: 'number',
      value: sparkline[id],
      least: -1e300,
      most: 1e300,
      // Looks at the form as it stands, not at the stored sparkline, so the number follows the
      // choice while the form is open.
      when: (form: Readonly<Record<string, unknown>>) => form[of] === 'custom',
    }) as const;
  const fields = [
    { id: 'showsAxis', label: tr('Show axis'), kind: 'switch', value: sparkline.showsAxis },
    { id: 'rightToLeft', label: tr('Plot data right-to-left'), kind: 'switch', value: sparkline.rightToLeft },
    limit('least', tr('Vertical axis minimum')),
    own('ownLeast', 'least', tr('Minimum')),
    limit('most', tr('Vertical axis maximum')),
    own('ownMost', 'most', tr('Maximum')),
  ] as const;
  openForm(view, tr('Sparkline Axis'), [{ fields }], changed => {
    // A limit of one's own is stored with its number, whether somebody changed that or not.
    const { ownLeast, ownMost } = sparkline;
    // The order of the spread matters: the stored numbers come first and an edited one replaces
    // them. With a stored `ownMost` of 10, switching the maximum to custom sends most: 'custom'
    // with 10; typing 20 as well sends 20.
    return view.client.edit({ op: 'change_sparklines', ownLeast, ownMost, ...(changed as SparklineChange) });
  });
}
