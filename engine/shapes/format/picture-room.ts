// The room that a picture has because it took the place of another one: the next one may fill it again. Other programs
// pass over it.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { child, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { emuPerPoint } from '#types/units.ts';

interface Size {
  readonly width: number;
  readonly height: number;
}

/** In points. */
export interface PictureRoom extends Size {
  /** What the picture got of it. Whoever gave it another size since means that. */
  readonly given: Size;
}

const uri = '{8E41C0D7-2B6F-4A95-9C3E-D15A7F60B284}';
const namespace = 'urn:kestro:pictures:room';

/** `identity` is the object's `cNvPr` or `docPr`. */
export function readPictureRoom(identity: XmlNode | undefined): PictureRoom | undefined {
  const [room] = descendants(child(identity, 'extLst'), 'pictureRoom');
  if (!room) return undefined;
  const [width, height, givenWidth, givenHeight] = ['cx', 'cy', 'givenCx', 'givenCy'].map(
    name => numberAttr(room, name, 0) / emuPerPoint,
  ) as [number, number, number, number];
  return width > 0 && height > 0
    ? { width, height, given: { width: givenWidth, height: givenHeight } }
    : undefined;
}

/** Null takes it away. */
export function writePictureRoom(identity: LosslessNode, room: PictureRoom | null): void {
  const list = first(identity, 'extLst');
  const old = elements(list, 'ext').find(each => attribute(each, 'uri') === uri);
  if (list && old) remove(list, old);
  if (room) {
    const emu = (points: number) => Math.round(points * emuPerPoint);
    const element = create('kestro:pictureRoom', {
      'xmlns:kestro': namespace,
      cx: emu(room.width),
      cy: emu(room.height),
      givenCx: emu(room.given.width),
      givenCy: emu(room.given.height),
    });
    opened(ensure(opened(identity), 'a:extLst')).children.push(create('a:ext', { uri }, [element]));
  } else if (list && elements(list).length === 0) remove(identity, list);
}
