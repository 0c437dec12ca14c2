// Putting diagrams on slides, and changing what they say.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { large } from '#pages/shared/commands/ribbon-controls.ts';
import { placedOnSlide, slotFor } from '#pages/slides/commands/insert-commands.ts';
import { nothing } from '#pages/slides/shapes/selection.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { tr } from '#types/tr.ts';
import type { AskedDiagram } from './diagram-dialog.tsx';

/** The layout engine comes along with the dialog. */
async function ask(
  view: SlidesView,
  before: AskedDiagram | undefined,
  agree: (asked: AskedDiagram) => Promise<void>,
): Promise<void> {
  const { DiagramDialog } = await import('./diagram-dialog.tsx');
  view.openDialog(() => <DiagramDialog view={view} agree={agree} {...(before && { before })} />);
}

/**
 * Asks first, then inserts into the slide that is shown when the person agrees. A fitting
 * placeholder lends the diagram its box and is named in the operation; otherwise the box is placed
 * by `placedOnSlide`.
 */
const insertDiagram = (view: SlidesView) =>
  ask(view, undefined, async ({ items, layoutId = '' }) => {
    const { slide, deck } = view;
    // Without a slide there is nothing to insert into, and the answer is dropped.
    if (!slide) return;
    const slot = slotFor(view, ['ORG_CHART', 'OBJECT']);
    const { width, height } = deck.dimensions;
    // Three quarters of the width and 62 % of the height: 720 by 334.8 on a slide of 960 by 540.
    const usual = { width: width * 0.75, height: height * 0.62 };
    const {
      x: left,
      y: top,
      ...size
    } = slot
      ? { x: slot.left, y: slot.top, width: slot.width, height: slot.height }
      : placedOnSlide(view, usual);
    // Has to be taken before the edit, because the new diagram is recognized by an id that wasn't
    // there.
    const known = new Set(slide.shapes.map(({ id }) => id));
    await view.edit(
      tr('Insert SmartArt'),
      [
        {
          type: 'smartart.insert',
          slideIndex: slide.index,
          box: { left, top, ...size },
          layoutId,
          items,
          ...(slot && { placeholderShapeId: String(slot.id) }),
        },
      ],
      { select: nothing },
    );
    // `view.slide` is read again, since the `slide` from above is the record from before the edit.
    // A diagram that took a placeholder's place may carry the placeholder's id, which is already
    // known, so that id is accepted as well. Where no diagram is found, the selection is left
    // alone.
    const made = view.slide?.shapes.find(({ id, diagram }) => diagram && (!known.has(id) || id === slot?.id));
    if (made) view.select({ shapes: [made.id] });
  });

/**
 * The shape must have a diagram; `diagramTable` makes sure of it for its commands. The dialog
 * starts from the present items and layout. If its answer has no `layoutId`, the operation has
 * none either, and names the items alone.
 */
export function editDiagram(view: SlidesView, { id, diagram }: SlideShape): Promise<void> {
  const { items = [], layoutId } = diagram!;
  return ask(view, { items, ...(layoutId && { layoutId }) }, asked =>
    view.edit(tr('Edit SmartArt'), [
      { type: 'smartart.items', slideIndex: view.current, shapeId: String(id), ...asked },
    ]),
  );
}

/**
 * Inserting needs a slide, a deck that may be edited, and a view that isn't showing the masters.
 */
export const insertDiagramTable = commandTable(
  (view: SlidesView) => ({
    view,
    enabled: view.slide !== undefined && !view.readOnly && !view.showsMasters,
  }),
  [
    {
      id: 'insert.smartArt',
      label: tr('SmartArt'),
      icon: 'Organization',
      run: ({ view }) => insertDiagram(view),
    },
  ],
  { ribbon: { insert: [{ label: tr('Illustrations'), controls: [large('insert.smartArt')] }] } },
);

/**
 * Applies to exactly one selected shape, whose diagram has both a data part and items that could
 * be read. For any other selection the state is undefined, and that is why the commands may take
 * `shape` as given. In a deck that is read only the state is there, but not enabled.
 */
export const diagramTable = commandTable(
  (view: SlidesView) => {
    const [shape, ...others] = view.selected;
    const isOwn = shape?.diagram?.dataPart !== undefined && shape.diagram.items !== undefined;
    return isOwn && others.length === 0 ? { view, shape, enabled: !view.readOnly } : undefined;
  },
  [
    {
      id: 'smartArt.edit',
      label: tr('Edit SmartArt…'),
      icon: 'Organization',
      run: ({ view, shape }) => editDiagram(view, shape!),
    },
    {
      id: 'smartArt.convert',
      label: tr('Convert to Shapes'),
      icon: 'Shapes',
      // Here `to` is fixed to shapes, and the edit goes to the current slide, where the selected
      // shape lies.
      run: ({ view, shape }) =>
        view.edit(tr('Convert to Shapes'), [
          { type: 'smartart.convert', slideIndex: view.current, shapeId: String(shape!.id), to: 'shapes' },
        ]),
    },
  ],
  { menus: { object: ['smartArt.edit', 'smartArt.convert'] } },
);
