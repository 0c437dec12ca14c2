// How shapes look: fill, line, effects, and those of pictures.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import { membersOf } from '#pages/slides/shapes/shape-tree.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { ShapeUpdate } from '#pptx/edit/shapes/update-shape.ts';
import { holdsCell } from '#pptx/edit/tables/cell-area.ts';
import { tr } from '#types/tr.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { quickStyle } from './quick-styles.ts';

/**
 * Widths in points; each one also ends a command's id, as in outline.weight0.75.
 */
const weights = [0.25, 0.5, 0.75, 1, 1.5, 2.25, 3, 4.5, 6];
export const weightCommands = weights.map(weight => `outline.weight${weight}`);

const dashes: readonly (readonly [string, string])[] = [
  ['solid', tr('Solid')],
  ['sysDot', tr('Round Dot')],
  ['sysDash', tr('Square Dot')],
  ['dash', tr('Dash')],
  ['dashDot', tr('Dash Dot')],
  ['lgDash', tr('Long Dash')],
  ['lgDashDot', tr('Long Dash Dot')],
];
/**
 * The exported id lists come from the same tables as the commands below, so a new row reaches
 * both.
 */
export const dashCommands = dashes.map(([dash]) => `outline.${dash}`);

/**
 * Each row sets both ends, with null for an end without an arrow. Changing from both arrows to the
 * end one therefore also takes away the arrow at the start.
 */
const arrows: readonly (readonly [string, string, ShapeUpdate['outline']])[] = [
  ['none', tr('No Arrows'), { headEnd: null, tailEnd: null }],
  ['end', tr('Arrow at the End'), { headEnd: null, tailEnd: { type: 'triangle' } }],
  ['start', tr('Arrow at the Start'), { headEnd: { type: 'triangle' }, tailEnd: null }],
  ['both', tr('Arrows at Both Ends'), { headEnd: { type: 'triangle' }, tailEnd: { type: 'triangle' } }],
];
export const arrowCommands = arrows.map(([id]) => `outline.arrow.${id}`);

/** Falls towards that direction. */
export const shadow = (dirDeg: number, distPt: number, blurPt: number): ShapeUpdate['shadow'] => ({
  kind: 'outerShadow',
  color: '#000000',
  opacity: 0.4,
  blurPt,
  distPt,
  dirDeg,
  scaleX: 1,
  scaleY: 1,
  skewXDeg: 0,
  skewYDeg: 0,
  alignment: 'tl',
  rotateWithShape: false,
});

/**
 * Names every effect with null, so that applying it clears whichever ones a shape has.
 */
export const noEffects: ShapeUpdate = {
  shadow: null,
  innerShadow: null,
  glow: null,
  reflection: null,
  softEdgeRadiusPt: null,
};

/**
 * The negative vertical scale mirrors the shape, and the alignment at the bottom left keeps the
 * mirror image at its lower edge. It fades downwards from half opacity to nothing at 35 percent of
 * the way.
 */
export const reflectionBelow: ShapeUpdate['reflection'] = {
  blurPt: 0.5,
  startOpacity: 0.5,
  startPosition: 0,
  endOpacity: 0,
  endPosition: 0.35,
  distancePt: 0,
  directionDeg: 90,
  fadeDirectionDeg: 90,
  scaleX: 1,
  scaleY: -1,
  skewXDeg: 0,
  skewYDeg: 0,
  alignment: 'bl',
  rotateWithShape: false,
};

/**
 * Except for the first row, each names just its own effect and says nothing of the others.
 */
const effects: readonly (readonly [string, string, ShapeUpdate])[] = [
  ['none', tr('No Effects'), noEffects],
  ['shadowBelow', tr('Shadow Below Right'), { shadow: shadow(45, 3, 4) }],
  ['shadowSoft', tr('Soft Shadow'), { shadow: shadow(90, 4, 15) }],
  [
    'innerShadow',
    tr('Inner Shadow'),
    {
      innerShadow: { kind: 'innerShadow', color: '#000000', opacity: 0.5, blurPt: 5, distPt: 4, dirDeg: 225 },
    },
  ],
  ['glow', tr('Glow'), { glow: { color: 'theme:accent1', radiusPt: 8, opacity: 0.4 } }],
  ['reflection', tr('Reflection'), { reflection: reflectionBelow }],
  ['softEdges', tr('Soft Edges'), { softEdgeRadiusPt: 5 }],
];
export const effectCommands = effects.map(([id]) => `effect.${id}`);

/** The selected shapes that paint something, members of groups among them. */
export function paintedShapes({ slide, selected }: SlidesView): readonly SlideShape[] {
  if (!slide) return [];
  // Groups give way to their members, and the filter then drops groups found inside groups as well
  // as graphic frames, which hold tables and charts. The result can be empty even though something
  // is selected.
  return selected
    .flatMap(shape => (shape.shapeType === 'GROUP' ? membersOf(slide, shape) : [shape]))
    .filter(({ shapeType, elementTag }) => shapeType !== 'GROUP' && elementTag !== 'p:graphicFrame');
}

/**
 * Gives the same change to each painted shape in one named step. The selection is read when this
 * is called, not when the command was built.
 */
export function updateShapes(view: SlidesView, name: string, updates: ShapeUpdate): void {
  const { slide } = view;
  if (!slide) return;
  const operations = paintedShapes(view).map(
    (shape): DeckOperation => ({
      type: 'shape.update',
      slideIndex: slide.index,
      shapeId: String(shape.id),
      updates,
    }),
  );
  // This view takes the name first and the operations second, unlike the slide editor's edit,
  // which other commands use.
  void view.edit(name, operations);
}

/** The cells of the selected table that a fill is for; all of them when none is selected. */
function fillCells(view: SlidesView, color: string | undefined): void {
  const { slide, selected, selection } = view;
  // Only the first selected shape is looked at; if it is no table, nothing happens.
  const table = selected[0]?.tableData;
  if (!slide || !table) return;
  const { cells: area, cell } = selection;
  // A single cell is treated as an area of one row and one column, and goes before a selected
  // area.
  const chosen = cell ? { ...cell, rows: 1, columns: 1 } : area;
  // Lists each position by row and column: two rows of three cells give six entries, from 0, 0 to
  // 1, 2.
  const all = table.rowData.flatMap((line, row) => line.cells.map((_, column) => ({ row, column })));
  // With neither a cell nor an area chosen, the whole table is shaded.
  const cells = chosen ? all.filter(each => holdsCell(chosen, each)) : all;
  // No color means an explicit empty fill, not an unchanged one.
  const fill = color ? ({ type: 'solid', color } as const) : ({ type: 'none' } as const);
  const frameId = String(selected[0]!.id);
  void view.edit(tr('Shading'), [
    { type: 'table.cellStyle', slideIndex: slide.index, frameId, cells, style: { fill } },
  ]);
}

/**
 * Builds the commands for the present selection. Values and check marks are those of the first
 * painted shape, while the changes go to all of them.
 */
export const shapeCommands: CommandArea = view => {
  const shapes = paintedShapes(view);
  const [shape] = shapes;
  // A table is a graphic frame and so not among the painted shapes. It needs its own test, because
  // enabled is false for a table alone.
  const isTable = view.selected.length === 1 && view.selected[0]!.tableData !== undefined;
  const enabled = shape !== undefined && !view.readOnly;
  // Theme colors must be resolved against the slide's own theme to show their value; without a
  // slide there are none.
  const colors = view.slide ? surroundingsOf(view.deck, view.slide).theme.colors : {};
  const { outline, fill } = shape ?? {};
  // Passes on just the outline fields that change, such as a width alone.
  const line = (label: string, change: ShapeUpdate['outline']) =>
    updateShapes(view, label, { outline: change ?? null });
  return [
    command(
      'shape.fill',
      tr('Shape Fill'),
      color => {
        // The word none and a missing color both end up as undefined, which means no fill for
        // cells and shapes alike.
        const chosen = color === 'none' ? undefined : color;
        if (isTable) fillCells(view, chosen);
        else
          updateShapes(view, tr('Shape Fill'), {
            fill: chosen ? { type: 'solid', color: chosen } : { type: 'none' },
          });
      },
      {
        enabled: enabled || (isTable && !view.readOnly),
        icon: 'PaintBucket',
        value: fill?.type === 'solid' ? (resolveColorText(fill.color, colors) ?? '') : 'none',
      },
    ),
    command(
      'shape.style',
      tr('Quick Styles'),
      value => {
        // An unknown style gives nothing to apply, and the shapes stay as they are.
        const styleRefs = quickStyle(value ?? '');
        // What was painted over the style would hide it.
        if (styleRefs) updateShapes(view, tr('Quick Style'), { styleRefs, fill: null, outline: null });
      },
      { icon: 'DesignIdeas', enabled: enabled && !isTable },
    ),
    command(
      'shape.outline',
      tr('Shape Outline'),
      color => {
        // Taking the outline away sets its none flag, so choosing a color has to clear that flag
        // too, or the line would stay hidden. Without a value, neither branch runs.
        if (color === 'none') line(tr('Shape Outline'), { none: true });
        else if (color) line(tr('Shape Outline'), { none: null, color } as ShapeUpdate['outline']);
      },
      {
        enabled,
        icon: 'ColorLine',
        value: outline?.none ? 'none' : (resolveColorText(outline?.color, colors) ?? 'none'),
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
        enabled: enabled && shapes.some(({ shapeType }) => shapeType === 'LINE' || shapeType === 'FREEFORM'),
      }),
    ),
    ...effects.map(([id, label, updates]) =>
      command(`effect.${id}`, label, () => updateShapes(view, label, updates), { enabled }),
    ),
    command(
      'shape.opacity',
      tr('Transparency'),
      value => {
        // The value is a transparency in percent, kept between 0 and 100: 30 gives an opacity of
        // 0.7, 150 gives 0, and text that is no number counts as 0 and gives 1.
        const opacity = 1 - Math.min(Math.max(Number(value) || 0, 0), 100) / 100;
        // Gradients, patterns and pictures have no single color that could carry the alpha.
        if (fill?.type !== 'solid' || !fill.color) return;
        // The old alpha is removed first, so that repeated changes don't add up; other modifiers
        // stay.
        const plain = fill.color.replace(/\|alpha=\d+/, '');
        // Alpha counts in thousandths of a percent: 30 percent transparency on theme:accent1
        // becomes theme:accent1|alpha=70000. A fully opaque color has no alpha at all.
        const color = opacity < 1 ? `${plain}|alpha=${Math.round(opacity * 100_000)}` : plain;
        updateShapes(view, tr('Transparency'), { fill: { type: 'solid', color } });
      },
      { enabled: enabled && fill?.type === 'solid', value: String(transparencyOf(fill?.color)) },
    ),
  ];
};

/**
 * The way back from a color to the percentage shown: alpha=70000 gives 100 - 70, so 30. A color
 * without alpha, or none at all, is 0 percent transparent.
 */
const transparencyOf = (color = ''): number => {
  const alpha = /\|alpha=(\d+)/.exec(color)?.[1];
  return alpha === undefined ? 0 : Math.round(100 - Number(alpha) / 1000);
};
