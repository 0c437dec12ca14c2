// Has a text come all at once, or paragraph by paragraph.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import {
  buildList,
  type PlacedEffect,
  setStart,
  slideTiming,
  timeNode,
  writeEffects,
} from './slide-timing.ts';

type ParagraphRange = readonly [first: number, last: number];

/** What one effect does with a text, or what several did that came of it, is done anew as `byParagraph` says. */
export function buildText(slide: LosslessNode, place: number, byParagraph: boolean): void {
  const timing = slideTiming(slide);
  const model = timing.effects[place];
  const id = model && attribute(walk(model.node, 'spTgt')[0], 'spid');
  const body = id === undefined ? undefined : textOf(slide, id);
  if (!model || !body || id === undefined) throw new Error('This effect is about no text');
  const group = groupOf(model);
  const isOwn = (each: PlacedEffect) =>
    each.sequence === model.sequence &&
    groupOf(each) === group &&
    walk(each.node, 'spTgt').some(target => attribute(target, 'spid') === id);
  const ranges = byParagraph ? paragraphRanges(body) : [undefined];
  const made = ranges.map((range, index) => {
    const node = retargeted(model.node, range);
    if (index > 0) setStart(node, 'onClick');
    return { ...model, node };
  });
  const at = timing.effects.findIndex(isOwn);
  const rest = timing.effects.filter(each => !isOwn(each));
  const line = elements(buildList(timing.timing)).find(
    each => attribute(each, 'spid') === id && attribute(each, 'grpId') === group,
  );
  if (line && byParagraph) setAttribute(line, 'build', 'p');
  else if (line) removeAttribute(line, 'build');
  writeEffects(slide, timing, rest.toSpliced(at, 0, ...made));
}

/** Effects with which one text comes bear one number. */
const groupOf = ({ node }: PlacedEffect) => attribute(timeNode(node), 'grpId') ?? '';

function textOf(slide: LosslessNode, id: string): LosslessNode | undefined {
  const shape = walk(slide, 'sp').find(each => attribute(walk(each, 'cNvPr')[0], 'id') === id);
  return first(shape, 'txBody');
}

/** Each paragraph of the first level comes with those below it; what says nothing doesn't come. */
function paragraphRanges(body: LosslessNode): readonly ParagraphRange[] {
  const ranges: ParagraphRange[] = [];
  for (const [index, paragraph] of elements(body, 'p').entries()) {
    const says = walk(paragraph, 't').some(text => textContent(text) !== '');
    const isBelow = Number(attribute(first(paragraph, 'pPr'), 'lvl') ?? 0) > 0;
    const last = ranges.at(-1);
    if (says && isBelow && last) ranges[ranges.length - 1] = [last[0], index];
    else if (says) ranges.push([index, index]);
  }
  return ranges;
}

function retargeted(effect: LosslessNode, range: ParagraphRange | undefined): LosslessNode {
  const copy = cloneTree(effect);
  for (const time of walk(copy, 'cTn')) setAttribute(time, 'id', '0');
  for (const target of walk(copy, 'spTgt')) {
    const part = range && create('p:txEl', {}, [create('p:pRg', { st: range[0], end: range[1] })]);
    opened(target).children = part ? [part] : [];
  }
  return copy;
}
