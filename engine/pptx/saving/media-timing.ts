// What plays a film or a sound on a slide goes with it.
import { childNamed, elementsNamed, plainAttribute, removalOf } from '#pptx/building/find-elements.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import type { Splice } from '#pptx/stored/markup/splice.ts';

/** The changes that take all steps out of a slide's timing that are about these shapes alone. */
export function withoutTimingOf(slide: NativeElement, shapes: ReadonlySet<string>): Splice[] {
  const timing = childNamed(slide, 'timing');
  if (timing === undefined || shapes.size === 0) return [];
  const root = childNamed(childNamed(timing, 'tnLst'), 'par');
  if (root === undefined) return [];
  return isGone(root, shapes) ? [removalOf(timing)] : goneIn(root, shapes);
}

const stepsOf = (element: NativeElement) => childNamed(childNamed(element, 'cTn'), 'childTnLst')?.children;

function isGone(element: NativeElement, shapes: ReadonlySet<string>): boolean {
  const steps = stepsOf(element);
  if (steps !== undefined) return steps.every(step => isGone(step, shapes));
  const targets = elementsNamed(element, 'spTgt').map(target => plainAttribute(target, 'spid') ?? '');
  return targets.length > 0 && targets.every(target => shapes.has(target));
}

function goneIn(element: NativeElement, shapes: ReadonlySet<string>): Splice[] {
  return (stepsOf(element) ?? []).flatMap(step =>
    isGone(step, shapes) ? [removalOf(step)] : goneIn(step, shapes),
  );
}
