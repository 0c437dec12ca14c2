// What a key or a command does to an equation at a place in it. Hosts only say which equation, and how they write letters.
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, prefixOf, serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { hasOpenBar, isBar } from '#math/input/bars.ts';
import { closers, depthAt, type Token } from '#math/input/brackets.ts';
import { writtenPieces } from '#math/input/formula.ts';
import { latexText } from '#math/input/latex-text.ts';
import { linearText } from '#math/input/linear-text.ts';
import { type MathSyntax, readFormula } from '#math/input/new-equation.ts';
import { isDigit, isRelation } from '#math/input/products.ts';
import { signAtEnd } from '#math/input/symbols.ts';
import type { MathLetters } from '#math/model/letters.ts';
import {
  type BuildOptions,
  buildsUp,
  buildUpAll,
  buildUpBefore,
  type ContainerPlace,
  filledRuns,
  isAccent,
  lettersOfItems,
  spellOut,
  tokenOf,
  waitsForBlank,
  waitsForMore,
} from './build-up.ts';
import { adoptedMath } from './carried-math.ts';
import { cutOut, insertNodes, insertText, removeItems } from './change-items.ts';
import {
  areWords,
  argumentsOf,
  isOn,
  isRun,
  itemsOf,
  lettersOf,
  runLike,
  shownArguments,
  styleOf,
} from './items.ts';
import { keptOnLine } from './kept-letters.ts';
import { MathPlaces, type MathRange, type MathSelection, sameStop } from './places.ts';

/** One thing that somebody does. */
export type MathInput =
  /** Typed letters; what stands before a blank or an operator builds up. */
  | { readonly type: string }
  | { readonly delete: 'back' | 'forward' }
  /** Nothing more will be typed here: what still waits for a blank builds up. */
  | { readonly finish: true }
  /** A formula on one line. What is selected goes into its first empty box. */
  | { readonly insert: string; readonly syntax?: MathSyntax }
  /** An equation from elsewhere, as `carriedMath` writes it. */
  | { readonly paste: string }
  /** Brings the whole equation to one line, or builds up what stands there on one. */
  | { readonly form: 'professional' | 'linear' }
  /** Has letters be words, or parts of a formula again: those that are selected, else all. */
  | { readonly words: boolean }
  /** Gives letters another look as the host writes it, a run or structure at a time: those that are selected, else all. */
  | { readonly look: (part: LosslessNode) => void };

export interface MathEditResult {
  readonly selection: MathSelection;
  readonly isChanged: boolean;
}

/** Within brackets, they part the cells and rows of a matrix. */
const parters = '&@';

/** What applies to the things behind it. */
const operators = ['nary', 'func'];

/** So deep within each other, structures take no further ones: documents bear only so many levels. */
const deepestArgument = 150;

/** Changes the equation, an `oMath` element. Nothing where the key means nothing there, such as Backspace at its beginning. */
export function applyMathEdit(
  zone: LosslessNode,
  selection: MathSelection,
  input: MathInput,
  options: BuildOptions,
): MathEditResult | undefined {
  const edit = new MathEdit(zone, options);
  if (!('delete' in input || 'finish' in input)) removePrompt(zone);
  if ('type' in input) return edit.type(withinNumbered(zone, selection), input.type);
  if ('finish' in input) return edit.finish(selection);
  if ('insert' in input) return edit.insert(withinNumbered(zone, selection), input.insert, input.syntax);
  if ('paste' in input) return edit.paste(withinNumbered(zone, selection), input.paste);
  if ('form' in input) return edit.form(input.form);
  if ('words' in input) return edit.look(selection, part => setAllWords(part, input.words));
  if ('look' in input) return edit.look(selection, input.look);
  return edit.delete(selection, input.delete === 'back' ? -1 : 1);
}

/** What is put before or behind an equation with a number goes into it: only beside all of it does the number stand at the edge. */
function withinNumbered(zone: LosslessNode, selection: MathSelection): MathSelection {
  const [only, ...others] = elements(zone);
  const isNumbered = others.length === 0 && isOn(first(first(only, 'eqArrPr'), 'maxDist'));
  const places = new MathPlaces(zone);
  const [before, within] = places.all;
  if (!isNumbered || selection.anchor || !within) return selection;
  if (sameStop(selection.focus, before)) return { focus: within };
  const end = itemsOf(within.container).findIndex(item => tokenOf(item) === '#');
  const isBehind = end >= 0 && sameStop(selection.focus, places.all.at(-1));
  return isBehind ? { focus: places.in(within.container, end) } : selection;
}

/** What asks for an equation goes with the first letter of one. */
function removePrompt(zone: LosslessNode): void {
  for (const run of elements(zone, 'r')) if (lettersOf(run).length === 0) remove(zone, run);
}

class MathEdit {
  readonly #zone: LosslessNode;
  readonly #options: BuildOptions;

  constructor(zone: LosslessNode, options: BuildOptions) {
    this.#zone = zone;
    this.#options = options;
  }

  type(selection: MathSelection, text: string): MathEditResult {
    let place = this.#cleared(selection);
    for (const character of text) place = this.#typed(place, character);
    return this.#changed(place);
  }

  #typed(behind: ContainerPlace, character: string): ContainerPlace {
    const place = isDigit(character) ? behind : this.#behindComma(behind);
    const paired = this.#paired(place, character);
    if (paired) return this.#typed(...paired);
    const spelled = spellOut(place, character, this.#options);
    if (spelled && character !== ' ') return this.#typed(spelled, character);
    // The blank was there only to end the name; an accent has all that it needs.
    if (spelled) return isAccent(tokenBefore(spelled)) ? this.#buildAt(spelled) : spelled;
    const outside = this.#outside(place, character);
    if (outside) {
      this.#buildAt(place);
      return this.#typed(outside, character);
    }
    const next = this.#put(place, character);
    const { container, index } = next;
    if (!buildsUp(character) || this.#isDeep(container) || this.#mayHaveDecimals(next)) return next;
    const built = buildUpBefore(container, index, this.#options);
    if (built || character !== ' ') return built ?? next;
    return this.#leftByBlank(next);
  }

  /** Whether a number may go on behind its comma: only the next sign tells. */
  #mayHaveDecimals({ container, index }: ContainerPlace): boolean {
    const { decimalComma, syntax } = this.#options;
    if (!decimalComma || syntax === 'latex') return false;
    const [number, comma] = itemsOf(container)
      .slice(Math.max(0, index - 2), index)
      .map(tokenOf);
    return comma === ',' && isDigit(number);
  }

  /** Where no decimals came behind a comma, what stands before it builds up. */
  #behindComma(place: ContainerPlace): ContainerPlace {
    if (!this.#mayHaveDecimals(place) || this.#isDeep(place.container)) return place;
    return buildUpBefore(place.container, place.index, this.#options) ?? place;
  }

  /**
   * Typing goes on in what an integral or a function applies to, up to a sign that can't belong to that. Answers where such a
   * sign stands.
   */
  #outside(place: ContainerPlace, character: string): ContainerPlace | undefined {
    const isOfBrackets = closers.includes(character) || parters.includes(character) || isBar(character);
    if (isOfBrackets) return this.#openedBefore(place, character);
    if (character === '#') return this.#behindOperands(place, operators) ?? this.#behindAll(place);
    const last = tokenBefore(place);
    if (last === undefined || waitsForMore(last)) return undefined;
    if (isRelation(character)) return this.#behindOperands(place, operators);
    return /^[+\-−±∓]$/.test(character) ? this.#behindOperands(place, ['func']) : undefined;
  }

  /** Behind all such structures that end there, as far as no bracket is open. */
  #behindOperands(place: ContainerPlace, names: readonly string[]): ContainerPlace | undefined {
    const next = this.#isOpen(place) ? undefined : this.#behindOperand(place, names);
    return next && (this.#behindOperands(next, names) ?? next);
  }

  /** A number that is typed at the end of an argument belongs behind the whole equation. Rows have numbers of their own. */
  #behindAll({ container, index }: ContainerPlace): ContainerPlace | undefined {
    const tokens = itemsOf(container).map(tokenOf);
    const isInWords = tokens.at(-1) === '\\' || tokens.filter(token => token === '"').length % 2 === 1;
    if (container === this.#zone || index === 0 || index < tokens.length || isInWords) return undefined;
    const places = new MathPlaces(this.#zone);
    for (let around = places.around(container); around; around = places.around(around.container))
      if (localName(itemsOf(around.container)[around.index]!.node) === 'eqArr') return undefined;
    return { container: this.#zone, index: itemsOf(this.#zone).length };
  }

  /** Behind the integral or function in which a bracket would close, or a matrix go on, that was opened before it. */
  #openedBefore(place: ContainerPlace, character: string): ContainerPlace | undefined {
    let outer: ContainerPlace | undefined = place;
    while (outer && !this.#isOpen(outer, character)) outer = this.#behindOperand(outer, operators);
    return outer === place ? undefined : outer;
  }

  /** Whether a bracket is open there, or a bar that such a sign closes. */
  #isOpen({ container, index }: ContainerPlace, character = ')'): boolean {
    const tokens = itemsOf(container).slice(0, index).map(tokenOf);
    return isBar(character) ? hasOpenBar(tokens, character) : depthAt(tokens, index) > 0;
  }

  /** Behind the integral or function at the end of whose operand the place is. */
  #behindOperand({ container, index }: ContainerPlace, names: readonly string[]): ContainerPlace | undefined {
    const items = itemsOf(container);
    const around = new MathPlaces(this.#zone).around(container);
    const holder = around && itemsOf(around.container)[around.index]!.node;
    const isOperand = localName(container) === 'e' && holder && names.includes(localName(holder));
    const isEscaped = index > 0 && tokenOf(items[index - 1]!) === '\\';
    if (!isOperand || isEscaped || index < items.length) return undefined;
    return { container: around.container, index: around.index + 1 };
  }

  /** Builds up what waits there for a blank. Answers where the caret stands then. */
  #buildAt(place: ContainerPlace): ContainerPlace {
    if (this.#isDeep(place.container)) return place;
    const { container, index } = this.#put(place, ' ');
    const built = buildUpBefore(container, index, this.#options);
    if (!built) removeItems(container, index - 1, index, this.#options.track);
    return built ?? place;
  }

  /** `<=` is ≤: what stands for another sign together with the new one goes. */
  #paired({ container, index }: ContainerPlace, character: string): [ContainerPlace, string] | undefined {
    if (this.#options.syntax === 'latex') return undefined;
    const before = itemsOf(container)
      .slice(Math.max(0, index - 2), index)
      .map(tokenOf)
      .map(token => (typeof token === 'string' ? token : ' '))
      .join('');
    const [typed, sign] = signAtEnd(before + character) ?? [];
    if (!typed || !sign) return undefined;
    const from = index - typed.length + 1;
    removeItems(container, from, index, this.#options.track);
    return [{ container, index: from }, sign];
  }

  #put({ container, index }: ContainerPlace, character: string): ContainerPlace {
    const { track } = this.#options;
    const stored = (like: LosslessNode) => this.#options.letters.stored(character, styleOf(like));
    const newRun = () => {
      const letters = this.#lettersAt(container, index);
      return writtenPieces([{ kind: 'text', text: character }], {
        letters,
        prefix: prefixOf(this.#zone),
      })[0]!;
    };
    insertText(container, index, stored, newRun, track);
    return { container, index: index + 1 };
  }

  finish(selection: MathSelection): MathEditResult | undefined {
    const { container, from, to } = rangeOf(new MathPlaces(this.#zone), selection);
    if (from !== to || this.#isDeep(container)) return undefined;
    // A number belongs to the whole equation.
    if (itemsOf(this.#zone).some(item => tokenOf(item) === '#')) return this.form('professional');
    const ended = { container, index: from };
    const place = this.#behindComma(ended);
    if (place !== ended) return this.#changed(place);
    let built: ContainerPlace | undefined;
    for (let at: ContainerPlace | undefined = ended; at; at = this.#behindOperand(at, operators))
      if (waitsForBlank(at, this.#options)) at = built = this.#buildAt(at);
    return built && this.#changed(built);
  }

  /** New letters look like those beside them, else like those of the equation. */
  #lettersAt(container: LosslessNode, index: number): MathLetters {
    const items = itemsOf(container);
    const beside = [items[index - 1], items[index]].find(item => item && !filledRuns([item]).every(areWords));
    return lettersOfItems(beside ? [beside] : itemsOf(this.#zone), this.#options.letters);
  }

  /** A blank at the end of an argument leads out of its structure. */
  #leftByBlank({ container, index }: ContainerPlace): ContainerPlace {
    const around = new MathPlaces(this.#zone).around(container);
    if (!around || index < itemsOf(container).length) return { container, index };
    removeItems(container, index - 1, index, this.#options.track);
    const outside = { container: around.container, index: around.index + 1 };
    // With the sine of `1/sin x`, the fraction is complete, too.
    return waitsForBlank(outside, this.#options) ? this.#buildAt(outside) : outside;
  }

  insert(selection: MathSelection, line: string, syntax?: MathSyntax): MathEditResult {
    const places = new MathPlaces(this.#zone);
    const range = rangeOf(places, selection);
    if (this.#isDeep(range.container)) return { selection, isChanged: false };
    const { track } = this.#options;
    const letters = this.#lettersAt(range.container, range.from);
    const nodes = readFormula(line, { letters, prefix: prefixOf(this.#zone) }, syntax);
    const taken = nodesBetween(range);
    const boxes = nodes.flatMap(emptyArguments);
    const [first, second] = boxes;
    if (first && taken.length > 0) insertNodes(first, 0, taken);
    removeItems(range.container, range.from, range.to, track);
    const before = itemsOf(range.container).length;
    insertNodes(range.container, range.from, nodes, track);
    const end = range.from + itemsOf(range.container).length - before;
    const empty = taken.length > 0 ? second : first;
    return this.#changed(empty ? { container: empty, index: 0 } : { container: range.container, index: end });
  }

  delete(selection: MathSelection, by: 1 | -1): MathEditResult | undefined {
    const places = new MathPlaces(this.#zone);
    const range = rangeOf(places, selection);
    if (range.to > range.from) return this.#changed(this.#cleared(selection));
    const { container, from: index } = range;
    const item = itemsOf(container)[by < 0 ? index - 1 : index];
    if (item && item.at === undefined) {
      const at = by < 0 ? index - 1 : index;
      return selected(places, { container, from: at, to: at + 1 });
    }
    if (item) {
      const from = by < 0 ? index - 1 : index;
      removeItems(container, from, from + 1, this.#options.track);
      return this.#changed({ container, index: from });
    }
    const around = places.around(container);
    if (!around) return undefined;
    const structure = itemsOf(around.container)[around.index]!.node;
    const isBlank = shownArguments(structure).every(each => itemsOf(each).length === 0);
    if (isBlank) return selected(places, { ...around, from: around.index, to: around.index + 1 });
    const beside = places.beside(selection.focus, by);
    return beside && { selection: { focus: stopOf(beside) }, isChanged: false };
  }

  paste(selection: MathSelection, markup: string): MathEditResult {
    const { track } = this.#options;
    const { container, from, to } = rangeOf(new MathPlaces(this.#zone), selection);
    const letters = this.#lettersAt(container, from);
    const adopted = adoptedMath(markup, { letters, prefix: prefixOf(this.#zone) });
    if (!adopted || this.#isDeep(container)) return { selection, isChanged: false };
    const zones = localName(adopted) === 'oMath' ? [adopted] : elements(adopted, 'oMath');
    removeItems(container, from, to, track);
    const before = itemsOf(container).length;
    insertNodes(
      container,
      from,
      zones.flatMap(zone => elements(zone)),
      track,
    );
    return this.#changed({ container, index: from + itemsOf(container).length - before });
  }

  form(form: 'professional' | 'linear'): MathEditResult {
    const { letters, syntax, track } = this.#options;
    if (form === 'professional') buildUpAll(this.#zone, this.#options);
    // What is on one line already says itself what it means.
    else if (itemsOf(this.#zone).some(({ at }) => at === undefined)) {
      const read = parseXmlText(serialize(this.#zone));
      const text = syntax === 'latex' ? latexText(read) : linearText(read, true);
      const own = lettersOfItems(itemsOf(this.#zone), letters);
      const keep = keptOnLine(this.#zone, own);
      const writing = { letters: own, prefix: prefixOf(this.#zone), keep };
      const line = writtenPieces([{ kind: 'text', text }], writing);
      removeItems(this.#zone, 0, itemsOf(this.#zone).length, track);
      insertNodes(this.#zone, 0, text === '' ? [] : line, track);
    }
    return this.#changed({ container: this.#zone, index: itemsOf(this.#zone).length });
  }

  look(selection: MathSelection, change: (part: LosslessNode) => void): MathEditResult {
    const places = new MathPlaces(this.#zone);
    const range = rangeOf(places, selection);
    const isAll = range.from === range.to;
    const [container, from, to] = isAll
      ? [this.#zone, 0, itemsOf(this.#zone).length]
      : [range.container, range.from, range.to];
    for (const part of cutOut(container, from, to)) change(part);
    const now = new MathPlaces(this.#zone);
    const place = (index: number) => stopOf(now.in(range.container, index));
    const focus = place(range.to);
    return { selection: isAll ? { focus } : { anchor: place(range.from), focus }, isChanged: true };
  }

  /** Where the caret stands once what was selected is gone. */
  #cleared(selection: MathSelection): ContainerPlace {
    const { container, from, to } = rangeOf(new MathPlaces(this.#zone), selection);
    removeItems(container, from, to, this.#options.track);
    return { container, index: from };
  }

  #changed({ container, index }: ContainerPlace): MathEditResult {
    const place = new MathPlaces(this.#zone).in(container, index);
    return { selection: { focus: stopOf(place) }, isChanged: true };
  }

  #isDeep(container: LosslessNode): boolean {
    const { argument } = new MathPlaces(this.#zone).in(container, 0);
    return argument.split('.').length > deepestArgument;
  }
}

const tokenBefore = ({ container, index }: ContainerPlace): Token | undefined => {
  const item = itemsOf(container)[index - 1];
  return item && tokenOf(item);
};

const stopOf = ({ argument, index }: { readonly argument: string; readonly index: number }) => ({
  argument,
  index,
});

function setAllWords(part: LosslessNode, areWords: boolean): void {
  for (const run of isRun(part) ? [part] : walk(part, 'r')) setWords(run, areWords);
}

/** The mark of words stands among the properties of formulas, in the place of other looks of letters. */
function setWords(run: LosslessNode, areWords: boolean): void {
  const prefix = prefixOf(run);
  let look = elements(run, 'rPr').find(each => prefixOf(each) === prefix);
  if (!look && !areWords) return;
  if (!look) {
    look = create(`${prefix}:rPr`);
    opened(run).children.unshift(look);
  }
  const gone = areWords ? ['scr', 'sty', 'nor'] : ['nor'];
  for (const each of elements(look).filter(each => gone.includes(localName(each)))) remove(look, each);
  if (areWords) {
    const literal = first(look, 'lit');
    opened(look).children.splice(
      literal ? look.children.indexOf(literal) + 1 : 0,
      0,
      create(`${prefix}:nor`),
    );
  } else if (elements(look).length === 0) remove(run, look);
}

/** What is selected; at a caret, no items. */
export function rangeOf(places: MathPlaces, { focus, anchor = focus }: MathSelection): MathRange {
  return places.between(anchor, focus);
}

function selected(places: MathPlaces, { container, from, to }: MathRange): MathEditResult {
  const [anchor, focus] = [from, to].map(index => stopOf(places.in(container, index)));
  return { selection: { anchor: anchor!, focus: focus! }, isChanged: false };
}

/** Copies of what a range holds; characters of one run are one run again. */
export function nodesBetween({ container, from, to }: MathRange): LosslessNode[] {
  const nodes: LosslessNode[] = [];
  let last: LosslessNode | undefined;
  for (const { node, at } of itemsOf(container).slice(from, to)) {
    const letter = at === undefined ? undefined : lettersOf(node)[at]!;
    if (letter === undefined) nodes.push(cloneTree(node));
    else if (node === last) nodes.push(runLike(node, lettersOf(nodes.pop()!).join('') + letter));
    else nodes.push(runLike(node, letter));
    last = letter === undefined ? undefined : node;
  }
  return nodes;
}

/** The boxes of new structures that wait for something, in their order. */
function emptyArguments(node: LosslessNode): readonly LosslessNode[] {
  if (argumentsOf(node).length === 0) return [];
  return shownArguments(node).flatMap(argument => {
    const items = itemsOf(argument);
    return items.length === 0
      ? [argument]
      : items.flatMap(item => (item.at === undefined ? emptyArguments(item.node) : []));
  });
}
