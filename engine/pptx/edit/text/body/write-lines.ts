// Writes an edited text back into a stored text body: what the edit left alone keeps its markup.

import { attribute, removeAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, renamed } from '#core/lossless/edit.ts';
import { elements, first, isBlank } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { changedLook } from '#math/edit/drawn-letters.ts';
import { dateInItsLanguage, newField } from '#pptx/edit/text/fields.ts';
import { type Levels, levelsOf, lookOnLevel } from '#pptx/edit/text/paragraphs/other-level.ts';
import { patchParagraphProperties } from '#pptx/edit/text/paragraphs/paragraph-values.ts';
import {
  isSameLook,
  patchRunProperties,
  type RunLook,
  type TextPart,
} from '#pptx/edit/text/runs/run-values.ts';
import { textOfEquation } from '#text/reading/equation-markup.ts';
import { lettersIn } from '#text/reading/written-out.ts';
import { changedLines, commonEnds } from './compare-lines.ts';
import { completedLines, type EditedLine } from './edited-line.ts';
import { newEquation } from './equations.ts';
import {
  type Character,
  lengthOf,
  markOf,
  StoredParagraph,
  type Template,
  templateOf,
} from './stored-paragraph.ts';
import { lineBreak, setText } from './stored-text.ts';

/**
 * Brings a body's paragraphs to the state of `lines`. `before` is the body as the deck reader gives it; everything in
 * which a paragraph or run doesn't differ from there stays as it is stored. What `levels` give isn't written either.
 */
export function writeLines(
  body: LosslessNode,
  before: readonly SlideTextLine[],
  lines: readonly EditedLine[],
  part: TextPart,
  levels = levelsOf(undefined, before),
): void {
  const paragraphs = elements(body, 'p');
  if (paragraphs.length !== before.length) throw new Error('The text was read from another shape');
  const stored = paragraphs.map((node, index) => new StoredParagraph(node, before[index]!));
  const after = completedLines(lines, before);
  const changes = changedLines(before, after.length > 0 ? after : [{ text: '', level: 0, runs: [] }]);
  for (const { from, to, lines: next } of changes.toReversed()) {
    const model = stored[from - 1] ?? stored[from];
    const written = new SourceText(stored.slice(from, to), model, next, { part, levels }).paragraphs();
    const old = paragraphs.slice(from, to);
    const at = body.children.indexOf(old[0] ?? paragraphs[from] ?? '');
    const place = at < 0 ? body.children.length : at;
    const gone = new Set<LosslessNode | string>(old);
    opened(body).children = [
      ...body.children.slice(0, place),
      ...written,
      ...body.children.slice(place).filter(each => !gone.has(each)),
    ];
  }
}

/** A stretch of new text that is written as one element. */
interface Stretch {
  /** The stored piece that the text comes from; missing for typed text. */
  readonly from?: Character;
  readonly text: string;
  readonly run: SlideTextRun;
  readonly isEquation?: true;
}

/** What text depends on where it stands. */
interface Surroundings {
  readonly part: TextPart;
  readonly levels: Levels;
}

/** The earlier text of some paragraphs, from which the new one is put together. */
class SourceText {
  readonly #old: readonly StoredParagraph[];
  readonly #next: readonly SlideTextLine[];
  /** The paragraph that new ones are modeled on where none is in their place. */
  readonly #model: StoredParagraph | undefined;
  readonly #oldLength: number;
  readonly #newLength: number;
  readonly #ends: { readonly prefix: number; readonly suffix: number };
  readonly #part: TextPart;
  readonly #levels: Levels;

  constructor(
    old: readonly StoredParagraph[],
    model: StoredParagraph | undefined,
    next: readonly SlideTextLine[],
    { part, levels }: Surroundings,
  ) {
    this.#part = part;
    this.#levels = levels;
    const textOf = (lines: readonly SlideTextLine[]) =>
      lines.map(line => line.runs.map(run => run.text).join('')).join('\n');
    const [before, after] = [textOf(old.map(each => each.line)), textOf(next)];
    this.#old = old;
    this.#next = next;
    this.#model = model;
    this.#oldLength = before.length;
    this.#newLength = after.length;
    this.#ends = old.length === 0 ? { prefix: 0, suffix: 0 } : commonEnds(before, after);
  }

  /** The new paragraphs. */
  paragraphs(): LosslessNode[] {
    let start = 0;
    return this.#next.map(line => {
      const written = this.#paragraph(line, start);
      start += lengthOf(line) + 1;
      return written;
    });
  }

  /** Where a place of the new text was before; nothing for typed text. */
  #oldOffset(offset: number): number | undefined {
    if (offset < this.#ends.prefix) return offset;
    return offset >= this.#newLength - this.#ends.suffix
      ? offset - this.#newLength + this.#oldLength
      : undefined;
  }

  /** The paragraph around an earlier place, counted from its first character to the break after it. */
  #paragraphAt(offset: number): { readonly paragraph: StoredParagraph; readonly start: number } | undefined {
    let start = 0;
    for (const paragraph of this.#old) {
      const end = start + lengthOf(paragraph.line);
      if (offset <= end) return { paragraph, start };
      start = end + 1;
    }
    return undefined;
  }

  #characterAt(offset: number): Character | undefined {
    const found = this.#paragraphAt(offset);
    const piece = found?.paragraph.pieces.find(
      ({ start, end }) => start <= offset - found.start && offset - found.start < end,
    );
    return found && piece && { paragraph: found.paragraph, piece };
  }

  /** What stands at an earlier place without being text, such as an equation that only newer programs know. */
  #objectsAt(offset: number | undefined, run: SlideTextRun): Stretch[] {
    const found = offset === undefined ? undefined : this.#paragraphAt(offset);
    if (found === undefined || offset === undefined) return [];
    const { paragraph, start } = found;
    return paragraph.pieces
      .filter(piece => piece.kind === 'object' && piece.text === '' && piece.start === offset - start)
      .map(piece => ({ from: { paragraph, piece }, text: '', run }));
  }

  #paragraph(line: SlideTextLine, start: number): LosslessNode {
    const end = start + lengthOf(line);
    const origin = (offset: number) =>
      this.#paragraphAt(this.#oldOffset(offset) ?? this.#ends.prefix)?.paragraph ?? this.#model;
    const model = origin(start);
    const paragraph = model ? shellOf(model.node) : create('a:p');
    this.#writeProperties(paragraph, model, line);
    const stretches = this.#stretches(line, start);
    const written = stretches.flatMap(stretch => this.#write(stretch, stretches, line.level));
    opened(paragraph).children.push(...written);
    const mark = this.#mark(line, origin(end), start);
    if (mark !== undefined) opened(paragraph).children.push(mark);
    return paragraph;
  }

  #writeProperties(paragraph: LosslessNode, model: StoredParagraph | undefined, line: SlideTextLine): void {
    const stored = model && first(model.node, 'pPr');
    const properties = stored ? cloneTree(stored) : create('a:pPr');
    const { level = 0, ...look } = model?.line ?? {};
    patchParagraphProperties(
      properties,
      { ...lookOnLevel(look, level, line.level, this.#levels), ...(model && { level }) },
      line,
      this.#part,
    );
    if (stored !== undefined || !isBlank(properties)) opened(paragraph).children.push(properties);
  }

  /** The text of a new paragraph, cut where its look or the stored pieces behind it change. */
  #stretches(line: SlideTextLine, start: number): Stretch[] {
    const stretches: Stretch[] = [];
    let offset = start;
    for (const run of line.runs) {
      for (const { text, isEquation } of unitsOf(run)) {
        const old = this.#oldOffset(offset);
        const from = this.#originOf(text, offset, isEquation && run);
        stretches.push(...this.#objectsAt(old, run));
        offset += text.length;
        if (isEquation) {
          stretches.push({ text, run, isEquation, ...(from && { from }) });
          continue;
        }
        const last = stretches.at(-1);
        const isBreak = text === lineBreak || last?.text === lineBreak;
        if (last?.run === run && !last.isEquation && !isBreak && last.from?.piece === from?.piece) {
          stretches[stretches.length - 1] = { ...last, text: last.text + text };
        } else stretches.push({ text, run, ...(from && { from }) });
      }
    }
    return joined([...stretches, ...this.#objectsAt(this.#oldOffset(offset), { text: '' })]);
  }

  /** The stored piece of a text; an equation comes from the same one alone. */
  #originOf(text: string, offset: number, equation?: SlideTextRun): Character | undefined {
    const [old, end] = [this.#oldOffset(offset), this.#oldOffset(offset + text.length - 1)];
    const found = old === undefined ? undefined : this.#characterAt(old);
    const isObject = found?.piece.kind === 'object';
    if (!equation) return isObject ? undefined : found;
    const isWhole = old !== undefined && end === old + text.length - 1 && found?.piece.text === text;
    const isSame = isObject && found.paragraph.looks.get(found.piece)?.equation === equation.equation;
    return isSame && isWhole ? found : undefined;
  }

  #write(stretch: Stretch, all: readonly Stretch[], level: number): LosslessNode {
    const { from, text, run } = stretch;
    if (stretch.isEquation) return this.#equation(stretch, level);
    if (text === lineBreak)
      return from ? this.#storedBreak(from, run, level) : this.#typedBreak(stretch, all, level);
    const isWhole = from?.piece.text === text;
    if (from?.piece.kind === 'object' && isWhole) return cloneTree(from.piece.node);
    const template = this.#templateFor(stretch, all);
    const keeps = from && (from.piece.kind === 'run' || (from.piece.kind === 'field' && isWhole));
    const node = keeps ? cloneTree(from.piece.node) : newRun(run, text);
    const properties = this.#patched(template, run, level, 'rPr');
    if (properties !== undefined) {
      if (!isWhole || template.look.lang !== run.lang) forgetCheck(properties);
      setChild(node, properties);
    }
    if (!keeps || !isWhole) setText(node, text);
    if (keeps && template.look.lang !== run.lang) dateInItsLanguage(node);
    return node;
  }

  #equation({ from, run }: Stretch, level: number): LosslessNode {
    const node = from ? cloneTree(from.piece.node) : newEquation(run.equation!);
    if (!from) {
      const { fontSize, color } = run;
      const own = { ...(fontSize !== undefined && { fontSize }), ...(color !== undefined && { color }) };
      // Letters that came without a look take that of the text around.
      for (const properties of lettersIn(node).filter(each => attribute(each, 'sz') === undefined))
        patchRunProperties(properties, {}, own, this.#part);
      return node;
    }
    const { look, level: before } = templateOf(from);
    const shown = lookOnLevel(look, before, level, this.#levels);
    if (isSameLook(shown, run)) return node;
    const { bold = false, italic = false } = run;
    if (bold !== (shown.bold ?? false)) changedLook(() => ({ bold }))(node);
    if (italic !== (shown.italic ?? false)) changedLook(() => ({ italic }))(node);
    for (const properties of lettersIn(node)) patchRunProperties(properties, shown, run, this.#part);
    return node;
  }

  /** Typed text continues the stored run beside it in its own run, else the one before it in the paragraph. */
  #templateFor(stretch: Stretch, all: readonly Stretch[]): Template {
    if (stretch.from) return templateOf(stretch.from);
    const at = all.indexOf(stretch);
    const isText = (each: Stretch) =>
      each.from !== undefined && !each.isEquation && each.text !== '' && each.text !== lineBreak;
    const near =
      all.find(each => each.run === stretch.run && isText(each)) ??
      all.slice(0, at).findLast(isText) ??
      all.slice(at).find(isText);
    if (near?.from) return templateOf(near.from);
    return this.#templateAtChange();
  }

  /** The look of what stood where the text changed. An equation lends its look to nothing. */
  #templateAtChange(): Template {
    const { prefix } = this.#ends;
    const beside = this.#characterAt(prefix - 1) ?? this.#characterAt(prefix);
    if (beside && ['run', 'field'].includes(beside.piece.kind)) return templateOf(beside);
    const paragraph = this.#paragraphAt(prefix)?.paragraph ?? this.#model;
    const last = paragraph?.pieces.findLast(piece => piece.kind === 'run');
    if (paragraph && last) return templateOf({ paragraph, piece: last });
    return markOf(paragraph);
  }

  /** Its letters have a size, too, which its line is as high as. */
  #storedBreak(from: Character, run: SlideTextRun, level: number): LosslessNode {
    const node = cloneTree(from.piece.node);
    const { look, level: before } = templateOf(from);
    if (isSameLook(lookOnLevel(look, before, level, this.#levels), run)) return node;
    const properties = this.#patched(templateOf(from), run, level, 'rPr');
    if (properties) setChild(opened(node), properties);
    return node;
  }

  #typedBreak(stretch: Stretch, all: readonly Stretch[], level: number): LosslessNode {
    const properties = this.#patched(this.#templateFor(stretch, all), stretch.run, level, 'rPr');
    if (properties) forgetCheck(properties);
    return create('a:br', {}, properties ? [properties] : []);
  }

  /** The properties of the paragraph's end, which also tell how text looks that is typed into an empty paragraph. */
  #mark(line: SlideTextLine, model: StoredParagraph | undefined, start: number): LosslessNode | undefined {
    const isEquation = line.runs.length > 0 && line.runs.every(run => run.equation);
    if (isEquation && model) return this.#patched(markOf(model), line, line.level, 'endParaRPr');
    if (lengthOf(line) > 0) return model?.mark && cloneTree(model.mark);
    const wasEmpty = model === undefined || lengthOf(model.line) === 0;
    const look = line.runs[0] ?? line;
    const template = wasEmpty ? markOf(model) : this.#templateBefore(start, model);
    return this.#patched(template, look, line.level, 'endParaRPr');
  }

  #templateBefore(start: number, model: StoredParagraph): Template {
    const offset = this.#oldOffset(start - 1);
    const before = offset === undefined ? undefined : this.#characterAt(offset);
    if (before && before.piece.kind !== 'object') return templateOf(before);
    const piece = model.pieces.findLast(each => each.kind === 'run');
    return piece ? templateOf({ paragraph: model, piece }) : markOf(model);
  }

  /** A copy of run properties that gives a look on a level; nothing when it would say nothing. */
  #patched(
    template: Template,
    look: RunLook,
    level: number,
    name: 'rPr' | 'endParaRPr',
  ): LosslessNode | undefined {
    const stored = template.properties;
    const properties = stored ? renamed(cloneTree(stored), name) : create(`a:${name}`);
    patchRunProperties(
      properties,
      lookOnLevel(template.look, template.level, level, this.#levels),
      look,
      this.#part,
    );
    if (name === 'endParaRPr') removeAttribute(properties, 'err');
    return stored === undefined && isBlank(properties) ? undefined : properties;
  }
}

interface Unit {
  readonly text: string;
  readonly isEquation?: true;
}

/** What is written whole: characters, since half a surrogate pair can't be written, and equations. */
function unitsOf({ text, equation }: SlideTextRun): readonly Unit[] {
  const characters = (part: string): readonly Unit[] => Array.from(part, each => ({ text: each }));
  const letters = equation && textOfEquation(equation);
  const at = letters ? text.indexOf(letters) : -1;
  if (!letters || at < 0) return characters(text);
  const end = at + letters.length;
  return [
    ...characters(text.slice(0, at)),
    { text: letters, isEquation: true },
    ...characters(text.slice(end)),
  ];
}

/** Neighbors that continue one stored run and look alike are written as one again. */
function joined(stretches: readonly Stretch[]): Stretch[] {
  const result: Stretch[] = [];
  for (const stretch of stretches) {
    const last = result.at(-1);
    const isText = last !== undefined && last.text !== lineBreak && stretch.text !== lineBreak;
    const isPlain = ({ isEquation, from, run, text }: Stretch) =>
      !isEquation && (from ? from.piece.kind === 'run' : !isField(run, text));
    const continues =
      isText &&
      isPlain(last) &&
      isPlain(stretch) &&
      (!last.from || !stretch.from || last.from.piece === stretch.from.piece) &&
      (last.run === stretch.run || isSameLook(last.run, stretch.run));
    if (!continues) result.push(stretch);
    else {
      const from = last.from ?? stretch.from;
      result[result.length - 1] = { text: last.text + stretch.text, run: last.run, ...(from && { from }) };
    }
  }
  return result;
}

/** A field is written whole or not at all; line breaks beside it are part of its run. */
const isField = ({ fieldType, text: all }: SlideTextRun, text: string): boolean =>
  Boolean(fieldType) && all.replace(/^\v+|\v+$/g, '') === text;

const newRun = (run: SlideTextRun, text: string): LosslessNode =>
  isField(run, text) ? newField(run.fieldType!) : create('a:r');

/** Other text, or another language: what was found out about its spelling holds no more. */
function forgetCheck(properties: LosslessNode): void {
  for (const name of ['err', 'dirty']) removeAttribute(properties, name);
}

/** A paragraph's tags without what it holds. */
function shellOf(paragraph: LosslessNode): LosslessNode {
  return opened({ ...paragraph, children: [] });
}
