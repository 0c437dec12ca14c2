// Keeps effects on paragraphs true to a text that was edited.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { editTiming, moveParagraphTargets } from './drop-targets.ts';
import { paragraphPlaces } from './paragraph-places.ts';
import {
  type PlacedEffect,
  setStart,
  slideTiming,
  startOf,
  timeNode,
  UnclearTiming,
  writeEffects,
} from './slide-timing.ts';

export interface Paragraph {
  readonly text: string;
  /** From 0. */
  readonly level: number;
}

interface TextChange {
  readonly id: string;
  readonly before: readonly Paragraph[];
  readonly now: readonly Paragraph[];
  /** Where each earlier paragraph is now. */
  readonly places: readonly (number | undefined)[];
}

/**
 * The slide with the effects on a shape's text as its paragraphs are now: each goes with its paragraph, those on paragraphs
 * that are gone or empty go, too, and in a text that comes paragraph by paragraph, new ones come as those around them.
 */
export function followParagraphs(
  slide: string,
  id: string,
  before: readonly Paragraph[],
  now: readonly Paragraph[],
): string {
  if (!/[<:]pRg\s/.test(slide)) return slide;
  const textsOf = (paragraphs: readonly Paragraph[]) => paragraphs.map(each => each.text);
  const places = paragraphPlaces(textsOf(before), textsOf(now));
  const isSame = (place: number | undefined, index: number) =>
    place === index &&
    before[index]!.level === now[index]!.level &&
    (before[index]!.text === '') === (now[index]!.text === '');
  if (before.length === now.length && places.every(isSame)) return slide;
  return editTiming(moveParagraphTargets(slide, id, places), timing => {
    const holder = opened(create('p:sld', {}, [...lettersOf(slide), timing]));
    try {
      followIn(holder, { id, before, now, places });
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

/** An effect on one paragraph. */
interface Step extends PlacedEffect {
  readonly paragraph: number;
}

function followIn(slide: LosslessNode, change: TextChange): void {
  const { id, now } = change;
  const timing = slideTiming(slide);
  const left = timing.effects.filter(effect =>
    stepsOn(id, [effect]).every(({ paragraph }) => now[paragraph]?.text !== ''),
  );
  const builds = new Set(stepsOn(id, left).map(groupOf));
  for (const line of walk(timing.timing, 'bldP')) {
    if (attribute(line, 'spid') !== id || attribute(line, 'build') !== 'p') continue;
    const steps = stepsOn(id, left).filter(each => groupOf(each) === (attribute(line, 'grpId') ?? ''));
    followLevels(steps, Number(attribute(line, 'bldLvl') ?? 1), change);
  }
  const effects = [...builds].reduce(
    (all: readonly PlacedEffect[], build) => withBuildFollowed(all, build, change),
    left,
  );
  writeEffects(slide, timing, effects);
}

/**
 * In a text whose paragraphs come one by one down to a level, from 1, one that went below it comes with the one before, and
 * one that was there comes by itself. What was timed otherwise stays.
 */
function followLevels(steps: readonly Step[], lowest: number, { before, now, places }: TextChange): void {
  const [first, ...others] = steps.filter(({ paragraph }) => places.includes(paragraph));
  if (others.some(each => each.paragraph < first!.paragraph)) return;
  const isBelow = ({ level }: Paragraph) => level >= lowest;
  const wasBelow = ({ paragraph }: Step) => isBelow(before[places.indexOf(paragraph)]!);
  const isMain = (step: Step) => !wasBelow(step) && !isBelow(now[step.paragraph]!);
  const model = others.find(isMain);
  for (const step of others) {
    const goesBelow = isBelow(now[step.paragraph]!);
    if (goesBelow === wasBelow(step)) continue;
    if (goesBelow) setStart(step.node, 'withPrevious');
    else if (startOf(step.node) === 'withPrevious')
      setStart(step.node, model ? startOf(model.node) : 'onClick');
  }
}

/** One way in which the text comes: its steps go in the order of the paragraphs, and new paragraphs get theirs. */
function withBuildFollowed(
  effects: readonly PlacedEffect[],
  build: string,
  { id, before, now, places }: TextChange,
): readonly PlacedEffect[] {
  const own = (all: readonly PlacedEffect[]) => stepsOn(id, all).filter(each => groupOf(each) === build);
  const steps = own(effects);
  const origins = steps.map(({ paragraph }) => places.indexOf(paragraph));
  const isReversed = origins.length > 1 && origins[0]! > origins.at(-1)!;
  const order = (one: number, other: number) => (isReversed ? other - one : one - other);
  const wasInOrder = origins.every((origin, index) => index === 0 || order(origins[index - 1]!, origin) <= 0);
  let followed = wasInOrder ? inTheirPlaces(effects, steps, order) : effects;
  for (const [paragraph, { text }] of now.entries()) {
    const hadText = before[places.indexOf(paragraph)]?.text;
    if (text === '' || hadText || own(followed).some(step => step.paragraph === paragraph)) continue;
    followed = withStep(followed, own(followed), { paragraph, now, order });
  }
  return followed;
}

type Order = (one: number, other: number) => number;

const stepsOn = (id: string, effects: readonly PlacedEffect[]): readonly Step[] =>
  effects.flatMap(effect => {
    const target = walk(effect.node, 'spTgt')[0];
    const range = attribute(target, 'spid') === id ? first(first(target, 'txEl'), 'pRg') : undefined;
    const [start, end] = [attribute(range, 'st'), attribute(range, 'end')];
    return start !== undefined && start === end ? [{ ...effect, paragraph: Number(start) }] : [];
  });

/** The steps of a text whose paragraphs changed places come in their order again; the first one starts as the first did. */
function inTheirPlaces(
  effects: readonly PlacedEffect[],
  steps: readonly Step[],
  order: Order,
): readonly PlacedEffect[] {
  const sorted = steps.toSorted((one, other) => order(one.paragraph, other.paragraph));
  const [was, is] = [steps[0]!.node, sorted[0]!.node];
  if (was === is) return replaced(effects, steps, sorted);
  const [start, other] = [startOf(was), startOf(is)];
  setStart(is, start);
  if (start !== 'onClick') setStart(was, other);
  return replaced(effects, steps, sorted);
}

function replaced(
  effects: readonly PlacedEffect[],
  steps: readonly Step[],
  next: readonly Step[],
): readonly PlacedEffect[] {
  const slots = new Map(steps.map(({ node }, index) => [node, next[index]!]));
  return effects.map(effect => slots.get(effect.node) ?? effect);
}

/** A new paragraph comes as the last one on its level above it does, else with the one that it stands below. */
function withStep(
  effects: readonly PlacedEffect[],
  steps: readonly Step[],
  { paragraph, now, order }: { paragraph: number; now: readonly Paragraph[]; order: Order },
): readonly PlacedEffect[] {
  const { level } = now[paragraph]!;
  const last = steps.findLast(step => order(step.paragraph, paragraph) < 0);
  const [like] = steps
    .filter(step => step.paragraph < paragraph && now[step.paragraph]!.level === level)
    .toSorted((one, other) => other.paragraph - one.paragraph);
  const made = onParagraph(like ?? last ?? steps[0]!, paragraph);
  if (!like && last && level > now[last.paragraph]!.level) setStart(made.node, 'withPrevious');
  let at = effects.findIndex(({ node }) => node === (last ?? steps[0]!).node) + (last ? 1 : 0);
  // What comes with the paragraph before goes on doing so.
  const isCompany = ({ node, sequence }: PlacedEffect) =>
    sequence === last?.sequence && startOf(node) !== 'onClick' && steps.every(step => step.node !== node);
  if (startOf(made.node) === 'onClick') while (effects[at] && isCompany(effects[at])) at++;
  return effects.toSpliced(at, 0, made);
}

/** Effects with which one text comes bear one number. */
const groupOf = ({ node }: PlacedEffect) => attribute(timeNode(node), 'grpId') ?? '';

function onParagraph({ node, sequence }: PlacedEffect, paragraph: number): PlacedEffect {
  const copy = cloneTree(node);
  for (const range of walk(copy, 'pRg')) {
    setAttribute(range, 'st', String(paragraph));
    setAttribute(range, 'end', String(paragraph));
  }
  return { node: copy, sequence };
}
