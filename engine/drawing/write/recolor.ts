// Writes what is done to the colors of a picture into its `blip`.
import { removeChildren } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { readRecolor } from '#drawing/fills/read-recolor.ts';
import { recolorPresets } from '#drawing/fills/recolor-presets.ts';
import type { PictureRecolor } from '#drawing/model/paint.ts';
import { makeColorElement } from './color.ts';

/** What is to change: a missing field stays as it is, null takes it away. */
export type RecolorChange = { readonly [Key in keyof PictureRecolor]?: PictureRecolor[Key] | null };

const thousandths = (share: number, least = 0) => Math.round(Math.min(1, Math.max(least, share)) * 100_000);

/** The element of one effect; nothing for a value that leaves the picture as it is. */
const elements: {
  readonly [Key in Exclude<keyof PictureRecolor, 'imageRecolor'>]-?: readonly [
    name: string,
    build: (value: NonNullable<PictureRecolor[Key]>) => LosslessNode | undefined,
  ];
} = {
  imageOpacity: [
    'alphaModFix',
    opacity => (opacity < 1 ? create('a:alphaModFix', { amt: thousandths(opacity) }) : undefined),
  ],
  imageTransparentColor: [
    'clrChange',
    color =>
      create('a:clrChange', {}, [
        create('a:clrFrom', {}, [makeColorElement(color)]),
        create('a:clrTo', {}, [makeColorElement(`${color}|alpha=0`)]),
      ]),
  ],
  imageGrayscale: ['grayscl', on => (on ? create('a:grayscl') : undefined)],
  imageBiLevelThreshold: ['biLevel', level => create('a:biLevel', { thresh: thousandths(level) })],
  imageDuotone: [
    'duotone',
    ({ color1, color2 }) => create('a:duotone', {}, [makeColorElement(color1), makeColorElement(color2)]),
  ],
  imageLuminance: [
    'lum',
    luminance => {
      const bright = thousandths(luminance.brightness, -1);
      const contrast = thousandths(luminance.contrast, -1);
      return bright || contrast
        ? create('a:lum', { ...(bright && { bright }), ...(contrast && { contrast }) })
        : undefined;
    },
  ],
};

type Effect = keyof typeof elements;

/** Programs apply the effects in the order in which they stand. */
const order = Object.values(elements).map(([name]) => name);

/** A picture has one of them: programs would apply the next one to what another leaves. */
const recolorings: readonly Effect[] = ['imageGrayscale', 'imageDuotone', 'imageBiLevelThreshold'];

/** Changes the colors of a picture; what says the same as before isn't written anew. */
export function writeRecolor(blip: LosslessNode, change: RecolorChange): void {
  const { imageRecolor, ...effects } = change;
  const before = readRecolor(parseXmlText(serialize(blip)), usualColors);
  // Colors of a person's own have no name, and go as well.
  if (imageRecolor !== undefined && (!imageRecolor || imageRecolor !== before.imageRecolor))
    writePreset(blip, imageRecolor, before);
  for (const key of Object.keys(elements) as Effect[]) {
    const value = effects[key];
    if (value === undefined || JSON.stringify(value) === JSON.stringify(before[key])) continue;
    if (value && recolorings.includes(key))
      for (const other of recolorings) if (other !== key) put(blip, other, null);
    put(blip, key, value);
  }
}

function writePreset(blip: LosslessNode, name: string | null, before: PictureRecolor): void {
  const preset = name ? recolorPresets.get(name) : {};
  if (!preset) throw new Error(`There is no way to recolor pictures called ${name}`);
  for (const key of recolorings) put(blip, key, null);
  if (name === 'washout' || before.imageRecolor === 'washout') put(blip, 'imageLuminance', null);
  for (const [key, value] of Object.entries(preset)) put(blip, key as Effect, value);
}

function put(blip: LosslessNode, key: Effect, value: unknown): void {
  const [name, build] = elements[key] as readonly [string, (value: unknown) => LosslessNode | undefined];
  if (first(blip, name)) removeChildren(blip, name);
  const effect = value === null ? undefined : build(value);
  if (!effect) return;
  const rank = order.indexOf(name);
  const isBefore = (each: LosslessNode | string) =>
    typeof each !== 'string' && order.some((other, at) => at <= rank && hasLocalName(each, other));
  opened(blip).children.splice(blip.children.findLastIndex(isBefore) + 1, 0, effect);
}
