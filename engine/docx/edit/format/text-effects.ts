// The newer effects on letters, which stand behind a run's older properties in an order of their own.
import { attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { emuPerPoint } from '#types/units.ts';
import { storedColor } from './named-color.ts';
import type { RunChange } from './run-change.ts';

const names = [
  'glow',
  'shadow',
  'reflection',
  'textOutline',
  'textFill',
  'scene3d',
  'props3d',
  'ligatures',
  'numForm',
  'numSpacing',
  'stylisticSets',
  'cntxtAlts',
] as const;

type Name = (typeof names)[number];

/** Effects as they begin; their strength and colors follow the theme. */
const usual = {
  textOutline:
    '<w14:textOutline w14:w="9525" w14:cap="rnd" w14:cmpd="sng" w14:algn="ctr"><w14:solidFill><w14:schemeClr w14:val="accent1"/></w14:solidFill><w14:prstDash w14:val="solid"/><w14:round/></w14:textOutline>',
  shadow:
    '<w14:shadow w14:blurRad="50800" w14:dist="38100" w14:dir="2700000" w14:sx="100000" w14:sy="100000" w14:kx="0" w14:ky="0" w14:algn="tl"><w14:srgbClr w14:val="000000"><w14:alpha w14:val="60000"/></w14:srgbClr></w14:shadow>',
  glow: '<w14:glow w14:rad="101600"><w14:schemeClr w14:val="accent1"><w14:alpha w14:val="60000"/></w14:schemeClr></w14:glow>',
  reflection:
    '<w14:reflection w14:blurRad="6350" w14:stA="55000" w14:stPos="0" w14:endA="300" w14:endPos="45500" w14:dist="0" w14:dir="5400000" w14:sx="100000" w14:sy="-100000" w14:kx="0" w14:ky="0" w14:algn="bl"/>',
} as const;

type Effect = keyof typeof usual;

const word2010 = 'http://schemas.microsoft.com/office/word/2010/wordml';

/** An older property may have the same name, under the prefix of the text. */
const rankOf = (node: LosslessNode, prefix: string): number =>
  node.name.startsWith(`${prefix}:`) ? -1 : names.indexOf(localName(node) as Name);

/** Gives letters one of the effects, or takes it away. */
export const textEffect = (name: Effect, isOn: boolean): RunChange =>
  newerProperty(name, () => (isOn ? parseElement(usual[name]) : undefined));

/** Colors of their own that letters have would cover the one that a person chooses. */
export const withoutTextFill: RunChange = newerProperty('textFill', () => undefined);

/** A name such as `standardContextual`, `oldStyle` or `tabular`; the usual forms are `none` and `default`. */
export const letterForm = (name: 'ligatures' | 'numForm' | 'numSpacing', value: string): RunChange =>
  newerProperty(name, () => created(name, { val: value }));

/** One of the twenty other looks that some fonts have for letters; 0 for the usual one. */
export const stylisticSet = (number: number): RunChange =>
  newerProperty('stylisticSets', () =>
    number > 0 ? created('stylisticSets', {}, [created('styleSet', { id: number })]) : undefined,
  );

/** The color of an effect, which letters get where they don't have it. Its transparency stays. */
export const effectColor = (name: Effect, color: string): RunChange =>
  changedEffect(name, effect => {
    const holder = first(effect, 'solidFill') ?? effect;
    const old = elements(holder).find(each => /Clr$/.test(localName(each)));
    const next = colored(color, old ? elements(old, 'alpha').map(cloneTree) : []);
    if (name === 'textOutline' && holder === effect) {
      // A fading line becomes one of a single color.
      const fill = elements(effect).find(each => /Fill$/.test(localName(each)));
      const solid = created('solidFill', {}, [next]);
      if (fill) effect.children[effect.children.indexOf(fill)] = solid;
      else effect.children.unshift(solid);
    } else if (old) holder.children[holder.children.indexOf(old)] = next;
    else holder.children.unshift(next);
  });

/** A length of an effect, such as the line's width `w`, in points. */
export const effectLength = (
  name: Effect,
  length: 'w' | 'rad' | 'blurRad' | 'dist',
  points: number,
): RunChange => changedEffect(name, effect => set(effect, length, Math.round(points * emuPerPoint)));

export const shadowDirection = (degrees: number): RunChange =>
  changedEffect('shadow', effect => set(effect, 'dir', Math.round((((degrees % 360) + 360) % 360) * 60000)));

/** The outline's dashes, by their name in drawings. */
export const outlineDash = (dash: string): RunChange =>
  changedEffect('textOutline', effect => {
    const old = first(effect, 'prstDash');
    if (old) set(old, 'val', dash);
    else {
      const at = elements(effect).findIndex(each => /^(?:round|bevel|miter)$/.test(localName(each)));
      const next = created('prstDash', { val: dash });
      effect.children.splice(at < 0 ? effect.children.length : at, 0, next);
    }
  });

/** Letters that fade from one color at their top to another one at their foot. */
export const fadingLetters = (from: string, to: string): RunChange =>
  newerProperty('textFill', () => {
    const stop = (position: number, color: string) => created('gs', { pos: position }, [colored(color)]);
    return created('textFill', {}, [
      created('gradFill', {}, [
        created('gsLst', {}, [stop(0, from), stop(100000, to)]),
        created('lin', { ang: 5400000, scaled: 0 }),
      ]),
    ]);
  });

const created = (
  name: string,
  attributes: Readonly<Record<string, string | number>>,
  children: readonly LosslessNode[] = [],
): LosslessNode => {
  const named = Object.entries(attributes).map(([key, value]) => [`w14:${key}`, value]);
  return create(`w14:${name}`, Object.fromEntries(named), children);
};

const set = (node: LosslessNode, name: string, value: string | number): void =>
  setAttribute(node, attributeName(node, name) ?? `w14:${name}`, String(value));

const slots: Readonly<Record<string, string>> = {
  text1: 'tx1',
  text2: 'tx2',
  background1: 'bg1',
  background2: 'bg2',
};

/** A tint or shade of the theme is written as it looks now. */
function colored(color: string, inside: readonly LosslessNode[] = []): LosslessNode {
  const { shown, theme } = storedColor(color);
  const { themeColor, ...change } = theme;
  const isSlot = themeColor !== undefined && Object.keys(change).length === 0;
  return isSlot
    ? created('schemeClr', { val: slots[themeColor] ?? themeColor }, inside)
    : created('srgbClr', { val: shown }, inside);
}

const changedEffect = (name: Effect, change: (effect: LosslessNode) => void): RunChange =>
  newerProperty(name, old => {
    const effect = opened(old ? cloneTree(old) : parseElement(usual[name]));
    change(effect);
    return effect;
  });

/** `next` gets what the run has, and answers what it is to have. */
export function newerProperty(
  name: Name,
  next: (old: LosslessNode | undefined) => LosslessNode | undefined,
): RunChange {
  const rank = names.indexOf(name);
  return (properties, { prefix, passesOver }) => {
    const isOwn = (each: LosslessNode) => rankOf(each, prefix) === rank;
    const old = elements(properties).find(isOwn);
    const node = next(old);
    if (old)
      properties.children = properties.children.filter(each => typeof each === 'string' || !isOwn(each));
    if (!node) return;
    if (node.name.startsWith('w14:')) setAttribute(node, 'xmlns:w14', word2010);
    passesOver?.('w14', word2010);
    const behind = elements(properties).find(
      each => rankOf(each, prefix) > rank || localName(each) === 'rPrChange',
    );
    const at = behind ? properties.children.indexOf(behind) : properties.children.length;
    properties.children.splice(at, 0, node);
  };
}
