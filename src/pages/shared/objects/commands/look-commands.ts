// How objects look: fill, line, effects, form.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { OutlineChange } from '#drawing/write/outline.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { FillEditor, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { pointsText } from '#pages/shared/settings/lengths.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { paintedObjects } from '#shapes/place/frames.ts';
import { tr } from '#types/tr.ts';
import { effects } from './effects.ts';
import { quickStyle } from './quick-styles.ts';

const weights = [0.25, 0.5, 0.75, 1, 1.5, 2.25, 3, 4.5, 6];
export const weightCommands = weights.map(weight => `outline.weight${weight}`);

export const dashes: readonly (readonly [string, string])[] = [
  ['solid', tr('Solid')],
  ['sysDot', tr('Round Dot')],
  ['sysDash', tr('Square Dot')],
  ['dash', tr('Dash')],
  ['dashDot', tr('Dash Dot')],
  ['lgDash', tr('Long Dash')],
  ['lgDashDot', tr('Long Dash Dot')],
];
export const dashCommands = dashes.map(([dash]) => `outline.${dash}`);

/**
 * Each entry names both ends, with null for the bare one, so that choosing an arrow at the end
 * also takes away one at the start.
 */
const arrows: readonly (readonly [string, string, FormatChange['outline']])[] = [
  ['none', tr('No Arrows'), { headEnd: null, tailEnd: null }],
  ['end', tr('Arrow at the End'), { headEnd: null, tailEnd: { type: 'triangle' } }],
  ['start', tr('Arrow at the Start'), { headEnd: { type: 'triangle' }, tailEnd: null }],
  ['both', tr('Arrows at Both Ends'), { headEnd: { type: 'triangle' }, tailEnd: { type: 'triangle' } }],
];
export const arrowCommands = arrows.map(([id]) => `outline.arrow.${id}`);

export const effectCommands = effects.map(([id]) => `effect.${id}`);

/** Gives all selected objects that show something this look. */
export function formatSelected(editor: FillEditor, name: string, change: FormatChange): void {
  // What is selected and what is painted may differ, so the ids come from `paintedObjects`. Where
  // it finds none, the editor isn't called and no step is made.
  const ids = paintedObjects(editor.objects(), editor.selected()).map(({ id }) => id);
  if (ids.length > 0) editor.format(name, ids, change);
}

/**
 * `format` is that of the first painted object and is what the controls show, while locks are
 * asked of all. `isOpen` is true of an empty list as well, so it has to be combined with
 * `enabled`.
 */
function lookFacts(editor: ObjectEditor) {
  const selected = editor.selected();
  const painted = selected.length > 0 ? paintedObjects(editor.objects(), selected) : [];
  const format = painted[0]?.format ?? {};
  const isOpen = painted.every(({ locks }) => !locks?.effects);
  return { editor, painted, format, isOpen, enabled: painted.length > 0 && !editor.readOnly };
}

type Row = CommandRow<ReturnType<typeof lookFacts>>;

/**
 * The type allows an outline of undefined; null goes in its place, as it does where a quick style
 * clears the outline.
 */
const drawLine = (editor: ObjectEditor, name: string, outline: FormatChange['outline']) =>
  formatSelected(editor, name, { outline: outline ?? null });

/** Whoever says how wide or dashed a line is wants to see one. */
const showLine = ({ editor, painted }: ReturnType<typeof lookFacts>, name: string, outline: OutlineChange) =>
  drawLine(editor, name, {
    ...(painted.every(({ format }) => !format.outline || format.outline.none) && {
      none: null,
      color: 'theme:dk1',
    }),
    ...outline,
  });

/**
 * The ids of rows made from lists must match those in `weightCommands`, `dashCommands`,
 * `arrowCommands` and `effectCommands`, which are put together in the same way.
 */
export const lookTable = commandTable(lookFacts, [
  {
    id: 'shape.fill',
    label: tr('Shape Fill'),
    icon: 'PaintBucket',
    // The value is a color or `none`, so a gradient, pattern or picture shows as `none` too. Lines
    // alone disable the command; a line among other objects doesn't.
    now: ({ editor, painted, format: { fill }, enabled }) => ({
      enabled: enabled && painted.some(({ kind }) => kind !== 'line'),
      value: fill?.type === 'solid' ? (resolveColorText(fill.color, editor.colors) ?? '') : 'none',
    }),
    run: ({ editor }, color = 'none') =>
      formatSelected(editor, tr('Shape Fill'), {
        fill: color === 'none' ? { type: 'none' } : { type: 'solid', color },
      }),
  },
  {
    id: 'shape.style',
    label: tr('Quick Styles'),
    icon: 'DesignIdeas',
    now: ({ isOpen, enabled }) => ({ enabled: enabled && isOpen }),
    run({ editor }, value = '') {
      const styleRefs = quickStyle(value);
      // What was painted over the style would hide it.
      if (styleRefs) formatSelected(editor, tr('Quick Style'), { styleRefs, fill: null, outline: null });
    },
  },
  {
    id: 'shape.change',
    label: tr('Change Shape'),
    icon: 'ShapeIntersect',
    // Every object must have a form to exchange, be it a preset or paths of its own; a single line
    // disables the command. The inner `format` is that of each object in turn, the outer one that
    // of the first, whose form is the value.
    now: ({ painted, format, isOpen, enabled }) => ({
      enabled:
        enabled &&
        isOpen &&
        painted.every(
          ({ kind, format }) =>
            kind !== 'line' && (format.autoShapeType ?? format.geometryPaths) !== undefined,
        ),
      value: format.autoShapeType ?? '',
    }),
    run({ editor }, autoShapeType) {
      if (autoShapeType) formatSelected(editor, tr('Change Shape'), { autoShapeType });
    },
  },
  {
    id: 'shape.outline',
    label: tr('Shape Outline'),
    icon: 'ColorLine',
    now: ({ editor, format: { outline } }) => ({
      value: outline?.none ? 'none' : (resolveColorText(outline?.color, editor.colors) ?? 'none'),
    }),
    // A color comes with `none: null`, to undo a `none: true` set earlier. A missing color changes
    // nothing here, whereas for the fill it means `none`.
    run({ editor }, color) {
      if (color === 'none') drawLine(editor, tr('Shape Outline'), { none: true });
      else if (color) drawLine(editor, tr('Shape Outline'), { none: null, color } as FormatChange['outline']);
    },
  },
  ...weights.map(
    (widthPt): Row => ({
      id: `outline.weight${widthPt}`,
      // A getter, so that the text is made when the label is read and not already while this
      // module loads.
      get label() {
        return pointsText(widthPt);
      },
      // A line without a width counts as 0.75 points. The tolerance lets 0.753 still check 0.75,
      // and as the weights are at least 0.25 apart, no two are checked at once.
      now: ({ format }) => ({ checked: Math.abs((format.outline?.widthPt ?? 0.75) - widthPt) < 0.01 }),
      // `showLine` adds the color `theme:dk1` only if none of the painted objects shows a line. As
      // soon as one does, only the width is sent and the colors stay.
      run: facts => showLine(facts, tr('Line Weight'), { widthPt }),
    }),
  ),
  ...dashes.map(
    ([dashStyle, label]): Row => ({
      id: `outline.${dashStyle}`,
      label,
      // An outline that names no dashes is drawn solid, so that row is checked for it.
      now: ({ format }) => ({ checked: (format.outline?.dashStyle ?? 'solid') === dashStyle }),
      run: facts => showLine(facts, tr('Dashes'), { dashStyle }),
    }),
  ),
  ...arrows.map(
    ([id, label, ends]): Row => ({
      id: `outline.arrow.${id}`,
      label,
      // One line, or one object without a preset form, is enough to enable the arrows. The change
      // then goes to all painted objects of the selection.
      now: ({ painted, enabled }) => ({
        enabled:
          enabled &&
          painted.some(({ kind, format }) => kind === 'line' || format.autoShapeType === undefined),
      }),
      run: ({ editor }) => drawLine(editor, tr('Arrows'), ends),
    }),
  ),
  ...effects.map(
    ([id, label, change]): Row => ({
      id: `effect.${id}`,
      label,
      // Elements of charts aren't mirrored.
      now: ({ painted, isOpen, enabled }) => ({
        enabled: enabled && isOpen && (id !== 'reflection' || painted.some(({ kind }) => kind !== 'chart')),
      }),
      run: ({ editor }) => formatSelected(editor, label, change),
    }),
  ),
]);
