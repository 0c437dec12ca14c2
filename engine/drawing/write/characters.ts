// How characters look, value by value: how each is written into run properties, and what changed between two looks.
// Links are the document's own.

import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { Fill } from '#drawing/model/paint.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { makeColorElement } from './color.ts';
import { writeEffects } from './effects.ts';
import { fillElement, type RegisterPicture } from './fill.ts';
import { outlineElement } from './outline.ts';

/** What writers of text need from the part that holds it. */
export interface TextWriting {
  /** The color as the part calls it: a slide may give the theme's colors other names. */
  readonly color: (color: string) => string;
  readonly picture?: RegisterPicture;
}

type Writer = (properties: LosslessNode, look: CharacterLook, part: TextWriting) => void;

interface RunValue {
  readonly keys: readonly (keyof CharacterLook)[];
  readonly write: Writer;
}

/** An attribute that is taken away where the look doesn't state it. */
function attributeValue<Key extends keyof CharacterLook>(
  key: Key,
  name: string,
  written: (value: NonNullable<CharacterLook[Key]>) => string,
): RunValue {
  return {
    keys: [key],
    write(properties, look) {
      const value = look[key];
      if (value === undefined || value === null) removeAttribute(properties, name);
      else setAttribute(properties, name, written(value as NonNullable<CharacterLook[Key]>));
    },
  };
}

const flag = (on: boolean) => (on ? '1' : '0');
const hundredths = (value: number) => String(Math.round(value * 100));

const themeFonts = { major: '+mj-lt', minor: '+mn-lt' } as const;

/** The typeface that an element names; theme fonts are named by reference, so that another theme changes them. */
function typeface(key: keyof CharacterLook, name: string): RunValue {
  return {
    keys: [key],
    write(properties, look) {
      const value = look[key] as string | undefined;
      if (value) setTypeface(properties, name, value);
      else removeChildren(properties, name);
    },
  };
}

/** What else the element says describes the face that it names, so it goes with it. */
function setTypeface(properties: LosslessNode, name: string, value: string): void {
  setChild(properties, create(`a:${name}`, { typeface: value }));
}

const values: readonly RunValue[] = [
  attributeValue('lang', 'lang', String),
  attributeValue('altLang', 'altLang', String),
  attributeValue('fontSize', 'sz', hundredths),
  attributeValue('bold', 'b', flag),
  attributeValue('italic', 'i', flag),
  {
    keys: ['underline', 'underlineStyle'],
    write(properties, { underline, underlineStyle }) {
      if (underline === undefined) removeAttribute(properties, 'u');
      else setAttribute(properties, 'u', underline ? (underlineStyle ?? 'sng') : 'none');
    },
  },
  {
    keys: ['strikethrough', 'doubleStrikethrough'],
    write(properties, { strikethrough, doubleStrikethrough }) {
      if (strikethrough === undefined && doubleStrikethrough === undefined)
        removeAttribute(properties, 'strike');
      else
        setAttribute(
          properties,
          'strike',
          doubleStrikethrough ? 'dblStrike' : strikethrough ? 'sngStrike' : 'noStrike',
        );
    },
  },
  attributeValue('kerningMinPt', 'kern', hundredths),
  {
    keys: ['allCaps', 'smallCaps'],
    write(properties, { allCaps, smallCaps }) {
      if (allCaps === undefined && smallCaps === undefined) removeAttribute(properties, 'cap');
      else setAttribute(properties, 'cap', allCaps ? 'all' : smallCaps ? 'small' : 'none');
    },
  },
  attributeValue('letterSpacing', 'spc', hundredths),
  attributeValue('normalizeHeight', 'normalizeH', flag),
  attributeValue('baseline', 'baseline', value => String(Math.round(value * 1000))),
  attributeValue('noProof', 'noProof', flag),
  {
    keys: ['textOutlineColor', 'textOutlineGradient', 'textOutlineWidthPt', 'textOutlineDash'],
    write: writeTextOutline,
  },
  {
    keys: ['color', 'themeColor', 'textNoFill', 'textGradientFill', 'textPatternFill', 'textPictureFill'],
    write: writeTextFill,
  },
  {
    keys: ['textShadow', 'textEffects'],
    write(properties, { textShadow, textEffects }) {
      const { glow, reflection, softEdgeRadiusPt, innerShadow } = textEffects ?? {};
      writeEffects(properties, {
        shadow: textShadow ?? null,
        glow: glow ? { opacity: 1, ...glow } : null,
        reflection: (reflection as never) ?? null,
        softEdgeRadiusPt: softEdgeRadiusPt ?? null,
        innerShadow: innerShadow ?? null,
      });
    },
  },
  {
    keys: ['highlightColor'],
    write(properties, { highlightColor }, part) {
      if (!highlightColor) removeChildren(properties, 'highlight');
      else setChild(properties, create('a:highlight', {}, [makeColorElement(part.color(highlightColor))]));
    },
  },
  {
    keys: ['underlineColor'],
    write(properties, { underlineColor }, part) {
      if (!underlineColor) return removeChildren(properties, 'uFill');
      const fill = create('a:solidFill', {}, [makeColorElement(part.color(underlineColor))]);
      setChild(properties, create('a:uFill', {}, [fill]));
    },
  },
  {
    keys: ['fontName', 'themeFontKind'],
    write(properties, { fontName, themeFontKind }) {
      if (!fontName) removeChildren(properties, 'latin');
      else setTypeface(properties, 'latin', themeFontKind ? themeFonts[themeFontKind] : fontName);
    },
  },
  typeface('eastAsianFontName', 'ea'),
  typeface('complexScriptFontName', 'cs'),
  typeface('symbolFont', 'sym'),
];

function writeTextFill(properties: LosslessNode, look: CharacterLook, part: TextWriting): void {
  const fill = fillOf(look, part);
  if (fill === undefined) removeChildren(properties, 'solidFill');
  else setChild(properties, fillElement(fill, part.picture));
}

function fillOf(look: CharacterLook, { color }: TextWriting): Fill | undefined {
  const { textGradientFill: gradient, textPatternFill: pattern, textPictureFill: picture } = look;
  if (look.textNoFill) return { type: 'none' };
  if (gradient)
    return {
      ...gradient,
      type: 'gradient',
      gradientStops: gradient.gradientStops.map(stop => ({ ...stop, color: color(stop.color) })),
    };
  if (pattern)
    return {
      type: 'pattern',
      patternPreset: pattern.preset,
      patternForeground: color(pattern.foreground),
      patternBackground: color(pattern.background),
    };
  if (picture) {
    const { rId, ...rest } = picture;
    return { type: 'picture', ...rest, ...(rId && { imageRelationshipId: rId }) };
  }
  const solid = look.color ?? (look.themeColor && `theme:${look.themeColor}`);
  return solid ? { type: 'solid', color: color(solid) } : undefined;
}

function writeTextOutline(properties: LosslessNode, look: CharacterLook, part: TextWriting): void {
  const { textOutlineColor: color, textOutlineGradient: gradient, textOutlineWidthPt: width } = look;
  if (color === undefined && gradient === undefined && width === undefined) {
    removeChildren(properties, 'ln');
    return;
  }
  const isNone = width === 0 && color === undefined && gradient === undefined;
  const line = outlineElement(
    isNone
      ? { none: true, widthPt: null, dashStyle: null }
      : {
          ...(gradient
            ? {
                gradientStops: gradient.gradientStops.map(stop => ({
                  ...stop,
                  color: part.color(stop.color),
                })),
                gradientAngle: gradient.gradientAngle ?? null,
              }
            : { color: color === undefined ? null : part.color(color) }),
          widthPt: width ?? null,
          dashStyle: look.textOutlineDash ?? null,
        },
    first(properties, 'ln'),
  );
  setChild(properties, line);
}

/** Whether two values of records are equal, whatever the order of their fields; pictures count by their ids. */
export function isSameValue(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || one === null || other === null) {
    return (one ?? undefined) === (other ?? undefined);
  }
  if (Array.isArray(one) !== Array.isArray(other)) return false;
  const [a, b] = [one as Record<string, unknown>, other as Record<string, unknown>];
  const isSamePicture = a.rId !== undefined && a.rId === b.rId;
  const keys = new Set([...Object.keys(a), ...Object.keys(b)]);
  for (const key of keys) {
    const isPicture = key === 'imageData' || key === 'imageContentType';
    if (!(isSamePicture && isPicture) && !isSameValue(a[key], b[key])) return false;
  }
  return true;
}

/** Writes into run properties everything in which two looks differ; what both state alike stays as it is stored. */
export function patchCharacters(
  properties: LosslessNode,
  before: CharacterLook,
  after: CharacterLook,
  part: TextWriting,
): void {
  for (const { keys, write } of values) {
    if (keys.some(key => !isSameValue(before[key], after[key]))) write(properties, after, part);
  }
}

/** What a command says of letters: all else stays as it is stored, and null goes back to what is inherited. */
export type CharacterChange = { readonly [Key in keyof CharacterLook]?: CharacterLook[Key] | null };

/** Writes into run properties only what was said. */
export function changeCharacters(properties: LosslessNode, change: CharacterChange, part: TextWriting): void {
  const said = Object.entries(change).filter(([, value]) => value !== undefined);
  // Nothing is like an empty record, so that each of them is written.
  const before = Object.fromEntries(said.map(([key]) => [key, {}]));
  const after = Object.fromEntries(said.map(([key, value]) => [key, value ?? undefined]));
  patchCharacters(properties, before as CharacterLook, after as CharacterLook, part);
}

/** Whether two looks are written alike. */
export function isSameCharacters(one: CharacterLook, other: CharacterLook): boolean {
  return values.every(({ keys }) => keys.every(key => isSameValue(one[key], other[key])));
}

/** Every value that a run can have. */
export const characterKeys: readonly (keyof CharacterLook)[] = values.flatMap(({ keys }) => keys);
