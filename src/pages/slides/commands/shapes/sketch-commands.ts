// Lines that look drawn by hand.
import type { SketchStyle } from '#drawing/sketch/sketch-outline.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { menu } from '#pages/shared/commands/ribbon-controls.ts';
import { membersOf } from '#pages/slides/shapes/shape-tree.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { hasOutline } from '#pptx/edit/shapes/outlines/shape-outline.ts';
import { tr } from '#types/tr.ts';

/**
 * The null style is a choice like the others: it is sent as null in the edit and takes a sketch
 * away.
 */
const styles: readonly (readonly [style: SketchStyle | null, label: string, icon: string])[] = [
  [null, tr('Not Sketched'), 'Line'],
  ['curved', tr('Curved'), 'LineStyleSketch'],
  ['freehand', tr('Freehand'), 'DrawShape'],
  ['scribble', tr('Scribbled'), 'Scratchpad'],
];

/**
 * The menu and the command table both take their ids from here, so that they cannot drift apart.
 * Null gives `sketch.none`.
 */
const idOf = (style: SketchStyle | null) => `sketch.${style ?? 'none'}`;

export const sketchMenu = menu(
  tr('Sketched'),
  'LineStyleSketch',
  styles.map(([style]) => idOf(style)),
);

export const sketchCommands = commandTable(
  (view: SlideEditor) => {
    // A group is replaced by its members, so that choosing a style for a group reaches the shapes
    // in it.
    const inside = view.selected.flatMap(shape =>
      shape.shapeType === 'GROUP' ? membersOf(view.slide!, shape) : [shape],
    );
    const shapes = inside.filter(hasOutline);
    return { view, shapes, enabled: shapes.length > 0 && !view.readOnly };
  },
  styles.map(([style, label, icon]) => ({
    id: idOf(style),
    label,
    icon,
    // A shape without `lineSketch` counts as null and so as not sketched. Mixed styles check no
    // row, and the length is tested because `every` is true for an empty list.
    now: ({ shapes }) => ({
      checked: shapes.length > 0 && shapes.every(({ lineSketch = null }) => lineSketch === style),
    }),
    // All shapes go into one edit, with one operation for each.
    run: ({ view, shapes }) =>
      view.edit(
        shapes.map(({ id }) => ({
          type: 'shape.sketch',
          slideIndex: view.current,
          shapeId: String(id),
          style,
        })),
      ),
  })),
);
