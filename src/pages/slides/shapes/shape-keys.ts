// Keys while shapes are selected, or nothing is.
import { endsCropping, pressObjectKey } from '#pages/shared/objects/object-keys.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { openNextPlaceholder } from '#pages/slides/typing/next-placeholder.ts';
import { holdsText } from '#pages/slides/typing/text-target.ts';
import { nothing, selectedShapes } from './selection.ts';

/** Keys that lead to another slide, by how far; the ends of the deck are beyond any number of slides. */
const slideSteps: Readonly<Record<string, number>> = {
  PageUp: -1,
  PageDown: 1,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

/** The same while no shape is selected. */
const arrowSteps: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowUp: -1,
  ArrowRight: 1,
  ArrowDown: 1,
};

/** `true` when the key was used. */
export function pressShapeKey(view: SlideTools, event: KeyboardEvent): boolean {
  const shapes = selectedShapes(view.slide, view.selection);
  if (view.cropping.isOn && endsCropping(event)) {
    view.cropping.toggle();
    return true;
  }
  const slideStep = slideSteps[event.key] ?? (shapes.length === 0 ? arrowSteps[event.key] : undefined);
  if (slideStep !== undefined && !event.altKey) {
    view.showSlide(view.current + slideStep);
    return true;
  }
  if (event.key === 'Escape' && view.pens.inHand) {
    view.pens.take(undefined);
    return true;
  }
  if (event.key === 'Escape' && view.commentEditor.selected()) view.commentEditor.close();
  if (event.key === 'Escape' && (view.drawing.isArmed || shapes.length === 0)) {
    if (view.drawing.isArmed) view.drawing.stop();
    else view.select(nothing);
    return true;
  }
  if (event.key === 'Escape' && view.selection.cells) {
    // Who leaves the cells means the table.
    view.select({ shapes: view.selection.shapes });
    return true;
  }
  if (event.key === 'Enter' || event.key === 'F2') {
    const [shape] = shapes;
    if (event.ctrlKey || event.metaKey) {
      openNextPlaceholder(view, shape);
      return true;
    }
    const target = shape && { shape, ...(shape.tableData && { cell: { row: 0, column: 0 } }) };
    if (!target || !holdsText(target)) return view.diagrams.key(event);
    view.openText(target);
    return true;
  }
  return pressObjectKey(view.charts, event);
}
