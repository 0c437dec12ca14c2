// What only shapes on slides can look like.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { membersOf } from '#pages/slides/shapes/shape-tree.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';

/**
 * Narrows what edit below accepts to the two operations used here, so the literals in the rows are
 * checked against just these.
 */
type ShapeOperation = Extract<DeckOperation, { type: 'shape.update' | 'shape.clearFormatting' }>;

export const slideLookCommands = commandTable(
  (view: SlideEditor) => {
    const { slide } = view;
    // A group is replaced by its members, because fill and formatting are changed on the shapes
    // inside it, each with its own operation.
    const inside = (shape: SlideShape) => (shape.shapeType === 'GROUP' ? membersOf(slide!, shape) : [shape]);
    const shapes = view.selected.flatMap(inside);
    // Pictures and connectors are not p:sp elements, so they are left out of the background fill.
    // Resetting still reaches them, as it works on all shapes.
    const fillable = shapes.filter(({ elementTag }) => elementTag === 'p:sp');
    const edit = (step: string, operations: readonly ShapeOperation[]) =>
      void view.edit(operations, { name: step });
    // The 0 only fills the type when there is no slide.
    const slideIndex = slide?.index ?? 0;
    // Enabled asks for any shape at all; the background fill narrows this further to fillable
    // ones.
    return { shapes, fillable, edit, slideIndex, enabled: shapes.length > 0 && !view.readOnly };
  },
  [
    {
      id: 'shape.backgroundFill',
      label: tr('Fill with Slide Background'),
      icon: 'SlideTransition',
      // The length is tested in both fields: with only pictures selected the list is empty, and
      // every() would be true and show a check mark.
      now: ({ fillable, enabled }) => ({
        enabled: enabled && fillable.length > 0,
        checked: fillable.length > 0 && fillable.every(({ useBackgroundFill }) => useBackgroundFill),
      }),
      run({ fillable, edit, slideIndex }) {
        // A mixed selection is switched on as a whole: if two of three shapes have the background,
        // all three get it. Only when each has it already is it switched off.
        const useBackgroundFill = !fillable.every(shape => shape.useBackgroundFill);
        edit(
          tr('Shape Fill'),
          fillable.map(({ id }) => ({
            type: 'shape.update',
            slideIndex,
            shapeId: String(id),
            updates: { useBackgroundFill },
          })),
        );
      },
    },
    {
      id: 'shape.clearFormatting',
      label: tr('Reset Shape'),
      icon: 'ArrowReset',
      // One operation per shape, all in a single step. The kinds cover how the shape is painted;
      // its text and position are not named.
      run: ({ shapes, edit, slideIndex }) =>
        edit(
          tr('Reset Shape'),
          shapes.map(({ id }) => ({
            type: 'shape.clearFormatting',
            slideIndex,
            shapeId: String(id),
            kinds: ['fill', 'line', 'effects', '3d'],
          })),
        ),
    },
  ],
  {
    ribbon: {
      format: [
        {
          label: tr('Edit Shape'),
          controls: [toggle('shape.backgroundFill'), button('shape.clearFormatting')],
        },
      ],
    },
  },
);
