// Keeps effects on paragraphs true to a text that was edited.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { dropAnimationsBehind, editTiming } from './drop-targets.ts';
import { type PlacedEffect, slideTiming, timeNode, UnclearTiming, writeEffects } from './slide-timing.ts';

/** For each paragraph of a text, whether it says something. */
export type Paragraphs = readonly boolean[];

/**
 * The slide with the effects on a shape's text as its paragraphs are now: those on paragraphs that are gone or empty go, and
 * in a text that comes paragraph by paragraph, new ones come too.
 */
export function followParagraphs(slide: string, id: string, before: Paragraphs, now: Paragraphs): string {
  if (!/[<:]pRg\s/.test(slide)) return slide;
  const isSame = before.length === now.length && before.every((has, index) => has === now[index]);
  if (isSame) return slide;
  return editTiming(dropAnimationsBehind(slide, id, now.length), timing => {
    const holder = opened(create('p:sld', {}, [...lettersOf(slide), timing]));
    try {
      followIn(holder, id, before, now);
    } catch (error) {
      // Timing that can't be changed plays what is left of it.
      if (!(error instanceof UnclearTiming)) throw error;
    }
  });
}

/** How long effects take that reach letter after letter, the slide's texts tell. */
function lettersOf(slide: string): readonly LosslessNode[] {
  if (!/[<:]iterate\b/.test(slide)) return [];
  const content = rootElement(slide).children.find(each => each.localName === 'cSld');
  return content ? [parseElement(content.xml)] : [];
}

function followIn(slide: LosslessNode, id: string, before: Paragraphs, now: Paragraphs): void {
  const timing = slideTiming(slide);
  const paragraphOf = ({ node }: PlacedEffect) => {
    const target = walk(node, 'spTgt')[0];
    const range = attribute(target, 'spid') === id ? first(first(target, 'txEl'), 'pRg') : undefined;
    const [start, end] = [attribute(range, 'st'), attribute(range, 'end')];
    return start !== undefined && start === end ? Number(start) : undefined;
  };
  const left = timing.effects.filter(effect => now[paragraphOf(effect) ?? -1] !== false);
  const gained = now.flatMap((has, index) => (has && before[index] !== true ? [index] : []));
  for (const paragraph of gained) {
    for (const build of new Set(
      left.flatMap(each => (paragraphOf(each) === undefined ? [] : groupOf(each))),
    )) {
      const own = left.filter(each => paragraphOf(each) !== undefined && groupOf(each) === build);
      if (own.some(each => paragraphOf(each) === paragraph)) continue;
      const model = own.findLast(each => paragraphOf(each)! < paragraph) ?? own[0]!;
      left.splice(left.indexOf(model) + 1, 0, { ...model, node: onParagraph(model.node, paragraph) });
    }
  }
  writeEffects(slide, timing, left);
}

/** Effects with which one text comes bear one number. */
const groupOf = ({ node }: PlacedEffect) => attribute(timeNode(node), 'grpId') ?? '';

function onParagraph(effect: LosslessNode, paragraph: number): LosslessNode {
  const copy = cloneTree(effect);
  for (const range of walk(copy, 'pRg')) {
    setAttribute(range, 'st', String(paragraph));
    setAttribute(range, 'end', String(paragraph));
  }
  return copy;
}
