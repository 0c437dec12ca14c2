// What stands in an argument of an equation: every character of a run and every structure is an item, whoever put it in.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace, serialize } from '#core/lossless/node.ts';
import { decodeXmlEntities, escapeText } from '#core/xml/entities.ts';
import {
  addedContent,
  argumentsIn,
  hidingFlag,
  isPromptStyle,
  type MathTree,
  removedContent,
} from '#math/model/structures.ts';

export interface MathItem {
  /** The argument's element, or a tracked insertion within it. */
  readonly parent: LosslessNode;
  /** A structure, or the run of a character. */
  readonly node: LosslessNode;
  /** Of a character: its index among those of its run. */
  readonly at?: number;
}

const writtenTree: MathTree<LosslessNode> = { nameOf: localName, childrenOf: elements };

/** The argument elements of a structure, in the order in which a caret goes through them. */
export const argumentsOf = (structure: LosslessNode): readonly LosslessNode[] =>
  argumentsIn(structure, writtenTree);

/** The same without those that the structure hides. */
export function shownArguments(structure: LosslessNode): readonly LosslessNode[] {
  const name = localName(structure);
  const properties = first(structure, `${name}Pr`);
  return argumentsOf(structure).filter(argument => {
    const flag = hidingFlag(name, localName(argument));
    return !flag || !isOn(first(properties, flag));
  });
}

/** Whether an element that switches something on does so. */
export const isOn = (flag: LosslessNode | undefined): boolean =>
  flag !== undefined && !/\bval\s*=\s*["'](?:0|false|off)["']/i.test(flag.open);

export const isRun = (node: LosslessNode): boolean => localName(node) === 'r';
/** Whether the letters of a run are words rather than parts of a formula. */
export const areWords = (run: LosslessNode): boolean => isOn(first(first(run, 'rPr'), 'nor'));

/** What a run says of its letters as parts of a formula, not as text. */
export const formulaLook = (run: LosslessNode): LosslessNode | undefined =>
  elements(run, 'rPr').find(each => each.name.split(':')[0] === run.name.split(':')[0]);

/** How a run's letters stand in a formula: `p` upright, `b` bold, `i` slanted and `bi` both. Words stand upright. */
export const styleOf = (run: LosslessNode): string =>
  areWords(run) ? 'p' : (attribute(first(formulaLook(run), 'sty'), 'val') ?? 'i');

export const isBold = (run: LosslessNode): boolean => styleOf(run).startsWith('b');

export const isInsertion = (node: LosslessNode): boolean => addedContent.has(localName(node));
export const isRemoval = (node: LosslessNode): boolean => removedContent.has(localName(node));

/** The items of an argument, or of a whole equation. */
export function itemsOf(container: LosslessNode): readonly MathItem[] {
  return elements(container).flatMap((node): readonly MathItem[] => {
    if (isRun(node)) return lettersOf(node).map((_, at) => ({ parent: container, node, at }));
    if (isInsertion(node)) return itemsOf(node);
    if (isRemoval(node) || argumentsOf(node).length === 0) return [];
    return [{ parent: container, node }];
  });
}

/** The characters of a run. The prompt of an empty equation has none. */
export const lettersOf = (run: LosslessNode): readonly string[] => {
  const content = first(run, 't');
  const texts = content?.children.filter(each => typeof each === 'string' && !each.startsWith('<')) ?? [];
  return isPrompt(run) ? [] : Array.from(decodeXmlEntities(texts.join('')));
};

const isPrompt = (run: LosslessNode): boolean =>
  elements(run, 'rPr').some(look => isPromptStyle(attribute(first(look, 'rStyle'), 'val')));

export function setLetters(run: LosslessNode, text: string): void {
  const name = sameNamespace(run, 't');
  const isKept = text !== text.trim();
  const written = create(name, isKept ? { 'xml:space': 'preserve' } : {}, [escapeText(text)]);
  const old = first(run, 't');
  if (old) run.children[run.children.indexOf(old)] = written;
  else opened(run).children.push(written);
}

/** A run that looks the same with another text. */
export function runLike(run: LosslessNode, text: string): LosslessNode {
  const copy = cloneTree(run);
  setLetters(copy, text);
  return copy;
}

/** Whether two runs look the same. */
export const isSameLook = (one: LosslessNode, other: LosslessNode): boolean => lookOf(one) === lookOf(other);

const lookOf = (run: LosslessNode): string =>
  elements(run)
    .filter(each => localName(each) !== 't')
    .map(serialize)
    .join('');
