// Objects that float beside the text: the letters that hold them, and the text that stands in some of them.

import { readProperties, rectOf } from '#legacy/art/properties.ts';
import { ART, artRecords } from '#legacy/art/records.ts';
import type { ArtRect, ArtShape } from '#legacy/art/shape.ts';
import { readDrawing } from '#legacy/art/shapes.ts';
import { u16, u32 } from '#legacy/shared/bytes.ts';
import { plexEntries } from './plex.ts';

/** Where an object lies, in twips. */
export interface Anchor extends ArtRect {
  readonly spid: number;
  /** What the place counts from: 0 the margin, 1 the page, 2 the column or paragraph. */
  readonly bx: number;
  readonly by: number;
  /** How text runs around it, and on which sides. */
  readonly wr: number;
  readonly wrk: number;
  readonly below: boolean;
  readonly isLocked: boolean;
}

/** By the positions of the letters that hold the objects; `base` is the story's first position. */
export function readAnchors(plc: Uint8Array, base: number): ReadonlyMap<number, Anchor> {
  return new Map(
    plexEntries(plc, 26).map(({ start, data }) => {
      const flags = u16(data, 20);
      const anchor: Anchor = {
        spid: u32(data, 0),
        ...rectOf(data, 4),
        bx: (flags >> 1) & 3,
        by: (flags >> 3) & 3,
        wr: (flags >> 5) & 15,
        wrk: (flags >> 9) & 15,
        below: (flags & 0x4000) !== 0,
        isLocked: (flags & 0x8000) !== 0,
      };
      return [base + start, anchor] as const;
    }),
  );
}

export interface TextBoxStory {
  /** The first of the shapes that show the text one after another. */
  readonly lid: number;
  readonly start: number;
  readonly end: number;
}

/** The stories of text boxes; the last entry only closes the list. */
export function readTextBoxes(plc: Uint8Array, base: number, end: number): readonly TextBoxStory[] {
  return plexEntries(plc, 22)
    .slice(0, -1)
    .map(entry => {
      const start = Math.min(end, base + entry.start);
      return { lid: u32(entry.data, 14), start, end: Math.max(start, Math.min(end, base + entry.end)) };
    });
}

/** The drawn objects of the main text and those of the headers, by their ids; the first one with an id has it. */
export interface Shapes {
  readonly main: ReadonlyMap<number, ArtShape>;
  readonly headers: ReadonlyMap<number, ArtShape>;
  /** What the store of pictures holds. */
  readonly pictures: Uint8Array;
}

export function readShapes(table: Uint8Array): Shapes {
  const [group] = artRecords(table);
  const found = { main: new Map<number, ArtShape>(), headers: new Map<number, ArtShape>() };
  if (!group) return { ...found, pictures: new Uint8Array() };
  const records = artRecords(group.body);
  const defaults = readProperties(records);
  for (let at = 8 + group.body.length; at < table.length; ) {
    const [drawing] = artRecords(table, at + 1);
    if (!drawing) break;
    const shapes = table[at] === 0 ? found.main : found.headers;
    const { shapes: top } = readDrawing(drawing.body, defaults);
    for (const shape of top) enter(shape, shapes);
    at += 9 + drawing.body.length;
  }
  return {
    ...found,
    pictures: records.find(({ type }) => type === ART.pictureStore)?.body ?? new Uint8Array(),
  };
}

function enter(shape: ArtShape, shapes: Map<number, ArtShape>): void {
  if (!shapes.has(shape.id)) shapes.set(shape.id, shape);
  for (const member of shape.members ?? []) enter(member, shapes);
}
