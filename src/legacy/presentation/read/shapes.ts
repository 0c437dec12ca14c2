// The shapes of a slide with what presentations know of them: their places, texts, and what a click does.
import type { ArtRect, ArtShape } from '#legacy/art/shape.ts';
import { readDrawing } from '#legacy/art/shapes.ts';
import { i16, i32, tried, u8, u32 } from '#legacy/shared/bytes.ts';
import { numberingOf } from './additions.ts';
import { type PptAnimation, readAnimation } from './animations.ts';
import { child, inside, type PptRecord, RT, records } from './records.ts';
import { type PptText, type RawText, rawTexts, readText } from './text.ts';
import type { TextLooks } from './text-looks.ts';
import { emuPerUnit } from './units.ts';

/** The kinds of placeholders by their numbers; those of masters come first. */
const placeholderTypes = [
  undefined,
  'title',
  'body',
  'ctrTitle',
  'subTitle',
  'sldImg',
  'body',
  'dt',
  'sldNum',
  'ftr',
  'hdr',
  'sldImg',
  'body',
  'title',
  'body',
  'ctrTitle',
  'subTitle',
  'title',
  'body',
  'obj',
  'chart',
  'tbl',
  'clipArt',
  'dgm',
  'media',
  'obj',
  'pic',
] as const;

export type PlaceholderType = NonNullable<(typeof placeholderTypes)[number]>;

export interface PptShape {
  readonly art: ArtShape;
  /** In English metric units on the slide; of a member in the units of its group. */
  readonly rect: ArtRect;
  readonly placeholder?: PlaceholderType;
  readonly text?: PptText;
  /** What a click on it does. */
  readonly action?: PptRecord;
  /** The number of the object that its picture stands for, which another program made. */
  readonly object?: number;
  readonly members?: readonly PptShape[];
  readonly animation?: PptAnimation;
  /** It has no look of its own. */
  readonly followsMaster?: boolean;
}

export interface PptDrawing {
  readonly shapes: readonly PptShape[];
  readonly background?: ArtShape;
}

export interface ShapeReading extends TextLooks {
  /** The texts that the slide list keeps for this slide. */
  readonly texts: readonly RawText[];
}

const drawingHolder = 0xf002;

/** The drawing of a slide, master or notes page, by the records of that. */
export function readPptDrawing(list: readonly PptRecord[], reading: ShapeReading): PptDrawing {
  const drawing = inside(list, RT.drawing).find(({ type }) => type === drawingHolder);
  if (!drawing) return { shapes: [] };
  const { shapes, background } = readDrawing(drawing.data);
  return {
    shapes: shapes.flatMap(shape => tried(() => readShape(shape, reading, false)) ?? []),
    ...(background && { background }),
  };
}

function readShape(art: ArtShape, reading: ShapeReading, isMember: boolean): PptShape {
  const data = art.clientData ? records(art.clientData) : [];
  const find = (type: number) => data.find(record => record.type === type);
  const mark = find(RT.placeholder);
  const placeholder = mark && tried(() => placeholderTypes[u8(mark.data, 4)]);
  const raw = art.text && tried(() => textOf(records(art.text!), reading.texts));
  const numbering = raw && tried(() => numberingOf(data));
  const text = raw && readText(numbering ? { ...raw, numbering } : raw, reading);
  const action = find(RT.interaction);
  const named = find(RT.externalObjectRef);
  const object = named && tried(() => u32(named.data, 0));
  // A group comes as a whole, whatever its members say.
  const animation = isMember ? undefined : readAnimation(data);
  return {
    art,
    rect: isMember ? memberRect(art) : anchorRect(art.anchor),
    ...(placeholder && { placeholder }),
    ...(text && { text }),
    ...(action && { action }),
    ...(object !== undefined && { object }),
    ...(animation && { animation }),
    ...(art.members && {
      members: art.members.flatMap(member => tried(() => readShape(member, reading, true)) ?? []),
    }),
  };
}

/** A shape has its text itself, or names one of those in the slide list. */
function textOf(list: readonly PptRecord[], texts: readonly RawText[]): RawText | undefined {
  const [own] = rawTexts(list);
  if (own) return own;
  const reference = child(list, RT.outlineText);
  const listed = reference && texts[u32(reference.data, 0)];
  // Its indents stay with the shape.
  const ruler = child(list, RT.textRuler)?.data;
  return listed && ruler ? { ...listed, ruler } : listed;
}

function memberRect({ box }: ArtShape): ArtRect {
  if (!box) throw new Error('A member of a group doesn’t tell where it lies');
  return box;
}

/** Top, left, right and bottom, in numbers of 16 or 32 bits. */
function anchorRect(anchor: Uint8Array | undefined): ArtRect {
  if (!anchor) return { left: 0, top: 0, right: 0, bottom: 0 };
  const isWide = anchor.length >= 16;
  const [top, left, right, bottom] = [0, 1, 2, 3].map(
    index => (isWide ? i32(anchor, index * 4) : i16(anchor, index * 2)) * emuPerUnit,
  ) as [number, number, number, number];
  return { left, top, right, bottom };
}
