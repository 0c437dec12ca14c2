// Fill, outline and effects of letters as a person chooses them for drawn objects of all documents.

import { attributeEntries } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, withoutPrefix } from '#core/lossless/node.ts';
import { type ColorsBySlot, resolveColorText, themeSlot } from '#drawing/colors/color-text.ts';
import { type CharacterChange, changeCharacters } from '#drawing/write/characters.ts';
import { type OutlineChange, outlineElement } from '#drawing/write/outline.ts';
import type { RunChange } from './run-change.ts';
import { allOf, textColor } from './run-changes.ts';
import { newerProperty } from './text-effects.ts';

/**
 * Other kinds of fill, such as patterns and pictures, don't count as a fill here.
 */
const fills = /^(?:solid|grad|no)Fill$/;

/** `colors` are those of the theme. What the change doesn't name stays as it is stored. */
export const paintLetters =
  (change: CharacterChange, colors: ColorsBySlot): RunChange =>
  (properties, context) => {
    // A separate element to work on: the drawing code changes it, and the run itself is written
    // only by the changes put together below. The outline's fields are held back from it because
    // `outlined` builds the line.
    const drawn = asDrawn(properties, context.prefix);
    const { textOutlineColor, textOutlineGradient, textOutlineWidthPt, textOutlineDash, ...others } = change;
    changeCharacters(drawn, others, { color: String });
    // Only values that are given get in; a `null` color is handled further down, where it takes
    // the whole outline away.
    const line: OutlineChange = {
      ...(textOutlineColor && { color: textOutlineColor }),
      ...(textOutlineWidthPt && { widthPt: textOutlineWidthPt }),
      ...(textOutlineDash && { dashStyle: textOutlineDash }),
    };
    // Decides by the names of the fields, not by their values, so a field that is `null` still has
    // its group rewritten. Groups that no field names aren't touched.
    const keys = Object.keys(change).join(' ');
    allOf(
      ...(/textShadow|textEffects/.test(keys) ? effectsOf(drawn) : []),
      ...(/textOutline/.test(keys)
        ? [outlined(first(drawn, 'ln'), textOutlineColor === null ? null : line)]
        : []),
      ...(/\bcolor|Fill/.test(keys) ? fillOf(drawn, change, colors) : []),
    )(properties, context);
  };

/**
 * Writes all three kinds from the changed list; one that the list lacks gives `undefined`.
 */
function effectsOf(drawn: LosslessNode): readonly RunChange[] {
  const list = first(drawn, 'effectLst');
  return (['glow', 'shadow', 'reflection'] as const).map(name =>
    newerProperty(name, () => {
      const effect = list && first(list, name === 'shadow' ? 'outerShdw' : name);
      return effect && stored(effect, name);
    }),
  );
}

/**
 * A line is stored only if it has a fill of its own, `noFill` included. The old line is handed on,
 * so a change of the dash alone can keep its color.
 */
function outlined(old: LosslessNode | undefined, change: OutlineChange | null): RunChange {
  const line = change && outlineElement(change, old);
  const isDrawn = line && elements(line).some(each => fills.test(localName(each)));
  return newerProperty('textOutline', () => (isDrawn ? stored(line, 'textOutline') : undefined));
}

/**
 * Letters have their color in two places: the text's own color and the newer `textFill`. For
 * `#0000ff|alpha=25000` the first gets `#0000ff` and the second keeps the fill with its alpha. A
 * gradient gives its first stop as the own color. With `textNoFill` and no color, only `textFill`
 * is written.
 */
function fillOf(drawn: LosslessNode, change: CharacterChange, colors: ColorsBySlot): readonly RunChange[] {
  const fill = elements(drawn).find(each => fills.test(localName(each)));
  const color = mainColor(change);
  // Where the own color says all, `textFill` has to go, or an older fill would stay beside the new
  // color.
  const isKept = fill && !(color && isPlain(change, color));
  return [
    ...(color ? [textColor(documentColor(color, colors))] : []),
    newerProperty('textFill', () => (isKept ? create('w14:textFill', {}, [stored(fill)]) : undefined)),
  ];
}

const mainColor = ({ color, textGradientFill }: CharacterChange): string | undefined =>
  color ?? textGradientFill?.gradientStops[0]?.color;

/** The text's own color says all. */
const isPlain = ({ color, textGradientFill, textNoFill }: CharacterChange, main: string): boolean =>
  color === main && !textGradientFill && !textNoFill && !main.includes('|') && !main.startsWith('rgba');

/**
 * Slots that documents call by another name; the others, such as `accent1`, keep theirs.
 */
const names: Readonly<Record<string, string>> = {
  lt1: 'background1',
  dk1: 'text1',
  lt2: 'background2',
  dk2: 'text2',
};

/**
 * Gives `slot::#rrggbb` for a plain theme color and `#rrggbb` otherwise. Where the slot is `dk1`
 * and the theme has it as `#000000`, that is `text1::#000000`. Alpha is cut off first, so it
 * doesn't cost a color its slot, but any other modifier after a `|` does. What can't be resolved
 * becomes black.
 */
function documentColor(color: string, colors: ColorsBySlot): string {
  const plain = color.replace(/\|alpha=\d+/, '');
  const shown = /^#[\da-f]{6}/i.exec(resolveColorText(plain, colors) ?? '')?.[0] ?? '#000000';
  const slot = plain.startsWith('theme:') && !plain.includes('|') ? themeSlot(plain.slice(6)) : undefined;
  return slot ? `${names[slot] ?? slot}::${shown}` : shown;
}

/** The run's newer properties as a drawing has them. */
function asDrawn(properties: LosslessNode, prefix: string): LosslessNode {
  // Older properties may have the same name, under the prefix of the text.
  const newer = (name: string) =>
    elements(properties).find(each => localName(each) === name && !each.name.startsWith(`${prefix}:`));
  const [line, fill] = [newer('textOutline'), newer('textFill')];
  const effects = (['glow', 'shadow', 'reflection'] as const).flatMap(name => {
    const own = newer(name);
    return own ? [drawing(own, name === 'shadow' ? 'outerShdw' : name)] : [];
  });
  // Line, fill, effects is the order that drawings require. `textFill` is only a wrapper, so its
  // children go in directly; `fillOf` wraps the fill again.
  return create('a:rPr', {}, [
    ...(line ? [drawing(line, 'ln')] : []),
    ...(fill ? elements(fill).map(each => drawing(each)) : []),
    ...(effects.length > 0 ? [create('a:effectLst', {}, effects)] : []),
  ]);
}

const drawing = (node: LosslessNode, name = localName(node)): LosslessNode =>
  translated(node, name, local => `a:${local}`, withoutPrefix);

/** What drawings leave out because it is usual. */
const stated: Readonly<Record<string, Readonly<Record<string, string | number>>>> = {
  shadow: { blurRad: 0, dist: 0, dir: 0, sx: 100000, sy: 100000, kx: 0, ky: 0, algn: 'b' },
  reflection: {
    ...{ blurRad: 0, stA: 100000, stPos: 0, endA: 0, endPos: 100000, dist: 0, dir: 0, fadeDir: 5400000 },
    ...{ sx: 100000, sy: 100000, kx: 0, ky: 0, algn: 'b' },
  },
  textOutline: { w: 9525, cap: 'flat', cmpd: 'sng', algn: 'ctr' },
};

/**
 * The way back from `drawing`: elements and attributes both get the prefix, while drawings have
 * bare attributes.
 */
const stored = (node: LosslessNode, name = localName(node)): LosslessNode =>
  translated(
    node,
    name,
    local => `w14:${local}`,
    own => `w14:${withoutPrefix(own)}`,
  );

/** The same element in the other namespace. Documents say how much shines through a color, drawings how much doesn't. */
function translated(
  node: LosslessNode,
  name: string,
  elementName: (local: string) => string,
  attributeName: (name: string) => string,
): LosslessNode {
  // Left out because the target has its own namespaces and doesn't take these two attributes.
  const own = attributeEntries(node).filter(([each]) => !/^xmlns|^rotWithShape$|^flip$/.test(each));
  const isAlpha = name === 'alpha';
  // Own values come after the usual ones and so win. Alpha is turned round by 100000 − value:
  // 25000 becomes 75000, and the same step on the way back gives 25000 again.
  const attributes = Object.fromEntries(
    [...Object.entries(stated[name] ?? {}), ...own].map(([each, value]) => [
      attributeName(each),
      isAlpha ? String(100_000 - Number(value)) : value,
    ]),
  );
  const children = elements(node).map(each => translated(each, localName(each), elementName, attributeName));
  return create(elementName(name), attributes, children);
}
