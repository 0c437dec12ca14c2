// Effects in another order: with the arrows past what plays just before or after them, or dragged in their list.
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { blockAt } from '#pptx/animations/blocks.ts';
import { chooseEffects, chosenBlock, chosenEffects } from './chosen-effects.ts';

/** Effects from one place to behind another. */
interface Span {
  readonly from: number;
  readonly end: number;
  /** One part of what comes part by part leaves the others where they are. */
  readonly alone: boolean;
}

/** Whoever selects a shape moves all that brings it; who chooses one effect in the list, just that. */
function chosenSpan(view: SlideEditor): Span | undefined {
  const block = chosenBlock(view);
  if (!block) return undefined;
  const [one, ...others] = chosenEffects(view);
  return others.length > 0
    ? { from: block[0], end: block[1], alone: false }
    : { from: one!.place, end: one!.place + 1, alone: true };
}

/** Where the chosen effects come to stand, once they are taken out; nothing at the end of their course. */
function placeBeside(view: SlideEditor, isEarlier: boolean): number | undefined {
  const span = chosenSpan(view);
  const effects = view.slide?.animations ?? [];
  if (!span) return undefined;
  const { from, end } = span;
  const beside = isEarlier ? from - 1 : end;
  if (!effects[beside] || effects[beside].trigger !== effects[from]?.trigger) return undefined;
  const [first, behind] = blockAt(effects, beside);
  const isOwn = first < end && behind > from;
  if (isEarlier) return isOwn ? beside : first;
  return isOwn ? from + 1 : from + behind - end;
}

export const canMove = (view: SlideEditor, isEarlier: boolean): boolean =>
  placeBeside(view, isEarlier) !== undefined;

export async function moveChosen(view: SlideEditor, isEarlier: boolean): Promise<void> {
  const [span, to] = [chosenSpan(view), placeBeside(view, isEarlier)];
  if (span && to !== undefined) await move(view, span, to);
}

/** What is dragged in the list when somebody pulls at this effect. */
function draggedSpan(view: SlideEditor, place: number): Span {
  const chosen = chosenSpan(view);
  const isChosen = chosen && place >= chosen.from && place < chosen.end;
  return isChosen ? chosen : { from: place, end: place + 1, alone: true };
}

/** Whether an effect can be dropped in front of that place: what a click on a shape starts stays together. */
export function canDrop(view: SlideEditor, place: number, before: number): boolean {
  const { from, end } = draggedSpan(view, place);
  const effects = view.slide?.animations ?? [];
  const isCourse = [before - 1, before].some(
    each => effects[each] && effects[each].trigger === effects[place]?.trigger,
  );
  return isCourse && (before < from || before > end);
}

export async function dropEffect(view: SlideEditor, place: number, before: number): Promise<void> {
  const span = draggedSpan(view, place);
  await move(view, span, before <= span.from ? before : before - (span.end - span.from));
}

async function move(view: SlideEditor, { from, alone }: Span, to: number): Promise<void> {
  await view.edit([{ type: 'animation.move', slideIndex: view.current, from, to, ...(alone && { alone }) }]);
  if (alone) chooseEffects(view, [to]);
}
