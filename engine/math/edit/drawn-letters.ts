// How letters of equations look in drawn text. Files name the bold and slanted ones by alphabets of their own.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { patchCharacters } from '#drawing/write/characters.ts';
import { shownLetter } from '#math/layout/characters.ts';
import { mathLetter } from '#math/model/alphabets.ts';
import { rangeOf } from './apply-edit.ts';
import { isOn, itemsOf, lettersOf, setLetters } from './items.ts';
import { MathPlaces, type MathSelection } from './places.ts';

/** What letters in an equation may have of their own. */
export type DrawnLook = Pick<CharacterLook, 'bold' | 'italic' | 'fontSize' | 'color'>;

/**
 * A run can hold two `rPr` elements, one of drawn text and one of formulas; the prefix alone tells
 * them apart.
 */
const ownLook = (run: LosslessNode) => elements(run, 'rPr').find(each => each.name.startsWith('a:'));
const formulaOf = (run: LosslessNode) => elements(run, 'rPr').find(each => !each.name.startsWith('a:'));

/** How a run's letters look. */
function lookOf(run: LosslessNode): DrawnLook {
  const properties = ownLook(run);
  // Hundredths of a point: `1800` gives 18. Without the attribute this is NaN, which fails the
  // test below, so no size is reported.
  const size = Number(properties && attribute(properties, 'sz'));
  const fill = first(properties, 'solidFill');
  const color = fill && readColor(parseXmlText(serialize(fill)));
  // The first real letter decides about the slant, by its alphabet; in `+h` that is the `h`. A run
  // without one counts as slanted.
  const letter = lettersOf(run).find(each => /\p{L}/u.test(each));
  const shown = letter && shownLetter(letter, 'plain');
  return {
    bold: properties !== undefined && isOnAttribute(properties, 'b'),
    italic: shown ? shown.italic : true,
    ...(size > 0 && { fontSize: size / 100 }),
    ...(color && { color }),
  };
}

const isOnAttribute = (node: LosslessNode, name: string) => /^(?:1|true)$/.test(attribute(node, name) ?? '');

/** Of the first selected letter, or the one before the caret. */
export function lookInEquation(zone: LosslessNode, selection: MathSelection): DrawnLook | undefined {
  const { container, from, to } = rangeOf(new MathPlaces(zone), selection);
  // A caret takes the item before it: at 4 that is item 3, at 0 the first one. In an empty
  // argument there is none, and the answer is undefined.
  const item = itemsOf(container)[from < to ? from : Math.max(0, from - 1)];
  const run = item && (item.at === undefined ? walk(item.node, 'r')[0] : item.node);
  return run && lookOf(run);
}

/** Gives another look to letters, and to what structures draw themselves. */
export const changedLook =
  (change: (look: DrawnLook) => Partial<CharacterLook>) =>
  (part: LosslessNode): void => {
    for (const run of hasLocalName(part, 'r') ? [part] : walk(part, 'r')) {
      if (lettersOf(run).length > 0) changeRun(run, change(lookOf(run)));
    }
    // These have no letters to read a look from, so `change` gets an empty one and what it returns
    // is all that is set.
    for (const control of walk(part, 'ctrlPr')) patch(control, {}, change({}));
  };

function changeRun(run: LosslessNode, { bold, italic, ...change }: Partial<CharacterLook>): void {
  const before = lookOf(run);
  // The style names both at once, so the one that isn't changed comes from the old look: bold
  // alone on a slanted `h` gives `bi`. With both off, the empty string turns into `p`.
  const next = { ...before, ...(bold !== undefined && { bold }), ...(italic !== undefined && { italic }) };
  patch(run, before, { ...next, ...change });
  // Such a run is ordinary text: its look is in the properties just patched, and its characters
  // stay as they are.
  if (isOn(first(formulaOf(run), 'nor'))) return;
  const style = `${next.bold ? 'b' : ''}${next.italic ? 'i' : ''}` || 'p';
  // Each letter first goes back to its plain form, since it may already be of another alphabet: 𝒉
  // becomes `h`, and then what the new style asks for.
  const letters = lettersOf(run).map(letter => mathLetter(shownLetter(letter, 'plain').text, style));
  setLetters(run, letters.join(''));
  setStyle(run, style);
}

/** Sizes and colors as text has them; formulas keep their typeface. */
function patch(owner: LosslessNode, before: DrawnLook, { fontSize, color, bold, italic }: DrawnLook): void {
  let properties = ownLook(owner);
  if (!properties) {
    properties = create('a:rPr');
    const formula = formulaOf(owner);
    // Behind the formula's own properties, or first where there are none; the text of a run has to
    // follow both.
    opened(owner).children.splice(formula ? owner.children.indexOf(formula) + 1 : 0, 0, properties);
  }
  // An absent size or color keeps the old one. Bold and italic are compared with undefined
  // instead, because false is a value that must get through.
  const after = {
    ...before,
    ...(fontSize && { fontSize }),
    ...(color && { color }),
    ...(bold !== undefined && { bold }),
    ...(italic !== undefined && { italic }),
  };
  patchCharacters(properties, before, after, { color: name => name });
}

/** Slanted letters need no word of it. */
function setStyle(run: LosslessNode, style: string): void {
  let formula = formulaOf(run);
  const stated = first(formula, 'sty');
  // A style that is already stated is still rewritten below, even to `i`, or the old one would go
  // on to apply.
  if (!stated && style === 'i') return;
  if (stated) {
    setAttribute(stated, 'm:val', style);
    return;
  }
  // `patch` has run by now and may have put the drawn properties first; these have to stand before
  // them.
  if (!formula) opened(run).children.unshift((formula = create('m:rPr')));
  // `sty` has its place behind `lit` and `scr`: behind `scr` if both are there, at the very
  // beginning if neither is.
  const before = elements(formula, 'lit').concat(elements(formula, 'scr')).at(-1);
  const at = before ? formula.children.indexOf(before) + 1 : 0;
  opened(formula).children.splice(at, 0, create('m:sty', { 'm:val': style }));
}
