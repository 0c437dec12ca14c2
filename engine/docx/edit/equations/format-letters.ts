// Gives letters of equations another look. Their weight and slant are properties of the formula, all else is as in text.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder, removeChildren } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, prefixOf } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { rangeOf } from '#math/edit/apply-edit.ts';
import { isOn, itemsOf, styleOf } from '#math/edit/items.ts';
import { MathPlaces, type MathSelection } from '#math/edit/places.ts';

/** Changes the properties of text of an element that has some; `inherits` tells which switches are on by themselves. */
type Format = (owner: LosslessNode, inherits?: (name: string) => boolean) => void;

/** Formats all letters in an element, also those of equations, with what their structures draw. `prefix` is that of text. */
export function formatRuns(node: LosslessNode, prefix: string, format: Format): void {
  for (const run of hasLocalName(node, 'r') ? [node] : walk(node, 'r')) {
    if (prefixOf(run) === prefix) format(run);
    else formatLetters(run, prefix, format);
  }
  for (const control of walk(node, 'ctrlPr')) inItsFont(control, format);
}

/** Letters of formulas slant unless they say otherwise. */
const usual = 'i';
const slants = (name: string) => name === 'i' || name === 'iCs';

/** Only few fonts have formulas. */
function inItsFont(owner: LosslessNode, format: Format): void {
  const fonts = first(first(owner, 'rPr'), 'rFonts');
  const kept = fonts && cloneTree(fonts);
  format(owner, slants);
  const now = first(owner, 'rPr');
  if (now) removeChildren(now, 'rFonts');
  if (kept) insertInOrder(now ?? ensure(owner, `${prefixOf(fonts)}:rPr`), kept);
}

function formatLetters(run: LosslessNode, prefix: string, format: Format): void {
  const properties = elements(run, 'rPr');
  const formula = properties.find(each => prefixOf(each) === prefixOf(run));
  const look = properties.find(each => each !== formula);
  const holder = create(`${prefix}:r`, {}, [look ?? create(`${prefix}:rPr`)]);
  if (isOn(first(formula, 'nor'))) format(holder);
  else {
    const style = styleOf(run);
    const before = first(holder, 'rPr')!;
    setProperty(before, `${prefix}:b`, style.includes('b') ? {} : null);
    setProperty(before, `${prefix}:i`, style.includes('i') ? null : { [`${prefix}:val`]: 0 });
    inItsFont(holder, format);
    const after = first(holder, 'rPr');
    const slant = first(after, 'i');
    const next = `${isOn(first(after, 'b')) ? 'b' : ''}${!slant || isOn(slant) ? 'i' : ''}` || 'p';
    // A tracked look says both again, as the formula's own property has no record.
    if (after && !first(after, 'rPrChange')) removeChildren(after, 'b', 'bCs', 'i', 'iCs');
    if (next !== style) setStyle(run, formula, next);
  }
  if (look) remove(run, look);
  const now = first(holder, 'rPr');
  if (!now) return;
  const [before] = elements(run, 'rPr');
  opened(run).children.splice(before ? run.children.indexOf(before) + 1 : 0, 0, now);
}

/** Settles what is tracked of the look of a run; letters of a formula that were bold or slanted before are so again. */
export function settleLetters(run: LosslessNode, look: LosslessNode, settle: () => void): void {
  const says = () => {
    const [bold, slant] = [first(look, 'b'), first(look, 'i')];
    return { isBold: isOn(bold), isSlanted: !slant || isOn(slant) };
  };
  const now = says();
  settle();
  const { isBold, isSlanted } = says();
  if (prefixOf(look) === prefixOf(run) || (isBold === now.isBold && isSlanted === now.isSlanted)) return;
  const formula = elements(run, 'rPr').find(each => prefixOf(each) === prefixOf(run));
  setStyle(run, formula, `${isBold ? 'b' : ''}${isSlanted ? 'i' : ''}` || 'p');
}

function setStyle(run: LosslessNode, formula: LosslessNode | undefined, style: string): void {
  const prefix = prefixOf(run);
  const properties = formula ?? create(`${prefix}:rPr`);
  if (!formula) opened(run).children.unshift(properties);
  const old = first(properties, 'sty');
  if (style === usual && old) {
    remove(properties, old);
    if (elements(properties).length === 0) remove(run, properties);
  } else if (old) setAttribute(old, `${prefix}:val`, style);
  else if (style !== usual) {
    const before = elements(properties, 'lit').concat(elements(properties, 'scr')).at(-1);
    const at = before ? properties.children.indexOf(before) + 1 : 0;
    opened(properties).children.splice(at, 0, create(`${prefix}:sty`, { [`${prefix}:val`]: style }));
  }
}

/** What letters say of themselves; the rest is as in the text around. */
export interface LetterLook {
  readonly bold: boolean;
  readonly italic: boolean;
  /** In points. */
  readonly size?: number;
  readonly color?: string;
}

/** Of the first selected letter, or the one before the caret. */
export function lookOfLetters(zone: LosslessNode, selection: MathSelection): LetterLook | undefined {
  const { container, from, to } = rangeOf(new MathPlaces(zone), selection);
  const item = itemsOf(container)[from < to ? from : Math.max(0, from - 1)];
  const run = item && (item.at === undefined ? walk(item.node, 'r')[0] : item.node);
  if (!run) return undefined;
  const look = elements(run, 'rPr').find(each => prefixOf(each) !== prefixOf(run));
  const size = Number(attribute(first(look, 'sz'), 'val')) / 2;
  const color = attribute(first(look, 'color'), 'val');
  const style = styleOf(run);
  return {
    bold: style.includes('b'),
    italic: style.includes('i'),
    ...(size > 0 && { size }),
    ...(color && /^[\da-f]{6}$/i.test(color) && { color: `#${color}` }),
  };
}
