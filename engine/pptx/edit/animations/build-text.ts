// Has a text come all at once, or paragraph by paragraph.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type EffectPart, playInParts } from './play-in-parts.ts';

export interface TextBuild {
  /**
   * `whole`: with its shape, as one thing; `together`: all paragraphs at once; a number: the paragraphs down to that level,
   * from 1, each with those below it.
   */
  readonly by: 'whole' | 'together' | number;
  /** The last paragraph comes first. */
  readonly reversed?: boolean;
  /** The shape around the text comes with the first paragraph; otherwise it is there from the beginning. */
  readonly withShape?: boolean;
}

/** Of the text that an effect is about. */
export function buildText(slide: LosslessNode, place: number, build: TextBuild): void {
  const partsOf = (id: string) => {
    const body = textOf(slide, id);
    if (!body) throw new Error('This effect is about no text');
    return build.by === 'whole' ? [{}] : partsOfText(body, build);
  };
  playInParts(slide, place, partsOf, line => mark(line, build));
}

/** Tells other programs how the text comes. */
function mark(line: LosslessNode, { by, reversed, withShape }: TextBuild): void {
  const told = {
    build: by === 'whole' ? undefined : by === 'together' ? 'allAtOnce' : 'p',
    bldLvl: typeof by === 'number' && by > 1 ? String(by) : undefined,
    animBg: by === 'whole' ? attribute(line, 'animBg') : withShape ? '1' : undefined,
    rev: by !== 'whole' && reversed ? '1' : undefined,
  };
  for (const [name, value] of Object.entries(told)) {
    if (value === undefined) removeAttribute(line, name);
    else setAttribute(line, name, value);
  }
}

function textOf(slide: LosslessNode, id: string): LosslessNode | undefined {
  const shape = walk(slide, 'sp').find(each => attribute(walk(each, 'cNvPr')[0], 'id') === id);
  return first(shape, 'txBody');
}

/** What says nothing doesn't come. */
function partsOfText(body: LosslessNode, { by, reversed, withShape }: TextBuild): readonly EffectPart[] {
  const groups: number[][] = [];
  for (const [index, paragraph] of elements(body, 'p').entries()) {
    if (!walk(paragraph, 't').some(text => textContent(text) !== '')) continue;
    const level = 1 + Number(attribute(first(paragraph, 'pPr'), 'lvl') ?? 0);
    const isBelow = by === 'together' || level > Number(by);
    if (isBelow && groups.length > 0) groups.at(-1)!.push(index);
    else groups.push([index]);
  }
  const ordered = reversed ? groups.toReversed().map(group => group.toReversed()) : groups;
  const paragraphs = ordered.flatMap(group =>
    group.map(
      (index, at): EffectPart => ({
        target: create('p:txEl', {}, [create('p:pRg', { st: index, end: index })]),
        ...(at > 0 && { start: 'withPrevious' }),
      }),
    ),
  );
  const [next, ...rest] = paragraphs;
  if (!withShape || !next) return paragraphs;
  return [{ target: create('p:bg') }, { ...next, start: 'withPrevious' }, ...rest];
}
