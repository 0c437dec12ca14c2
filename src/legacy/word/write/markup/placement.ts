// Where drawn objects lie: in the line of text, or beside it with text around them.

import { listElements, signedValue, switchOf } from '#legacy/art/properties.ts';
import type { ArtProperties, ArtRect } from '#legacy/art/shape.ts';
import { i16, i32 } from '#legacy/shared/bytes.ts';
import { attributeText } from '#legacy/shared/markup.ts';
import type { Anchor } from '#legacy/word/read/anchors.ts';
import { emuPerTwip } from '#legacy/word/read/inline-pictures.ts';
import type { ShapeMarkup } from './shape-markup.ts';

/** An object's markup and what its drawing has to say of it. */
export interface DrawnObject extends ShapeMarkup {
  readonly kind: 'pic' | 'wps' | 'wpg';
  readonly markup: string;
  /** What a click does, as an element. */
  readonly click?: string;
}

const kinds = {
  pic: 'http://schemas.openxmlformats.org/drawingml/2006/picture',
  wps: 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape',
  wpg: 'http://schemas.microsoft.com/office/word/2010/wordprocessingGroup',
} as const;

/** Programs before 2010 know pictures alone. */
function drawing(kind: DrawnObject['kind'], content: string): string {
  const written = `<w:drawing>${content}</w:drawing>`;
  if (kind === 'pic') return written;
  return `<mc:AlternateContent><mc:Choice Requires="${kind}">${written}</mc:Choice></mc:AlternateContent>`;
}

function described({ id, look, kind, markup, click = '' }: DrawnObject): string {
  const name = look.name ?? `${kind === 'pic' ? 'Picture' : 'Object'} ${id}`;
  const more = `${look.altText ? ` descr="${attributeText(look.altText)}"` : ''}${look.hidden ? ' hidden="1"' : ''}`;
  return `<wp:docPr id="${id}" name="${attributeText(name)}"${more}>${click}</wp:docPr><wp:cNvGraphicFramePr/><a:graphic><a:graphicData uri="${kinds[kind]}">${markup}</a:graphicData></a:graphic>`;
}

/** It stands in the line as a letter does. */
export const inlineXml = (object: DrawnObject): string =>
  drawing(
    object.kind,
    `<wp:inline distT="0" distB="0" distL="0" distR="0"><wp:extent cx="${object.cx}" cy="${object.cy}"/>${described(object)}</wp:inline>`,
  );

const horizontals = ['margin', 'page', 'column', 'character'];
const verticals = ['margin', 'page', 'paragraph', 'line'];
const sidesAlong = [undefined, 'left', 'center', 'right', 'inside', 'outside'];
const sidesDown = [undefined, 'top', 'center', 'bottom', 'inside', 'outside'];
const wrappedSides = ['bothSides', 'left', 'right', 'largest'];

const wrappings: Readonly<Record<number, string>> = {
  1: 'topAndBottom',
  3: 'none',
  4: 'tight',
  5: 'through',
};
const usualSideDistance = 114300;

/** The layers of a part's objects grow with their order. */
export interface Floating {
  readonly anchor: Anchor;
  /** Of the object as people placed it, whose members lie where it does. */
  readonly properties: ArtProperties;
  /** Where this object lies, in twips. */
  readonly rect: ArtRect;
  readonly layer: number;
}

/** It lies beside the text, which flows around it as it did. */
export function anchorXml(object: DrawnObject, { anchor, properties, rect, layer }: Floating): string {
  const distance = (number: number, usual: number) => Math.max(0, signedValue(properties, number) ?? usual);
  const on = (value: boolean) => Number(value);
  const head = [
    `distT="${distance(0x385, 0)}" distB="${distance(0x387, 0)}"`,
    `distL="${distance(0x384, usualSideDistance)}" distR="${distance(0x386, usualSideDistance)}"`,
    `simplePos="0" relativeHeight="${layer}" behindDoc="${on(anchor.below)}" locked="${on(anchor.isLocked)}"`,
    `layoutInCell="${on(switchOf(properties, 0x3bf, 15) ?? true)}" allowOverlap="${on(switchOf(properties, 0x3bf, 9) ?? true)}"`,
  ].join(' ');
  const { across, down } = placeNames({ anchor, properties });
  return drawing(
    object.kind,
    `<wp:anchor ${head}><wp:simplePos x="0" y="0"/>${place('positionH', across, rect.left)}${place('positionV', down, rect.top)}<wp:extent cx="${object.cx}" cy="${object.cy}"/><wp:effectExtent l="0" t="0" r="0" b="0"/>${wrapping(anchor, properties)}${described(object)}</wp:anchor>`,
  );
}

interface PlaceNames {
  /** What the place counts from. */
  readonly from: string;
  /** Where it stands there; without it the distance counts. */
  readonly side: string | undefined;
}

/** Later files tell what an object keeps to beside the place where it happened to lie. */
export function placeNames({ anchor, properties }: Pick<Floating, 'anchor' | 'properties'>): {
  readonly across: PlaceNames;
  readonly down: PlaceNames;
} {
  const value = (number: number) => properties.get(number)?.value;
  return {
    across: {
      from: horizontals[value(0x390) ?? anchor.bx] ?? 'column',
      side: sidesAlong[value(0x38f) ?? 0],
    },
    down: { from: verticals[value(0x392) ?? anchor.by] ?? 'paragraph', side: sidesDown[value(0x391) ?? 0] },
  };
}

function place(name: string, { from, side }: PlaceNames, twips: number): string {
  const where = side
    ? `<wp:align>${side}</wp:align>`
    : `<wp:posOffset>${Math.round(twips * emuPerTwip)}</wp:posOffset>`;
  return `<wp:${name} relativeFrom="${from}">${where}</wp:${name}>`;
}

/** How text runs around an object, and on which sides. */
export const wrappingOf = ({ wr, wrk }: Anchor) => ({
  type: wrappings[wr] ?? 'square',
  sides: wrappedSides[wrk] ?? 'bothSides',
});

function wrapping(anchor: Anchor, properties: ArtProperties): string {
  const { type, sides } = wrappingOf(anchor);
  const name = `wp:wrap${type[0]!.toUpperCase()}${type.slice(1)}`;
  if (type === 'topAndBottom' || type === 'none') return `<${name}/>`;
  if (type === 'square') return `<${name} wrapText="${sides}"/>`;
  return `<${name} wrapText="${sides}">${outline(properties)}</${name}>`;
}

const box = [
  [0, 0],
  [0, 21600],
  [21600, 21600],
  [21600, 0],
  [0, 0],
] as const;

/** The line along which text runs, in parts of the object's box. */
function outline(properties: ArtProperties): string {
  const own = listElements(properties.get(0x383)).map(data =>
    data.length >= 8 ? ([i32(data, 0), i32(data, 4)] as const) : ([i16(data, 0), i16(data, 2)] as const),
  );
  const [[x, y], ...others] = (own.length > 2 ? own : box) as readonly [
    readonly [number, number],
    ...(readonly [number, number])[],
  ];
  const lines = others.map(([x, y]) => `<wp:lineTo x="${x}" y="${y}"/>`).join('');
  return `<wp:wrapPolygon edited="0"><wp:start x="${x}" y="${y}"/>${lines}</wp:wrapPolygon>`;
}
