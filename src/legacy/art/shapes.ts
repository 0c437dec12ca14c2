// The tree of drawn objects in a drawing.
import { tried, u32 } from '#legacy/shared/bytes.ts';
import { MAX_DEPTH, MAX_SHAPES } from '#legacy/shared/limits.ts';
import { type ArtJoints, readJoints } from './joints.ts';
import { readProperties, rectOf, withDefaults } from './properties.ts';
import { ART, type ArtRecord, artRecords } from './records.ts';
import type { ArtProperties, ArtShape } from './shape.ts';

export interface ArtDrawing {
  readonly shapes: readonly ArtShape[];
  /** What fills the page behind them. */
  readonly background?: ArtShape;
}

const GROUP = 1;
const DELETED = 8;
const FLIPPED_H = 0x40;
const FLIPPED_V = 0x80;

/** `data` is what the drawing's record holds; `defaults` are properties for all objects of the file. */
export function readDrawing(data: Uint8Array, defaults?: ArtProperties): ArtDrawing {
  const records = artRecords(data);
  const reader = new ShapeReader(defaults, readJoints(records));
  const top = records.find(({ type }) => type === ART.group);
  const background = records.find(({ type }) => type === ART.shape);
  const page = background && reader.shape(background);
  return {
    // The first object of the outermost group stands for the page itself.
    shapes: top ? reader.members(artRecords(top.body).slice(1), 0) : [],
    ...(page && { background: page }),
  };
}

/** One object by itself, as those that stand in a line of text. */
export const readShape = (record: ArtRecord): ArtShape | undefined => new ShapeReader().shape(record);

class ShapeReader {
  readonly #defaults: ArtProperties | undefined;
  readonly #joints: ReadonlyMap<number, ArtJoints>;
  #count = 0;

  constructor(defaults?: ArtProperties, joints: ReadonlyMap<number, ArtJoints> = new Map()) {
    this.#defaults = defaults;
    this.#joints = joints;
  }

  /** One that is damaged, deleted, or too deep is left out; all others stay in their order. */
  members(records: readonly ArtRecord[], depth: number): readonly ArtShape[] {
    const shapes: ArtShape[] = [];
    for (const record of records) {
      if (this.#count >= MAX_SHAPES) break;
      const read = record.type === ART.shape ? this.shape(record) : this.#group(record, depth + 1);
      if (read) shapes.push(read);
    }
    return shapes;
  }

  #group({ type, body }: ArtRecord, depth: number): ArtShape | undefined {
    if (type !== ART.group || depth > MAX_DEPTH) return undefined;
    const [first, ...others] = artRecords(body);
    const own = first?.type === ART.shape ? this.shape(first) : undefined;
    return own && { ...own, members: this.members(others, depth) };
  }

  shape({ body }: ArtRecord): ArtShape | undefined {
    this.#count++;
    return tried(() => {
      const records = artRecords(body);
      const held = (type: number) => records.find(record => record.type === type);
      const head = held(ART.shapeHead);
      if (!head) return undefined;
      const flags = u32(head.body, 4);
      if ((flags & DELETED) !== 0) return undefined;
      const [space, box] = [held(ART.groupSpace), held(ART.childAnchor)];
      const id = u32(head.body, 0);
      const joints = this.#joints.get(id);
      const [anchor, data, text] = [held(ART.anchor), held(ART.clientData), held(ART.text)];
      return {
        id,
        type: head.instance,
        flipH: (flags & FLIPPED_H) !== 0,
        flipV: (flags & FLIPPED_V) !== 0,
        properties: withDefaults(readProperties(records), (flags & GROUP) !== 0 ? undefined : this.#defaults),
        ...(anchor && { anchor: anchor.body }),
        ...(data && { clientData: data.body }),
        ...(text && { text: text.body }),
        ...(joints && { joints }),
        ...(box && { box: rectOf(box.body) }),
        ...(space && { space: rectOf(space.body) }),
      };
    });
  }
}
