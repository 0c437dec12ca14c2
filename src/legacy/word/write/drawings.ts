// What is drawn in the text, or floats beside it.
import { clickMarkup, linkedAs } from '#legacy/art/click.ts';
import { flattened, rotationOf, unturned } from '#legacy/art/frames.ts';
import { type LookContext, lookOf, textBodyOf } from '#legacy/art/look.ts';
import { type ArtPicture, ArtPictures, pictureStore } from '#legacy/art/pictures.ts';
import { signedValue } from '#legacy/art/properties.ts';
import type { ArtRect, ArtShape } from '#legacy/art/shape.ts';
import { wordArtOf } from '#legacy/art/word-art.ts';
import { tried, u32 } from '#legacy/shared/bytes.ts';
import type { EmbeddedFiles, OldObject } from '#legacy/shared/embedded-files.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import { embeddedObjectAt } from '#legacy/word/read/embedded-objects.ts';
import { emuPerTwip, readInlineObject } from '#legacy/word/read/inline-pictures.ts';
import type { Chp } from '#legacy/word/read/properties/character-properties.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import { objectXml } from '#legacy/word/write/markup/object-markup.ts';
import {
  anchorXml,
  type DrawnObject,
  type Floating,
  inlineXml,
} from '#legacy/word/write/markup/placement.ts';
import { groupXml, shapeXml } from '#legacy/word/write/markup/shape-markup.ts';
import { wordArtXml } from '#legacy/word/write/markup/word-art-markup.ts';
import type { Part } from '#legacy/word/write/parts/part.ts';
import type { Objects } from './run-writer.ts';

const PICTURE_FRAME = 75;
/**
 * Stands in a text box's story where the object shown by a floating picture has its field;
 * #floatingObject looks for it.
 */
const INLINE_PICTURE = '\x01';
const NEXT_BOX = 0x8a;
/**
 * Keeps seq within 0 to 65535, the range that the low half of a stored text id can hold too.
 */
const mostLinkedBoxes = 65536;

interface TextBoxLink {
  /** The place of its story among those of text boxes. */
  readonly index: number;
  /** Its place among the boxes that show the story one after another. */
  readonly seq: number;
}

/** A single object of those that stand or float together. */
interface Leaf {
  readonly object: DrawnObject;
  /**
   * In twips, as unturned gives it; sizes and places are both worked out from this one.
   */
  readonly rect: ArtRect;
  readonly shape: ArtShape;
}

/** The files of objects that other programs made, as the old document keeps them and as the new one does. */
export interface ObjectFiles {
  readonly streams: Streams;
  readonly files: EmbeddedFiles;
}

/** Writes the story between two positions into a part. */
type WriteStory = (start: number, end: number, part: Part) => string;

/**
 * One instance serves the body and the headers alike: the part comes with each call, while ids,
 * pictures and text box chains are kept here. Writing a text box calls back into the story writer,
 * so the methods can be entered again before an outer call has ended.
 */
export class Drawings implements Objects {
  readonly #doc: WordDocument;
  readonly #objects: ObjectFiles;
  readonly #leftOut: LeftOut;
  readonly #story: WriteStory;
  readonly #pictures = new ArtPictures();
  /**
   * Reads through the same #pictures that inline pictures use, which is why the constructor sets
   * it after that field exists.
   */
  readonly #stored: (number: number) => ArtPicture | undefined;
  /**
   * Filled for each kind when a box first needs it, as finding the chains means walking through
   * all stories of that kind.
   */
  readonly #textBoxLinks = new Map<'main' | 'headers', ReadonlyMap<number, TextBoxLink>>();
  /**
   * Raised before each use, so the first id is 1 and none comes twice, whichever part it goes to.
   * Floating objects also take their layer from it.
   */
  #pictureId = 0;
  /**
   * Above zero while a floating object is being drawn, its text included.
   */
  #drawingDepth = 0;

  constructor(doc: WordDocument, objects: ObjectFiles, leftOut: LeftOut, story: WriteStory) {
    this.#doc = doc;
    this.#objects = objects;
    this.#leftOut = leftOut;
    this.#story = story;
    this.#stored = pictureStore(doc.shapes.pictures, doc.stream, this.#pictures);
  }

  /**
   * Gives an empty text when the letter has no picture location or nothing can be shown, and notes
   * the latter as left out.
   */
  inline(cp: number, { picLocation }: Chp, part: Part): string {
    if (picLocation === undefined) return '';
    const embedded = embeddedObjectAt(this.#doc, this.#objects.streams, cp);
    const object = tried(() => readInlineObject(this.#doc.data, picLocation, this.#pictures));
    // A missing shape counts as a picture frame here. Without a picture, a shape of type 75 is
    // dropped, but one of type 1 is still drawn.
    const isEmptyFrame = !object?.picture && (object?.shape?.type ?? PICTURE_FRAME) === PICTURE_FRAME;
    if (!object || isEmptyFrame) {
      this.#leftOut.add(embedded ? 'objects' : 'pictures');
      return '';
    }
    const { shape, picture, cx, cy } = object;
    const drawn = this.#drawn(shape, cx, cy, part, false, picture && part.image(picture));
    // When the file can't be had this is undefined, and the object goes on as a plain picture
    // below.
    const program = embedded && this.#embedded(embedded, drawn, part);
    if (program) return program;
    const art = shape && wordArtOf(shape);
    return art ? wordArtXml(shape, art, drawn) : inlineXml(drawn);
  }

  /** An object of another program with its file; nothing where only its picture stays. */
  #embedded(object: OldObject, drawn: DrawnObject, part: Part, place?: Floating): string | undefined {
    // The object's markup needs a picture to show, so without one the file isn't even asked for.
    const file = drawn.picture ? this.#objects.files.of(object) : undefined;
    if (!file) {
      this.#leftOut.add('embedded');
      return undefined;
    }
    const { isIcon } = object;
    return objectXml(drawn, { isIcon, program: file.program, content: part.embedded(file) }, place);
  }

  /** The text of a picture that floats is the field of the object that it shows. */
  #floatingObject(shape: ArtShape, isHeader: boolean): OldObject | undefined {
    // Only picture frames are looked into; in other shapes the text is real text, which #text
    // writes.
    const link = shape.type === PICTURE_FRAME ? this.#textBoxLink(shape, isHeader) : undefined;
    const story = link && this.#doc.textBoxes[isHeader ? 'headers' : 'main'][link.index];
    const letter = story ? this.#doc.text.slice(story.start, story.end).indexOf(INLINE_PICTURE) : -1;
    // The letter's offset counts from the start of the story: one at offset 3 of a story that
    // starts at 200 is looked up at 203.
    return letter < 0 ? undefined : embeddedObjectAt(this.#doc, this.#objects.streams, story!.start + letter);
  }

  floating(cp: number, part: Part, isInline: boolean): string {
    const anchor = this.#doc.anchors.get(cp);
    // Headers have shapes and text boxes of their own, so this choice must be handed down to each
    // lookup that follows.
    const isHeader = cp >= this.#doc.stories.headers && cp < this.#doc.stories.annotations;
    const shape = anchor && this.#doc.shapes[isHeader ? 'headers' : 'main'].get(anchor.spid);
    // An object anchored in the text of another floating one isn't drawn but noted as left out.
    if (!shape || this.#drawingDepth > 0) {
      if (shape) this.#leftOut.add('objects');
      return '';
    }
    this.#drawingDepth++;
    try {
      // A group is taken apart and its leaves drawn in order, so later leaves get higher ids and
      // therefore lie above earlier ones. Those that can't be drawn drop out here.
      const leaves = flattened({ shape, rect: anchor }).flatMap(leaf => {
        const rect = unturned(leaf.rect, rotationOf(leaf.shape));
        const member = linkedAs(shape, leaf.shape);
        const object = this.#placed(member, rect, part, isHeader);
        return object ? [{ object, rect, shape: member }] : [];
      });
      if (isInline) return this.#inLine(anchor, leaves);
      const { properties } = shape;
      return leaves
        .map(({ object, rect, shape }) => {
          // Anchor and properties are those of the whole object, shared by its leaves; only rect
          // and layer are the leaf's own.
          const place = { anchor, properties, rect, layer: object.id };
          const art = wordArtOf(shape);
          const embedded = this.#floatingObject(shape, isHeader);
          const program = embedded && this.#embedded(embedded, object, part, place);
          if (program) return program;
          return art ? wordArtXml(shape, art, object, place) : anchorXml(object, place);
        })
        .join('');
    } finally {
      // Lowered even when drawing throws, or else all later floating objects would be left out.
      this.#drawingDepth--;
    }
  }

  /** Several objects that take the place of one letter stand there as a group. */
  #inLine(anchor: ArtRect, leaves: readonly Leaf[]): string {
    // Also ends the recursion below, once words were the last leaf.
    const [only] = leaves;
    if (!only) return '';
    const words = leaves.find(({ shape }) => wordArtOf(shape));
    // Words in a form of their own can't be members.
    if (words) {
      // Each round takes out one leaf, so this ends. Leaves A, words, B become the words followed
      // by a group of A and B.
      const others = leaves.filter(leaf => leaf !== words);
      return wordArtXml(words.shape, wordArtOf(words.shape)!, words.object) + this.#inLine(anchor, others);
    }
    if (leaves.length === 1) return inlineXml(only.object);
    // Members count from the group's corner: with the anchor's left at 1440 and the member's at
    // 1800, x is 360 twips, or 228600 EMU.
    const members = leaves.map(({ object, rect }) => ({
      ...object,
      x: emu(rect.left - anchor.left),
      y: emu(rect.top - anchor.top),
    }));
    const [cx, cy] = [emu(anchor.right - anchor.left), emu(anchor.bottom - anchor.top)];
    const id = ++this.#pictureId;
    // The group as a whole takes the first click found among its members.
    const click = members.find(member => member.click)?.click;
    const group = { id, look: {}, cx, cy, kind: 'wpg', markup: groupXml(members, cx, cy) } as const;
    return inlineXml({ ...group, ...(click && { click }) });
  }

  /** Nothing for a frame whose picture can't be read. */
  #placed(shape: ArtShape, rect: ArtRect, part: Part, isHeader: boolean): DrawnObject | undefined {
    // Zero stands for no picture, so real numbers start at 1.
    const number = shape.properties.get(0x104)?.value ?? 0;
    const picture = number > 0 ? this.#stored(number) : undefined;
    if (!picture && shape.type === PICTURE_FRAME) {
      // A frame that names no picture goes without a note; only one whose picture fails to load
      // counts as left out.
      if (number > 0) this.#leftOut.add('pictures');
      return undefined;
    }
    // A rectangle whose edges are reversed gets size 0 rather than a negative one.
    const [cx, cy] = [emu(Math.max(0, rect.right - rect.left)), emu(Math.max(0, rect.bottom - rect.top))];
    return this.#drawn(shape, cx, cy, part, isHeader, picture && part.image(picture));
  }

  #drawn(
    shape: ArtShape | undefined,
    cx: number,
    cy: number,
    part: Part,
    isHeader: boolean,
    picture: string | undefined,
  ): DrawnObject {
    // Taken before the text is written, so objects within a box have higher ids than the box
    // itself.
    const id = ++this.#pictureId;
    const context: LookContext = {
      color: () => undefined,
      picture: number => {
        const found = this.#stored(number);
        return found && part.image(found);
      },
      size: { width: cx, height: cy },
    };
    // A picture rules out text: the story of a picture frame holds a field, which #floatingObject
    // reads instead.
    const text = shape && !picture ? this.#text(shape, part, isHeader) : '';
    const look = shape ? { ...lookOf(shape, context), ...(text && textBodyOf(shape.properties)) } : {};
    const drawn = { id, look, cx, cy, picture, text };
    const ids = {
      outside: (address: string) => part.link(address),
      inside: (place: string) => part.link(`#${place}`),
    };
    const click = shape && clickMarkup(shape, ids);
    return { ...drawn, kind: picture ? 'pic' : 'wps', markup: shapeXml(drawn), ...(click && { click }) };
  }

  #text(shape: ArtShape, part: Part, isHeader: boolean): string {
    const { main, headers } = this.#doc.textBoxes;
    const link = this.#textBoxLink(shape, isHeader);
    const story = link && (isHeader ? headers : main)[link.index];
    if (!link || !story) return '';
    // Boxes that show one text have its number in common.
    const number = 1 + link.index + (isHeader ? main.length : 0);
    // Only the first box carries the story; later ones point to it by number. Header numbers
    // follow those of the body: with 3 body stories, the first header story is 4.
    if (link.seq > 0) return `<wps:linkedTxbx id="${number}" seq="${link.seq}"/>`;
    // The last character of the story's range is not written.
    const content = this.#story(story.start, story.end - 1, part);
    return `<wps:txbx id="${number}"><w:txbxContent>${content}</w:txbxContent></wps:txbx>`;
  }

  #textBoxLink({ id, text }: ArtShape, isHeader: boolean): TextBoxLink | undefined {
    // The upper half is the story's place plus one, the lower half the box's place in the chain:
    // 0x00020001 gives index 1, seq 1. An absent or unreadable id counts as 0 and leads to the
    // chains.
    const txid = text ? (tried(() => u32(text, 0)) ?? 0) : 0;
    if (txid >>> 16 !== 0) return { index: (txid >>> 16) - 1, seq: txid & 0xffff };
    const kind = isHeader ? 'headers' : 'main';
    let links = this.#textBoxLinks.get(kind);
    if (!links) this.#textBoxLinks.set(kind, (links = this.#chains(kind)));
    return links.get(id);
  }

  /** Stories name their first box, and each box the next one. */
  #chains(kind: 'main' | 'headers'): ReadonlyMap<number, TextBoxLink> {
    const links = new Map<number, TextBoxLink>();
    const shapes = this.#doc.shapes[kind];
    for (const [index, { lid }] of this.#doc.textBoxes[kind].entries()) {
      let next = lid;
      // Ends at a box without a successor or one already claimed, so boxes that name each other in
      // a circle can't loop and the first story to reach a box keeps it.
      for (let seq = 0; seq < mostLinkedBoxes && next !== 0 && !links.has(next); seq++) {
        const shape = shapes.get(next);
        if (!shape) break;
        links.set(next, { index, seq });
        next = signedValue(shape.properties, NEXT_BOX) ?? 0;
      }
    }
    return links;
  }
}

/**
 * Rounded to whole units: 1440 twips, an inch, become 914400.
 */
const emu = (twips: number): number => Math.round(twips * emuPerTwip);
