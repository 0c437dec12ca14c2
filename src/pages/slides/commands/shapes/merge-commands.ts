// Merge Shapes: several become one, or cut each other.
import { type MergeMode, mergeModes } from '#drawing/outlines/merge-outlines.ts';
import { mergeShapeLoops } from '#drawing/outlines/merge-shapes.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { menu } from '#pages/shared/commands/ribbon-controls.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { hasOutline, mergeInputOf } from '#pptx/edit/shapes/outlines/shape-outline.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/**
 * Keyed by every merge mode, so the compiler points here and to the icons when a mode is added.
 */
const labels: Readonly<Record<MergeMode, string>> = {
  union: tr('Union'),
  combine: tr('Combine'),
  fragment: tr('Fragment'),
  intersect: tr('Intersect'),
  subtract: tr('Subtract'),
};

const icons: Readonly<Record<MergeMode, string>> = {
  union: 'ShapeUnion',
  combine: 'ShapeExclude',
  fragment: 'ShapeOrganic',
  intersect: 'ShapeIntersect',
  subtract: 'ShapeSubtract',
};

/** Fails with what is wrong where these can't be merged, or nothing would be left of them. */
function checkMerge(shapes: readonly SlideShape[], mode: MergeMode): void {
  // Tested before any outlines are worked out, so that the message can name the first shape that
  // doesn't fit.
  const without = shapes.find(shape => !hasOutline(shape));
  if (without)
    throw new UserFacingError(
      tr('“{shape}” has no outline that could be merged: lines, tables, charts and groups don’t.', {
        shape: without.name,
      }),
    );
  // A trial merge in memory, with each shape's outline placed in its own box. Intersecting two
  // shapes that don't touch leaves no loops, and the deck must not be edited then.
  const inputs = shapes.map(shape => mergeInputOf(shape, boxOfView(shape)));
  if (mergeShapeLoops(inputs, mode).length === 0)
    throw new UserFacingError(tr('Nothing would be left of these shapes, so they stay as they are.'));
}

/**
 * Tries the merge first, then edits, then selects what came of it. Failures of the check are shown
 * to the user and end the command before the deck is touched.
 */
async function mergeShapes(view: SlideEditor, mode: MergeMode): Promise<void> {
  // The selection's ids are used because their order matters. An id that is no longer on the slide
  // is dropped by the flatMap below.
  const { slide, selection } = view;
  if (!slide) return;
  // In the order in which they were chosen: the first one gives the result its look.
  const shapes = selection.shapes.flatMap(id => slide.shapes.find(shape => shape.id === id) ?? []);
  // Covers the check alone; errors of the edit itself are not caught here.
  try {
    checkMerge(shapes, mode);
  } catch (error) {
    await view.host.showError(error);
    return;
  }
  // Taken before the edit, to tell the results from the shapes that were there.
  const known = new Set(slide.shapes.map(({ id }) => id));
  const shapeIds = shapes.map(({ id }) => String(id));
  // The ids keep the order of choice, which also matters when subtracting.
  await view.edit([{ type: 'shape.merge', slideIndex: slide.index, shapeIds, mode }]);
  // Read from the view anew after the edit. Fragmenting can leave several pieces, so all new
  // shapes are selected and not just one.
  const made = view.slide?.shapes.filter(({ id }) => !known.has(id)) ?? [];
  if (made.length > 0) view.select({ shapes: made.map(({ id }) => id) });
}

/**
 * Merging needs at least two shapes. Whether these have outlines is checked only on running, so
 * that the user learns the reason.
 */
export const mergeCommands = commandTable(
  (view: SlideEditor) => ({ view, enabled: view.selected.length > 1 && !view.readOnly }),
  mergeModes.map(mode => ({
    id: `merge.${mode}`,
    label: labels[mode],
    icon: icons[mode],
    run: ({ view }) => mergeShapes(view, mode),
  })),
  {
    ribbon: {
      format: [
        {
          label: tr('Edit Shape'),
          controls: [
            menu(
              tr('Merge Shapes'),
              'ShapeUnion',
              mergeModes.map(mode => `merge.${mode}`),
              true,
            ),
          ],
        },
      ],
    },
  },
);
