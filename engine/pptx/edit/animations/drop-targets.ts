// Takes out of a slide's timing what would play on shapes or paragraphs that are gone.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';

const containers = new Set(['par', 'seq', 'excl']);

/** The slide without anything in its timing that would play on these shapes, or that a click on them starts. */
export function dropAnimationsOf(slide: string, ids: ReadonlySet<string>): string {
  return editTiming(slide, timing => {
    const isGone = (target: LosslessNode) => ids.has(attribute(target, 'spid') ?? '');
    prune(timing, node => walk(node, 'spTgt').some(isGone));
    dropBuilds(timing, isGone);
  });
}

/** The slide without effects on these shapes; films and sounds among them still play. */
export function dropEffectsOf(slide: string, ids: ReadonlySet<string>): string {
  return editTiming(slide, timing => {
    const isGone = (target: LosslessNode) => ids.has(attribute(target, 'spid') ?? '');
    const lost = walk(timing, 'par').flatMap(node => {
      const time = first(node, 'cTn');
      const presetClass = attribute(time, 'presetClass');
      const isEffect = presetClass && presetClass !== 'mediacall' && walk(node, 'spTgt').some(isGone);
      return time && isEffect ? walk(time, 'childTnLst').flatMap(list => elements(list)) : [];
    });
    if (lost.length > 0) prune(timing, node => lost.includes(node));
    dropBuilds(timing, isGone);
  });
}

/** The slide with effects on a shape's paragraphs at their `places` now, and without those on paragraphs that are gone. */
export function moveParagraphTargets(
  slide: string,
  id: string,
  places: readonly (number | undefined)[],
): string {
  if (!/[<:]pRg\s/.test(slide)) return slide;
  return editTiming(slide, timing => {
    const gone = new Set<LosslessNode>();
    for (const target of walk(timing, 'spTgt')) {
      const range = attribute(target, 'spid') === id ? first(first(target, 'txEl'), 'pRg') : undefined;
      if (!range) continue;
      const [from, to] = ['st', 'end'].map(name => Number(attribute(range, name)));
      const left = places.slice(from, to! + 1).filter(place => place !== undefined);
      if (left.length === 0) gone.add(target);
      else {
        setAttribute(range, 'st', String(Math.min(...left)));
        setAttribute(range, 'end', String(Math.max(...left)));
      }
    }
    prune(timing, node => walk(node, 'spTgt').some(target => gone.has(target)));
    const isPlayed = walk(timing, 'spTgt').some(each => attribute(each, 'spid') === id);
    if (!isPlayed) dropBuilds(timing, build => attribute(build, 'spid') === id);
  });
}

/** The slide without effects on parts of a diagram that it no longer has; `isThere` asks for them by their ids. */
export function dropAnimationsOfParts(slide: string, id: string, isThere: (part: string) => boolean): string {
  if (!/[<:]graphicEl\b/.test(slide)) return slide;
  return editTiming(slide, timing => {
    const isGone = (target: LosslessNode) => {
      const part = attribute(target, 'spid') === id ? attribute(walk(target, 'dgm')[0], 'id') : undefined;
      return part !== undefined && !isThere(part);
    };
    prune(timing, node => walk(node, 'spTgt').some(isGone));
    const isPlayed = walk(timing, 'spTgt').some(each => attribute(each, 'spid') === id);
    if (!isPlayed) dropBuilds(timing, build => attribute(build, 'spid') === id);
  });
}

/** The slide with all that played on parts of a shape playing on the whole of it. */
export function playOnWhole(slide: string, id: string): string {
  return editTiming(slide, timing => {
    for (const target of walk(timing, 'spTgt')) if (attribute(target, 'spid') === id) target.children = [];
    dropBuilds(timing, build => localName(build) === 'bldGraphic' && attribute(build, 'spid') === id);
  });
}

/** Edits a slide's timing wherever it is stored: files may hold one for newer and one for older programs. */
export function editTiming(slide: string, edit: (timing: LosslessNode) => void): string {
  if (!/\sspid\s*=/.test(slide)) return slide;
  const holders = rootElement(slide).children.filter(
    ({ localName: name, xml }) =>
      name === 'timing' || (name === 'AlternateContent' && /<(?:\w+:)?timing\b/.test(xml)),
  );
  return spliced(
    slide,
    holders.map(({ xml, start, end }) => {
      const tree = parseElement(xml);
      const timings = localName(tree) === 'timing' ? [tree] : walk(tree, 'timing');
      for (const timing of timings) edit(timing);
      const isEmpty = walk(tree, 'cTn').every(node => attribute(node, 'nodeType') === 'tmRoot');
      return { start, end, text: isEmpty ? '' : serialize(tree) };
    }),
  );
}

/** Lines about how shapes come in parts. */
function dropBuilds(timing: LosslessNode, isLost: (build: LosslessNode) => boolean): void {
  for (const list of elements(timing, 'bldLst')) {
    list.children = list.children.filter(each => typeof each === 'string' || !isLost(each));
    if (elements(list).length === 0) timing.children = timing.children.filter(each => each !== list);
  }
}

/** Removes what is lost, sequences that a click on something lost starts, and what is left empty. */
function prune(node: LosslessNode, isLost: (node: LosslessNode) => boolean): void {
  for (const list of walk(node, 'childTnLst')) {
    list.children = list.children.filter(each => {
      if (typeof each === 'string') return true;
      if (!containers.has(localName(each))) return !isLost(each);
      const starts = [first(first(each, 'cTn'), 'stCondLst'), first(each, 'nextCondLst')];
      return !starts.some(condition => condition && isLost(condition));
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
