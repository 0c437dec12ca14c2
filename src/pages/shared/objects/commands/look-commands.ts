// How objects look: fill, line, effects, form.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { type Command, command } from '#pages/shared/commands/command.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';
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

const arrows: readonly (readonly [string, string, FormatChange['outline']])[] = [
  ['none', tr('No Arrows'), { headEnd: null, tailEnd: null }],
  ['end', tr('Arrow at the End'), { headEnd: null, tailEnd: { type: 'triangle' } }],
  ['start', tr('Arrow at the Start'), { headEnd: { type: 'triangle' }, tailEnd: null }],
  ['both', tr('Arrows at Both Ends'), { headEnd: { type: 'triangle' }, tailEnd: { type: 'triangle' } }],
];
export const arrowCommands = arrows.map(([id]) => `outline.arrow.${id}`);

export const effectCommands = effects.map(([id]) => `effect.${id}`);

/** Gives all selected objects that show something this look. */
export function formatSelected(editor: ObjectEditor, name: string, change: FormatChange): void {
  const ids = paintedObjects(editor.objects(), editor.selected()).map(({ id }) => id);
  if (ids.length > 0) editor.format(name, ids, change);
}

export function lookCommands(editor: ObjectEditor): readonly Command[] {
  const selected = editor.selected();
  const painted = selected.length > 0 ? paintedObjects(editor.objects(), selected) : [];
  const enabled = painted.length > 0 && !editor.readOnly;
  const { outline, fill, autoShapeType = '' } = painted[0]?.format ?? {};
  const colorOf = (color: string | undefined) => resolveColorText(color, editor.colors);
  const format = (name: string, change: FormatChange) => formatSelected(editor, name, change);
  const line = (name: string, change: FormatChange['outline']) => format(name, { outline: change ?? null });
  return [
    command(
      'shape.fill',
      tr('Shape Fill'),
      color =>
        format(tr('Shape Fill'), {
          fill: color && color !== 'none' ? { type: 'solid', color } : { type: 'none' },
        }),
      {
        enabled: enabled && painted.some(({ kind }) => kind !== 'line'),
        icon: 'PaintBucket',
        value: fill?.type === 'solid' ? (colorOf(fill.color) ?? '') : 'none',
      },
    ),
    command(
      'shape.style',
      tr('Quick Styles'),
      value => {
        const styleRefs = quickStyle(value ?? '');
        // What was painted over the style would hide it.
        if (styleRefs) format(tr('Quick Style'), { styleRefs, fill: null, outline: null });
      },
      { icon: 'DesignIdeas', enabled },
    ),
    command(
      'shape.change',
      tr('Change Shape'),
      preset => {
        if (preset) format(tr('Change Shape'), { autoShapeType: preset });
      },
      {
        icon: 'ShapeIntersect',
        enabled:
          enabled &&
          painted.every(({ kind, format }) => kind !== 'line' && format.autoShapeType !== undefined),
        value: autoShapeType,
      },
    ),
    command(
      'shape.outline',
      tr('Shape Outline'),
      color => {
        if (color === 'none') line(tr('Shape Outline'), { none: true });
        else if (color) line(tr('Shape Outline'), { none: null, color } as FormatChange['outline']);
      },
      {
        enabled,
        icon: 'ColorLine',
        value: outline?.none ? 'none' : (colorOf(outline?.color) ?? 'none'),
      },
    ),
    ...weights.map(widthPt =>
      command(
        `outline.weight${widthPt}`,
        tr('{points} pt', { points: widthPt }),
        () => line(tr('Line Weight'), { widthPt }),
        { enabled, checked: Math.abs((outline?.widthPt ?? 0.75) - widthPt) < 0.01 },
      ),
    ),
    ...dashes.map(([dashStyle, label]) =>
      command(`outline.${dashStyle}`, label, () => line(tr('Dashes'), { dashStyle }), {
        enabled,
        checked: (outline?.dashStyle ?? 'solid') === dashStyle,
      }),
    ),
    ...arrows.map(([id, label, ends]) =>
      command(`outline.arrow.${id}`, label, () => line(tr('Arrows'), ends), {
        enabled:
          enabled &&
          painted.some(({ kind, format }) => kind === 'line' || format.autoShapeType === undefined),
      }),
    ),
    ...effects.map(([id, label, change]) =>
      command(`effect.${id}`, label, () => format(label, change), { enabled }),
    ),
  ];
}
