// Takes the animations of removed shapes out of a slide's timing.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#pptx/edit/shapes/edit-shape.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';

const containers = new Set(['par', 'seq', 'excl']);

/** The slide without anything in its timing that would play on these shapes. */
export function dropAnimationsOf(slide: string, ids: ReadonlySet<string>): string {
  const isGone = (target: LosslessNode) => ids.has(attribute(target, 'spid') ?? '');
  return withoutTargets(slide, isGone, isGone);
}

/** The slide without effects on paragraphs that a shape no longer has, now that it has `count` of them. */
export function dropAnimationsBehind(slide: string, id: string, count: number): string {
  if (!/[<:]pRg\s/.test(slide)) return slide;
  const isGone = (target: LosslessNode) => {
    const range = first(first(target, 'txEl'), 'pRg');
    return attribute(target, 'spid') === id && range !== undefined && Number(attribute(range, 'st')) >= count;
  };
  return withoutTargets(slide, isGone, (build, tree) => {
    const isPlayed = walk(tree, 'spTgt').some(each => attribute(each, 'spid') === id);
    return attribute(build, 'spid') === id && !isPlayed;
  });
}

/** `isLost` tells of a line about how a shape comes in parts whether it goes too. */
function withoutTargets(
  slide: string,
  isGone: (target: LosslessNode) => boolean,
  isLost: (build: LosslessNode, tree: LosslessNode) => boolean,
): string {
  if (!/\sspid\s*=/.test(slide)) return slide;
  const timing = rootElement(slide).children.find(each => each.localName === 'timing');
  if (timing === undefined) return slide;
  const tree = parseElement(timing.xml);
  const targets = (node: LosslessNode) => walk(node, 'spTgt').some(isGone);
  if (!targets(tree) && !walk(tree, 'bldLst').length) return slide;
  prune(tree, targets);
  for (const list of elements(tree, 'bldLst')) {
    list.children = list.children.filter(each => typeof each === 'string' || !isLost(each, tree));
    if (elements(list).length === 0) tree.children = tree.children.filter(each => each !== list);
  }
  const isEmpty = walk(tree, 'cTn').every(node => attribute(node, 'nodeType') === 'tmRoot');
  return slide.slice(0, timing.start) + (isEmpty ? '' : serialize(tree)) + slide.slice(timing.end);
}

/** Removes effects on gone shapes, sequences that a click on them starts, and what is left empty. */
function prune(node: LosslessNode, targets: (node: LosslessNode) => boolean): void {
  for (const list of walk(node, 'childTnLst')) {
    list.children = list.children.filter(each => {
      if (typeof each === 'string') return true;
      if (!containers.has(localName(each))) return !targets(each);
      const starts = [first(first(each, 'cTn'), 'stCondLst'), first(each, 'nextCondLst')];
      return !starts.some(condition => condition && targets(condition));
    });
  }
  for (let before = -1, now = 0; before !== now; ) {
    before = now;
    now = 0;
    for (const list of walk(node, 'childTnLst')) {
      list.children = list.children.filter(
        each => typeof each === 'string' || !containers.has(localName(each)) || !isSpent(each),
      );
      now += list.children.length;
    }
  }
}

/** Whether a time container holds nothing that plays. */
function isSpent(container: LosslessNode): boolean {
  const list = first(first(container, 'cTn'), 'childTnLst');
  return list === undefined || elements(list).length === 0;
}
