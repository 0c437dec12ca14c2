// Has a shape come at once, or in parts: the same effect for each of them, one after the other.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import {
  buildList,
  type EffectStart,
  type PlacedEffect,
  setStart,
  slideTiming,
  timeNode,
  writeEffects,
} from './slide-timing.ts';

export interface EffectPart {
  /** What names a part of a shape within an effect; nothing for the whole shape. */
  readonly target?: LosslessNode;
  /** Otherwise it waits for a click; the first part starts as the effect did before. */
  readonly start?: EffectStart;
}

/**
 * What one effect does, or what several did that came of it, is done anew with the parts that `partsOf` gives for the
 * shape's id. `mark` writes the line that tells other programs how the shape comes.
 */
export function playInParts(
  slide: LosslessNode,
  place: number,
  partsOf: (id: string) => readonly EffectPart[],
  mark: (line: LosslessNode) => void,
): void {
  const timing = slideTiming(slide);
  const model = timing.effects[place];
  const id = model && attribute(walk(model.node, 'spTgt')[0], 'spid');
  if (!model || id === undefined) throw new Error('This effect is about no shape');
  const parts = partsOf(id);
  const group = groupOf(model);
  const isOwn = (each: PlacedEffect) =>
    each.sequence === model.sequence &&
    groupOf(each) === group &&
    walk(each.node, 'spTgt').some(target => attribute(target, 'spid') === id);
  const made = parts.map((part, index) => {
    const node = retargeted(model.node, part.target);
    if (index > 0) setStart(node, part.start ?? 'onClick');
    return { ...model, node };
  });
  const at = timing.effects.findIndex(isOwn);
  const rest = timing.effects.filter(each => !isOwn(each));
  const line = elements(buildList(timing.timing)).find(
    each => attribute(each, 'spid') === id && attribute(each, 'grpId') === group,
  );
  if (line) mark(line);
  writeEffects(slide, timing, rest.toSpliced(at, 0, ...made));
}

/** Effects with which one shape comes bear one number. */
const groupOf = ({ node }: PlacedEffect) => attribute(timeNode(node), 'grpId') ?? '';

function retargeted(effect: LosslessNode, part: LosslessNode | undefined): LosslessNode {
  const copy = cloneTree(effect);
  for (const target of walk(copy, 'spTgt')) opened(target).children = part ? [cloneTree(part)] : [];
  return copy;
}
